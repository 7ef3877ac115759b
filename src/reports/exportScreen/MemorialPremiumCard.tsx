/*
 * Offers the Memorial Premium as a PDF in one of three designs, with or without a drawn signature.
 * A signature is kept together with a fingerprint of the facts it was given for. Once the current
 * facts give another fingerprint, the hook withholds the image and the card warns instead, so the
 * download can only carry a signature that still matches. Signing again binds the new image to the
 * facts as they then stand.
 */
import { useMemo, useState } from 'react';
import { buildFileSlug } from '../../core/format/fileNames';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { ExportAlert } from '../../delivery/exportFeedback';
import { useExportJob } from '../../delivery/useExportJob';
import { renderMemorialPdf } from '../../documents/exportMemorials';
import type { PlanThemeKey } from '../../print/planThemes';
import { resolveSignatureDataUrl, saveProfileSignature } from '../../project/signature';
import { Button } from '../../ui/Button';
import { SignaturePad } from '../../ui/fields/SignaturePad';
import { Notice } from '../../ui/Notice';
import type { DrawnProperty } from '../exportProject';
import { CardNote, ExportCard, Outcome } from './ExportCard';
import styles from './MemorialPremiumCard.module.css';

/** The designs of the Memorial Premium, the first one chosen at first. */
export const memorialPremiumTemplates = [
  { key: 'B', label: 'Engenharia' },
  { key: 'A', label: 'Cartório/INCRA' },
  { key: 'C', label: 'Perícia' },
] as const satisfies readonly { key: PlanThemeKey; label: string }[];

export function MemorialPremiumCard({ polygon, info, coordSystem, companyInfo }: DrawnProperty) {
  const [template, setTemplate] = useState<PlanThemeKey>(memorialPremiumTemplates[0].key);
  const { signature, signedAt, isStale, sign, forget } = useVisualSignature(polygon, info, companyInfo);
  const [isSigning, setIsSigning] = useState(false);
  const job = useExportJob();
  // Design, signature and survey are those of the render in which the button was clicked, so a
  // later choice doesn't alter the PDF under way.
  const download = () =>
    job.start(async () => ({
      filename: `memorial-premium-${buildFileSlug(info.nomeImovel)}.pdf`,
      mimeType: 'application/pdf',
      data: await renderMemorialPdf(polygon, info, coordSystem, companyInfo, template, {
        // The empty text keeps the company's own signature out as well.
        assinaturaDataUrl: signature ?? '',
        signedAt,
      }),
    }));
  const isWorking = job.state === 'working';
  return (
    <ExportCard icon="edit" title="Memorial Premium" sub="Capa, timbre, cards técnicos e assinatura visual">
      <div className={styles.templates}>
        {memorialPremiumTemplates.map(({ key, label }) => (
          <button key={key} type="button" aria-pressed={key === template} onClick={() => setTemplate(key)}>
            {label}
          </button>
        ))}
      </div>
      {signature ? (
        <GivenSignature image={signature} onRenew={() => setIsSigning(true)} onRemove={forget} />
      ) : (
        <Button block onClick={() => setIsSigning(true)}>
          ✍️ Assinar documento
        </Button>
      )}
      {isStale && (
        <Notice tone="warn">
          O documento foi alterado após a assinatura. Assine novamente antes de gerar o PDF final.
        </Notice>
      )}
      <CardNote>
        Esta assinatura é uma representação visual inserida no documento. Para assinatura eletrônica
        certificada, assine o PDF por plataforma externa aceita. Sem assinatura, o documento mantém espaço
        limpo para assinatura manual.
      </CardNote>
      <Button block isBusy={isWorking} onClick={download}>
        {isWorking ? 'Gerando PDF…' : 'Baixar Memorial Premium (PDF)'}
      </Button>
      <Outcome state={job.state} />
      <ExportAlert title="Memorial Premium" job={job} />
      <SignaturePad
        open={isSigning}
        signerName={info.tecnico || undefined}
        onCancel={() => setIsSigning(false)}
        onSave={(dataUrl, target) => {
          // Signs this document whichever target was chosen; 'profile' additionally stores the
          // image. The new signature carries the current fingerprint, which also ends the warning
          // about a changed document.
          sign(dataUrl);
          setIsSigning(false);
          if (target === 'profile') saveProfileSignature(dataUrl);
        }}
      />
    </ExportCard>
  );
}

interface GivenSignatureProps {
  image: string;
  onRenew: () => void;
  onRemove: () => void;
}

/**
 * Shown only while the signature matches the document. Renewing merely opens the pad, so
 * cancelling there keeps the present signature, whereas removing drops it at once.
 */
function GivenSignature({ image, onRenew, onRemove }: GivenSignatureProps) {
  return (
    <div className={styles.signature}>
      <img src={image} alt="Assinatura" />
      <p>Assinatura visual do responsável técnico.</p>
      <div>
        <Button variant="quiet" onClick={onRenew}>
          Refazer
        </Button>
        <Button variant="quiet" onClick={onRemove}>
          Remover
        </Button>
      </div>
    </div>
  );
}

interface VisualSignature {
  dataUrl: string;
  /**
   * The facts as they stood at the signing or, for a stored signature, when the card was mounted.
   */
  fingerprint: string;
  /** Absent for a stored signature: nobody knows when it was given for this document. */
  signedAt?: string;
}

/** A signature holds only for the facts it was given for. */
function useVisualSignature(polygon: MemorialModel, info: PropertyInfo, companyInfo: CompanyInfo) {
  // Recomputed when either object is replaced. A vertex changed in place would go unnoticed and
  // leave the signature standing.
  const fingerprint = useMemo(() => computeSignatureFingerprint(polygon, info), [polygon, info]);
  // Runs only at mount, so a stored signature is taken as given for the facts of that moment.
  // Another companyInfo passed later doesn't bring in its image.
  const [signed, setSigned] = useState<VisualSignature | undefined>(() => {
    const dataUrl = resolveSignatureDataUrl(companyInfo);
    return dataUrl ? { dataUrl, fingerprint } : undefined;
  });
  // A signature that no longer matches stays in the state, so undoing the change revives it:
  // signed at an area of 10, it is withheld at 10.5 and returns with 10.
  const valid = signed?.fingerprint === fingerprint ? signed : undefined;
  // Without a signature both signed and valid are undefined, so isStale is false; it becomes true
  // only for one that was given and no longer matches.
  return {
    signature: valid?.dataUrl,
    signedAt: valid?.signedAt,
    isStale: signed !== valid,
    // Takes the fingerprint of the current render and the local time, stored as finished text in
    // Brazilian notation.
    sign: (dataUrl: string) =>
      setSigned({ dataUrl, fingerprint, signedAt: new Date().toLocaleString('pt-BR') }),
    forget: () => setSigned(undefined),
  };
}

/** Changes with every fact that a signer vouches for; a signature given for another one no longer holds. */
export function computeSignatureFingerprint(
  { area, perimeter, vertices }: MemorialModel,
  { proprietario, matricula, tecnico, crea, art }: PropertyInfo,
): string {
  // An undefined field counts the same as a blank one, so passing from one to the other doesn't
  // void a signature.
  const texts = [proprietario, matricula, tecnico, crea, art].map((text) => text ?? '');
  // Three decimals keep tiny differences from calculation out of it: 100.0001 and 100.0004 both
  // become 100.000, while 100.001 counts as a move. The order of the vertices counts as well.
  const positions = vertices.map(({ e, n, h }) => [e, n, h].map((metres) => metres.toFixed(3)).join(','));
  // The separators keep neighbouring values apart; without them 'AB' and 'C' would read the same
  // as 'A' and 'BC'. A field added here voids signatures whenever it changes.
  return [...texts, area.toFixed(4), perimeter.toFixed(4), vertices.length, positions.join('|')].join('§');
}

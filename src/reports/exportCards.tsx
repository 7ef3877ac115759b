/*
 * Shows the cards that export a survey as a SIGEF spreadsheet, a SIGEF memorial and a styled
 * memorial with a visual signature. The two SIGEF cards build a document context, check it on each
 * render and enable their buttons only when the check passes; the third has no such check. A click
 * hands a job a function that makes the file, and the card shows the job's state and alert.
 * Choices made for the spreadsheet leave through onChange, and the memorial card takes such data
 * as `sigef`. The signature is tied to a fingerprint of the signed facts, so changing them
 * withdraws it.
 */
import { type ReactNode, useMemo, useState } from 'react';
import {
  buildDocumentContext,
  type DocumentContext,
  type DocumentContextRequest,
} from '../core/documentContext';
import { buildFileSlug, sanitizeFileBase } from '../core/fileNames';
import { countOf } from '../core/format';
import {
  type CompanyInfo,
  emptySigefData,
  type MemorialModel,
  type PropertyInfo,
  type SigefData,
} from '../core/records';
import { odsMediaType, sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../core/sigefSheet';
import { ExportAlert, ExportStatus } from '../delivery/exportFeedback';
import { type ExportJobState, useExportJob } from '../delivery/useExportJob';
import { exportMemorialSigefPdfWithFallback, renderMemorialPdf } from '../documents/exportMemorials';
import { renderMemorialSigefHtml, renderMemorialSigefText } from '../documents/memorialSigef';
import { checkMemorialSigefReadiness, pickMemorialSigefData } from '../documents/memorialSigefReadiness';
import type { FileDelivery } from '../platform/deliverFile';
import { tellFailure } from '../platform/failureText';
import { recordToolUsage } from '../platform/usageLog';
import type { PlanThemeKey } from '../print/planThemes';
import { resolveSignatureDataUrl, saveProfileSignature } from '../project/signature';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { SelectField, TextField } from '../ui/Field';
import { Icon, type IconName } from '../ui/icons';
import { Notice } from '../ui/Notice';
import { SignaturePad } from '../ui/SignaturePad';
import { countBlankNeighbours } from './ExportChecklist';
import {
  computeSignatureFingerprint,
  describeHeights,
  describeLimitTypes,
  describePositioning,
  describeRegistryCode,
  describeSigefIssue,
  listPendingItems,
  memorialPremiumTemplates,
} from './exportCardFacts';
import styles from './exportCards.module.css';
import { buildSigefOds, checkSigefOdsRequirements } from './sigefOds';
import { listSigefGaps } from './sigefRows';

type SurveyProps = Pick<DocumentContextRequest, 'polygon' | 'info' | 'parsedData' | 'companyInfo'>;

/**
 * Takes the survey apart because the cards collect it with a rest pattern, which makes a new
 * object on each render. Depending on the four members keeps the context until one of them is
 * replaced; depending on the object would rebuild it every time.
 */
function useDocumentContext({ polygon, info, parsedData, companyInfo }: SurveyProps) {
  return useMemo(
    () => buildDocumentContext({ polygon, info, parsedData, companyInfo }),
    [polygon, info, parsedData, companyInfo],
  );
}

interface ExportCardProps {
  icon: IconName;
  title: string;
  sub: string;
  children: ReactNode;
}

function ExportCard({ icon, title, sub, children }: ExportCardProps) {
  return (
    <Card>
      <header className={styles.head}>
        <Icon name={icon} size={28} />
        <div>
          <h3>{title}</h3>
          <p>{sub}</p>
        </div>
      </header>
      {children}
    </Card>
  );
}

/**
 * The caller decides both `isReady` and `items`, and the two are independent: a document may be
 * ready and still have items to list.
 */
interface ReadinessProps {
  isReady: boolean;
  /** Stands over the items. */
  title: string;
  items: string[];
  context: DocumentContext;
}

/** What is missing, or that nothing is. */
function Readiness({ isReady, title, items, context }: ReadinessProps) {
  // Ready with items left is a real case: the spreadsheet can be downloaded while SIGEF still
  // lacks something in it. Then the list is shown instead of the ready line.
  if (isReady && items.length === 0) {
    // Blank neighbours do not hold up the document, so they are only counted in the ready line.
    // With a count of 0 the expression below is false, which React renders as nothing.
    const blankCount = countBlankNeighbours(context);
    return (
      <p className={styles.ready}>
        <Icon name="check-circle" size={18} strokeWidth={2.2} />
        Pronto para gerar{blankCount > 0 && `, com ${countOf(blankCount, 'confrontante')} em branco`}
      </p>
    );
  }
  // Not ready, but with nothing to name: a heading over an empty list would tell the user nothing.
  if (items.length === 0) return null;
  return (
    <div className={styles.pending}>
      <strong>{title}</strong>
      <ul>
        {items.map((item, i) => (
          <li key={i}>{item}</li>
        ))}
      </ul>
    </div>
  );
}

/** The card's own state line: the button already says that it works. */
function Outcome({ state }: { state: ExportJobState }) {
  return state === 'working' ? null : <ExportStatus state={state} />;
}

/**
 * The empty value comes first and stands for no choice yet, so a field not filled in shows
 * "Selecionar..." rather than the first code.
 */
const codeOptions = (codes: readonly string[]) => [
  { value: '', label: 'Selecionar...' },
  ...codes.map((code) => ({ value: code, label: code })),
];
/**
 * Both lists are built once when the module loads, as the codes do not depend on the survey.
 */
const methodOptions = codeOptions(sigefPositioningMethodCodes);
const limitOptions = codeOptions(sigefBoundaryTypeCodes);

/**
 * The star is only a sign for the reader. Whether the download is possible is decided by the
 * requirements check, so a field that becomes optional has to change in both places.
 */
function Required({ children }: { children: ReactNode }) {
  return (
    <>
      {children} <span className={styles.required}>*</span>
    </>
  );
}

interface SigefOdsCardProps extends SurveyProps {
  /** Read once, when the card is first shown. */
  initial?: SigefData;
  /**
   * Receives the complete data after each change, not just the field that changed.
   */
  onChange?: (data: SigefData) => void;
}

/**
 * The card keeps the SIGEF choices in its own state and tells the parent of each change.
 * Requirements, hints and gaps are worked out again from that state on every render, so the list
 * of pending items and the button follow the typing without an effect.
 */
export function SigefOdsCard({ initial, onChange, ...survey }: SigefOdsCardProps) {
  const [sigef, setSigef] = useState(initial ?? emptySigefData);
  // This job words its own failure, and the card shows the text in a Notice; the jobs of the other
  // cards are handed to ExportAlert instead.
  const job = useExportJob((error) => tellFailure(error, 'Erro ao gerar planilha SIGEF.'));
  const context = useDocumentContext(survey);
  // Judges the same context and choices that buildSigefOds gets below, so the button is enabled
  // for just the data that goes into the file.
  const requirements = checkSigefOdsRequirements(context, sigef);
  const heightNote = describeHeights(context.vertices, survey.parsedData.format);
  // Takes the field first and returns the handler for its value, so change('cns') can be passed
  // straight to an input. The new object is built once, which gives the state and the parent the
  // same data.
  const change = (field: keyof SigefData) => (value: string) => {
    const next = { ...sigef, [field]: value };
    setSigef(next);
    onChange?.(next);
  };
  // Usage is recorded at the click, before the file is made, so an attempt that fails is counted
  // too.
  const download = () => {
    recordToolUsage('export', 'sigef_ods', 'download', { label: 'Planilha SIGEF ODS' });
    // The spreadsheet is built inside the function given to the job, so a failure while building
    // rejects there and not in the click handler.
    void job.start(async () => ({
      filename: `planilha-sigef-${sanitizeFileBase(survey.info.nomeImovel)}.ods`,
      mimeType: odsMediaType,
      data: await buildSigefOds(context, sigef),
    }));
  };
  const isWorking = job.state === 'working';
  return (
    <ExportCard
      icon="layers"
      title="Planilha SIGEF ODS"
      sub="Preenche automaticamente o modelo oficial do SIGEF"
    >
      <TextField
        label={<Required>CNS do Cartório</Required>}
        placeholder="Ex.: 0024237"
        value={sigef.cns}
        onChange={change('cns')}
        hint={describeRegistryCode(sigef.cns)}
      />
      <SelectField
        label={<Required>Método de Posicionamento</Required>}
        value={sigef.metodoPosicionamento}
        options={methodOptions}
        onChange={change('metodoPosicionamento')}
        hint={describePositioning(context.vertices)}
      />
      <SelectField
        label={<Required>Tipo de Limite</Required>}
        value={sigef.tipoLimite}
        options={limitOptions}
        onChange={change('tipoLimite')}
        hint={describeLimitTypes(context.segments)}
      />
      <TextField
        label="SNCR / Código INCRA (opcional)"
        placeholder="Ex.: PA-150220-000001-X"
        value={sigef.sncr}
        onChange={change('sncr')}
      />
      <Readiness
        isReady={requirements.pronto}
        {...(requirements.pronto
          ? {
              title: 'A planilha pode ser baixada, mas para o SIGEF ainda falta nela:',
              items: listSigefGaps(context, sigef),
            }
          : {
              title: 'Complete os dados SIGEF antes de gerar a planilha',
              items: listPendingItems(requirements, describeSigefIssue),
            })}
        context={context}
      />
      {heightNote && <p className={styles.note}>{heightNote}</p>}
      {job.alert && <Notice tone="error">{job.alert}</Notice>}
      <Button block disabled={!requirements.pronto} isBusy={isWorking} onClick={download}>
        {isWorking ? 'Gerando…' : 'Baixar Planilha SIGEF (.ODS)'}
      </Button>
      <Outcome state={job.state} />
    </ExportCard>
  );
}

/** `sigef` is what was chosen for the spreadsheet. */
export function MemorialSigefCard({ sigef, ...survey }: SurveyProps & { sigef: SigefData }) {
  // The PDF has a job of its own, while HTML and TXT share the second one. The progress of the PDF
  // thus never shows in the state line of the text formats, or the other way round.
  const pdf = useExportJob();
  const text = useExportJob();
  const context = useDocumentContext(survey);
  // The same picked data goes to the check and to all three renderers, so what was found complete
  // is what gets written.
  const provided = pickMemorialSigefData(context, sigef);
  const readiness = checkMemorialSigefReadiness(context, provided);
  // One path for the three formats. The extension ends up in the usage id, the label and the file
  // name: 'pdf' gives memorial_sigef_pdf, "Memorial SIGEF PDF" and a name ending in .pdf.
  const download = (
    job: typeof pdf,
    extension: 'pdf' | 'html' | 'txt',
    mimeType: string,
    make: () => FileDelivery['data'] | Promise<FileDelivery['data']>,
  ) => {
    recordToolUsage('export', `memorial_sigef_${extension}`, 'download', {
      label: `Memorial SIGEF ${extension.toUpperCase()}`,
    });
    // `make` may return its data directly, as a renderer of plain text can, or a promise of it;
    // the await inside takes both.
    void job.start(async () => ({
      filename: `memorial-sigef-${sanitizeFileBase(survey.info.nomeImovel)}.${extension}`,
      mimeType,
      data: await make(),
    }));
  };
  const isWorking = pdf.state === 'working';
  return (
    <ExportCard icon="document" title="Memorial SIGEF/INCRA" sub="Padrão INCRA, gerado automaticamente">
      <Readiness
        isReady={readiness.pronto}
        title="Campos obrigatórios ausentes"
        items={listPendingItems(readiness, ({ motivo }) => motivo)}
        context={context}
      />
      <Button
        block
        disabled={!readiness.pronto}
        isBusy={isWorking}
        onClick={() =>
          download(pdf, 'pdf', 'application/pdf', () => exportMemorialSigefPdfWithFallback(context, provided))
        }
      >
        {isWorking ? 'Gerando PDF…' : 'Baixar PDF'}
      </Button>
      <Outcome state={pdf.state} />
      <div className={styles.pair}>
        <Button
          disabled={!readiness.pronto}
          onClick={() =>
            download(text, 'html', 'text/html', () => renderMemorialSigefHtml(context, provided))
          }
        >
          Baixar HTML
        </Button>
        <Button
          disabled={!readiness.pronto}
          onClick={() =>
            download(text, 'txt', 'text/plain', () => renderMemorialSigefText(context, provided))
          }
        >
          Baixar TXT
        </Button>
      </div>
      <Outcome state={text.state} />
      <ExportAlert title="Memorial SIGEF/INCRA" job={pdf} />
      <ExportAlert title="Memorial SIGEF/INCRA" job={text} />
    </ExportCard>
  );
}

interface MemorialPremiumCardProps {
  polygon: MemorialModel;
  info: PropertyInfo;
  coordSystem: string;
  companyInfo: CompanyInfo;
}

/**
 * The download stays possible without a signature and with an outdated one. In both cases
 * useVisualSignature returns no image, so the PDF is made unsigned rather than with a signature
 * given for other facts.
 */
export function MemorialPremiumCard({ polygon, info, coordSystem, companyInfo }: MemorialPremiumCardProps) {
  const [template, setTemplate] = useState<PlanThemeKey>(memorialPremiumTemplates[0].key);
  const { signature, signedAt, isStale, sign, forget } = useVisualSignature(polygon, info, companyInfo);
  // Opens the pad for a first signature and for a new one alike. The old signature stays in place
  // until another is saved, so cancelling loses nothing.
  const [isSigning, setIsSigning] = useState(false);
  const job = useExportJob();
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
        <div className={styles.signature}>
          <img src={signature} alt="Assinatura" />
          <p>Assinatura visual do responsável técnico.</p>
          <div>
            <Button variant="quiet" onClick={() => setIsSigning(true)}>
              Refazer
            </Button>
            <Button variant="quiet" onClick={forget}>
              Remover
            </Button>
          </div>
        </div>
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
      <p className={styles.note}>
        Esta assinatura é uma representação visual inserida no documento. Para assinatura eletrônica
        certificada, assine o PDF por plataforma externa aceita. Sem assinatura, o documento mantém espaço
        limpo para assinatura manual.
      </p>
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
          // The signature counts for this document whatever the target is; 'profile' stores it in
          // addition, for later use.
          sign(dataUrl);
          setIsSigning(false);
          if (target === 'profile') saveProfileSignature(dataUrl);
        }}
      />
    </ExportCard>
  );
}

/**
 * Keeps the image together with the facts it was given for. Without the fingerprint nobody could
 * tell later whether it still applies.
 */
interface VisualSignature {
  dataUrl: string;
  fingerprint: string;
  /** Absent for a stored signature: nobody knows when it was given for this document. */
  signedAt?: string;
}

/** A signature holds only for the facts it was given for. */
function useVisualSignature(polygon: MemorialModel, info: PropertyInfo, companyInfo: CompanyInfo) {
  // Compared as text, so a new model or info object with the same facts leaves the signature
  // valid; the memo only saves the work of joining all the positions again.
  const fingerprint = useMemo(() => computeSignatureFingerprint(polygon, info), [polygon, info]);
  // The initializer runs on the first render only. A stored signature is taken as given for the
  // facts of that moment, and a later change of companyInfo does not bring in another one.
  const [signed, setSigned] = useState<VisualSignature | undefined>(() => {
    const dataUrl = resolveSignatureDataUrl(companyInfo);
    return dataUrl ? { dataUrl, fingerprint } : undefined;
  });
  // No signature at all is not an outdated one, so the warning stays away until something has been
  // signed.
  const isStale = signed !== undefined && signed.fingerprint !== fingerprint;
  // An outdated signature is hidden, not deleted. If the facts return to what they were, say after
  // a height is corrected back, the fingerprints match again and the signature reappears with its
  // time.
  return {
    signature: isStale ? undefined : signed?.dataUrl,
    signedAt: isStale ? undefined : signed?.signedAt,
    isStale,
    // Signing ties the image to the facts as they stand in this render, which also ends the
    // outdated state. The time is written as text in the Brazilian form, ready for the document.
    sign: (dataUrl: string) =>
      setSigned({ dataUrl, fingerprint, signedAt: new Date().toLocaleString('pt-BR') }),
    // Clears only the state of this card; a signature kept in the profile is not touched here.
    forget: () => setSigned(undefined),
  };
}

/*
 * Lets the user choose a kind of recipient and makes the ZIP for it. The screen works out once
 * which optional data the project has, and passes that to every card to sort its files. Selecting
 * a card only opens it; generating runs the builder inside the export job, which gets the finished
 * ZIP, while the rest of the result stays in state for the notices about what failed. One job, one
 * progress and one result serve all packages, so the screen also remembers which package they
 * belong to.
 */
import { useEffect, useMemo, useState } from 'react';
import { buildDocumentContext } from '../core/documentContext';
import { packageFileName } from '../core/fileNames';
import type { SigefData } from '../core/records';
import { buildZipBlob } from '../core/zip';
import { ExportAlert } from '../delivery/exportFeedback';
import { useExportJob } from '../delivery/useExportJob';
import { recordToolUsage } from '../platform/usageLog';
import { summarizeGnssQuality } from '../quality/gnssQuality';
import { BackButton } from '../ui/BackButton';
import { Icon } from '../ui/icons';
import { MobileFrame } from '../ui/MobileFrame';
import { Chip, Notice } from '../ui/Notice';
import { DeliveryPackageCard } from './DeliveryPackageCard';
import styles from './DeliveryPackageScreen.module.css';
import { buildDeliveryPackage, type DeliveryPackageResult } from './deliveryPackage';
import { type DeliveryPreset, type DeliveryPresetId, deliveryPackagePresets } from './deliveryPresets';
import type { ExportProject } from './exportProject';
import { checkSigefOdsRequirements } from './sigefOds';

/**
 * The project's own fields come in as props beside these two; the component gathers them again
 * with a rest pattern and passes them on as one project.
 */
interface DeliveryPackageScreenProps extends ExportProject {
  sigefProvided?: SigefData;
  onBack: () => void;
}

/** One ZIP for one kind of recipient. */
export function DeliveryPackageScreen({ sigefProvided, onBack, ...project }: DeliveryPackageScreenProps) {
  const [selectedId, setSelectedId] = useState<DeliveryPresetId>();
  // Kept apart from the selection: while one package is being made the user may open another card,
  // and the progress and outcome must stay with the first.
  const [generated, setGenerated] = useState<DeliveryPreset>();
  const [progress, setProgress] = useState(0);
  // The entries are left out: they are the contents of the ZIP and are needed only until it is
  // packed.
  const [result, setResult] = useState<Omit<DeliveryPackageResult, 'entries'>>();
  const job = useExportJob();
  const has = useAvailableData(project, sigefProvided);
  const { photos, info } = project;

  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, when the screen opens
  useEffect(() => {
    // The flags are those of the moment the screen opens; later changes of the project aren't
    // counted again.
    recordToolUsage('export', 'delivery_package_page', 'open', {
      label: 'Tela Pacote de Entrega',
      metadata: { photos: photos.size, hasGnss: has.gnss, hasSigef: has.sigef },
    });
  }, []);

  const generatePackage = (pkg: DeliveryPreset) => {
    // One tool id per package, so that usage is counted for each kind of recipient.
    const toolId = `delivery_package_${pkg.id}`;
    recordToolUsage('export', toolId, 'generate', { label: `Gerar pacote ${pkg.label}` });
    recordToolUsage('export', toolId, 'download', {
      label: `Pacote ${pkg.label}`,
      metadata: { hasPhotos: has.photos, hasGnss: has.gnss, hasSigef: has.sigef },
    });
    // The preset object itself is kept, and the list below compares it by identity to find the
    // card that shows the job's state. This works because the cards are drawn from the same
    // constant list.
    setGenerated(pkg);
    setProgress(0);
    // The notices on failed files speak of the former ZIP and must not stand beside the new one.
    setResult(undefined);
    void job.start(async () => {
      // `pkg` and the callback are added to the project's fields. Of what comes back, `entries`
      // goes into the ZIP and the rest feeds the notices below.
      const { entries, ...rest } = await buildDeliveryPackage({
        ...project,
        pkg,
        sigefProvided,
        onProgress: setProgress,
      });
      setResult(rest);
      return {
        filename: packageFileName(info.nomeImovel, pkg.id),
        mimeType: 'application/zip',
        data: buildZipBlob(entries),
      };
    });
  };

  return (
    <MobileFrame outerBg="#060f1e">
      <div className={styles.screen}>
        <header className={styles.header}>
          <BackButton
            onClick={() => {
              recordToolUsage('export', 'delivery_back', 'navigate', { label: 'Voltar a exportacao' });
              onBack();
            }}
          >
            Voltar à Exportação
          </BackButton>
          <h1>Pacote de Entrega</h1>
          <p>Escolha o destino e gere os arquivos correspondentes</p>
        </header>
        <AvailableDataBand photoCount={photos.size} hasGnss={has.gnss} />
        <main className={styles.list}>
          <p className={styles.hint}>Toque no pacote para ver os arquivos incluídos</p>
          {deliveryPackagePresets.map((pkg) => (
            <DeliveryPackageCard
              key={pkg.id}
              pkg={pkg}
              selected={pkg.id === selectedId}
              hasPhotos={has.photos}
              hasGnss={has.gnss}
              hasSigef={has.sigef}
              isGenerating={job.state === 'working'}
              progress={progress}
              outcome={pkg === generated ? job.state : 'idle'}
              onSelect={() => {
                recordToolUsage('export', `delivery_package_${pkg.id}`, 'select', {
                  label: `Selecionar pacote ${pkg.label}`,
                });
                setSelectedId(pkg.id);
              }}
              onGenerate={() => generatePackage(pkg)}
            />
          ))}
          {result?.sigefError && (
            <Notice tone="error">
              <strong>Erro ao gerar Planilha SIGEF</strong>
              <p>{result.sigefError}</p>
              <p>
                O restante do ZIP foi gerado. Foi incluído <b>PENDENCIAS-SIGEF.txt</b> com o detalhe do erro.
              </p>
            </Notice>
          )}
          {result && result.failedFiles.length > 0 && (
            <Notice tone="error">
              <strong>O ZIP saiu sem: {result.failedFiles.join(', ')}</strong>
              <p>Não foi possível gerar esse conteúdo agora. Tente novamente.</p>
            </Notice>
          )}
          <ExportAlert title={generated?.label ?? ''} job={job} />
        </main>
      </div>
    </MobileFrame>
  );
}

function useAvailableData(
  { polygon, info, parsedData, companyInfo, photos }: ExportProject,
  sigefProvided: SigefData | undefined,
) {
  // The summary goes through the survey's points, so it is made again only when they change, not
  // at every step of the progress.
  const gnss = useMemo(() => summarizeGnssQuality(parsedData.points).hasGnssData, [parsedData.points]);
  // SIGEF data counts as available only when it was provided and the requirements check calls it
  // ready. Data that is there but incomplete gives false, and the files that depend on it are
  // listed as absent. With none provided the document context isn't even built.
  const sigef = useMemo(
    () =>
      sigefProvided !== undefined &&
      checkSigefOdsRequirements(
        buildDocumentContext({ polygon, info, parsedData, companyInfo }),
        sigefProvided,
      ).pronto,
    [polygon, info, parsedData, companyInfo, sigefProvided],
  );
  return { photos: photos.size > 0, gnss, sigef };
}

function AvailableDataBand({ photoCount, hasGnss }: { photoCount: number; hasGnss: boolean }) {
  // Counts read 0 as "Sem fotos", 1 as "1 foto" and 3 as "3 fotos".
  return (
    <div className={styles.band}>
      <span>Status</span>
      <Chip tone={photoCount > 0 ? 'success' : 'neutral'}>
        <Icon name="camera" size={17} />
        {photoCount > 0 ? `${photoCount} ${photoCount === 1 ? 'foto' : 'fotos'}` : 'Sem fotos'}
      </Chip>
      <hr />
      <Chip tone={hasGnss ? 'info' : 'neutral'}>
        <Icon name="gnss" size={17} />
        {hasGnss ? 'Dados GNSS' : 'Sem GNSS'}
      </Chip>
    </div>
  );
}

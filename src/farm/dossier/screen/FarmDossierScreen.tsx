import { useEffect, useMemo } from 'react';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { formatFileDay } from '../../../core/format/fileNames';
import { countOf, formatDecimal } from '../../../core/format/format';
import { deliverFile } from '../../../platform/device/deliverFile';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { Button } from '../../../ui/Button';
import { FullScreen } from '../../alertsCenter/FullScreen';
import { farmFeature, measureHa } from '../../farmFeatures';
import type { WatchedFarm } from '../../farmRecords';
import { nameProperty } from '../../farmTexts';
import { buildClimateCsv, type ClimateSummary } from '../../sources/climate';
import { dossierSourcesLine } from '../dossierSourceNames';
import { DossierAptitudeCard } from './DossierAptitudeCard';
import { DossierCertificatesCard } from './DossierCertificatesCard';
import { DossierClimateCard } from './DossierClimateCard';
import { DossierFireCard } from './DossierFireCard';
import { DossierMiningCard } from './DossierMiningCard';
import { DossierNdviCard } from './DossierNdviCard';
import { DossierSoilCard } from './DossierSoilCard';
import { DossierWarehousesCard } from './DossierWarehousesCard';
import styles from './dossier.module.css';
import { type DossierPdfOrder, useDossierPdf } from './useDossierPdf';
import { useDossierSources } from './useDossierSources';
import { WatchButton } from './WatchButton';

interface FarmDossierScreenProps {
  feature: PublicFeature;
  onClose: () => void;
  /** Goes on to memorial and plan with this property. */
  onGenerateDocs?: () => void;
  /** Where the property is known from the list of watched farms, and not from a map. */
  watched?: WatchedFarm;
}

/** Public data about one property: what lies on it, what grows there, and where its certificates are issued. */
export function FarmDossierScreen({
  feature: shown,
  onClose,
  onGenerateDocs,
  watched,
}: FarmDossierScreenProps) {
  // Registries of certified parcels declare no area; that of a watched farm's coarse outline would be another.
  const feature = useMemo(
    () => (watched ? shown : { ...shown, areaHa: shown.areaHa ?? measureHa(shown.geometry) }),
    [shown, watched],
  );
  const sources = useDossierSources(feature, watched);
  const pdf = useDossierPdf(feature, sources);
  const { sourceId } = feature;
  useEffect(() => {
    recordToolUsage('satellite', 'farm_dossier', 'open', {
      label: 'Dossiê da fazenda',
      metadata: { source: sourceId },
    });
  }, [sourceId]);

  return (
    <FullScreen
      overline="Dossiê da fazenda"
      title={nameProperty(feature).titulo}
      note={describeOrigin(feature)}
      closeLabel="Fechar dossiê"
      onClose={onClose}
      aside={watched ? undefined : <WatchButton key={feature.id} feature={feature} />}
      footer={
        <>
          <PdfOrder pdf={pdf} />
          {onGenerateDocs && feature.isUsableAsProject && (
            <Button onClick={onGenerateDocs}>📐 Memorial &amp; planta</Button>
          )}
        </>
      }
    >
      <DossierMiningCard source={sources.mining} />
      <DossierClimateCard source={sources.climate} onCsv={downloadClimateCsv} />
      <DossierSoilCard source={sources.soil} />
      <DossierAptitudeCard source={sources.aptitude} />
      <DossierNdviCard source={sources.ndvi} />
      <DossierFireCard source={sources.fire} />
      <DossierWarehousesCard source={sources.warehouses} />
      <DossierCertificatesCard />
      <p className={styles.sources}>{dossierSourcesLine}</p>
    </FullScreen>
  );
}

/** Its code, the registry that it comes from, and its area, as far as they are known. */
function describeOrigin(feature: PublicFeature): string {
  const { codigo, sourceLabel } = nameProperty(feature);
  const { areaHa } = feature;
  const area = areaHa === undefined ? '' : `${formatDecimal(areaHa, 1)} ha`;
  return [codigo, sourceLabel, area].filter(Boolean).join(' · ');
}

function downloadClimateCsv(summary: ClimateSummary) {
  recordToolUsage('satellite', 'farm_dossier_csv', 'download', { label: 'CSV clima do dossiê' });
  void deliverFile({
    filename: `clima-fazenda-${formatFileDay()}.csv`,
    mimeType: 'text/csv',
    data: `\uFEFF${buildClimateCsv(summary)}`,
  });
}

/** The button for the printed dossier, and what has become of the order. */
function PdfOrder({ pdf }: { pdf: DossierPdfOrder }) {
  return (
    <>
      {pdf.hasFailed && (
        <p role="alert" className={styles.failure}>
          Não foi possível gerar o relatório em PDF. Tente de novo.
        </p>
      )}
      {pdf.awaitedCount > 0 ? (
        <>
          <p role="status">O relatório espera a resposta de {countOf(pdf.awaitedCount, 'fonte')}…</p>
          <Button onClick={pdf.makeWithoutWaiting}>Gerar sem esperar</Button>
        </>
      ) : (
        <Button variant="primary" disabled={pdf.isBusy} onClick={pdf.downloadDossierPdf}>
          {pdf.isBusy ? 'Gerando…' : '📄 Relatório em PDF'}
        </Button>
      )}
    </>
  );
}

/** The dossier of a watched farm, also where no map has its outline. */
export function WatchedFarmDossier({ farm, onClose }: { farm: WatchedFarm; onClose: () => void }) {
  const feature = useMemo(() => farmFeature(farm), [farm]);
  return <FarmDossierScreen feature={feature} watched={farm} onClose={onClose} />;
}

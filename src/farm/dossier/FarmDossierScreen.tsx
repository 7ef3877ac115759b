/*
 * Shows the dossier of one property over the full screen and offers it as a PDF report. A property
 * comes in either as a feature given by the caller or as a watched farm, which the wrapper at the
 * end first turns into a feature. That feature goes to the hook that loads the sources, and the
 * resulting object feeds both the cards on the screen and the hook that makes the report. The
 * footer only reflects the report's state: failed, waiting for sources, being made or ready to
 * order.
 */
import { useEffect, useMemo } from 'react';
import { formatFileDay } from '../../core/fileNames';
import { countOf, formatDecimal } from '../../core/format';
import type { PublicFeature } from '../../core/publicFeature';
import { deliverFile } from '../../platform/deliverFile';
import { recordToolUsage } from '../../platform/usageLog';
import { Button } from '../../ui/Button';
import { FullScreen } from '../FullScreen';
import { farmFeature, measureHa } from '../farmFeatures';
import { nameProperty } from '../farmTexts';
import { buildClimateCsv, type ClimateSummary, climateFigureDays } from '../sources/climate';
import { warehouseRadiusKm } from '../sources/warehouses';
import type { WatchedFarm } from '../watchlist';
import styles from './dossier.module.css';
import {
  DossierAptitudeCard,
  DossierCertificatesCard,
  DossierClimateCard,
  DossierFireCard,
  DossierMiningCard,
  DossierNdviCard,
  DossierSoilCard,
  DossierWarehousesCard,
} from './dossierCards';
import { DossierSection, SourceSection } from './dossierParts';
import { dossierSourcesLine } from './dossierSourceNames';
import { useDossierPdf } from './useDossierPdf';
import { type DossierSources, useDossierSources } from './useDossierSources';
import { WatchButton } from './WatchButton';

/**
 * The presence of watched changes three things: the area stays as the feature declares it, the
 * button for watching is not offered, and the sources hook receives the farm along with the
 * feature.
 */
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
  const { titulo, codigo } = nameProperty(feature);
  // Thanks to the memo above, both hooks get the same object from render to render while the props
  // stay the same. A new object on each render would look like another property to any effect that
  // depends on it.
  const sources = useDossierSources(feature, watched);
  const pdf = useDossierPdf(feature, sources);
  const { sourceId, sourceLabel, areaHa } = feature;
  // Depends on the source alone, so renders caused by arriving answers do not count as further
  // openings.
  useEffect(() => {
    recordToolUsage('satellite', 'farm_dossier', 'open', {
      label: 'Dossiê da fazenda',
      metadata: { source: sourceId },
    });
  }, [sourceId]);

  // Absent parts of the note take their separator with them, while an area of 0 would still be
  // printed. The key on the watch button gives another property a fresh button instead of the
  // previous one's state. In the waiting button, detail is the browser's click count: 1 for a
  // single tap and 0 from the keyboard, so both go through.
  return (
    <FullScreen
      overline="Dossiê da fazenda"
      title={titulo}
      note={`${codigo ? `${codigo} · ` : ''}${sourceLabel}${areaHa === undefined ? '' : ` · ${formatDecimal(areaHa, 1)} ha`}`}
      closeLabel="Fechar dossiê"
      onClose={onClose}
      aside={watched ? undefined : <WatchButton key={feature.id} feature={feature} />}
      footer={
        <>
          {pdf.hasFailed && (
            <p role="alert" className={styles.failure}>
              Não foi possível gerar o relatório em PDF. Tente de novo.
            </p>
          )}
          {pdf.awaitedCount > 0 && (
            <p role="status">O relatório espera a resposta de {countOf(pdf.awaitedCount, 'fonte')}…</p>
          )}
          {pdf.awaitedCount > 0 ? (
            // This button appears under the finger that ordered the report, and ignores the second half of a double
            // tap.
            <Button onClick={({ detail }) => detail > 1 || pdf.makeWithoutWaiting()}>
              Gerar sem esperar
            </Button>
          ) : (
            <Button variant="primary" disabled={pdf.isBusy} onClick={pdf.downloadDossierPdf}>
              {pdf.isBusy ? 'Gerando…' : '📄 Relatório em PDF'}
            </Button>
          )}
          {onGenerateDocs && feature.isUsableAsProject && (
            <Button onClick={onGenerateDocs}>📐 Memorial &amp; planta</Button>
          )}
        </>
      }
    >
      <DossierSections sources={sources} />
      <p className={styles.sources}>{dossierSourcesLine}</p>
    </FullScreen>
  );
}

function downloadClimateCsv(summary: ClimateSummary) {
  recordToolUsage('satellite', 'farm_dossier_csv', 'download', { label: 'CSV clima do dossiê' });
  // The leading byte order mark tells spreadsheets that the text is UTF-8; without it the accents
  // and degree signs of the heading may come out garbled. The file holds every day of the summary,
  // also those before the period that the card draws.
  void deliverFile({
    filename: `clima-fazenda-${formatFileDay()}.csv`,
    mimeType: 'text/csv',
    data: `\uFEFF${buildClimateCsv(summary)}`,
  });
}

/**
 * Each loaded source is passed twice, to the section around the card and to the card itself, and
 * the two must be the same one. The certificates use the plain section because their card has no
 * source to wait for.
 */
function DossierSections({ sources }: { sources: DossierSources }) {
  return (
    <>
      <SourceSection
        icon="⛏"
        title="Mineração no imóvel (ANM)"
        accent="#fbbf24"
        source={sources.mining}
        lines={3}
      >
        <DossierMiningCard source={sources.mining} />
      </SourceSection>
      <SourceSection
        icon="🌦"
        title={`Clima — últimos ${climateFigureDays} dias`}
        accent="#38bdf8"
        source={sources.climate}
        lines={3}
      >
        <DossierClimateCard source={sources.climate} onCsv={downloadClimateCsv} />
      </SourceSection>
      <SourceSection icon="🟤" title="Solo" accent="#f97316" source={sources.soil} lines={3}>
        <DossierSoilCard source={sources.soil} />
      </SourceSection>
      <SourceSection
        icon="🌾"
        title="Aptidão agrícola (Embrapa)"
        accent="#facc15"
        source={sources.aptitude}
        lines={2}
      >
        <DossierAptitudeCard source={sources.aptitude} />
      </SourceSection>
      <SourceSection
        icon="🛰"
        title="NDVI — vigor da vegetação (12 meses)"
        accent="#34d399"
        source={sources.ndvi}
        lines={2}
      >
        <DossierNdviCard source={sources.ndvi} />
      </SourceSection>
      <SourceSection icon="🔥" title="Queimadas — 48h" accent="#f87171" source={sources.fire} lines={1}>
        <DossierFireCard source={sources.fire} />
      </SourceSection>
      <SourceSection
        icon="🏗"
        title={`Armazéns CONAB até ${warehouseRadiusKm} km`}
        accent="#93c5fd"
        source={sources.warehouses}
        lines={2}
      >
        <DossierWarehousesCard source={sources.warehouses} />
      </SourceSection>
      <DossierSection icon="📜" title="Certidões do imóvel — GRÁTIS na fonte" accent="#a78bfa">
        <DossierCertificatesCard />
      </DossierSection>
    </>
  );
}

/** The dossier of a watched farm, also where no map has its outline. */
export function WatchedFarmDossier({ farm, onClose }: { farm: WatchedFarm; onClose: () => void }) {
  // Built once per farm object, so that a render of the parent does not hand the screen a new
  // feature.
  const feature = useMemo(() => farmFeature(farm), [farm]);
  return <FarmDossierScreen feature={feature} watched={farm} onClose={onClose} />;
}

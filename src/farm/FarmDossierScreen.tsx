/*
 * Shows public data about one farm as a full screen of cards and turns the loaded answers into a
 * PDF. Each source has its own loader tied to the feature's id, and the same load states feed both
 * the cards and the PDF hook, so the document holds what the screen holds. A click on the PDF
 * button only places an order; an effect builds the file once the printed sources have stopped
 * loading, or at once when the user declines to wait. Opened from a map feature, the screen also
 * offers to watch the farm; opened for a watched farm, it works from the stored box and outline
 * instead.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { countOf, formatDecimal } from '../core/format';
import type { PublicFeature } from '../core/publicFeature';
import { deliverFile } from '../platform/deliverFile';
import { logClientError } from '../platform/errorLog';
import { recordToolUsage } from '../platform/usageLog';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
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
import { FullScreen } from './FullScreen';
import type { DossierSourceBlock } from './farmDossier';
import { farmFeature, measureHa } from './farmFeatures';
import { bboxCenter, geometryBbox, outlineOrBox } from './farmGeometry';
import { fetchNdviSeries } from './ndvi';
import { dossierSourcesLine } from './officialDocuments';
import { StopWatchingDialog } from './StopWatchingDialog';
import { buildClimateCsv, type ClimateSummary, fetchClimate } from './sources/climate';
import { fetchFireSpots } from './sources/fireSpots';
import { fetchLandAptitude } from './sources/landAptitude';
import { fetchMiningProcesses } from './sources/mining';
import { fetchSoil } from './sources/soil';
import { findNearbyWarehouses } from './sources/warehouses';
import { type DossierLoadState, useDossierLoader } from './useDossierLoader';
import { isFarmWatched, type WatchedFarm, watchFarm } from './watchlist';

interface FarmDossierScreenProps {
  feature: PublicFeature;
  onClose: () => void;
  /** Goes on to memorial and plan with this property. */
  onGenerateDocs?: () => void;
  /** Where the property is known from the list of watched farms, and not from a map. */
  watched?: WatchedFarm;
}

/** The first attribute that is there, even when it is empty. */
const firstText = (...values: unknown[]) => String(values.find((value) => value != null) ?? '');

/**
 * Sanitized attributes are read first, and the raw `nome_area` is the only raw one consulted. With
 * no code attribute at all, `codigo` becomes an empty string, which the screen's note tests for
 * before it prints the separator.
 */
function nameFarm({ sanitizedProperties: shown, properties, sourceLabel }: PublicFeature) {
  return {
    titulo: firstText(shown.nome_area, shown.nome, properties.nome_area, shown.nome_imovel, sourceLabel),
    codigo: firstText(shown.cod_imovel, shown.codigo_imovel, shown.parcela_codigo, shown.parcela_co),
  };
}

/** Each source loads and shows by itself. */
function useDossierSources({ id, geometry }: PublicFeature, watched?: WatchedFarm) {
  // The stored box of a watched farm wins, since its feature may carry no outline to measure.
  // Without a box there is no center either, and each loader that needs a place then gets the
  // empty value instead of sending a request.
  const box = useMemo(() => watched?.bbox ?? geometryBbox(geometry), [geometry, watched]);
  const center = box && bboxCenter(box);
  return {
    mining: useDossierLoader(
      id,
      () => box && fetchMiningProcesses(watched ? outlineOrBox(watched) : geometry),
    ),
    climate: useDossierLoader(id, () => center && fetchClimate(center.lat, center.lon)),
    soil: useDossierLoader(id, () => center && fetchSoil(center.lat, center.lon)),
    aptitude: useDossierLoader(id, () => center && fetchLandAptitude(center.lat, center.lon)),
    ndvi: useDossierLoader(id, async () => {
      // The series brings its own `fetchedAt`, so it is wrapped here into the shape of data, age
      // and staleness. An empty result passes through unwrapped.
      const series = await fetchNdviSeries(geometry);
      return series && { data: series, fetchedAt: series.fetchedAt, stale: false };
    }),
    fire: useDossierLoader(id, () => box && fetchFireSpots(box)),
    warehouses: useDossierLoader(id, () => center && findNearbyWarehouses(center.lat, center.lon)),
  };
}

/** What the document is told of a source: an empty answer is one, with its own age. */
function toBlock<Data>(source: DossierLoadState<Data>): DossierSourceBlock<Data> {
  // Any other state, loading included, becomes undefined, so the document can tell a source
  // without an answer from one that answered with nothing.
  if (source.state !== 'ok' && source.state !== 'vazio') return undefined;
  const { data, fetchedAt } = source.value;
  return { data, fetchedAt };
}

/**
 * Makes the dossier's PDF and hands it over; one at a time. It waits for sources that still load, unless the user wants
 * it without them.
 */
function useDossierPdf(feature: PublicFeature, sources: ReturnType<typeof useDossierSources>) {
  const [isBusy, setIsBusy] = useState(false);
  /** `whole` waits for the sources, `now` takes what is there. */
  const [order, setOrder] = useState<'whole' | 'now'>();
  const [hasFailed, setHasFailed] = useState(false);
  const { mining, climate, soil, aptitude, fire, warehouses } = sources;
  // These are the sources the PDF prints. NDVI is on screen only, so its loading never holds the
  // document back. Keep this list in step with the blocks passed in `make`: a source printed but
  // absent here would not be waited for.
  const printed = [mining, climate, soil, aptitude, fire, warehouses];
  const loadingCount = printed.filter(({ state }) => state === 'loading').length;
  // As an effect event it reads the feature, sources and count of the latest render, while the
  // effect below depends on `isDue` alone. Were the sources dependencies of that effect, each
  // change in them could start another document during the same order.
  const make = useEffectEvent(async () => {
    // Clearing the order lets `isDue` fall back to false, so that the next order can raise it and
    // fire the effect again. It also brings back the main button, which `isBusy` keeps disabled
    // during the build.
    setOrder(undefined);
    setIsBusy(true);
    setHasFailed(false);
    try {
      // The PDF builder is loaded only when a document is made. The import sits inside the try, so
      // a failed load is reported like a failed build.
      const { buildFarmDossierPdfBlob } = await import('./farmDossier');
      // `loadingCount` comes from the render that fired the order. If two sources are still
      // loading when the user chooses not to wait, `semEsperar` is true and their blocks are
      // undefined; an order that waited always passes false.
      const data = await buildFarmDossierPdfBlob({
        ...nameFarm(feature),
        fonteCamada: feature.sourceLabel,
        areaHa: feature.areaHa,
        semEsperar: loadingCount > 0,
        mineracao: toBlock(mining),
        clima: toBlock(climate),
        solo: toBlock(soil),
        aptidao: toBlock(aptitude),
        queimadas: toBlock(fire),
        armazens: toBlock(warehouses),
      });
      // The first ten characters of the ISO string are the UTC date, as in 2024-03-05.
      const filename = `relatorio-fazenda-${new Date().toISOString().slice(0, 10)}.pdf`;
      const { ok, canceled } = await deliverFile({ filename, mimeType: 'application/pdf', data });
      // A delivery the user cancels is no failure, so it shows no alert.
      setHasFailed(!ok && !canceled);
    } catch (error) {
      // Anything can be thrown, so a value without a message is logged as it is.
      logClientError(`dossiê: PDF falhou (${(error as Error)?.message ?? error})`);
      setHasFailed(true);
    }
    // Reached after success and failure alike, since the catch does not throw again.
    setIsBusy(false);
  });
  // With 'whole' ordered and two sources loading, this stays false; when the second one settles,
  // the count reaches 0, this turns true and the effect runs `make` once. With nothing loading, it
  // is true in the render right after the click. A source that fails also leaves the count, so it
  // does not block the document.
  const isDue = order === 'now' || (order === 'whole' && loadingCount === 0);
  useEffect(() => {
    if (isDue) void make();
  }, [isDue]);
  // Usage is counted when the order is placed, whether or not a file comes out of it.
  const downloadDossierPdf = () => {
    recordToolUsage('satellite', 'farm_dossier_pdf', 'download', { label: 'PDF do dossiê' });
    setOrder('whole');
  };
  return {
    isBusy,
    hasFailed,
    /** How many sources the ordered document still waits for. */
    awaitedCount: order === 'whole' ? loadingCount : 0,
    downloadDossierPdf,
    // Replacing 'whole' with 'now' makes the order due whatever the count.
    makeWithoutWaiting: () => setOrder('now'),
  };
}

function downloadClimateCsv(summary: ClimateSummary) {
  recordToolUsage('satellite', 'farm_dossier_csv', 'download', { label: 'CSV clima do dossiê' });
  void deliverFile({
    filename: `clima-fazenda-${new Date().toISOString().slice(0, 10)}.csv`,
    mimeType: 'text/csv',
    data: `\uFEFF${buildClimateCsv(summary)}`,
  });
}

/** Public data about one property: what lies on it, what grows there, and where its certificates are issued. */
export function FarmDossierScreen({
  feature: shown,
  onClose,
  onGenerateDocs,
  watched,
}: FarmDossierScreenProps) {
  // Registries of certified parcels declare no area.
  const feature = useMemo(() => ({ ...shown, areaHa: shown.areaHa ?? measureHa(shown.geometry) }), [shown]);
  const { titulo, codigo } = nameFarm(feature);
  const sources = useDossierSources(feature, watched);
  const pdf = useDossierPdf(feature, sources);
  const { sourceId, sourceLabel, areaHa } = feature;
  // Counts one opening per mount, and another only if the source id changes; renders caused by
  // arriving answers add none.
  useEffect(() => {
    recordToolUsage('satellite', 'farm_dossier', 'open', {
      label: 'Dossiê da fazenda',
      metadata: { source: sourceId },
    });
  }, [sourceId]);

  return (
    <FullScreen
      overline="Dossiê da fazenda"
      title={titulo}
      note={`${codigo ? `${codigo} · ` : ''}${sourceLabel}${areaHa === undefined ? '' : ` · ${formatDecimal(areaHa, 1)} ha`}`}
      closeLabel="Fechar dossiê"
      onClose={onClose}
      aside={
        watched ? undefined : (
          <WatchButton key={feature.id} feature={feature} titulo={titulo} codigo={codigo} />
        )
      }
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
            <Button onClick={pdf.makeWithoutWaiting}>Gerar sem esperar</Button>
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
        title="Clima — últimos 30 dias"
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
        title="Armazéns CONAB até 50 km"
        accent="#93c5fd"
        source={sources.warehouses}
        lines={2}
      >
        <DossierWarehousesCard source={sources.warehouses} />
      </SourceSection>
      <DossierSection icon="📜" title="Certidões do imóvel — GRÁTIS na fonte" accent="#a78bfa">
        <DossierCertificatesCard />
      </DossierSection>
      <p className={styles.sources}>{dossierSourcesLine}</p>
    </FullScreen>
  );
}

/** The dossier of a watched farm, also where no map has its outline. */
export function WatchedFarmDossier({ farm, onClose }: { farm: WatchedFarm; onClose: () => void }) {
  // Keeping the same feature object between renders matters, because the screen's measured area
  // and box are memoized on it and on its geometry.
  const feature = useMemo(() => farmFeature(farm), [farm]);
  // Passing `watched` does two things: the loaders take the box and outline from the farm, and the
  // watch button is left out.
  return <FarmDossierScreen feature={feature} watched={farm} onClose={onClose} />;
}

interface WatchButtonProps {
  feature: PublicFeature;
  titulo: string;
  codigo: string;
}

function WatchButton({ feature, titulo, codigo }: WatchButtonProps) {
  // An area that is still undefined after measuring is handed to the watch list as null.
  const { id, sourceLabel, areaHa = null, geometry } = feature;
  // Read only on mount. The screen keys this button by feature id, so another farm gets a new
  // button and a new reading.
  const [isWatched, setIsWatched] = useState(() => isFarmWatched(id));
  const [isLeaving, setIsLeaving] = useState(false);
  const [isRefused, setIsRefused] = useState(false);
  const watch = () => {
    const farm = watchFarm({ id, titulo, codigo, sourceLabel, areaHa, geometry });
    setIsWatched(farm !== null);
    // Null means the farm was not kept. The dialog blames a full device, so it is held back when
    // the geometry has no box, where freeing space would not help.
    setIsRefused(farm === null && geometryBbox(geometry) !== null);
    recordToolUsage('satellite', 'farm_watch', 'add', { label: 'Monitorar fazenda' });
  };
  return (
    <>
      <button
        type="button"
        className={`${styles.watch} ${isWatched ? styles.watching : ''}`}
        aria-label={isWatched ? 'Parar de monitorar esta fazenda' : 'Monitorar esta fazenda'}
        onClick={({ detail }) => {
          // The second half of a double tap would take back what the first one did.
          if (detail > 1) return;
          // Watching starts at once, while stopping goes through a dialog, and the button keeps
          // its watched look until that dialog reports the stop. A click made from the keyboard
          // has a detail of 0 and passes the check above.
          if (isWatched) setIsLeaving(true);
          else watch();
        }}
      >
        {isWatched ? '✓ VIGIANDO' : '🔔 MONITORAR'}
      </button>
      {isLeaving && (
        <StopWatchingDialog
          farm={{ id, name: titulo }}
          onClose={() => setIsLeaving(false)}
          onStopped={() => {
            // This handler only brings the button back in line with the stop and records it.
            setIsLeaving(false);
            setIsWatched(false);
            recordToolUsage('satellite', 'farm_watch', 'remove', { label: 'Parar de monitorar fazenda' });
          }}
        />
      )}
      {isRefused && (
        <Dialog
          title="A fazenda não está sendo monitorada"
          onClose={() => setIsRefused(false)}
          actions={<Button onClick={() => setIsRefused(false)}>Entendi</Button>}
        >
          <p>
            O aparelho está sem espaço para guardá-la. Exclua projetos antigos e toque em Monitorar de novo.
          </p>
        </Dialog>
      )}
    </>
  );
}

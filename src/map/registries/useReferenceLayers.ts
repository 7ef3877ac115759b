import { useEffect, useMemo, useRef } from 'react';
import { askRegistries } from '../../registries/askRegistries';
import type { BasemapFeature } from '../../registries/basemap';
import { basemapLayerStyles } from '../../registries/basemapStyles';
import type { IbgeBoundary } from '../../registries/ibgeBoundaries';
import type { IbgeLayerState } from '../../registries/MapLayersPanel';
import {
  buildInitialWmsOpacity,
  buildInitialWmsStatus,
  buildInitialWmsVisibility,
  type WmsOverlayLayer,
  wmsOverlayLayers,
} from '../../registries/wmsOverlays';
import { testWmsLayer, type WmsLayerStatus } from '../../registries/wmsStatus';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import { type LatestState, useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';
import type { MapNotices } from '../useMapNotices';
import { askPatiently, followRest, workAfterRest } from '../view/afterRest';

export const mapWmsSources = wmsOverlayLayers.filter(({ isOnMap }) => isOnMap);

interface OverlayState {
  visibility: Readonly<Record<string, boolean>>;
  opacity: Readonly<Record<string, number>>;
  status: Readonly<Record<string, WmsLayerStatus>>;
}

interface BasemapState {
  isOn: boolean;
  isAvailable: boolean;
  /** The features by the id of their layer. */
  features: ReadonlyMap<string, readonly BasemapFeature[]>;
  /** A sentence that says why something may be missing. */
  failure?: string;
}

interface IbgeState extends IbgeLayerState {
  states: readonly IbgeBoundary[];
  municipalities: readonly IbgeBoundary[];
  /** The municipality whose popup is open. */
  selected?: IbgeBoundary;
}

interface ReferenceState {
  overlays: OverlayState;
  basemap: BasemapState;
  ibge: IbgeState;
  isPanelOpen: boolean;
}

export interface ReferenceLayers extends ReferenceState {
  latest: () => ReferenceState;
  openPanel: (isOpen: boolean) => void;
  toggleOverlay: (id: string) => void;
  setOpacity: (id: string, opacity: number) => void;
  retestOverlay: (id: string) => void;
  toggleBasemap: () => void;
  toggleIbge: () => void;
  /** Opens the popup of a municipality; without one it closes. */
  selectBoundary: (boundary?: IbgeBoundary) => void;
}

const basemapDelayMs = 250;
/** After this time a part that could not be read is asked for again, even if the map isn't moved. */
const basemapRetryMs = 12_000;
const ibgeDelayMs = 500;
const ibgeNotice = 'Camada IBGE ativada — limites municipais e estaduais';

/** The layers for orientation: maps of government services, the background map and the limits of IBGE. */
export function useReferenceLayers(
  { surface, notices, isOffline }: { surface: Surface; notices: MapNotices; isOffline: boolean },
  initialLayer?: string,
): ReferenceLayers {
  const opensWithIbge = initialLayer === 'ibge';
  const { value, latest, update } = useLatestState<ReferenceState>(() => ({
    overlays: {
      visibility: buildInitialWmsVisibility(),
      opacity: buildInitialWmsOpacity(),
      status: buildInitialWmsStatus(),
    },
    basemap: { isOn: false, isAvailable: true, features: new Map() },
    ibge: { active: opensWithIbge, status: 'idle', message: '', states: [], municipalities: [] },
    isPanelOpen: opensWithIbge,
  }));
  const { tell, clear } = notices;
  const isOfflineNow = useRef(isOffline);
  isOfflineNow.current = isOffline;

  const work = useMemo(() => {
    const tools = { surface, latest, update, tell, clear, isOffline: () => isOfflineNow.current };
    return { overlays: buildOverlays(tools), basemap: buildBasemap(tools), ibge: buildIbge(tools) };
  }, [surface, tell, clear, latest, update]);

  useEffect(() => followRest(surface, work.basemap, work.ibge), [surface, work]);

  // Loads again when the network comes back.
  useEffect(() => {
    const cancel = new AbortController();
    work.basemap.schedule();
    if (!isOffline) {
      work.ibge.schedule();
      for (const layer of mapWmsSources) void work.overlays.test(layer, cancel.signal);
    }
    void hasBasemap(isOffline, cancel.signal).then((isAvailable) => {
      if (!cancel.signal.aborted) work.basemap.change({ isAvailable });
    });
    return () => cancel.abort();
  }, [isOffline, work]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: said once, when the map opens
  useEffect(() => {
    if (opensWithIbge) tell('boundaries', ibgeNotice);
  }, []);

  const actions = useMemo(() => {
    const record = (toolId: string, isOn: boolean, label: string) =>
      recordMapUsage(toolId, isOn ? 'enable' : 'disable', label, { zoom: surface.latest().zoom });
    return {
      latest,
      openPanel(isPanelOpen: boolean) {
        recordMapUsage('layers_panel', isPanelOpen ? 'open' : 'close', 'Painel de camadas');
        update((state) => ({ ...state, isPanelOpen }));
      },
      toggleOverlay(id: string) {
        const isOn = !latest().overlays.visibility[id];
        record(`wms_layer_${id}`, isOn, `Camada ${id}`);
        work.overlays.change(({ visibility }) => ({ visibility: { ...visibility, [id]: isOn } }));
      },
      setOpacity(id: string, opacity: number) {
        recordMapUsage(`layer_opacity_${id}`, 'change', `Opacidade ${id}`, { opacity });
        work.overlays.change((overlays) => ({ opacity: { ...overlays.opacity, [id]: opacity } }));
      },
      retestOverlay(id: string) {
        const layer = wmsOverlayLayers.find((candidate) => candidate.id === id);
        if (!layer) return;
        recordMapUsage(`wms_layer_${id}`, 'retry', `Testar camada ${id}`);
        const testing: WmsLayerStatus = { status: 'testing', message: 'Validando…' };
        work.overlays.change(({ status }) => ({ status: { ...status, [id]: testing } }));
        void work.overlays.test(layer, new AbortController().signal);
      },
      toggleBasemap() {
        const isOn = !latest().basemap.isOn;
        record('basemap_vector_context', isOn, 'Mapa base vetorial');
        work.basemap.change({ isOn, features: new Map(), failure: undefined });
        clear('basemap');
        work.basemap.schedule();
      },
      toggleIbge() {
        const active = !latest().ibge.active;
        record('layer_ibge_boundaries', active, 'Camada IBGE');
        work.ibge.change({ active, status: 'idle', message: '', municipalities: [], selected: undefined });
        if (active) tell('boundaries', ibgeNotice);
        else clear('boundaries');
        work.ibge.schedule();
      },
      selectBoundary: (selected?: IbgeBoundary) => work.ibge.change({ selected }),
    };
  }, [surface, tell, clear, latest, update, work]);

  return { ...value, ...actions };
}

interface WorkTools extends Pick<LatestState<ReferenceState>, 'latest' | 'update'> {
  surface: Surface;
  tell: MapNotices['tell'];
  clear: MapNotices['clear'];
  isOffline: () => boolean;
}

function buildOverlays({ update }: WorkTools) {
  const change = (part: (overlays: OverlayState) => Partial<OverlayState>) =>
    update((state) => ({ ...state, overlays: { ...state.overlays, ...part(state.overlays) } }));
  return {
    change,
    async test(layer: WmsOverlayLayer, signal: AbortSignal) {
      const answer = await testWmsLayer(layer, signal);
      if (!signal.aborted) change(({ status }) => ({ status: { ...status, [layer.id]: answer } }));
    },
  };
}

function buildBasemap({ surface, latest, update, tell, clear, isOffline }: WorkTools) {
  const change = (basemap: Partial<BasemapState>) =>
    update((state) => ({ ...state, basemap: { ...state.basemap, ...basemap } }));

  const work = workAfterRest(basemapDelayMs, async (signal) => {
    if (!latest().basemap.isOn) return;
    const view = surface.resting();
    const offline = isOffline();
    const styles = basemapLayerStyles.filter(({ minZoom }) => view.zoom >= minZoom);
    const answers = await Promise.all(
      styles.map(({ id }) =>
        askRegistries('basemapInView', id, extentOf(view), { offline, signal }).catch(() => undefined),
      ),
    );
    if (signal.aborted || !latest().basemap.isOn) return;
    const former = latest().basemap.features;
    const features = new Map(
      styles.map(({ id }, index) => {
        const answer = answers[index];
        // What was read before stays when a new reading fails.
        const isRead = answer && (answer.state === 'complete' || answer.features.length > 0);
        return [id, (isRead ? answer.features : former.get(id)) ?? []];
      }),
    );
    const isWhole = answers.every((answer) => answer?.state === 'complete');
    const failure = isWhole ? undefined : describeMissingBasemap(offline);
    change({ features, failure });
    if (!failure) return clear('basemap');
    tell('basemap', failure, { retry: offline ? undefined : work.schedule });
    if (offline) return;
    const again = setTimeout(work.schedule, basemapRetryMs);
    signal.addEventListener('abort', () => clearTimeout(again));
  });
  return { ...work, change };
}

function buildIbge({ surface, latest, update, isOffline }: WorkTools) {
  const change = (ibge: Partial<IbgeState>) =>
    update((state) => ({ ...state, ibge: { ...state.ibge, ...ibge } }));

  const work = workAfterRest(ibgeDelayMs, async (signal) => {
    if (!latest().ibge.active) return;
    if (isOffline()) {
      change({ status: 'error', message: 'Os limites do IBGE precisam de internet.' });
      return;
    }
    change({ status: 'loading', message: 'Carregando limites IBGE…' });
    const view = surface.resting();
    try {
      const answer = await askRegistries('ibgeInView', extentOf(view), view.zoom, { signal });
      if (signal.aborted || !latest().ibge.active) return;
      change({
        states: answer.states,
        municipalities: answer.municipalities ?? [],
        ...describeIbge(answer.municipalities?.length),
      });
    } catch {
      if (signal.aborted || !latest().ibge.active) return;
      change({ status: 'error', message: 'IBGE indisponível no momento.' });
    }
  });
  return { ...work, change };
}

const describeMissingBasemap = (offline: boolean) =>
  offline
    ? 'Sem internet, o mapa base aparece só onde há um pacote baixado.'
    : 'Não foi possível ler todo o mapa base desta área.';

/** The count is undefined when the map is too far away for municipalities. */
function describeIbge(municipalityCount: number | undefined): Pick<IbgeState, 'status' | 'message'> {
  if (municipalityCount === undefined) {
    return { status: 'ready', message: 'Limites estaduais — aproxime para ver os municípios.' };
  }
  return municipalityCount > 0
    ? { status: 'ready', message: 'Camada IBGE ativa — limites municipais e estaduais.' }
    : { status: 'empty', message: 'Nenhum limite municipal encontrado nesta área.' };
}

/**
 * False only when the background map is known not to be published. If its list couldn't be read, it may well be there.
 */
async function hasBasemap(offline: boolean, signal: AbortSignal): Promise<boolean> {
  const answer = await askPatiently(
    () => askRegistries('datasetSummary', 'basemap', { offline, signal }).catch(() => undefined),
    (summary) => Boolean(summary?.layerIds.length),
    signal,
  );
  return answer === undefined || answer.layerIds.length > 0;
}

/*
 * Holds the state of the overlays, the background map and the IBGE limits in one place, and hands
 * it to the panel and the map with the actions that change it. Loading is left to the work object,
 * which reads the state through latest and writes it through update. Movements of the map, a
 * change of the network and the user's switches all lead to that same object. An action changes
 * the state first and schedules the load after it, so that the load finds the new choice.
 */
import { useEffect, useMemo, useRef } from 'react';
import { askRegistries } from '../../registries/askRegistries';
import type { BasemapFeature } from '../../registries/basemap';
import type { IbgeBoundary } from '../../registries/ibgeBoundaries';
import type { IbgeLayerState } from '../../registries/MapLayersPanel';
import {
  buildInitialWmsOpacity,
  buildInitialWmsStatus,
  buildInitialWmsVisibility,
  wmsOverlayLayers,
} from '../../registries/wmsOverlays';
import type { WmsLayerStatus } from '../../registries/wmsStatus';
import type { Surface } from '../../surface/surface';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';
import type { MapNotices } from '../useMapNotices';
import { askPatiently, followRest } from '../view/afterRest';
import { buildReferenceWork } from './referenceWork';

/**
 * Only these are tested when the map opens or the network returns; a retest by the user looks in
 * the whole list.
 */
export const mapWmsSources = wmsOverlayLayers.filter(({ isOnMap }) => isOnMap);

export interface OverlayState {
  visibility: Readonly<Record<string, boolean>>;
  opacity: Readonly<Record<string, number>>;
  status: Readonly<Record<string, WmsLayerStatus>>;
}

export interface BasemapState {
  isOn: boolean;
  /**
   * Starts as true, and hasBasemap makes it false for a list that was read and is empty.
   */
  isAvailable: boolean;
  /** The features by the id of their layer. */
  features: ReadonlyMap<string, readonly BasemapFeature[]>;
  /** A sentence that says why something may be missing. */
  failure?: string;
}

export interface IbgeState extends IbgeLayerState {
  states: readonly IbgeBoundary[];
  municipalities: readonly IbgeBoundary[];
  /** The municipality whose popup is open. */
  selected?: IbgeBoundary;
}

export interface ReferenceState {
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

const ibgeNotice = 'Camada IBGE ativada — limites municipais e estaduais';

/** The layers for orientation: maps of government services, the background map and the limits of IBGE. */
export function useReferenceLayers(
  { surface, notices, isOffline }: { surface: Surface; notices: MapNotices; isOffline: boolean },
  initialLayer?: string,
): ReferenceLayers {
  // Opening with this layer both switches it on and opens the panel; any other value does neither.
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
  // Written at each render, so that the work object below can ask for the present network state
  // without being built again when it changes.
  isOfflineNow.current = isOffline;

  const work = useMemo(
    () => buildReferenceWork({ surface, latest, update, tell, clear, isOffline: () => isOfflineNow.current }),
    [surface, tell, clear, latest, update],
  );

  // The work object is a dependency because a new one has to be followed in place of the old.
  useEffect(() => followRest(surface, work.basemap, work.ibge), [surface, work]);

  // Loads again when the network comes back.
  useEffect(() => {
    const cancel = new AbortController();
    // The background map is scheduled with or without a network, while the limits and the
    // government services are asked only with one.
    work.basemap.schedule();
    if (!isOffline) {
      work.ibge.schedule();
      for (const layer of mapWmsSources) void work.overlays.test(layer, cancel.signal);
    }
    void hasBasemap(isOffline, cancel.signal).then((isAvailable) => {
      // An answer that comes after the network changed again is dropped, since it belongs to the
      // earlier question.
      if (!cancel.signal.aborted) work.basemap.change({ isAvailable });
    });
    return () => cancel.abort();
  }, [isOffline, work]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: said once, when the map opens
  useEffect(() => {
    if (opensWithIbge) tell('boundaries', ibgeNotice);
  }, []);

  // The state isn't among the dependencies, so the actions stay the same when it changes. They
  // must therefore read it through latest() when called, not from value.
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
        // An id without an entry counts as off, so its first toggle switches it on. The result is
        // worked out once, so that the usage record and the state agree.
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
        // An unknown id ends here, before anything is recorded or a status is written for it.
        if (!layer) return;
        recordMapUsage(`wms_layer_${id}`, 'retry', `Testar camada ${id}`);
        const testing: WmsLayerStatus = { status: 'testing', message: 'Validando…' };
        work.overlays.change(({ status }) => ({ status: { ...status, [id]: testing } }));
        // Has a signal of its own, so a change of the network doesn't cancel a test that the user
        // asked for.
        void work.overlays.test(layer, new AbortController().signal);
      },
      toggleBasemap() {
        const isOn = !latest().basemap.isOn;
        record('basemap_vector_context', isOn, 'Mapa base vetorial');
        // Features and failure are dropped when switching either way, so nothing from an earlier
        // load shows when the layer comes back.
        work.basemap.change({ isOn, features: new Map(), failure: undefined });
        clear('basemap');
        work.basemap.schedule();
      },
      toggleIbge() {
        const active = !latest().ibge.active;
        record('layer_ibge_boundaries', active, 'Camada IBGE');
        // Leaves out the states, while the municipalities and the open popup are reset both on and
        // off.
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

/**
 * False only when the background map is known not to be published. If its list couldn't be read, it may well be there.
 */
async function hasBasemap(offline: boolean, signal: AbortSignal): Promise<boolean> {
  const answer = await askPatiently(
    () => askRegistries('datasetSummary', 'basemap', { offline, signal }).catch(() => undefined),
    (summary) => Boolean(summary?.layerIds.length),
    signal,
  );
  // No answer gives true, an empty list gives false, and a list with one layer gives true.
  return answer === undefined || answer.layerIds.length > 0;
}

import { useEffect, useMemo, useRef } from 'react';
import { featureBox } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { askRegistries } from '../../registries/askRegistries';
import type { StaticLayerRow } from '../../registries/layerRows';
import {
  findPublicLayer,
  type LayerBase,
  type PublicLayer,
  staticLayerCatalog,
} from '../../registries/publicLayers';
import type { registryWork } from '../../registries/registryWorker';
import type { LayerFeaturesResult } from '../../registries/staticDatasets';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import { type LatestState, useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';
import type { MapNotices } from '../useMapNotices';
import { askPatiently, followRest, type ViewWork, workAfterRest } from '../view/afterRest';
import {
  describeLoad,
  describeTooFar,
  type LayerNotice,
  type LayersRead,
  type LoadedLayer,
} from './registryNotice';
import { addCounts, type LoadCounters, noLoads, sigefDebugEnabled } from './sigefDebug';
import type { MapFeatures } from './useMapFeatures';

type DatasetSummary = NonNullable<Awaited<ReturnType<(typeof registryWork)['datasetSummary']>>>;

interface RegistryState {
  /** The datasets that could be read, from the network or the device. */
  datasets: Partial<Record<LayerBase, DatasetSummary>>;
  /** The ids of the layers that are switched on. */
  on: ReadonlySet<string>;
  /** The parcels in view, by the id of their layer. */
  features: ReadonlyMap<string, readonly PublicFeature[]>;
  /** The result of the last load; undefined until the layers that are on have been loaded once. */
  lastRead?: LayersRead;
  /** Counted only while the map shows them to the support. */
  counters: LoadCounters;
}

export interface RegistryFeatures extends RegistryState {
  latest: () => RegistryState;
  rows: readonly StaticLayerRow[];
  toggle: (layerId: string) => void;
  turnOn: (layerId: string) => void;
}

const bases: readonly LayerBase[] = ['car', 'sigef', 'incra', 'ambiental', 'iterpa'];
const loadDelayMs = 250;
const briefNoticeMs = 4000;
/** After this time the user is told that parcels are loading. */
const slowLoadMs = 1200;

/** The layers that the map can be opened for. */
const initialLayerIds: Readonly<Record<string, readonly string[]>> = {
  car: ['car-area-imovel'],
  sigef: ['sigef-parcela'],
  ambiental: staticLayerCatalog.filter(({ base }) => base === 'ambiental').map(({ id }) => id),
};

export const opensWithParcels = (initialLayer = '') => Object.hasOwn(initialLayerIds, initialLayer);

interface Groups {
  surface: Surface;
  notices: MapNotices;
  features: MapFeatures;
  isOffline: boolean;
}

/** The public layers whose parcels can be tapped: which there are, which are on, and their parcels in view. */
export function useRegistryFeatures(
  { surface, notices, features: { isCardOpen }, isOffline }: Groups,
  initialLayer?: string,
): RegistryFeatures {
  const { value, latest, update } = useLatestState<RegistryState>(() => ({
    datasets: {},
    on: new Set(initialLayerIds[initialLayer ?? '']),
    features: new Map(),
    counters: noLoads,
  }));
  const { tell, clear } = notices;
  const isOfflineNow = useRef(isOffline);
  isOfflineNow.current = isOffline;

  const loader = useMemo(
    () => buildLoader({ surface, latest, update, tell, isCardOpen, isOffline: () => isOfflineNow.current }),
    [surface, tell, latest, update, isCardOpen],
  );

  useEffect(() => followRest(surface, loader), [surface, loader]);

  // Loads again when the network comes or goes, which changes what can be read.
  useEffect(() => {
    const cancel = new AbortController();
    loader.schedule();
    void findDatasets(isOffline, cancel.signal).then((datasets) => {
      if (cancel.signal.aborted) return;
      update((state) => ({
        ...state,
        datasets,
        on: new Set([...state.on].filter((layerId) => isAvailable(datasets, layerId))),
      }));
    });
    return () => cancel.abort();
  }, [isOffline, update, loader]);

  const actions = useMemo(() => {
    const turn = (layerId: string, isOn: boolean) => {
      update((state) => {
        const on = new Set(state.on);
        const features = new Map(state.features);
        if (isOn) on.add(layerId);
        else {
          on.delete(layerId);
          features.delete(layerId);
        }
        return { ...state, on, features, lastRead: undefined };
      });
      if (!isOn) clear('layers');
      loader.schedule();
    };
    return {
      latest,
      toggle(layerId: string) {
        const isOn = !latest().on.has(layerId);
        recordMapUsage(`static_layer_${layerId}`, isOn ? 'enable' : 'disable', `Camada ${layerId}`, {
          zoom: surface.latest().zoom,
        });
        turn(layerId, isOn);
      },
      turnOn: (layerId: string) => turn(layerId, true),
    };
  }, [surface, clear, latest, update, loader]);

  const rows = useMemo(() => listRows(value), [value]);
  return { ...value, ...actions, rows };
}

interface LoaderTools extends Pick<LatestState<RegistryState>, 'latest' | 'update'> {
  surface: Surface;
  tell: MapNotices['tell'];
  isOffline: () => boolean;
  /** While a parcel's card is open the map may be farther away than the user chose, to show the whole parcel. */
  isCardOpen: () => boolean;
}

interface ViewRequest {
  box: [number, number, number, number];
  offline: boolean;
  signal: AbortSignal;
}

/** Loads the parcels in view, of the layers that are on, each time the map has come to rest. */
function buildLoader({ surface, latest, update, tell, isOffline, isCardOpen }: LoaderTools): ViewWork {
  function tellLoad({ text, canRetry, isBrief }: LayerNotice) {
    tell('layers', text, {
      lastsMs: isBrief ? briefNoticeMs : undefined,
      retry: canRetry ? loader.schedule : undefined,
    });
  }

  function count(change: (counters: LoadCounters) => Partial<LoadCounters>) {
    if (!sigefDebugEnabled) return;
    update((state) => ({ ...state, counters: { ...state.counters, ...change(state.counters) } }));
  }

  function keepFeatures(layers: readonly PublicLayer[]) {
    const isKept = (layerId: string) => layers.some(({ id }) => id === layerId);
    update((state) => ({
      ...state,
      features: new Map([...state.features].filter(([layerId]) => isKept(layerId))),
    }));
  }

  /** Shows a layer as soon as it is read, without waiting for the others; none if it was switched off meanwhile. */
  async function readAndShow(layer: PublicLayer, request: ViewRequest): Promise<LoadedLayer[]> {
    const answer = await readLayer(layer, request);
    if (request.signal.aborted || !latest().on.has(layer.id)) return [];
    // What was loaded before stays when a new load fails.
    if (answer.state === 'complete' || answer.state === 'partial') {
      update((state) => {
        const shown = keepDrawn(state.features.get(layer.id), answer.features);
        return { ...state, features: new Map(state.features).set(layer.id, shown) };
      });
    }
    if (layer.base === 'sigef') count((counters) => addCounts(counters, answer));
    return [{ ...layer, ...answer, count: answer.features.length }];
  }

  /** Undefined if the load was cancelled, or all its layers were switched off meanwhile. */
  async function readLayers(near: readonly PublicLayer[], request: ViewRequest) {
    const { box, offline, signal } = request;
    count(({ seq, accepted, inFlight }) => ({
      ...noLoads,
      seq: seq + 1,
      accepted,
      inFlight: true,
      abortedPrev: inFlight,
    }));
    const layers = (await Promise.all(near.map((layer) => readAndShow(layer, request)))).flat();
    const coverage = offline ? await askRegistries('packageCoverage', box) : undefined;
    if (signal.aborted || layers.length === 0) return undefined;
    update((state) => ({ ...state, lastRead: { box, layers } }));
    count(({ seq }) => ({ accepted: seq, inFlight: false }));
    return { layers, coverage };
  }

  async function loadView(signal: AbortSignal) {
    const on = staticLayerCatalog.filter(({ id }) => latest().on.has(id));
    if (on.length === 0) return;
    const view = surface.resting();
    const near = on.filter(({ minZoom }) => view.zoom >= minZoom);
    // Layers that are drawn only from nearer aren't asked, though they may have something here.
    const unasked = on.filter((layer) => !near.includes(layer));
    if (unasked.length > 0 && !isCardOpen()) keepFeatures(near);
    if (near.length === 0) {
      if (!isCardOpen()) tellLoad(describeTooFar(on));
      return;
    }
    const request = { box: extentOf(view), offline: isOffline(), signal };
    const slow = setTimeout(() => tellLoad({ text: 'Carregando imóveis…' }), slowLoadMs);
    try {
      const read = await readLayers(near, request);
      if (!read) return;
      const isEmpty = read.layers.every(({ state, count: found }) => state === 'complete' && found === 0);
      tellLoad(
        isEmpty && unasked.length > 0
          ? describeTooFar(unasked)
          : describeLoad(read.layers, view.zoom, read.coverage),
      );
    } catch {
      // Cancelled: a newer load follows.
    } finally {
      clearTimeout(slow);
    }
  }

  const loader = workAfterRest(loadDelayMs, loadView);
  return loader;
}

async function readLayer(
  { id, base }: PublicLayer,
  { box, offline, signal }: ViewRequest,
): Promise<Omit<LayerFeaturesResult, 'loadedChunks'>> {
  try {
    return await askRegistries('featuresInView', base, id, box, { offline, signal });
  } catch (error) {
    if (signal.aborted) throw error;
    const nothing = { rawCount: 0, visibleCount: 0, dedupedCount: 0 };
    return { features: [], state: 'failed', tooManyFeatures: false, ...nothing };
  }
}

/** The new list, with the former record of each unchanged parcel: so it isn't drawn again. */
function keepDrawn(
  former: readonly PublicFeature[] = [],
  features: readonly PublicFeature[],
): readonly PublicFeature[] {
  const known = new Map(former.map((feature) => [feature.id, feature]));
  return features.map((feature) => {
    const same = known.get(feature.id);
    return same && hasSameOutline(same, feature) ? same : feature;
  });
}

/** Compares extent and count instead of every position: a parcel that was surveyed again has another extent. */
function hasSameOutline(a: PublicFeature, b: PublicFeature): boolean {
  const count = ({ geometry }: PublicFeature) => geometry.coordinates.flat().length;
  return String(featureBox(a.geometry)) === String(featureBox(b.geometry)) && count(a) === count(b);
}

async function findDatasets(offline: boolean, signal: AbortSignal): Promise<RegistryState['datasets']> {
  const summaries = await askPatiently(
    () =>
      Promise.all(
        bases.map((base) =>
          askRegistries('datasetSummary', base, { offline, signal }).catch(() => undefined),
        ),
      ),
    (answers) => answers.some((answer) => answer?.layerIds.length),
    signal,
  );
  return Object.fromEntries(
    bases.flatMap((base, index) => (summaries[index] ? [[base, summaries[index]]] : [])),
  );
}

/** Also true while the layer's dataset could not be read: switching the layer on tries again. */
function isAvailable(datasets: RegistryState['datasets'], layerId: string): boolean {
  const base = findPublicLayer(layerId)?.base;
  const dataset = base && datasets[base];
  return dataset === undefined || dataset.layerIds.includes(layerId);
}

function listRows({ datasets, on, features, lastRead }: RegistryState): StaticLayerRow[] {
  return staticLayerCatalog.map(({ id, label, color, base }) => ({
    id,
    label,
    color,
    active: on.has(id),
    featureCount: features.get(id)?.length || undefined,
    isAvailable: isAvailable(datasets, id),
    generatedAt:
      lastRead?.layers.find((layer) => layer.id === id)?.generatedAt || datasets[base]?.generatedAt,
  }));
}

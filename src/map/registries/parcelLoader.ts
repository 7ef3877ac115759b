import { featureBox } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { askRegistries } from '../../registries/askRegistries';
import { type PublicLayer, staticLayerCatalog } from '../../registries/publicLayers';
import type { LayerFeaturesResult } from '../../registries/staticDatasets';
import type { Surface } from '../../surface/surface';
import { extentOf } from '../../surface/view';
import type { LatestState } from '../../ui/hooks/useLatestState';
import type { MapNotices } from '../useMapNotices';
import { type ViewWork, workAfterRest } from '../view/afterRest';
import { describeLoad, describeTooFar, type LayerNotice, type LoadedLayer } from './registryNotice';
import { addCounts, type LoadCounters, noLoads, sigefDebugEnabled } from './sigefDebug';
import type { RegistryState } from './useRegistryFeatures';

const loadDelayMs = 250;
const briefNoticeMs = 4000;
/** After this time the user is told that parcels are loading. */
const slowLoadMs = 1200;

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
export function buildParcelLoader({
  surface,
  latest,
  update,
  tell,
  isOffline,
  isCardOpen,
}: LoaderTools): ViewWork {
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

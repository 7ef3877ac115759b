import type { LonLatBox } from '../../core/records';
import { askRegistries } from '../../registries/askRegistries';
import type { LayerFeaturesResult } from '../../registries/datasets/staticDatasets';
import type { PackageCoverage } from '../../registries/offline/offlinePackages';
import { type PublicLayer, staticLayerCatalog } from '../../registries/publicLayers';
import { extentOf } from '../../surface/view';
import type { LatestState } from '../../ui/hooks/useLatestState';
import type { BaseGroups } from '../baseGroups';
import { briefNoticeMs } from '../useMapNotices';
import { useWorkAfterRest } from '../view/useWorkAfterRest';
import {
  describeLoad,
  describeLoading,
  describeTooFar,
  type LayerNotice,
  type LoadedLayer,
} from './loadNotice';
import { keepLayers, type RegistryState, showLayer } from './registryState';
import { addCounts, countBegin, countEnd, type LoadCounters, sigefDebugEnabled } from './sigefDebug';

const loadDelayMs = 250;
/** After this time the user is told that parcels are loading. */
const slowLoadMs = 1200;

export interface RegistryGroups extends Pick<BaseGroups, 'surface' | 'notices' | 'features'> {
  isOffline: boolean;
}

type State = LatestState<RegistryState>;

/**
 * Loads the parcels in view, of the layers that are on, each time the map has come to rest. Returns a function that
 * schedules a load for any other reason.
 */
export function useParcelLoader(
  { surface, notices, features: { isCardOpen }, isOffline }: RegistryGroups,
  state: State,
): () => void {
  const schedule = useWorkAfterRest(surface, loadDelayMs, async (signal) => {
    const view = surface.resting();
    const on = staticLayerCatalog.filter(({ id }) => state.latest().on.has(id));
    const near = on.filter(({ minZoom }) => view.zoom >= minZoom);
    // Layers that are drawn only from nearer aren't asked, though they may have something here.
    const far = on.filter((layer) => !near.includes(layer));
    // While a parcel's card is open the map may be farther away than the user chose, to show the whole parcel.
    const isTooFar = far.length > 0 && !isCardOpen();
    if (isTooFar) state.update((registries) => keepLayers(registries, near));
    if (near.length === 0) {
      if (isTooFar) tell(describeTooFar(far));
      // The load before may have been ended while it told that it was loading.
      else notices.clear('layers');
      return;
    }

    const slow = setTimeout(() => tell({ text: describeLoading(near) }), slowLoadMs);
    const read = await readLayers(near, { box: extentOf(view), offline: isOffline, signal }, state);
    clearTimeout(slow);
    if (read) tell(describeLoad(read.layers, { zoom: view.zoom, far, coverage: read.coverage }));
  });

  const tell = ({ text, outcome }: LayerNotice) =>
    notices.tell('layers', text, {
      lastsMs: outcome === 'read' ? briefNoticeMs : undefined,
      retry: outcome === 'failed' ? schedule : undefined,
    });

  return schedule;
}

interface ViewRequest {
  box: LonLatBox;
  offline: boolean;
  signal: AbortSignal;
}

/** Undefined if the load was cancelled, or all its layers were switched off meanwhile. */
async function readLayers(
  near: readonly PublicLayer[],
  request: ViewRequest,
  state: State,
): Promise<{ layers: LoadedLayer[]; coverage?: PackageCoverage } | undefined> {
  const { box, offline, signal } = request;
  count(state, countBegin);
  const layers = (await Promise.all(near.map((layer) => readAndShow(layer, request, state)))).flat();
  const coverage = offline ? await askRegistries('packageCoverage', box).catch(() => undefined) : undefined;
  if (signal.aborted || layers.length === 0) return undefined;
  state.update((registries) => ({ ...registries, lastRead: { box, layers } }));
  count(state, countEnd);
  return { layers, coverage };
}

/** Shows a layer as soon as it is read, without waiting for the others; none if it was switched off meanwhile. */
async function readAndShow(layer: PublicLayer, request: ViewRequest, state: State): Promise<LoadedLayer[]> {
  const answer = await readLayer(layer, request);
  if (request.signal.aborted || !state.latest().on.has(layer.id)) return [];
  state.update((registries) => showLayer(registries, layer, answer));
  if (layer.base === 'sigef') count(state, (counters) => addCounts(counters, answer));
  return [{ ...layer, ...answer, count: answer.features.length }];
}

async function readLayer(
  { id, base }: PublicLayer,
  { box, offline, signal }: ViewRequest,
): Promise<Omit<LayerFeaturesResult, 'loadedChunks'>> {
  try {
    return await askRegistries('featuresInView', base, id, box, { offline, signal });
  } catch {
    const nothing = { rawCount: 0, visibleCount: 0, dedupedCount: 0 };
    return { features: [], state: 'failed', tooManyFeatures: false, ...nothing };
  }
}

function count({ update }: State, change: (counters: LoadCounters) => LoadCounters): void {
  if (sigefDebugEnabled) update((state) => ({ ...state, counters: change(state.counters) }));
}

import { useEffect, useMemo, useRef } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { askRegistries } from '../../registries/askRegistries';
import type { StaticLayerRow } from '../../registries/layerRows';
import { findPublicLayer, type LayerBase, staticLayerCatalog } from '../../registries/publicLayers';
import type { registryWork } from '../../registries/registryWorker';
import type { Surface } from '../../surface/surface';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';
import type { MapNotices } from '../useMapNotices';
import { askPatiently, followRest } from '../view/afterRest';
import { buildParcelLoader } from './parcelLoader';
import type { LayersRead } from './registryNotice';
import { type LoadCounters, noLoads } from './sigefDebug';
import type { MapFeatures } from './useMapFeatures';

type DatasetSummary = NonNullable<Awaited<ReturnType<(typeof registryWork)['datasetSummary']>>>;

export interface RegistryState {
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
    () =>
      buildParcelLoader({ surface, latest, update, tell, isCardOpen, isOffline: () => isOfflineNow.current }),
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

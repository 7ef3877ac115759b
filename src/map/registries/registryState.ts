import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LayerFeaturesResult } from '../../registries/datasets/staticDatasets';
import type { StaticLayerRow } from '../../registries/layersPanel/layerSections';
import { findPublicLayer, type LayerBase, staticLayerCatalog } from '../../registries/publicLayers';
import type { LayersRead } from './loadNotice';
import type { LoadCounters } from './sigefDebug';

/** Which layers a dataset has, and when it was published. */
interface DatasetSummary {
  generatedAt: string;
  layerIds: readonly string[];
}

/** What is known of the public layers, and how it changes. */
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

export function switchLayer(state: RegistryState, layerId: string, isOn: boolean): RegistryState {
  const on = new Set(state.on);
  const features = new Map(state.features);
  if (isOn) on.add(layerId);
  else {
    on.delete(layerId);
    features.delete(layerId);
  }
  return { ...state, on, features, lastRead: undefined };
}

/** Takes over which layers are published, and switches off those that aren't. */
export function noteDatasets(state: RegistryState, datasets: RegistryState['datasets']): RegistryState {
  const on = new Set([...state.on].filter((layerId) => isAvailable(datasets, layerId)));
  return { ...state, datasets, on };
}

/** Drops the parcels of all other layers. */
export function keepLayers(state: RegistryState, layers: readonly { id: string }[]): RegistryState {
  const kept = [...state.features].filter(([layerId]) => layers.some(({ id }) => id === layerId));
  return { ...state, features: new Map(kept) };
}

/** Shows what was read of a layer. What was loaded before stays when a new load fails. */
export function showLayer(
  state: RegistryState,
  { id }: { id: string },
  answer: Pick<LayerFeaturesResult, 'state' | 'features'>,
): RegistryState {
  const isRead = answer.state === 'complete' || answer.state === 'partial';
  if (!isRead) return state;
  const shown = keepDrawn(state.features.get(id), answer.features);
  return { ...state, features: new Map(state.features).set(id, shown) };
}

/** The new list, with the former geometry of each parcel whose outline is unchanged: so its path isn't built again. */
function keepDrawn(
  former: readonly PublicFeature[] = [],
  features: readonly PublicFeature[],
): readonly PublicFeature[] {
  const drawn = new Map(former.map(({ id, geometry }) => [id, geometry]));
  return features.map((feature) => {
    const geometry = drawn.get(feature.id);
    const isUnchanged = geometry && hasSameNumbers(geometry.coordinates, feature.geometry.coordinates);
    return isUnchanged ? { ...feature, geometry } : feature;
  });
}

type Nested = number | readonly Nested[];

function hasSameNumbers(one: Nested, other: Nested): boolean {
  if (typeof one === 'number' || typeof other === 'number') return one === other;
  return one.length === other.length && one.every((part, index) => hasSameNumbers(part, other[index]!));
}

/** Also true while the layer's dataset could not be read: switching the layer on tries again. */
function isAvailable(datasets: RegistryState['datasets'], layerId: string): boolean {
  const base = findPublicLayer(layerId)?.base;
  const dataset = base && datasets[base];
  return dataset === undefined || dataset.layerIds.includes(layerId);
}

/** The rows of the panel in which the layers are switched on. */
export function listRows({ datasets, on, features, lastRead }: RegistryState): StaticLayerRow[] {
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

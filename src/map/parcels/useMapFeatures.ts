import { useMemo, useRef } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { Surface } from '../../surface/surface';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { fitViewToFeatures } from '../view/featuresBounds';

interface FeatureState {
  /** Brought onto the map: from a file, a search, the import screen. */
  imported: readonly PublicFeature[];
  /** The feature whose card is open: an imported one or one of a registry's layer. */
  selected?: PublicFeature;
  /** All features at the place that was tapped, the selected one included. */
  tapped: readonly PublicFeature[];
}

export interface MapFeatures extends FeatureState, FeatureCommands {}

interface FeatureCommands {
  latest: () => FeatureState;
  select: (feature?: PublicFeature, tapped?: readonly PublicFeature[]) => void;
  isCardOpen: () => boolean;
  /** Adds features, in place of those with the same id, and moves the map to them. */
  add: (features: readonly PublicFeature[]) => void;
  /** Adds the features of before a reload, but for those that are there anew; the map stays where it is. */
  bringBack: (features: readonly PublicFeature[]) => void;
  /** Removes a feature, or puts in its place the rest that is left of it. */
  remove: (id: string, rest?: PublicFeature) => void;
  removeAll: () => void;
  /** Moves the map to the features added last once more, for when notices now cover a part of it. */
  showAdded: () => void;
}

export function useMapFeatures(surface: Surface, initialFeatures: readonly PublicFeature[]): MapFeatures {
  const { value, latest, update } = useLatestState<FeatureState>(() => ({
    imported: initialFeatures,
    tapped: [],
  }));
  const added = useRef<readonly PublicFeature[]>([]);
  const commands = useMemo(
    (): FeatureCommands => ({
      latest,
      select: (selected, tapped = []) => update((state) => ({ ...state, selected, tapped })),
      isCardOpen: () => latest().selected !== undefined,
      add(features) {
        const ids = new Set(features.map(({ id }) => id));
        update((state) => ({
          ...state,
          imported: [...state.imported.filter(({ id }) => !ids.has(id)), ...features],
        }));
        added.current = features;
        fitViewToFeatures(surface, features);
      },
      bringBack: (features) =>
        update((state) => {
          const ids = new Set(state.imported.map(({ id }) => id));
          return { ...state, imported: [...state.imported, ...features.filter(({ id }) => !ids.has(id))] };
        }),
      showAdded: () => fitViewToFeatures(surface, added.current),
      remove: (id, rest) =>
        update((state) => {
          const imported = state.imported.flatMap((feature) => (feature.id === id ? (rest ?? []) : feature));
          return { ...closeCards(state, new Set([id])), imported };
        }),
      removeAll: () =>
        update((state) => ({
          ...closeCards(state, new Set(state.imported.map(({ id }) => id))),
          imported: [],
        })),
    }),
    [surface, latest, update],
  );
  return { ...value, ...commands };
}

/** Nothing that has left the map can be opened any more. */
function closeCards(state: FeatureState, gone: ReadonlySet<string>): FeatureState {
  const { selected, tapped } = state;
  return {
    ...state,
    selected: selected && gone.has(selected.id) ? undefined : selected,
    tapped: tapped.filter(({ id }) => !gone.has(id)),
  };
}

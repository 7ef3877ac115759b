import { useMemo, useRef } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import type { Surface } from '../../surface/surface';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { fitViewToFeatures } from '../view/featureBounds';

interface FeatureState {
  /** Brought onto the map: from a file, a search, the import screen. */
  imported: readonly PublicFeature[];
  /** Its card is open; it may as well belong to a registry's layer. */
  selected?: PublicFeature;
  /** All that lies where it was tapped, itself among them. */
  tapped: readonly PublicFeature[];
}

export interface MapFeatures extends FeatureState {
  latest: () => FeatureState;
  select: (feature?: PublicFeature, tapped?: readonly PublicFeature[]) => void;
  isCardOpen: () => boolean;
  /** Adds them to what is there, in place of those with the same id, and shows them, wherever the others lie. */
  add: (features: readonly PublicFeature[]) => void;
  /** Shows those of before a reload, where the map stands. */
  bringBack: (features: readonly PublicFeature[]) => void;
  /** What is left of it may stay in its place. */
  remove: (id: string, rest?: PublicFeature) => void;
  removeAll: () => void;
  /** Frames those that were added last in the ground that is free by now. */
  showAdded: () => void;
}

export function useMapFeatures(surface: Surface, initialFeatures: readonly PublicFeature[]): MapFeatures {
  const { value, latest, update } = useLatestState<FeatureState>(() => ({
    imported: initialFeatures,
    tapped: [],
  }));
  const added = useRef<readonly PublicFeature[]>([]);
  const actions = useMemo(
    () => ({
      latest,
      select: (selected?: PublicFeature, tapped: readonly PublicFeature[] = []) =>
        update((state) => ({ ...state, selected, tapped })),
      isCardOpen: () => latest().selected !== undefined,
      add(features: readonly PublicFeature[]) {
        const ids = new Set(features.map(({ id }) => id));
        update((state) => ({
          ...state,
          imported: [...state.imported.filter(({ id }) => !ids.has(id)), ...features],
        }));
        added.current = features;
        fitViewToFeatures(surface, features);
      },
      bringBack: (features: readonly PublicFeature[]) =>
        update((state) => (state.imported.length > 0 ? state : { ...state, imported: features })),
      showAdded: () => fitViewToFeatures(surface, added.current),
      remove: (id: string, rest?: PublicFeature) =>
        update((state) => ({
          ...state,
          imported: state.imported.flatMap((feature) => (feature.id === id ? (rest ?? []) : feature)),
        })),
      removeAll: () =>
        update(({ imported, selected, tapped }) => ({
          imported: [],
          tapped: tapped.filter((feature) => !imported.includes(feature)),
          selected: selected && imported.some(({ id }) => id === selected.id) ? undefined : selected,
        })),
    }),
    [surface, latest, update],
  );
  return useMemo(() => ({ ...value, ...actions }), [value, actions]);
}

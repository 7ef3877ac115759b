import { useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';

export type MapMode = 'draw' | 'edit' | 'pan' | 'select-public' | 'navigate';

export interface MapModeState {
  current: MapMode;
  /** The user put the tools away to see the ground. */
  areToolsHidden: boolean;
  /** Buttons call `chooseMode` of `modes/`, which also tells the modes. */
  set: (mode: MapMode) => void;
  hideTools: (areHidden: boolean) => void;
}

export function useMapMode(first: MapMode): MapModeState {
  const { value, update } = useLatestState(() => ({ current: first, areToolsHidden: false }));
  return useMemo(
    () => ({
      ...value,
      set: (current: MapMode) => update((state) => ({ ...state, current })),
      hideTools: (areToolsHidden: boolean) => update((state) => ({ ...state, areToolsHidden })),
    }),
    [value, update],
  );
}

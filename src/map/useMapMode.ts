import { useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';
import type { SoughtTool } from './soughtTool';

export type MapMode = 'draw' | 'edit' | 'pan' | 'select-public' | 'navigate';

export interface MapModeState {
  current: MapMode;
  /** The user put the tools away to see the ground. */
  areToolsHidden: boolean;
  /** Buttons call `chooseMode` of `modes/`, which also tells the modes. */
  set: (mode: MapMode) => void;
  /** From drawing to choosing what lies there; another mode stays. */
  pickInsteadOfDrawing: () => void;
  /** The tool that the map was opened for, until one is pressed. */
  sought?: SoughtTool;
  seek: (tool?: SoughtTool) => void;
  hideTools: (areHidden: boolean) => void;
}

export function useMapMode(first: MapMode, soughtFirst?: SoughtTool): MapModeState {
  const { value, update } = useLatestState(() => ({
    current: first,
    areToolsHidden: false,
    sought: soughtFirst,
  }));
  return useMemo(
    () => ({
      ...value,
      // Navigating put the tools away, and takes them along no further: a tap that draws needs its button in sight.
      set: (current: MapMode) =>
        update(({ areToolsHidden, ...state }) => ({
          ...state,
          current,
          areToolsHidden: areToolsHidden && (current === 'navigate' || state.current !== 'navigate'),
        })),
      pickInsteadOfDrawing: () =>
        update((state) => (state.current === 'draw' ? { ...state, current: 'select-public' } : state)),
      seek: (sought?: SoughtTool) =>
        update((state) => (state.sought === sought ? state : { ...state, sought })),
      hideTools: (areToolsHidden: boolean) => update((state) => ({ ...state, areToolsHidden })),
    }),
    [value, update],
  );
}

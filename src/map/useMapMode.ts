import { useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';
import type { SoughtTool } from './soughtTool';

export type MapMode = 'draw' | 'edit' | 'pan' | 'select-public' | 'navigate';

export interface MapModeState {
  current: MapMode;
  /** The user hid the tools to see the ground. */
  areToolsHidden: boolean;
  /** Buttons call `chooseMode` of `modes/` instead, which also runs what the modes do when they begin and end. */
  set: (mode: MapMode) => void;
  /** Changes from drawing to selecting; any other mode stays. */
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
  const actions = useMemo(
    () => ({
      // Navigating hides the tools. Leaving it shows them again, since drawing needs its buttons.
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
    [update],
  );
  return { ...value, ...actions };
}

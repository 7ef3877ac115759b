import { useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';
import type { SoughtTool } from './soughtTool';

export type MapMode = 'draw' | 'edit' | 'pan' | 'select-public' | 'navigate';

interface ModeState {
  current: MapMode;
  /** The user hid the tools to see the ground. */
  areToolsHidden: boolean;
  /** The tool that the map was opened for, until one is pressed. */
  sought?: SoughtTool;
}

interface ModeCommands {
  /** Buttons call `chooseMode` of `modes/` instead, which also runs what the modes do when they begin and end. */
  set: (mode: MapMode) => void;
  /** Changes from drawing to selecting; any other mode stays. */
  pickInsteadOfDrawing: () => void;
  seek: (tool?: SoughtTool) => void;
  hideTools: (areHidden: boolean) => void;
}

export interface MapModeState extends ModeState, ModeCommands {}

export function useMapMode(first: MapMode, soughtFirst?: SoughtTool, areToolsHidden = false): MapModeState {
  const { value, update } = useLatestState<ModeState>(() => ({
    current: first,
    areToolsHidden,
    sought: soughtFirst,
  }));
  const commands = useMemo(
    (): ModeCommands => ({
      // Navigating hides the tools. Leaving it shows them again, since drawing needs its buttons.
      set: (current) =>
        update(({ areToolsHidden, ...state }) => ({
          ...state,
          current,
          areToolsHidden: areToolsHidden && (current === 'navigate' || state.current !== 'navigate'),
        })),
      pickInsteadOfDrawing: () =>
        update((state) => (state.current === 'draw' ? { ...state, current: 'select-public' } : state)),
      seek: (sought) => update((state) => (state.sought === sought ? state : { ...state, sought })),
      hideTools: (areToolsHidden) => update((state) => ({ ...state, areToolsHidden })),
    }),
    [update],
  );
  return { ...value, ...commands };
}

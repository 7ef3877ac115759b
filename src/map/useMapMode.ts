import { useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';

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
  /** Changes from drawing or moving to selecting; any other mode stays. */
  pickAreas: () => void;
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
      pickAreas: () =>
        update((state) =>
          state.current === 'draw' || state.current === 'pan'
            ? { ...state, current: 'select-public' }
            : state,
        ),
      seek: (sought) => update((state) => (state.sought === sought ? state : { ...state, sought })),
      hideTools: (areToolsHidden) => update((state) => ({ ...state, areToolsHidden })),
    }),
    [update],
  );
  return { ...value, ...commands };
}

/** The tools that the home screen leads to: the map highlights their button and says what to do next. */
export type SoughtTool = 'property-search' | 'cad' | 'division' | 'plan' | 'navigate';

/** Navigating needs no such hint: the map opens in that mode. */
const hints: Readonly<Record<Exclude<SoughtTool, 'navigate'>, (corners: readonly unknown[]) => string>> = {
  'property-search': () => 'Toque em “Buscar imóvel”, marcado acima, e abra a sua fazenda',
  cad: () => 'Vá até o lugar do desenho e toque em “Modo CAD”, marcado acima',
  division: (corners) =>
    corners.length < 3
      ? 'Desenhe a área a dividir: toque em cada canto; depois, em “Dividir”, marcado acima'
      : 'Toque em “Dividir”, marcado acima',
  plan: () => 'Vá até o imóvel e toque em “Planta”, marcado acima, para escolher a imagem',
};

interface SoughtGround {
  mode: Pick<ModeState, 'sought'>;
  area: { vertices: readonly unknown[] };
}

export function describeSoughtTool({ mode: { sought }, area }: SoughtGround): string | undefined {
  return sought && sought !== 'navigate' ? hints[sought](area.vertices) : undefined;
}

import { useState } from 'react';
import type { CadState } from '../cad/cadModel';
import type { LatLon, ParsedData } from '../core/records';
import { recordMapUsage } from './usage';
import type { DrawnArea } from './useDrawnArea';

export interface CadMode {
  /** The editor lies over the map. */
  isOpen: boolean;
  /** What was drawn in it last. */
  state?: CadState;
  /** The user wants to see the drawing on the map. */
  isDrawingShown: boolean;
  /** The editor was left, and the user is asked whether the drawing stays. */
  isAsking: boolean;
  open: () => void;
  /** The outline drawn in the editor becomes the map's area. */
  leave: (ring?: LatLon[]) => void;
  showDrawing: (isShown: boolean) => void;
  keep: (state: CadState) => void;
  /** Begins a project from the outline drawn in the editor. */
  begin: (survey: ParsedData) => void;
}

export function useCadMode(
  area: DrawnArea,
  { state, keep, begin }: Pick<CadMode, 'state' | 'keep' | 'begin'>,
): CadMode {
  const [isOpen, setOpen] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const [isDrawingShown, setDrawingShown] = useState(false);
  return {
    isOpen,
    state,
    isDrawingShown,
    isAsking,
    keep,
    begin,
    open() {
      recordMapUsage('cad_mode_overlay', 'open', 'Modo CAD no satelite');
      setAsking(false);
      setOpen(true);
    },
    leave(ring) {
      setOpen(false);
      if (ring) area.replace(ring);
      setAsking(true);
    },
    showDrawing(isShown) {
      setDrawingShown(isShown);
      setAsking(false);
    },
  };
}

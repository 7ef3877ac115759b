/*
 * Lets a single tap open the applied lot under it and a double tap zoom in, without touching the
 * drawn vertices.
 */
import { Move } from 'lucide-react';
import { type MapModeRow, openLotAt, zoomInOnDoubleTap } from './mode';

export const panMode: MapModeRow = {
  label: 'Mover',
  icon: Move,
  hint: ({ division }) =>
    division.applied ? 'Toque num lote para abrir seus dados' : 'Movimente o mapa — sem adicionar pontos',
  tap(map, at, isDouble) {
    if (isDouble) zoomInOnDoubleTap(map, at, isDouble);
    else openLotAt(map, at);
  },
};

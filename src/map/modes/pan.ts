import { Move } from 'lucide-react';
import { type MapModeRow, zoomInOnDoubleTap } from './mode';

export const panMode: MapModeRow = {
  label: 'Mover',
  icon: Move,
  hint: () => 'Movimente o mapa — sem adicionar pontos',
  tap: zoomInOnDoubleTap,
};

import { Compass } from 'lucide-react';
import type { MapModeRow } from './mode';

/** A tap chooses where to go. */
export const navigateMode: MapModeRow = {
  label: 'Navegar',
  title: 'Navegar até um vértice a partir da sua localização',
  icon: Compass,
  tone: 'amber',
  hint: () => 'Toque em um vértice para navegar até ele — sem adicionar pontos',
  enter: ({ mode }) => mode.hideTools(true),
};

import { MousePointer2 } from 'lucide-react';
import type { SurfaceView } from '../../surface/view';
import { isInSight } from '../drawing/meantArea';
import type { MapGroups } from '../groups';
import { pickFeatureAt } from '../registries/pickFeature';
import { type MapModeRow, openLotAt } from './mode';

/** A tap opens the card of what lies there: a lot, a parcel, a municipality. */
export const selectMode: MapModeRow = {
  label: 'Selecionar',
  title: 'Clicar no mapa para consultar imóvel (fontes ativas)',
  icon: MousePointer2,
  tone: 'violet',
  hint: ({ features }) =>
    features.imported.length > 1
      ? 'Toque no lote que você quer usar'
      : 'Toque numa área do mapa para ver os detalhes',
  tap(map, at) {
    if (!openLotAt(map, at)) void pickFeatureAt(map, at);
  },
};

/**
 * When areas have come onto the map the next tap is meant for one of them: it must not draw a corner. `view`: where the
 * map went to show them, which may be far from the drawing.
 */
export function selectUnlessDrawing(
  { area, mode }: Pick<MapGroups, 'area' | 'mode'>,
  view?: SurfaceView,
): void {
  const { vertices } = area.latest();
  if (vertices.length === 0 || (view && !isInSight(vertices, view))) mode.pickInsteadOfDrawing();
}

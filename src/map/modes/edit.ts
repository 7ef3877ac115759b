import { Waypoints } from 'lucide-react';
import type { Drag } from '../../surface/useGestures';
import type { Pixel } from '../../surface/view';
import { findVertexAt, nameOfVertex } from '../drawing/drawnArea';
import type { MapGroups } from '../groups';
import { dragVertex, type MapModeRow, pixelNow, zoomInOnDoubleTap } from './mode';

/** A vertex under the finger is selected and goes with it. */
export const editMode: MapModeRow = {
  label: 'Editar',
  icon: Waypoints,
  hint({ area: { vertices, selected } }) {
    if (selected !== undefined) {
      return `${nameOfVertex(vertices, selected)} selecionado — arraste para ajustar`;
    }
    return vertices.length > 0
      ? 'Toque em um vértice para selecioná-lo e arrastá-lo'
      : 'Adicione pontos no modo Desenhar primeiro';
  },
  press(map, at) {
    const drag = grabCorner(map, at);
    if (!drag) map.area.select();
    return drag;
  },
  tap: zoomInOnDoubleTap,
};

/** Selects the vertex under the finger, if there is one, to go with it. */
export function grabCorner(map: MapGroups, at: Pixel): Drag | undefined {
  const index = findVertexAt(map.area.latest().vertices, at, pixelNow(map));
  if (index === undefined) return undefined;
  map.area.select(index);
  return { move: dragVertex(map, index) };
}

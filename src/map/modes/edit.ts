import { Waypoints } from 'lucide-react';
import { findVertexAt, nameOfVertex } from '../drawing/drawnArea';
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
    const index = findVertexAt(map.area.latest().vertices, at, pixelNow(map));
    map.area.select(index);
    return index === undefined ? undefined : { move: dragVertex(map, index) };
  },
  tap: zoomInOnDoubleTap,
};

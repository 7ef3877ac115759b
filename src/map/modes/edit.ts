import { Waypoints } from 'lucide-react';
import { groundAt } from '../../surface/view';
import { findVertexAt, nameOfVertex } from '../drawing/drawnArea';
import { type MapModeRow, pixelNow, zoomInOnDoubleTap } from './mode';

/** A vertex under the finger is selected and goes with it. */
export const editMode: MapModeRow = {
  label: 'Editar',
  icon: Waypoints,
  hint({ area: { vertices, selected } }) {
    if (selected !== undefined)
      return `${nameOfVertex(vertices, selected)} selecionado — arraste para ajustar`;
    return vertices.length > 0
      ? 'Toque em um vértice para selecioná-lo e arrastá-lo'
      : 'Adicione pontos no modo Desenhar primeiro';
  },
  press(map, at) {
    const { area, surface } = map;
    const { vertices } = area.latest();
    const index = findVertexAt(vertices, at, pixelNow(map));
    area.select(index);
    if (index === undefined) return undefined;
    // The vertex moves as far as the finger does; it doesn't jump to the place where the finger went down.
    const start = pixelNow(map)(vertices[index]!);
    return {
      move: (_, { dx, dy }) =>
        area.move(index, groundAt(surface.latest(), start.x + dx, start.y + dy), vertices),
    };
  },
  tap: zoomInOnDoubleTap,
};

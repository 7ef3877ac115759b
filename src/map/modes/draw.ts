import { SquarePen } from 'lucide-react';
import { countOf } from '../../core/format/format';
import { groundAt } from '../../surface/view';
import { findVertexAt, nameOfVertex } from '../drawing/drawnArea';
import { dragVertex, type MapModeRow, pixelNow } from './mode';

/** So long after a review was opened by a double tap its second half may still come. */
const lateTapMs = 500;

/** A tap adds a vertex; one on a vertex selects it, and the next vertices are put on the sides beside it. */
export const drawMode: MapModeRow = {
  label: 'Desenhar',
  icon: SquarePen,
  hint({ area: { vertices, selected } }) {
    const count = vertices.length;
    if (selected !== undefined && count >= 3) {
      return `Inserindo a partir de ${nameOfVertex(vertices, selected)} — toque na lateral desejada`;
    }
    if (count === 0) return 'Toque no mapa para adicionar o primeiro vértice';
    if (count < 3) return `Adicione ${countOf(3 - count, 'ponto')} para fechar o polígono`;
    return `${count} vértices — toque para adicionar mais (ou toque num vértice p/ inserir a partir dele)`;
  },
  press(map, at) {
    const { area } = map;
    const index = findVertexAt(area.latest().vertices, at, pixelNow(map));
    if (index === undefined) return undefined;
    return {
      // In a review of the years vertices can also be dragged: a clearing has dozens, and some go wrong.
      ...(map.survey.feature && { move: dragVertex(map, index) }),
      tap(isDouble) {
        // The first half of a double tap has just drawn this vertex: the second must not select it.
        if (!isDouble) area.select(area.latest().selected === index ? undefined : index);
      },
    };
  },
  tap(map, { x, y }) {
    // A tap that misses a lot's label must not change the area that is being divided.
    if (map.division.panel) return;
    // Nor may the second half of the double tap that opened a review draw in it.
    if (map.survey.feature && Date.now() - map.survey.openedAt < lateTapMs) return;
    const { area, survey } = map;
    const put = survey.reshapedId ? area.insert : area.add;
    put(groundAt(map.surface.latest(), x, y), pixelNow(map));
  },
};

import { SquarePen } from 'lucide-react';
import type { Drag } from '../../surface/useGestures';
import { groundAt } from '../../surface/view';
import { findVertexAt, nameOfVertex } from '../drawing/drawnArea';
import { type MapModeRow, pixelNow } from './mode';

const doubleTapMs = 500;

/** A tap adds a vertex; one on a vertex chooses it, and the next ones are put on its sides. */
export const drawMode: MapModeRow = {
  label: 'Desenhar',
  icon: SquarePen,
  hint({ area: { vertices, selected } }) {
    const count = vertices.length;
    if (selected !== undefined && count >= 3) {
      return `Inserindo a partir de ${nameOfVertex(vertices, selected)} — toque na lateral desejada`;
    }
    if (count === 0) return 'Toque no mapa para adicionar o primeiro vértice';
    if (count < 3) return `Adicione ${3 - count} ponto${count === 1 ? 's' : ''} para fechar o polígono`;
    return `${count} vértices — toque para adicionar mais (ou toque num vértice p/ inserir a partir dele)`;
  },
  press(map, at) {
    const { area } = map;
    const { vertices } = area.latest();
    const index = findVertexAt(vertices, at, pixelNow(map));
    if (index === undefined) return undefined;
    // A clearing is traced from dozens of points: one that went wrong follows the finger.
    const start = pixelNow(map)(vertices[index]!);
    const move: Drag['move'] = (_, { dx, dy }) =>
      area.move(index, groundAt(map.surface.latest(), start.x + dx, start.y + dy), vertices);
    return {
      ...(map.survey?.feature && { move }),
      tap(isDouble) {
        // The first of two quick taps drew the vertex: chosen by the second, it would take the next ones on its sides.
        if (!isDouble) area.select(area.latest().selected === index ? undefined : index);
      },
    };
  },
  tap(map, { x, y }) {
    // Beside the label of a lot it would move the boundary that is being divided.
    if (map.division.isOpen) return;
    if (map.survey.feature && Date.now() - map.survey.openedAt < doubleTapMs) return;
    const { area, survey } = map;
    const put = survey.reshapedId ? area.insert : area.add;
    put(groundAt(map.surface.latest(), x, y), pixelNow(map));
  },
};

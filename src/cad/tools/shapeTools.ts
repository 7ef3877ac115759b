/*
 * Turns taps into points, circles, arcs and texts of the drawing. Each tool snaps the tap first
 * and answers with a step, leaving the state it was given unchanged. A point needs one tap, while
 * circle and arc keep their earlier taps in the shared `begun` field until the figure is recorded.
 * A text is made only once its question has been answered.
 */
import type { CadEntity } from '../../core/drawing/drawing';
import { utmDistanceAzimuth } from '../../core/drawing/drawingGeometry';
import { newId, textLayerId } from '../drawing/cadModel';
import { recordEntity, type Tap } from '../state/editorState';
import { snapPoint } from './snapping';

export const addPoint: Tap = (state, at) => {
  const name = namePoint(state.drawing.entities);
  const vertex = { ...snapPoint(state, at), id: newId('v'), name };
  return {
    state: recordEntity(state, { type: 'point', layerId: state.activeLayerId, vertices: [vertex] }, 'pt'),
    usage: { toolId: 'cad_point', action: 'create', label: 'Ponto CAD' },
  };
};

/** By their number, unless another point has that name since one was deleted. */
function namePoint(entities: readonly CadEntity[]): string {
  const points = entities.filter(({ type }) => type === 'point');
  const taken = new Set(points.map(({ vertices }) => vertices[0]?.name));
  // The count gives only a first guess: with P1 and P3 left it is P3, which is taken, so the loop
  // goes on to P4.
  let number = points.length + 1;
  while (taken.has(`P${number}`)) number += 1;
  return `P${number}`;
}

/** The centre, then any point of the circle. */
export const addCircle: Tap = (state, at) => {
  const position = snapPoint(state, at);
  const { begun } = state;
  // What another tool had begun is replaced, and this tap becomes the centre.
  if (begun?.kind !== 'circle') {
    return {
      state: { ...state, begun: { kind: 'circle', center: position } },
      usage: { toolId: 'cad_circle', action: 'start', label: 'Circulo CAD' },
    };
  }
  const radiusM = utmDistanceAzimuth(begun.center, position).distM;
  // Other programs refuse a drawing with such a circle.
  if (radiusM === 0) return {};
  const vertices = [{ ...begun.center, id: newId('v') }];
  const circle = { type: 'circle', layerId: state.activeLayerId, vertices, radiusM } as const;
  return {
    state: { ...recordEntity(state, circle), begun: undefined },
    usage: { toolId: 'cad_circle', action: 'create', label: 'Criar circulo CAD' },
  };
};

/** Start, a point between, end. */
export const addArc: Tap = (state, at) => {
  // Points count only if an arc was begun; otherwise this tap is its first. With two former points
  // it is the third and completes the arc.
  const former = state.begun?.kind === 'arc' ? state.begun.points : [];
  const points = [...former, { ...snapPoint(state, at), id: newId('v') }];
  if (points.length < 3) return { state: { ...state, begun: { kind: 'arc', points } } };
  const arc = { type: 'arc', layerId: state.activeLayerId, vertices: points } as const;
  return {
    state: { ...recordEntity(state, arc), begun: undefined },
    usage: { toolId: 'cad_arc', action: 'create', label: 'Arco CAD' },
  };
};

const textHeightM = 3;

export const addText: Tap = (state, at) => {
  const position = snapPoint(state, at);
  return {
    usage: { toolId: 'cad_text', action: 'open', label: 'Texto CAD' },
    ask: {
      title: 'Texto / cota',
      hint: 'Conteúdo do texto',
      value: '',
      // Works on the state at the time of the answer, not that of the tap, so changes made in
      // between are kept. Only the position comes from the tap.
      answer: (text) => (current) => {
        // Spaces alone add nothing, but other text is stored untrimmed.
        if (!text.trim()) return {};
        const vertices = [{ ...position, id: newId('v') }];
        return {
          state: recordEntity(current, { type: 'text', layerId: textLayerId, vertices, text, textHeightM }),
          usage: { toolId: 'cad_text', action: 'create', label: 'Inserir texto CAD' },
        };
      },
    },
  };
};

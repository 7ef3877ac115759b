/*
 * Moves one end of an open line to where its last side meets a side of another entity. The first
 * tap stores the end in `begun` as entity id and vertex index, and the second looks it up again in
 * the current drawing before moving it.
 */
import type { CadEntity } from '../../core/drawing/drawing';
import { lineIntersection } from '../../core/drawing/drawingConstructions';
import { utmDistanceAzimuth } from '../../core/drawing/drawingGeometry';
import { formatCadLength } from '../../core/format/format';
import { changeEntities } from '../drawing/cadModel';
import {
  type EditorState,
  findEntity,
  record,
  type Step,
  type Tap,
  type TapPlace,
  type VertexRef,
} from '../state/editorState';
import { findSide, findVertex } from './entityHits';

const endReachPx = 40;
const boundaryReachPx = 34;

/** The end of a line, then the side that it is to reach. */
export const trimOrExtend: Tap = (state, at) =>
  state.begun?.kind === 'end' ? moveEnd(state, state.begun.end, at) : pickEnd(state, at);

function pickEnd(state: EditorState, at: TapPlace): Step {
  const usage = { toolId: 'cad_trim_extend', action: 'target', label: 'Aparar/estender CAD' };
  // The condition is part of the search, so an inner vertex closer to the finger does not hide an
  // end that is also within reach.
  const end = findVertex(
    state.drawing.entities,
    at,
    endReachPx,
    ({ type, vertices }, index) =>
      (type === 'line' || type === 'polyline') &&
      vertices.length >= 2 &&
      (index === 0 || index === vertices.length - 1),
  );
  if (!end) return { usage, toast: 'Toque na PONTA de uma linha/polilinha a ajustar.' };
  const { entityId, index } = end;
  return {
    usage,
    state: { ...state, begun: { kind: 'end', end: { entityId, index } } },
    toast: 'Agora toque na linha-limite (qualquer borda).',
  };
}

function moveEnd(state: EditorState, { entityId, index }: VertexRef, at: TapPlace): Step {
  const done = { ...state, begun: undefined };
  const isBoundary = ({ id, type }: CadEntity) => id !== entityId && type !== 'point' && type !== 'text';
  const boundary = findSide(state.drawing.entities.filter(isBoundary), at, boundaryReachPx);
  // Without a `state` in the step the chosen end stays in `begun`, and the next tap can try
  // another boundary. The later failures return `done`, so the end must be picked again.
  if (!boundary) return { toast: 'Toque numa linha/borda que sirva de limite.' };
  const vertices = findEntity(state, entityId)?.vertices ?? [];
  const end = vertices[index];
  // The vertex next to the end fixes the direction of the side: index 1 for the first vertex,
  // index 3 for the last of five.
  const neighbour = vertices[index === 0 ? 1 : index - 1];
  if (!end || !neighbour) return { state: done };
  const crossing = lineIntersection(neighbour, end, boundary.from, boundary.to);
  if (!crossing) return { state: done, toast: 'Retas paralelas — sem interseção.' };
  // Positive when the side grows: from 10 m to 12 m gives 2, an extension; from 10 m to 7.5 m
  // gives -2.5, shown as trimmed by 2.5 m.
  const change = utmDistanceAzimuth(neighbour, crossing).distM - utmDistanceAzimuth(neighbour, end).distM;
  const label = change >= 0 ? 'Estendida' : 'Aparada';
  // `with` copies the array, so the vertices of the former drawing stay as they were. The end
  // keeps its id and name, and the fields of the crossing replace its position.
  const drawing = changeEntities(state.drawing, new Set([entityId]), (entity) => ({
    ...entity,
    vertices: entity.vertices.with(index, { ...end, ...crossing }),
  }));
  return {
    state: record(done, { drawing }),
    toast: `${label} ${formatCadLength(Math.abs(change))} até a interseção.`,
    usage: {
      toolId: 'cad_trim_extend',
      action: 'apply',
      label,
      metadata: { deltaM: Math.round(Math.abs(change) * 100) / 100 },
    },
  };
}

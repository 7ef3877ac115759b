import type { CadEntity } from '../../core/drawing/drawing';
import { utmDistanceAzimuth } from '../../core/drawing/drawingGeometry';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { addEntity, newId, toPosition } from '../drawing/cadModel';
import { type Command, type EditorState, record, type Step, type Tap } from '../state/editorState';
import { nearTestOf } from '../state/placement';
import { findPoint } from './entityHits';
import { findSnapTarget, joinSurvey, snapPoint } from './snapping';

const closingReachPx = 24;
const snapOnlyReachPx = 26;

/** Polygons and lines alike: vertex by vertex, closed by a tap on the first. */
export const addDraftVertex: Tap = (state, at) => {
  const { draft, snapOnly, tool } = state;
  if (draft.length >= 3 && findPoint(draft.slice(0, 1), at, closingReachPx)) return finishDraft(true)(state);
  const position = snapOnly ? findSnapTarget(state, at, snapOnlyReachPx) : snapPoint(state, at);
  if (!position) {
    return { toast: 'Modo "Só pontos": toque sobre um ponto/vértice existente.' };
  }
  const last = draft.at(-1);
  // The last vertex, tapped again, makes no side without length.
  if (last && last.lat === position.lat && last.lon === position.lon) return {};
  const next = appendToDraft(state, position);
  const isPolygon = tool === 'polygon';
  return {
    state: next,
    usage: {
      toolId: isPolygon ? 'cad_polygon_vertex' : 'cad_line_vertex',
      action: 'add_vertex',
      label: isPolygon ? 'Vertice de poligono CAD' : 'Vertice de linha CAD',
      metadata: { draft: next.draft.length, snapOnly },
    },
  };
};

function appendToDraft(state: EditorState, position: RingVertex): EditorState {
  const { draft } = state;
  const vertex = { ...toPosition(position), id: newId('v'), name: `V${draft.length + 1}` };
  // Papers are made of what is selected: who draws on means the new figure.
  return record(state, { draft: [...draft, vertex], selection: [], selectedVertex: undefined });
}

/** Metres by which the last side of a typed traverse may miss the first vertex; no real side is as short. */
const misclosureM = 0.05;

/** A vertex whose position was typed. The last side of a traverse leads back to its first vertex and closes it. */
export function addTypedVertex(position: RingVertex): Command {
  return (state) => {
    const usage = { toolId: 'cad_cogo', action: 'add_vertex', label: 'Adicionar vertice por COGO' };
    const { draft } = state;
    const [first] = draft;
    if (first && draft.length >= 3 && utmDistanceAzimuth(first, position).distM < misclosureM) {
      return { ...finishDraft(true)(state), usage, toast: 'Polígono fechado no primeiro vértice.' };
    }
    return { usage, state: appendToDraft(state, joinSurvey(state, position)) };
  };
}

/** What is being drawn as a figure of the drawing. */
export function toFigure(
  { draft, activeLayerId }: Pick<EditorState, 'draft' | 'activeLayerId'>,
  closed: boolean,
): CadEntity {
  const type = closed ? 'polygon' : 'polyline';
  return { id: newId(), type, layerId: activeLayerId, vertices: draft, closed };
}

export function finishDraft(closed: boolean): Command {
  return (state): Step => {
    const { draft, drawing } = state;
    const usage = {
      toolId: closed ? 'cad_finish_polygon' : 'cad_finish_polyline',
      action: 'create',
      label: closed ? 'Fechar poligono CAD' : 'Finalizar linha CAD',
      metadata: { points: draft.length },
    };
    const least = closed ? 3 : 2;
    if (draft.length < least) return { usage, toast: `Mínimo ${least} pontos.` };
    return {
      usage,
      state: record(state, { drawing: addEntity(drawing, toFigure(state, closed)), draft: [] }),
    };
  };
}

/** What was being drawn when it was handed over is finished: who comes back begins the next figure. */
export const closeHandedOver: Command = (state) => ({ state: finishDraft(true)(state).state });

/** Finishes a figure that was begun at another property, or its next side would lead from there to here. */
export function putFarDraftBy(state: EditorState, lookedAt: LatLon): EditorState {
  if (state.draft.length === 0 || nearTestOf(state.draft)(lookedAt)) return state;
  return finishDraft(false)(state).state ?? record(state, { draft: [] });
}

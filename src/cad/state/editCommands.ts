/*
 * Commands that delete, switch the fill of polygons or begin a new drawing. Each reads the editor
 * state and answers with a usage note, even when there is nothing to do; then a toast says so and
 * no state is given. Changes go through `record`, which puts the former drawing and draft among
 * the snapshots for undoing.
 */
import type { CadEntity } from '../../core/drawing/drawing';
import type { LatLon } from '../../core/records';
import { changeEntities } from '../drawing/cadModel';
import {
  type Command,
  type EditorState,
  findEntity,
  nothingInHand,
  record,
  type VertexRef,
} from './editorState';

export const deleteCadSelection: Command = (state) => {
  const { selection, selectedVertex, drawing } = state;
  const usage = {
    toolId: 'cad_delete_selected',
    action: 'delete',
    label: 'Excluir selecao CAD',
    metadata: { selected: selection.length, vertex: selectedVertex !== undefined },
  };
  // A selected vertex comes before the selection: the vertex is deleted, not the whole entity it
  // belongs to.
  if (selectedVertex) return { usage, state: deleteVertex(state, selectedVertex) };
  if (selection.length === 0) {
    return { usage, toast: 'Selecione (toque, ou arraste uma janela com a ferramenta Selecionar).' };
  }
  return {
    usage,
    state: record(state, {
      drawing: changeEntities(drawing, new Set(selection), () => undefined),
      selection: [],
    }),
    toast: selection.length > 1 ? `${selection.length} entidades excluídas.` : 'Entidade excluída.',
  };
};

/** A figure with too few vertices left goes with the vertex; what is left of an arc is a line. */
function deleteVertex(state: EditorState, { entityId, index }: VertexRef): EditorState {
  const drawing = changeEntities(state.drawing, new Set([entityId]), (entity) => {
    // `toSpliced` copies: the snapshots for undoing still hold the former vertices, which must not
    // change.
    const vertices = entity.vertices.toSpliced(index, 1);
    const type = entity.type === 'arc' ? 'polyline' : entity.type;
    // The new type decides the minimum. A polygon of 3 vertices keeps 2, fewer than 3, and is
    // removed; an arc of 3 keeps 2 and stays as a polyline.
    return vertices.length < (type === 'polygon' ? 3 : 2) ? undefined : { ...entity, type, vertices };
  });
  const isGone = drawing.entities.length < state.drawing.entities.length;
  // The index would now mean the following vertex or lie past the end, so the vertex is deselected
  // in either case. The selection is emptied only if the entity went too.
  return record(state, { drawing, selectedVertex: undefined, selection: isGone ? [] : state.selection });
}

export const toggleSolidFill: Command = (state) => {
  const usage = {
    toolId: 'cad_toggle_solid',
    action: 'edit',
    label: 'Preenchimento solido CAD',
    metadata: { selected: state.selection.length },
  };
  // Other types and ids that are no longer found drop out, so a mixed selection changes only its
  // polygons.
  const polygons = new Set(state.selection.filter((id) => findEntity(state, id)?.type === 'polygon'));
  if (polygons.size === 0) return { usage, toast: 'Selecione um polígono fechado para preencher.' };
  // Each polygon flips by itself: of a filled and an unfilled one, the two swap. A missing
  // `filled` counts as unfilled.
  const flip = (entity: CadEntity) => ({ ...entity, filled: !entity.filled });
  return {
    usage,
    state: record(state, { drawing: changeEntities(state.drawing, polygons, flip) }),
    toast: 'Sólido alternado no polígono.',
  };
};

/** `blankAt`: the middle of the view, where no picture lies under the new drawing. */
export function clearDrawing(blankAt?: LatLon): Command {
  return (state) => {
    const { drawing, draft } = state;
    const usage = {
      toolId: 'cad_clear_all',
      action: 'clear',
      label: 'Novo desenho CAD',
      metadata: { entities: drawing.entities.length, draft: draft.length },
    };
    // A draft alone is enough to go on, since it is cleared as well and comes back with undoing.
    if (drawing.entities.length === 0 && draft.length === 0) return { usage, toast: 'Nada para limpar.' };
    // Layers and other properties of the drawing are kept; only its entities and `unplacedAt` are
    // replaced, the latter even when `blankAt` is undefined.
    return {
      usage,
      state: record(state, {
        ...nothingInHand,
        drawing: { ...drawing, entities: [], unplacedAt: blankAt },
      }),
      toast: 'Desenho novo (↶ desfaz).',
    };
  };
}

/*
 * Functions here take the editor's state and give a step: a usage record, a toast, a question to
 * ask, or the next state. They build new objects instead of writing into the state they were
 * given. Where there is nothing to work on, the step has no new state. Edits of the drawing go
 * through record, recordEntity or withLayers; opening the offset sheet only spreads the state,
 * since it draws nothing. An offset runs from openOffsetSheet, which stores a request, through
 * previewOffset, which computes it, to applyOffset, which adds the result.
 */
import type { CadEntity, CadLayer } from '../core/drawing';
import { offsetPolyline } from '../core/drawingGeometry';
import { valueAround } from '../core/geometry/ring';
import type { LatLon } from '../core/records';
import { parseTypedNumber } from '../core/typedVertices';
import { cadColorPalette, changeEntities, newId } from './cadModel';
import {
  type Command,
  type EditorState,
  findEntity,
  type OffsetRequest,
  record,
  recordEntity,
  type Step,
  withLayers,
} from './editorState';

export const deleteCadSelection: Command = (state) => {
  const { selection, selectedVertex, drawing } = state;
  const usage = {
    toolId: 'cad_delete_selected',
    action: 'delete',
    label: 'Excluir selecao CAD',
    metadata: { selected: selection.length, vertex: selectedVertex !== undefined },
  };
  // A selected vertex goes before the selection, so one deletion takes a corner and leaves the
  // rest of the entity.
  if (selectedVertex) {
    const { entityId, index } = selectedVertex;
    const change = (entity: CadEntity) => {
      // toSpliced copies, so the entity of the earlier state keeps its vertices.
      const vertices = entity.vertices.toSpliced(index, 1);
      // Undefined drops the entity: a polygon of 4 corners goes on with 3, one of 3 would be left
      // with 2 and goes entirely. An open line may go down to 2.
      return vertices.length < (entity.type === 'polygon' ? 3 : 2) ? undefined : { ...entity, vertices };
    };
    const next = changeEntities(drawing, new Set([entityId]), change);
    // Fewer entities than before means that the change dropped this one, and a selection must not
    // go on naming it.
    const isGone = next.entities.length < drawing.entities.length;
    return {
      usage,
      state: record(state, { drawing: next, selectedVertex: undefined, selection: isGone ? [] : selection }),
    };
  }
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

export const toggleSolidFill: Command = (state) => {
  const usage = {
    toolId: 'cad_toggle_solid',
    action: 'edit',
    label: 'Preenchimento solido CAD',
    metadata: { selected: state.selection.length },
  };
  // Lines, points and ids that are no longer found are passed over, so a mixed selection still
  // works for its polygons.
  const polygons = new Set(state.selection.filter((id) => findEntity(state, id)?.type === 'polygon'));
  if (polygons.size === 0) return { usage, toast: 'Selecione um polígono fechado para preencher.' };
  // Each polygon flips by itself: a filled and an empty one selected together swap. One with no
  // value yet becomes filled.
  const flip = (entity: CadEntity) => ({ ...entity, filled: !entity.filled });
  return {
    usage,
    state: record(state, { drawing: changeEntities(state.drawing, polygons, flip) }),
    toast: 'Sólido alternado no polígono.',
  };
};

export const clearDrawing: Command = (state) => {
  const { drawing, draft } = state;
  const usage = {
    toolId: 'cad_clear_all',
    action: 'clear',
    label: 'Novo desenho CAD',
    metadata: { entities: drawing.entities.length, draft: draft.length },
  };
  // An unfinished figure alone is enough to clear.
  if (drawing.entities.length === 0 && draft.length === 0) return { usage, toast: 'Nada para limpar.' };
  // Only the entities go; the layers stay, so the active layer still exists. Selection, vertex and
  // offset request are emptied with them because they refer to entities by id.
  return {
    usage,
    state: record(state, {
      drawing: { ...drawing, entities: [] },
      draft: [],
      selection: [],
      selectedVertex: undefined,
      offset: undefined,
    }),
    toast: 'Desenho novo (↶ desfaz).',
  };
};

// --- Parallels ---

const isOutline = (entity: CadEntity | undefined): entity is CadEntity =>
  entity?.type === 'polygon' || entity?.type === 'polyline';

export const openOffsetSheet: Command = (state) => {
  // With several selected there is no single source, and the choice falls to the last outline of
  // the drawing.
  const selected = state.selection.length === 1 ? findEntity(state, state.selection[0]) : undefined;
  const usage = {
    toolId: 'cad_offset',
    action: 'open',
    label: 'Offset CAD',
    metadata: { selected: selected !== undefined },
  };
  // The fallback works only on undefined: a single selected point is kept here and refused below,
  // rather than replaced by an outline that the user didn't choose.
  const source = selected ?? state.drawing.entities.findLast(isOutline);
  if (!isOutline(source)) {
    return { usage, toast: 'Desenhe (ou selecione) um polígono/polilinha para o offset.' };
  }
  return {
    usage,
    state: {
      ...state,
      selection: [source.id],
      selectedVertex: undefined,
      offset: { entityId: source.id, distanceText: '5', side: 1 },
    },
  };
};

/** The parallel that the open sheet describes; none while its distance is no number. */
export function previewOffset(
  state: EditorState,
  { entityId, distanceText, side }: OffsetRequest,
): { source: CadEntity; distanceM: number; ring: LatLon[] } | undefined {
  // The request holds an id, not the entity, so the source is looked up anew and may be gone.
  const source = findEntity(state, entityId);
  const distanceM = parseTypedNumber(distanceText);
  if (!source || !Number.isFinite(distanceM) || distanceM === 0) return undefined;
  // The signs multiply: 5 with side -1 and -5 with side 1 both give -5. A source without a closed
  // flag counts as open.
  const ring = offsetPolyline(source.vertices, distanceM * side, source.closed === true);
  return { source, distanceM, ring };
}

export const applyOffset: Command = (state): Step => {
  if (!state.offset) return {};
  const usage = {
    toolId: 'cad_offset',
    action: 'apply',
    label: 'Confirmar offset CAD',
    metadata: { side: state.offset.side },
  };
  // The same function as the preview's, so that what is added is what the sheet described. An
  // invalid distance returns no state, which leaves the sheet open for correction.
  const preview = previewOffset(state, state.offset);
  if (!preview) return { usage, toast: 'Distância inválida.' };
  const { source, distanceM, ring } = preview;
  // The parallel takes over type, layer and closing from its source, but not its fill.
  const { type, layerId, closed } = source;
  // The new id comes after the spread, so that it wins over one that the position might bring.
  const vertices = ring.map((position) => ({ ...position, id: newId('v') }));
  return {
    usage,
    state: { ...recordEntity(state, { type, layerId, vertices, closed }), offset: undefined },
    toast: `Paralela a ${Math.abs(distanceM).toLocaleString('pt-BR')} m criada.`,
  };
};

// --- Layers ---

export function changeLayer(layerId: string, change: Partial<CadLayer>): Command {
  // An id that matches no layer leaves them all as they were.
  return (state) => ({
    state: withLayers(state, (layers) =>
      layers.map((layer) => (layer.id === layerId ? { ...layer, ...change } : layer)),
    ),
    usage: {
      toolId: 'cad_layer_update',
      action: 'edit',
      label: 'Editar camada CAD',
      metadata: {
        layerId,
        color: change.color !== undefined,
        dashed: change.dashed ?? null,
        visible: change.visible ?? null,
        rename: change.name !== undefined,
      },
    },
  });
}

export function renameLayer({ id, name }: Pick<CadLayer, 'id' | 'name'>): Step {
  return {
    ask: {
      title: 'Nome da camada',
      hint: 'Ex.: Cerca, Talhão A, Edificações',
      value: name,
      // A blank answer gives a command that does nothing, so the layer keeps its name.
      answer: (text) => (text.trim() ? changeLayer(id, { name: text.trim() }) : () => ({})),
    },
  };
}

/**
 * The layer is in the drawing and active before its name is asked for: whoever leaves the question
 * blank still has it, as "Camada 3" when there were two.
 */
export const addLayer: Command = (state) => {
  const { layers } = state.drawing;
  const layer: CadLayer = {
    id: newId('lyr'),
    name: `Camada ${layers.length + 1}`,
    color: valueAround(cadColorPalette, layers.length),
    visible: true,
    locked: false,
  };
  return {
    ...renameLayer(layer),
    state: { ...withLayers(state, (known) => [...known, layer]), activeLayerId: layer.id },
    usage: {
      toolId: 'cad_layer_add',
      action: 'create',
      label: 'Nova camada CAD',
      metadata: { layers: layers.length + 1 },
    },
  };
};

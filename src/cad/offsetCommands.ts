/*
 * Drives the sheet that draws a parallel to one outline. Opening it puts a request into
 * `state.offset`, later changes are merged into that request, and applying or cancelling clears
 * it. Applying computes its ring through the exported preview function, so a preview and the added
 * figure follow the same rules. A distance that gives no ring leaves the request in place, so the
 * typed text can be corrected.
 */
import type { CadEntity } from '../core/drawing';
import { offsetPolyline } from '../core/drawingGeometry';
import type { LatLon } from '../core/records';
import { parseTypedNumber } from '../core/typedVertices';
import { newId } from './cadModel';
import { type Command, type EditorState, findEntity, type OffsetRequest, recordEntity } from './editorState';

const isOutline = (entity: CadEntity | undefined): entity is CadEntity =>
  entity?.type === 'polygon' || entity?.type === 'polyline';

export const openOffsetSheet: Command = (state) => {
  // Two or more selected entities count as none, because one request names a single source.
  const selected = state.selection.length === 1 ? findEntity(state, state.selection[0]) : undefined;
  const usage = {
    toolId: 'cad_offset',
    action: 'open',
    label: 'Offset CAD',
    metadata: { selected: selected !== undefined },
  };
  // A single selected entity wins even if it is no outline, and is then refused below. Otherwise
  // the last outline in the drawing's list serves.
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
  const source = findEntity(state, entityId);
  const distanceM = parseTypedNumber(distanceText);
  // A distance of zero is refused like an unreadable one.
  if (!source || !Number.isFinite(distanceM) || distanceM === 0) return undefined;
  // The side is a factor on the distance: "5" with side 1 passes 5, with side -1 it would pass -5.
  const ring = offsetPolyline(source.vertices, distanceM * side, source.closed === true);
  return { source, distanceM, ring };
}

export const applyOffset: Command = (state) => {
  if (!state.offset) return {};
  const usage = {
    toolId: 'cad_offset',
    action: 'apply',
    label: 'Confirmar offset CAD',
    metadata: { side: state.offset.side },
  };
  const preview = previewOffset(state, state.offset);
  if (!preview) return { usage, toast: 'Distância inválida.' };
  const { source, distanceM, ring } = preview;
  const { type, layerId, closed } = source;
  // Fresh ids keep the new vertices apart from those of the source.
  const vertices = ring.map((position) => ({ ...position, id: newId('v') }));
  return {
    usage,
    state: { ...recordEntity(state, { type, layerId, vertices, closed }), offset: undefined },
    toast: `Paralela a ${Math.abs(distanceM).toLocaleString('pt-BR')} m criada.`,
  };
};

/**
 * Without an open request it yields no state, so a late change can't create a request that has
 * only some of its fields.
 */
export const changeOffset =
  (change: Partial<OffsetRequest>): Command =>
  (state) => ({ state: state.offset ? { ...state, offset: { ...state.offset, ...change } } : undefined });

export const cancelOffset: Command = (state) => ({ state: { ...state, offset: undefined } });

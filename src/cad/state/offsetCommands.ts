/*
 * Draws a parallel to a polygon or polyline at a typed distance. Opening the sheet stores a
 * request in the state, with the figure's id, the distance as text and the side; the other
 * commands change, flip, apply or drop that request. The parallel is computed afresh from it for
 * both preview and applying, so both refuse the same input.
 */
import type { CadEntity } from '../../core/drawing/drawing';
import { offsetPolyline } from '../../core/drawing/offsetPolyline';
import { sidesOf } from '../../core/geometry/ring';
import { computeSideDistance, signedRingAreaEn } from '../../core/geometry/ringGeometry';
import { projectRing, zoneOfRing } from '../../core/geometry/ringMeasures';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { parseTypedNumber } from '../../core/typedNumber';
import { hasCrossingSides, isLineCrossingItself } from '../division/cutting/crossingSides';
import { newId } from '../drawing/cadModel';
import { type Command, type EditorState, findEntity, type OffsetRequest, recordEntity } from './editorState';

const isOutline = (entity: CadEntity | undefined): entity is CadEntity =>
  entity?.type === 'polygon' || entity?.type === 'polyline';

export const openOffsetSheet: Command = (state) => {
  const selected = state.selection.length === 1 ? findEntity(state, state.selection[0]) : undefined;
  const usage = {
    toolId: 'cad_offset',
    action: 'open',
    label: 'Offset CAD',
    metadata: { selected: selected !== undefined },
  };
  // Without exactly one selected figure, the last outline in the drawing is taken. A single
  // selected figure of another type isn't passed over for it: it leads to the toast below.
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

interface Parallel {
  /**
   * The figure as it is now in the drawing, found by the id in the request.
   */
  source: CadEntity;
  /**
   * As typed, so it may be negative.
   */
  distanceM: number;
  /**
   * Still with repeated places, which applyOffset leaves out.
   */
  ring: LatLon[];
}

/** The parallel that the open sheet describes, or why there is none. */
export function previewOffset(
  state: EditorState,
  { entityId, distanceText, side }: OffsetRequest,
): Parallel | string {
  const source = findEntity(state, entityId);
  const distanceM = parseTypedNumber(distanceText);
  if (!source || !Number.isFinite(distanceM) || distanceM === 0) return 'Distância inválida.';
  // The sign picks the side: -5 with side 1 gives the same parallel as 5 with side -1.
  const ring = offsetPolyline(source.vertices, distanceM * side, source.closed === true);
  if (source.closed && isTurnedOver(source.vertices, ring)) {
    return 'Distância grande demais: a paralela não cabe dentro da figura.';
  }
  return { source, distanceM, ring };
}

/** Further in than a ring is wide, its sides pass each other and run the other way. Some short ones may do so. */
function isTurnedOver(ring: readonly RingVertex[], parallel: readonly LatLon[]): boolean {
  // Both rings are projected in the zone of the source, as coordinates of different zones can't be
  // compared.
  const zone = zoneOfRing(ring);
  const [before, after] = [projectRing(ring, zone), projectRing(parallel, zone)];
  const sidesAfter = sidesOf(after);
  // Adds up how long each moved side is, measured along its old direction. A square of 10 m moved
  // in by 2 m keeps 4 × 6 = 24 m; moved in by 6 m it gives 4 × -2 = -8 m. This relies on the
  // parallel having a side for each side of the source, in the same order. A side of no length
  // adds 0, and the 1 avoids dividing by zero.
  const keptM = sidesOf(before).reduce((sum, [from, to], i) => {
    const [movedFrom, movedTo] = sidesAfter[i]!;
    const alongM = (to.e - from.e) * (movedTo.e - movedFrom.e) + (to.n - from.n) * (movedTo.n - movedFrom.n);
    return sum + alongM / (computeSideDistance(from, to) || 1);
  }, 0);
  // The area alone isn't enough: the square moved in by 6 m has all its sides reversed, yet still
  // runs the same way round.
  return keptM <= 0 || signedRingAreaEn(before) * signedRingAreaEn(after) <= 0;
}

/** The parallel of a side that is too short for it has both ends in one place. */
const isSamePlace = (place: LatLon, other: LatLon | undefined) =>
  place.lat === other?.lat && place.lon === other.lon;

export const applyOffset: Command = (state) => {
  if (!state.offset) return {};
  const usage = {
    toolId: 'cad_offset',
    action: 'apply',
    label: 'Confirmar offset CAD',
    metadata: { side: state.offset.side },
  };
  const preview = previewOffset(state, state.offset);
  if (typeof preview === 'string') return { usage, toast: preview };
  const { source, distanceM, ring } = preview;
  const { type, layerId, closed } = source;
  // Each place is compared with the one before it. In a closed figure the first is compared with
  // the last, at index -1; in an open line it has none before it and stays.
  const vertices = ring
    .filter((place, i) => !isSamePlace(place, i > 0 || closed ? ring.at(i - 1) : undefined))
    .map((position) => ({ ...position, id: newId('v') }));
  // Where a figure is narrower than twice the distance, or a line bends sharply, the sides pass each other.
  const isCrossing = closed ? hasCrossingSides(ring) : isLineCrossingItself(ring);
  const warning = isCrossing ? ' ⚠ Os lados dela se cruzam.' : '';
  return {
    usage,
    state: { ...recordEntity(state, { type, layerId, vertices, closed }), offset: undefined },
    toast: `Paralela a ${Math.abs(distanceM).toLocaleString('pt-BR')} m criada.${warning}`,
  };
};

export const changeOffset =
  (change: Partial<OffsetRequest>): Command =>
  (state) => ({ state: state.offset ? { ...state, offset: { ...state.offset, ...change } } : undefined });

export const flipOffset: Command = (state) => ({
  ...changeOffset({ side: state.offset?.side === 1 ? -1 : 1 })(state),
  usage: { toolId: 'cad_offset_flip', action: 'change', label: 'Inverter offset CAD' },
});

export const cancelOffset: Command = (state) => ({ state: { ...state, offset: undefined } });

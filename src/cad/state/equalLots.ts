/*
 * Divides a closed outline into a chosen number of lots of equal area and adds them to the drawing
 * as named polygons. It takes two commands: the first selects the outline and asks for a number,
 * and the typed answer becomes the second, which looks the outline up again by its id. From there
 * the ring is cut into parcels, each gets a name and a starting corner, and only then is the
 * drawing recorded. Wherever a step can't go on, the command returns a toast and no new state, so
 * the drawing stays as it was.
 */
import type { CadEditorDrawing, CadEntity, CadLayer } from '../../core/drawing/drawing';
import { drawingSegments } from '../../core/drawing/drawingGeometry';
import { formatCadArea } from '../../core/format/format';
import { beginRingAt } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { SurfaceView } from '../../surface/view';
import { hasCrossingSides } from '../division/cutting/crossingSides';
import { type DivisionParcel, divideEqual, type SubdivisionResult } from '../division/cutting/divideTract';
import { describeLotsInParts, mostLots } from '../division/lots';
import { describeLotRing } from '../division/projects/lotDrafts';
import { addEntity, lotLayerId, newId } from '../drawing/cadModel';
import { type Command, findEntity, record } from './editorState';
import { findPerimeterPolygon } from './findOutline';

/**
 * Added only when the drawing has no layer with this id, so a lot layer that the user has renamed
 * or recoloured keeps its look.
 */
const lotLayer: CadLayer = { id: lotLayerId, name: 'Lotes', color: '#10b981', visible: true, locked: false };

const noPerimeter = { toast: 'Feche um polígono de perímetro antes de lotear.' };

/** The outline that is meant is selected, so that the user sees what will be divided. */
export function askForLots(view: SurfaceView): Command {
  return (state) => {
    const usage = {
      toolId: 'cad_lotear',
      action: 'open',
      label: 'Lotear no CAD',
      metadata: { entities: state.drawing.entities.length },
    };
    const perimeter = findPerimeterPolygon(state, view);
    if (!perimeter) return { usage, ...noPerimeter };
    return {
      usage,
      state: { ...state, selection: [perimeter.id], selectedVertex: undefined },
      ask: {
        title: 'Lotear (área igual)',
        hint: 'Número de lotes',
        value: '4',
        // The id is handed on, not the figure: the command that follows gets its own state and
        // must find the outline in that one.
        answer: (text) => subdivideEqualAreas(text, perimeter.id),
      },
    };
  };
}

/** Strips of equal area along the longest side of the perimeter. */
export function subdivideEqualAreas(countText: string, perimeterId: string): Command {
  return (state) => {
    const perimeter = findEntity(state, perimeterId);
    if (!perimeter) return noPerimeter;
    const count = Number.parseInt(countText, 10);
    // parseInt gives NaN for text without leading digits, and NaN fails every comparison. Written
    // as a negated test, this turns it away along with 0, 1 and negative numbers; "4,7" counts as
    // 4.
    if (!(count >= 2)) return { toast: 'Informe 2 ou mais lotes.' };
    if (count > mostLots) return { toast: `Informe no máximo ${mostLots.toLocaleString('pt-BR')} lotes.` };
    const usage = {
      toolId: 'cad_lotear',
      action: 'apply',
      label: 'Aplicar loteamento CAD',
      metadata: { lots: count },
    };
    const division = divideWhole(perimeter, count);
    if (!division) return { usage, toast: 'Não foi possível lotear esse polígono.' };
    const lots = nameLots(division);
    return {
      usage,
      state: record(state, { drawing: addLots(state.drawing, lots, perimeter) }),
      toast: describeLots(lots, division.totalM2),
    };
  };
}

function describeLots(lots: readonly CadLot[], totalM2: number): string {
  // The area is the mean: 100,000 m² in 4 lots is announced as 25,000 m² each.
  const created = `${lots.length} lotes de ~${formatCadArea(totalM2 / lots.length)} criados.`;
  const inParts = describeLotsInParts(lots, 'divida no mapa, com outro azimute');
  return inParts ? `${created} ${inParts}` : created;
}

/** Along the longest side, or across it where only that leaves each lot in one piece. */
function divideWhole(perimeter: CadEntity, count: number): SubdivisionResult | undefined {
  const ring = perimeter.vertices;
  if (hasCrossingSides(ring)) return undefined;
  // Of sides of equal length the first one stays, since only a longer one replaces it.
  const longest = drawingSegments(perimeter).reduce((a, b) => (b.distM > a.distM ? b : a));
  const isWhole = ({ parcels }: SubdivisionResult) => parcels.every(({ isInParts }) => !isInParts);
  const along = divideEqual(ring, longest.azimuthDeg, count);
  // Has to come before isWhole, because every() is true for an empty list.
  if (along.parcels.length === 0) return undefined;
  if (isWhole(along)) return along;
  const across = divideEqual(ring, longest.azimuthDeg + 90, count);
  return isWhole(across) ? across : along;
}

type CadLot = DivisionParcel & { name: string };

/**
 * Names follow the order of the parcels, L1, L2 and so on, and are given before the rings are
 * turned, which changes neither the order nor the names.
 */
const nameLots = ({ parcels }: SubdivisionResult): CadLot[] =>
  beginAtCornersApart(parcels.map((parcel, i) => ({ ...parcel, name: `L${i + 1}` })));

function addLots(drawing: CadEditorDrawing, lots: readonly CadLot[], perimeter: CadEntity): CadEditorDrawing {
  // The name goes on vertex 0 alone, so the corner at which a ring begins decides where it stands.
  const entities = lots.map(
    ({ ring, name }): CadEntity => ({
      id: newId('lot'),
      type: 'polygon',
      layerId: lotLayerId,
      closed: true,
      vertices: describeLotRing(ring, perimeter.vertices).map((position, k) => ({
        ...position,
        id: newId('v'),
        ...(k === 0 && { name }),
      })),
    }),
  );
  const hasLayer = drawing.layers.some(({ id }) => id === lotLayerId);
  const layers = hasLayer ? drawing.layers : [...drawing.layers, lotLayer];
  return addEntity({ ...drawing, layers }, ...entities);
}

/** A lot's name stands at its first corner: where two lots had the same one, only one name could be read. */
function beginAtCornersApart<Lot extends { ring: readonly LatLon[] }>(lots: readonly Lot[]): Lot[] {
  // Shared by all lots and filled in their order, so an earlier lot has first choice. With rings A
  // B C, A C D and A C D, the lots begin at A, C and D.
  const taken = new Set<string>();
  const keyOf = ({ lat, lon }: LatLon) => `${lat} ${lon}`;
  return lots.map((lot) => {
    const { ring } = lot;
    const start = ring.find((corner) => !taken.has(keyOf(corner)));
    // With each corner taken by earlier lots, the ring keeps its own start and the name shares a
    // place.
    if (!start) return lot;
    taken.add(keyOf(start));
    return { ...lot, ring: beginRingAt(ring, ring.indexOf(start)) };
  });
}

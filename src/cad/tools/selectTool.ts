import type { CadEntity } from '../../core/drawing/drawing';
import { areBoxesApart, type PlaneBox, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { zoneOfRing } from '../../core/geometry/ringMeasures';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { latLonToUtm, utmToLatLon } from '../../core/systems/utmCoordinates';
import type { Pixel, SurfaceView } from '../../surface/view';
import { changeEntities, partByVisibility } from '../drawing/cadModel';
import { countSides, getEntityShape, sideOf } from '../drawing/entityShape';
import {
  type EditorState,
  record,
  type Step,
  type Tap,
  type TapPlace,
  type VertexRef,
} from '../state/editorState';
import { findSide, findVertex, toWorldPlace } from './entityHits';

const pickReachPx = 26;
const vertexReachPx = 22;

/**
 * A finger also reaches what lies on hidden layers, but only where nothing visible is within reach. A hidden tract has
 * the corners of its lots: it would be changed in their place, and nobody would see it.
 */
export function pickEntityAt(state: EditorState, at: TapPlace): string | undefined {
  const { visible, hidden } = partByVisibility(state.drawing);
  return (findSide(visible, at, pickReachPx) ?? findSide(hidden, at, pickReachPx))?.entity.id;
}

export const selectEntity: Tap = (state, at) => {
  const id = pickEntityAt(state, at);
  return {
    state: { ...state, selection: id ? [id] : [], selectedVertex: undefined },
    usage: { toolId: 'cad_select', action: 'select', label: 'Selecionar no CAD' },
  };
};

/** What a finger that goes down with the select tool is about to do. */
type SelectDrag = { kind: 'vertex'; vertex: VertexRef } | { kind: 'selection' } | { kind: 'window' };

export function beginSelectDrag(state: EditorState, at: TapPlace): SelectDrag {
  const hit = pickVertexAt(state, at);
  if (hit) return { kind: 'vertex', vertex: { entityId: hit.entityId, index: hit.index } };
  const picked = state.selection.length > 0 ? pickEntityAt(state, at) : undefined;
  return picked && state.selection.includes(picked) ? { kind: 'selection' } : { kind: 'window' };
}

function pickVertexAt(state: EditorState, at: TapPlace): VertexRef | undefined {
  const { visible, hidden } = partByVisibility(state.drawing);
  const hit = findVertex(visible, at, vertexReachPx);
  if (hit || findSide(visible, at, pickReachPx)) return hit;
  return findVertex(hidden, at, vertexReachPx);
}

export function selectVertex(state: EditorState, vertex: VertexRef): EditorState {
  return { ...state, selection: [vertex.entityId], selectedVertex: vertex };
}

export const moveVertex = (before: EditorState, { entityId, index }: VertexRef, to: RingVertex) =>
  moveVertices(before, [entityId], (_, i) => (i === index ? to : undefined));

/** The state before the drag with some vertices elsewhere. What was measured there no longer is. */
function moveVertices(
  before: EditorState,
  entityIds: readonly string[],
  move: (vertex: LatLon, index: number) => RingVertex | undefined,
): EditorState {
  const drawing = changeEntities(before.drawing, new Set(entityIds), (entity) => ({
    ...entity,
    vertices: entity.vertices.map((vertex, index) => {
      const place = move(vertex, index);
      return place ? { ...vertex, source: undefined, ...place } : vertex;
    }),
  }));
  return record(before, { drawing });
}

/** Moves every selected entity as far as from one place to the other, in metres: by degrees it would change its size. */
export function moveSelection(before: EditorState, from: LatLon, to: RingVertex): EditorState {
  const selected = new Set(before.selection);
  const zone = zoneOfRing(
    before.drawing.entities.flatMap(({ id, vertices }) => (selected.has(id) ? vertices : [])),
  )!;
  const project = ({ lat, lon }: LatLon) => latLonToUtm(lat, lon, zone);
  const [start, end] = [project(from), project(to)];
  return moveVertices(before, before.selection, (vertex) => {
    const { e, n } = project(vertex);
    const place = utmToLatLon(e + end.e - start.e, n + end.n - start.n, zone);
    return { ...place, ...(to.source && { source: to.source }) };
  });
}

/** Dragged to the right a window takes what it touches, to the left only what it holds. */
export const takesTouched = (from: Pixel, to: Pixel) => to.x >= from.x;

/** Selects entities of visible layers; a tap reaches hidden ones, too. */
export function selectInWindow(state: EditorState, view: SurfaceView, from: Pixel, to: Pixel): Step {
  const isTouchEnough = takesTouched(from, to);
  const box = {
    minX: Math.min(from.x, to.x),
    maxX: Math.max(from.x, to.x),
    minY: Math.min(from.y, to.y),
    maxY: Math.max(from.y, to.y),
  };
  const { visible } = partByVisibility(state.drawing);
  const selection = entitiesInWindow(visible, view, box, !isTouchEnough);
  return {
    state: { ...state, selection, selectedVertex: undefined },
    toast:
      selection.length > 0
        ? `${selection.length} selecionada(s) · ${isTouchEnough ? 'toque →' : 'inteiro ←'}`
        : 'Nada na janela.',
  };
}

/** Segments on one line never cross. */
export function screenSegmentsCross(a1: PlanePoint, a2: PlanePoint, b1: PlanePoint, b2: PlanePoint): boolean {
  const divisor = (a2.x - a1.x) * (b2.y - b1.y) - (a2.y - a1.y) * (b2.x - b1.x);
  if (divisor === 0) return false;
  const onA = ((b1.x - a1.x) * (b2.y - b1.y) - (b1.y - a1.y) * (b2.x - b1.x)) / divisor;
  const onB = ((b1.x - a1.x) * (a2.y - a1.y) - (b1.y - a1.y) * (a2.x - a1.x)) / divisor;
  return onA >= 0 && onA <= 1 && onB >= 0 && onB <= 1;
}

const isInBox = ({ x, y }: PlanePoint, { minX, minY, maxX, maxY }: PlaneBox) =>
  x >= minX && x <= maxX && y >= minY && y <= maxY;

export function segmentTouchesBox(a: PlanePoint, b: PlanePoint, box: PlaneBox): boolean {
  if (isInBox(a, box) || isInBox(b, box)) return true;
  const corners = [
    { x: box.minX, y: box.minY },
    { x: box.maxX, y: box.minY },
    { x: box.maxX, y: box.maxY },
    { x: box.minX, y: box.maxY },
  ];
  return sidesOf(corners).some(([from, to]) => screenSegmentsCross(a, b, from, to));
}

/** The entities among these that a box of the view touches, or holds entirely. */
export function entitiesInWindow(
  entities: readonly CadEntity[],
  view: SurfaceView,
  box: PlaneBox,
  entire: boolean,
): string[] {
  const low = toWorldPlace({ view, x: box.minX, y: box.minY });
  const high = toWorldPlace({ view, x: box.maxX, y: box.maxY });
  const window: PlaneBox = { minX: low.x, minY: low.y, maxX: high.x, maxY: high.y };
  const isCaught = entire ? isHeldBy : isTouchedBy;
  return entities.filter((entity) => isCaught(window, entity)).map(({ id }) => id);
}

function isTouchedBy(window: PlaneBox, entity: CadEntity): boolean {
  if (isHeldBy(window, entity)) return true;
  const shape = getEntityShape(entity);
  if (areBoxesApart(shape.box, window)) return false;
  for (let side = 0; side < countSides(shape); side++) {
    if (segmentTouchesBox(...sideOf(shape, side), window)) return true;
  }
  return false;
}

function isHeldBy(window: PlaneBox, entity: CadEntity): boolean {
  const { outline, box } = getEntityShape(entity);
  if (outline.length === 0) return false;
  return isInBox({ x: box.minX, y: box.minY }, window) && isInBox({ x: box.maxX, y: box.maxY }, window);
}

import { isSurveyedPlace } from '../core/drawingUnits';
import {
  extentDiagonal,
  findBox,
  isPointInRing,
  type PlanePoint,
  ringPerimeter,
  sidesOf,
  signedRingArea,
} from '../core/geometry/ring';
import { isPlausibleVertexName } from './cadAttributes';
import type { CadDrawing, CadInsert, CadPoint } from './cadRecords';
import { isUpright, representativeShare } from './closedOutlines';
import { type CadFace, type CadLotSkipReason, closeFaces } from './lineNetwork';
import { matchNearest } from './nearestMatches';
import { findWholeRing } from './wholeRing';

/** A closed area of a drawing's line network, in drawing units. */
export interface CadLot {
  /** "p0", "p1", …: the same drawing always gives the same ids. */
  id: string;
  /** The text that labels the lot. */
  name?: string;
  /** Clockwise from the northernmost vertex. */
  vertices: CadLotVertex[];
  area: number;
}

export interface CadLotVertex extends CadPoint {
  name?: string;
}

export interface CadLotReconstruction {
  parcels: CadLot[];
  /** Why the reconstruction gave up. */
  skipReason?: CadLotSkipReason;
  /** Number of lots found, when only the first are listed. */
  totalFound?: number;
  /** The boundary around all lots, where several of them touch. */
  whole?: CadLotVertex[];
}

const cadMaxListedLots = 100;

/** Shares of the drawing's extent diagonal. */
const snapShare = 0.00005;
export const markerShare = 0.0005;

const heightReachInSnaps = 3;
const areaBand = 1.2;
const areaFloor = 0.01;
const longestLabel = 48;
/** A text that is twice as near to a corner as to the middle of its lot names the corner. */
const cornerNameShare = 0.5;

const labelOrder = new Intl.Collator('pt-BR', { numeric: true });

/** Rebuilds the closed lots of a plan drawn as one network of lines. Every position is finite. Never throws. */
export function reconstructCadLots(drawing: CadDrawing): CadLotReconstruction {
  const vertices = drawing.polylines.flatMap((polyline) => polyline.vertices);
  const diagonal = extentDiagonal(vertices);
  const tolerance = diagonal * snapShare;
  const { faces, nodeAt, skipReason } = closeFaces(drawing.polylines, tolerance);
  if (skipReason) return { parcels: [], skipReason };
  labelCadFaces(faces, drawing);
  const ground = dropSheetFaces(faces, diagonal);
  const lots = sortLots(keepLotSizedFaces(ground));

  const heights = vertices.filter((vertex) => vertex.z !== undefined);
  const describe = (ring: readonly PlanePoint[]): CadLotVertex[] => {
    const named = attachMarkers(orientLotFromTop(ring), drawing.inserts, diagonal * markerShare);
    fillLotVertexHeights(named, heights, tolerance * heightReachInSnaps);
    return named;
  };
  const parcels = lots.slice(0, cadMaxListedLots).map((face, k): CadLot => {
    const ring = restoreOwnCorners(face.vertices, drawing, tolerance);
    return { id: `p${k}`, name: face.label, vertices: describe(ring), area: Math.abs(signedRingArea(ring)) };
  });
  const rings = ground.map((face) => face.vertices);
  const whole = findWholeRing(rings, drawing.polylines, { tolerance, nodeAt, isOfSheet });
  return {
    parcels,
    ...(lots.length > cadMaxListedLots && { totalFound: lots.length }),
    ...(whole && { whole: describe(whole) }),
  };
}

/** Each text labels the smallest face around it; of several, the one nearest to the face's middle stays. */
function labelCadFaces(faces: readonly CadFace[], drawing: CadDrawing): void {
  const corners = faces.flatMap(({ vertices, area }) => vertices.map(({ x, y }) => ({ x, y, area })));
  const smallestFirst = faces
    .map((face) => ({ face, box: findBox(face.vertices) }))
    .sort((a, b) => a.face.area - b.face.area);
  for (const text of drawing.texts) {
    const label = text.content.trim();
    if (!isPlausibleLotLabel(label)) continue;
    const face = smallestFirst.find(
      ({ face, box }) => text.y >= box.minY && text.y <= box.maxY && isPointInRing(text, face.vertices),
    )?.face;
    if (!face) continue;
    const distanceToMiddle = ({ x, y }: PlanePoint) => Math.hypot(x - face.interior.x, y - face.interior.y);
    // Corners of a house on the lot don't count.
    const isNearCorner = (place: PlanePoint) =>
      isNearAny(place, corners, distanceToMiddle(place) * cornerNameShare, face.area / 2);
    if (mayNameCorner(label) && [text, ...(text.body ?? [])].some(isNearCorner)) continue;
    if (face.labelPosition && distanceToMiddle(text) >= distanceToMiddle(face.labelPosition)) continue;
    face.label = label;
    face.labelPosition = text;
  }
}

/** A lot's name and number, also in short ("LT 3", "Q2"). */
const lotWord =
  /(?:^|[^a-zà-ÿ])(?:lotes?|lte?|l|quadra|qd|q|gleba|parcela|ch[áa]cara|s[íi]tio|[áa]rea|im[óo]vel|terreno|setor)[\s.:_-]*\d/i;

/** A longer word is the name of an owner or a building, not of a corner. */
const otherWord = /(?!marco|ponto|v[ée]rtice|estaca|piquete|pilar)(?<![a-zà-ÿ])[a-zà-ÿ]{5,}/i;

const mayNameCorner = (label: string) =>
  isPlausibleVertexName(label) && !lotWord.test(label) && !otherWord.test(label);

const isNearAny = (
  { x, y }: PlanePoint,
  corners: readonly (PlanePoint & { area: number })[],
  reach: number,
  leastArea: number,
) =>
  corners.some(
    (corner) =>
      corner.area >= leastArea &&
      Math.abs(corner.x - x) <= reach &&
      Math.abs(corner.y - y) <= reach &&
      Math.hypot(corner.x - x, corner.y - y) <= reach,
  );

/**
 * Leaves out what belongs to the sheet and not to the ground: frames, fields of a title block, squares of a grid.
 * Their sides run along the sheet's edges. Where most areas have such sides, or a label calls one a lot, they are
 * lots.
 */
function dropSheetFaces(faces: readonly CadFace[], diagonal: number): readonly CadFace[] {
  const oblique = faces.filter(({ vertices }) => {
    const upright = sidesOf(vertices)
      .filter(([from, to]) => isUpright(from, to))
      .reduce((sum, [from, to]) => sum + Math.hypot(to.x - from.x, to.y - from.y), 0);
    return upright < ringPerimeter(vertices) / 2;
  });
  const isLarge = ({ vertices }: CadFace) => extentDiagonal(vertices) >= representativeShare * diagonal;
  if (oblique.length <= faces.length / 2 && !oblique.some(isLarge)) return faces;
  return faces.filter(({ vertices, label = '' }) => !isOfSheet(vertices) || lotWord.test(label));
}

/** Whether a ring of surveyed ground runs along the sheet's edges all around. */
function isOfSheet(ring: readonly PlanePoint[]): boolean {
  const [first] = ring;
  const isSurveyed = first !== undefined && isSurveyedPlace(first);
  return isSurveyed && sidesOf(ring).every(([from, to]) => isUpright(from, to));
}

function isPlausibleLotLabel(text: string): boolean {
  return text.length <= longestLabel && /[A-Za-zÀ-ÿ]/.test(text) && !/[=²º°]/.test(text);
}

function keepLotSizedFaces(faces: readonly CadFace[]): CadFace[] {
  const least = faces.reduce((area, face) => Math.max(area, face.area), 0) * areaFloor;
  // A house may have its name written into it, too.
  const labelled = faces.filter(({ label, area }) => label && (area >= least || lotWord.test(label)));
  if (labelled.length < 2) return faces.filter((face) => face.area >= least);
  const areas = labelled.map((face) => face.area);
  const smallest = Math.min(...areas);
  const largest = Math.max(...areas) * areaBand;
  const others = faces.filter((face) => !face.label && face.area >= smallest && face.area <= largest);
  return [...labelled, ...others];
}

/** Labelled lots by label, then the others, the largest first. */
function sortLots(faces: readonly CadFace[]): CadFace[] {
  const labelled = faces.filter((face) => face.label);
  if (labelled.length < 2) return [...faces].sort((a, b) => b.area - a.area);
  const others = faces.filter((face) => !face.label);
  return [
    ...labelled.sort((a, b) => labelOrder.compare(a.label ?? '', b.label ?? '')),
    ...others.sort((a, b) => b.area - a.area),
  ];
}

/**
 * Gives a lot the corners of its own closed polyline, if it has one. Neighbours that were surveyed apart differ by
 * centimetres at shared corners, and joining the lines moved one's corners onto the other's.
 */
function restoreOwnCorners(
  face: readonly PlanePoint[],
  { polylines }: CadDrawing,
  tolerance: number,
): readonly PlanePoint[] {
  const box = findBox(face);
  for (const { vertices, closed } of polylines) {
    const [first, last] = [vertices[0], vertices.at(-1)];
    const endsAtFirst = first?.x === last?.x && first?.y === last?.y;
    const outline = endsAtFirst ? vertices.slice(0, -1) : vertices;
    if (!(closed || endsAtFirst) || outline.length < 3 || outline.length > face.length) continue;
    const own = findBox(outline);
    const sides = [own.minX - box.minX, own.minY - box.minY, own.maxX - box.maxX, own.maxY - box.maxY];
    if (sides.some((distance) => Math.abs(distance) > tolerance)) continue;
    const corners = matchNearest(face, outline, tolerance);
    if (corners.filter(Boolean).length === outline.length) return face.map((place, i) => corners[i] ?? place);
  }
  return face;
}

function orientLotFromTop(ring: readonly PlanePoint[]): PlanePoint[] {
  const clockwise = signedRingArea(ring) > 0 ? [...ring].reverse() : [...ring];
  const top = clockwise.reduce((best, place) =>
    place.y > best.y || (place.y === best.y && place.x > best.x) ? place : best,
  );
  const start = clockwise.indexOf(top);
  return [...clockwise.slice(start), ...clockwise.slice(0, start)];
}

function attachMarkers(
  ring: readonly PlanePoint[],
  markers: readonly CadInsert[],
  radius: number,
): CadLotVertex[] {
  const nearest = matchNearest(ring, markers, radius);
  return ring.map(({ x, y }, i) => ({ x, y, z: nearest[i]?.z, name: nearest[i]?.name }));
}

/** Vertices that no marker gave a height take that of the nearest polyline vertex. */
function fillLotVertexHeights(vertices: CadLotVertex[], sources: readonly CadPoint[], radius: number): void {
  for (const vertex of vertices) {
    if (vertex.z !== undefined) continue;
    let nearest = radius;
    for (const { x, y, z } of sources) {
      const distance = Math.hypot(x - vertex.x, y - vertex.y);
      if (distance > nearest) continue;
      nearest = distance;
      vertex.z = z;
    }
  }
}

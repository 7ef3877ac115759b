import { findBox, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { computeRingAreaEn } from '../../core/geometry/ringGeometry';
import { projectRing, zoneOfRing } from '../../core/geometry/ringMeasures';
import { distanceBetween, squaredDistanceToSegment } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { toLots } from './appliedLots';
import type { SubdivisionResult } from './cutting/divideTract';
import type { DivisionSettings, SubdivisionLayer, SubdivisionLot } from './divisionRecords';
import { lotColorPalette, numberedLotName } from './lots';
import { createNeighbourFinder } from './projects/lotNeighbours';

/**
 * The layer with one lot replaced by the lots it was divided into, and all of them numbered anew. Their neighbours get the
 * new corners, too.
 */
export function replaceLot(
  layer: SubdivisionLayer,
  index: number,
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  const lots = toLots(preview, settings);
  const divided = shareCorners(layer.parcels.toSpliced(index, 1, ...lots), layer.parentVertices);
  const painted = setOffFromNeighbours(divided, index, lots.length, settings);
  return { ...layer, parcels: numberLots(painted), createdAt: Date.now() };
}

function numberLots(lots: readonly SubdivisionLot[]): SubdivisionLot[] {
  const numbered = lots.filter(({ remanescente }) => !remanescente);
  return lots.map((lot) =>
    lot.remanescente ? lot : { ...lot, label: numberedLotName(numbered.indexOf(lot)) },
  );
}

/** The new lots keep the colours that were chosen for them; the others take none that a neighbour has. */
function setOffFromNeighbours(
  lots: readonly SubdivisionLot[],
  first: number,
  count: number,
  { colors }: DivisionSettings,
): SubdivisionLot[] {
  const findNeighbours = createNeighbourFinder(lots.map(({ ring }) => ring));
  const painted = [...lots];
  const toPaint = new Set(
    Array.from({ length: count }, (_, i) => first + i).filter((index) => !colors[index - first]),
  );
  for (const index of toPaint) {
    const lot = lots[index]!;
    const beside = lot.ring.flatMap((_, side) => findNeighbours(index, side));
    const taken = new Set(beside.flatMap((other) => (toPaint.has(other) ? [] : painted[other]?.color)));
    const color = [lot.color, ...lotColorPalette].find((wanted) => !taken.has(wanted)) ?? lot.color;
    painted[index] = { ...lot, color };
    // From now on its colour counts for those beside it.
    toPaint.delete(index);
  }
  return painted;
}

/** Metres. In earlier versions the ends of long cuts stand so far beside the sides that they end on. */
const mostBesideM = 0.05;

/**
 * The lots of a tract, each with the corners that its neighbours have on its sides: a boundary has a corner wherever the
 * neighbour changes.
 */
export function shareCorners<Lot extends { ring: LatLon[]; areaM2: number }>(
  lots: readonly Lot[],
  tract: readonly RingVertex[],
): Lot[] {
  const zone = zoneOfRing([...tract, ...lots.flatMap(({ ring }) => ring)]);
  const outlines = lots.map((lot) => ({
    lot,
    corners: projectRing(lot.ring, zone).map(({ e, n }, i) => ({ x: e, y: n, place: lot.ring[i]! })),
  }));
  const all = outlines.flatMap(({ corners }) => corners);
  const different = [...new Map(all.map((corner) => [`${corner.x} ${corner.y}`, corner])).values()];
  return outlines.map(({ lot, corners }) => {
    const ring = addCornersOnSides(corners, different);
    if (ring.length === lot.ring.length) return lot;
    const places = ring.map(({ place }) => place);
    return { ...lot, ring: places, areaM2: computeRingAreaEn(projectRing(places, zone)) };
  });
}

/** The ring with those of the corners that stand on its sides. */
function addCornersOnSides<Corner extends PlanePoint>(
  ring: readonly Corner[],
  corners: readonly Corner[],
): Corner[] {
  const { minX, minY, maxX, maxY } = findBox(ring);
  const near = corners.filter(
    ({ x, y }) =>
      x > minX - mostBesideM && x < maxX + mostBesideM && y > minY - mostBesideM && y < maxY + mostBesideM,
  );
  return sidesOf(ring).flatMap(([from, to]) => {
    const between = near.filter((corner) => standsOnSide(corner, from, to));
    return [from, ...between.sort((a, b) => distanceBetween(a, from) - distanceBetween(b, from))];
  });
}

/** Where two sides meet in a sharp corner, what stands on one of them is farther beside the other. */
const besideShare = 0.01;
/** Corners stand on whole millimetres, and so hardly ever exactly on a side. */
const roundedM = 0.0015;
/** Two corners so near to each other are one in documents. */
const sameCornerM = 0.02;

function standsOnSide(corner: PlanePoint, from: PlanePoint, to: PlanePoint): boolean {
  const besideM = Math.sqrt(squaredDistanceToSegment(corner.x, corner.y, from, to));
  if (besideM > mostBesideM) return false;
  const toEndM = Math.min(distanceBetween(corner, from), distanceBetween(corner, to));
  return toEndM > sameCornerM && besideM < Math.max(roundedM, besideShare * toEndM);
}

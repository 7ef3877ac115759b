import { type PlanePoint, signedRingArea, valueAround } from '../../core/geometry/ring';
import { areaOf, distance, dot, isSamePoint, type Side } from './cutRing';

/**
 * Documents print coordinates to the millimetre, and compute areas from what they print. A cut ends on one of the whole
 * millimetres along the side that it meets: on those that come nearest to the areas that the lots should have.
 */
const toPrinted = (metres: number) => Math.round(metres * 1000) / 1000;
export const roundPoint = ({ x, y }: PlanePoint): PlanePoint => ({ x: toPrinted(x), y: toPrinted(y) });

/** Neighbours have equal corners on the sides between them. */
export interface PlaneLot {
  ring: readonly PlanePoint[];
  wantedM2: number;
}

export interface CutEnd {
  at: PlanePoint;
  /** Where the cut meets the side, between millimetres. */
  exact: PlanePoint;
  /** The straight side, with all corners that it has by now. */
  line: Side;
}

export interface SettledCut {
  lots: readonly PlaneLot[];
  ends: readonly CutEnd[];
}

/** In hundredths of a square metre. */
const printedArea = (areaM2: number) => Math.round(100 * areaM2);

/** By how much the areas of all lots exceed that of the tract, as they are and as they are printed. */
interface Surplus {
  areaM2: number;
  printed: number;
}

function findSurplus(lots: readonly PlaneLot[], tractM2: number): Surplus {
  const surplus = { areaM2: -tractM2, printed: -printedArea(tractM2) };
  for (const { ring } of lots) {
    const areaM2 = areaOf(ring);
    surplus.areaM2 += areaM2;
    surplus.printed += printedArea(areaM2);
  }
  return surplus;
}

/** How many square metres of that a reader would miss who adds up the areas in all documents, or those in the plan. */
const toSeenM2 = ({ areaM2, printed }: Surplus) =>
  Math.max(0, Math.abs(areaM2) - 0.005) + Math.abs(printed) / 100;

export const addsUp = (lots: readonly PlaneLot[], tractM2: number) =>
  toSeenM2(findSurplus(lots, tractM2)) === 0;

/**
 * By how much the ring's area grows for each metre that a corner moves east or north; not at all without that corner.
 */
function pullOf(ring: readonly PlanePoint[], corner: PlanePoint): PlanePoint {
  const at = ring.findIndex((point) => isSamePoint(point, corner));
  if (at < 0) return { x: 0, y: 0 };
  const [previous, next] = [valueAround(ring, at - 1), valueAround(ring, at + 1)];
  const half = Math.sign(signedRingArea(ring)) / 2;
  return { x: half * (next.y - previous.y), y: half * (previous.x - next.x) };
}

const directionOf = ([from, to]: Side): PlanePoint => {
  const lengthM = Math.hypot(to.x - from.x, to.y - from.y);
  return { x: (to.x - from.x) / lengthM, y: (to.y - from.y) / lengthM };
};

/** Where a corner has to stand on its side to give the ring so many square metres more. */
export function slideCorner(
  ring: readonly PlanePoint[],
  at: PlanePoint,
  side: Side,
  missingM2: number,
): PlanePoint {
  const along = directionOf(side);
  const distanceM = missingM2 / dot(pullOf(ring, at), along);
  return { x: at.x + distanceM * along.x, y: at.y + distanceM * along.y };
}

/** The whole millimetre on a line that is nearest to a place, or so many metres behind that. */
function findPrintedPlace([from, to]: Side, { x, y }: PlanePoint, stepM = 0): PlanePoint {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  if (Math.abs(dx) >= Math.abs(dy)) {
    const along = toPrinted(x + stepM);
    return { x: along, y: toPrinted(from.y + ((along - from.x) * dy) / dx) };
  }
  const along = toPrinted(y + stepM);
  return { x: toPrinted(from.x + ((along - from.y) * dx) / dy), y: along };
}

/** The whole millimetres along a line, up to so many before and behind a place. */
const listPrintedPlaces = (line: Side, place: PlanePoint, reachMm: number) =>
  Array.from({ length: 2 * reachMm + 1 }, (_, i) => findPrintedPlace(line, place, (i - reachMm) / 1000));

/**
 * So many millimetres the ends may slide along their sides. Except on short cuts, these turn by 15 seconds at most.
 */
const reachOf = (lengthM: number) => Math.round(Math.max(2, Math.min(25, 0.036 * lengthM)));
/** The last end stays this close to the place that gives the lot its area. */
const lastReachMm = 1;

/** The last end, and the first one unless the cut begins in a corner of the tract, which stays. */
type MovableEnds = readonly [last: CutEnd, ...first: CutEnd[]];

/** One for each movable end, in their order. */
type Places = readonly PlanePoint[];

/** A lot that has ends of the cut for corners. */
interface LotAtCut extends PlaneLot {
  areaM2: number;
  /** Of each movable end, in their order. */
  pulls: readonly PlanePoint[];
  /** By how much it grows for each metre that the last end slides along its side. */
  gainPerM: number;
}

interface MovableCut {
  ends: MovableEnds;
  lengthM: number;
  beside: readonly LotAtCut[];
}

/**
 * Puts the ends of a cut on the whole millimetres of their sides that serve the lots' areas best and, where the
 * tract's area is given, their sum. Over a bay a cut has more than two ends: those between stand where it meets their
 * sides.
 */
export function settleEnds(lots: readonly PlaneLot[], ends: readonly CutEnd[], tractM2?: number): SettledCut {
  const last = ends.at(-1);
  if (!last) return { lots, ends };
  const findEnd = (point: PlanePoint) => ends.findIndex(({ at }) => isSamePoint(at, point));
  const touched = new Set(lots.filter(({ ring }) => ring.some((point) => findEnd(point) >= 0)));
  const cut = describeMovableCut([...touched], ends.length > 1 ? [last, ends[0]!] : [last]);
  const others = lots.filter((lot) => !touched.has(lot));
  const places = findCheapestPlaces(cut, tractM2 === undefined ? undefined : findSurplus(others, tractM2));
  const settled = ends.map((end) => ({
    ...end,
    at: places[cut.ends.indexOf(end)] ?? findPrintedPlace(end.line, end.exact),
  }));
  const move = (point: PlanePoint) => settled[findEnd(point)]?.at ?? point;
  return {
    lots: lots.map((lot) => (touched.has(lot) ? { ...lot, ring: lot.ring.map(move) } : lot)),
    ends: settled,
  };
}

function describeMovableCut(lots: readonly PlaneLot[], ends: MovableEnds): MovableCut {
  const [last] = ends;
  const along = directionOf(last.line);
  const beside = lots.map((lot) => ({
    ...lot,
    areaM2: areaOf(lot.ring),
    pulls: ends.map(({ at }) => pullOf(lot.ring, at)),
    gainPerM: dot(pullOf(lot.ring, last.at), along),
  }));
  // A lot beside the cut grows by half the cut's length for each metre that one end moves.
  const lengthM = 2 * Math.max(...beside.map(({ gainPerM }) => Math.abs(gainPerM)));
  return { ends, lengthM, beside };
}

/** The lot's area once the ends have moved to these places. */
function areaWith({ areaM2, pulls }: LotAtCut, ends: MovableEnds, places: Places): number {
  let gainM2 = 0;
  ends.forEach(({ at }, i) => {
    const [pull, place] = [pulls[i]!, places[i]!];
    gainM2 += pull.x * (place.x - at.x) + pull.y * (place.y - at.y);
  });
  return areaM2 + gainM2;
}

function findCheapestPlaces(cut: MovableCut, surplusOfOthers: Surplus | undefined): Places {
  let best: Places = cut.ends.map(({ at }) => at);
  let bestPrice = Number.POSITIVE_INFINITY;
  for (const places of listEndPlaces(cut)) {
    const price = priceOf(cut, places, surplusOfOthers);
    if (price < bestPrice) [best, bestPrice] = [places, price];
  }
  return best;
}

/** The first end tries all places within reach, and the last one makes up for what that does to the areas. */
function* listEndPlaces({ ends, lengthM, beside }: MovableCut): Generator<Places> {
  const [last, first] = ends;
  const reachMm = reachOf(lengthM);
  const along = directionOf(last.line);
  const mostChanged = beside.reduce((a, b) => (Math.abs(b.gainPerM) > Math.abs(a.gainPerM) ? b : a));
  const firstPlaces = first
    ? listPrintedPlaces(first.line, first.exact, reachMm).map((place) => [place])
    : [[]];
  for (const firstPlace of firstPlaces) {
    const missingM2 = mostChanged.wantedM2 - areaWith(mostChanged, ends, [last.exact, ...firstPlace]);
    const slideM = Math.max(-reachMm, Math.min(reachMm, (1000 * missingM2) / mostChanged.gainPerM)) / 1000;
    const balanced = { x: last.exact.x + slideM * along.x, y: last.exact.y + slideM * along.y };
    for (const lastPlace of listPrintedPlaces(last.line, balanced, lastReachMm)) {
      yield [lastPlace, ...firstPlace];
    }
  }
}

/** A millimetre between the last end and its exact place counts like this much of a lot's width. */
const widthPerAlong = 0.05;
/** A sum that is seen to be wrong counts like a lot that is 2 mm too wide, and more with each square metre. */
const wrongSumPrice = 2 ** 2;
const pricePerSeenM2 = 150;

/**
 * What it costs to have the ends at these places, in square millimetres:
 *
 *     the sum of (what each lot beside the cut is too wide or too narrow)²
 *     + (widthPerAlong × the last end's distance from its exact place)²
 *     + wrongSumPrice + pricePerSeenM2 × what all lots together are seen to miss of their tract, if anything
 *
 * The last line counts only where the surplus of the lots away from the cut is given.
 */
function priceOf(
  { ends, lengthM, beside }: MovableCut,
  places: Places,
  surplusOfOthers: Surplus | undefined,
): number {
  const [last] = ends;
  let price = (widthPerAlong * 1000 * distance(places[0]!, last.exact)) ** 2;
  const surplus = { areaM2: 0, printed: 0, ...surplusOfOthers };
  for (const lot of beside) {
    const areaM2 = areaWith(lot, ends, places);
    price += ((1000 * (areaM2 - lot.wantedM2)) / lengthM) ** 2;
    surplus.areaM2 += areaM2;
    surplus.printed += printedArea(areaM2);
  }
  const seenM2 = surplusOfOthers ? toSeenM2(surplus) : 0;
  return seenM2 > 0 ? price + wrongSumPrice + pricePerSeenM2 * seenM2 : price;
}

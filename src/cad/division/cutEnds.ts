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

const noPull: PlanePoint = { x: 0, y: 0 };

/**
 * By how much the ring's area grows for each metre that a corner moves east or north; not at all without that corner.
 */
function pullOf(ring: readonly PlanePoint[], corner: PlanePoint): PlanePoint {
  const at = ring.findIndex((point) => isSamePoint(point, corner));
  if (at < 0) return noPull;
  const [previous, next] = [valueAround(ring, at - 1), valueAround(ring, at + 1)];
  const half = Math.sign(signedRingArea(ring)) / 2;
  return { x: half * (next.y - previous.y), y: half * (previous.x - next.x) };
}

const gainOf = (pull: PlanePoint, from: PlanePoint, to: PlanePoint) =>
  pull.x * (to.x - from.x) + pull.y * (to.y - from.y);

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
/**
 * The places with the least price are taken. Each lot costs the square of the millimetres by which it is too wide or
 * too narrow; a millimetre between the last end and its exact place counts like this much width.
 */
const widthPerAlong = 0.05;
/** Added where the lots don't add up to their tract, with so much for each square metre of the difference. */
const priceOfOtherSum = 4;
const pricePerSeenM2 = 150;

/** A lot that has ends of the cut for corners. */
interface LotAtCut extends PlaneLot {
  areaM2: number;
  firstPull: PlanePoint;
  lastPull: PlanePoint;
}

interface MovableCut {
  /** Where only one end of the cut can move, the same as the last. */
  first: CutEnd;
  last: CutEnd;
  lengthM: number;
  beside: readonly LotAtCut[];
}

type Places = readonly [first: PlanePoint, last: PlanePoint];

/**
 * Puts the ends of a cut on the whole millimetres of their sides that serve the lots' areas best and, where the
 * tract's area is given, their sum. Over a bay a cut has more than two ends: those between stand where it meets their
 * sides.
 */
export function settleEnds(lots: readonly PlaneLot[], ends: readonly CutEnd[], tractM2?: number): SettledCut {
  const [first, last] = [ends[0], ends.at(-1)];
  if (!first || !last) return { lots, ends };
  const findEnd = (point: PlanePoint) => ends.findIndex(({ at }) => isSamePoint(at, point));
  const touched = new Set(lots.filter(({ ring }) => ring.some((point) => findEnd(point) >= 0)));
  const cut = describeMovableCut([...touched], first, last);
  const others = lots.filter((lot) => !touched.has(lot));
  const surplusOfOthers = tractM2 === undefined ? undefined : findSurplus(others, tractM2);
  const [firstPlace, lastPlace] = findCheapestPlaces(cut, surplusOfOthers);
  const settled = ends.map((end) => {
    const between = () => findPrintedPlace(end.line, end.exact);
    return { ...end, at: end === last ? lastPlace : end === first ? firstPlace : between() };
  });
  const move = (point: PlanePoint) => settled[findEnd(point)]?.at ?? point;
  return {
    lots: lots.map((lot) => (touched.has(lot) ? { ...lot, ring: lot.ring.map(move) } : lot)),
    ends: settled,
  };
}

function describeMovableCut(lots: readonly PlaneLot[], first: CutEnd, last: CutEnd): MovableCut {
  const beside = lots.map((lot) => ({
    ...lot,
    areaM2: areaOf(lot.ring),
    // A single end must not count twice.
    firstPull: first === last ? noPull : pullOf(lot.ring, first.at),
    lastPull: pullOf(lot.ring, last.at),
  }));
  // A lot beside the cut grows by half its length for each metre that one end moves.
  const along = directionOf(last.line);
  const lengthM = 2 * Math.max(...beside.map(({ lastPull }) => Math.abs(dot(lastPull, along))));
  return { first, last, lengthM, beside };
}

function findCheapestPlaces(cut: MovableCut, surplusOfOthers: Surplus | undefined): Places {
  let best: Places = [cut.first.at, cut.last.at];
  let bestPrice = Number.POSITIVE_INFINITY;
  for (const places of listEndPlaces(cut)) {
    const price = priceOf(cut, places, surplusOfOthers);
    if (price < bestPrice) [best, bestPrice] = [places, price];
  }
  return best;
}

/** The first end tries all places within reach, and the last one makes up for what that does to the areas. */
function* listEndPlaces({ first, last, lengthM, beside }: MovableCut): Generator<Places> {
  const reachMm = reachOf(lengthM);
  const along = directionOf(last.line);
  const gainPerM = ({ lastPull }: LotAtCut) => dot(lastPull, along);
  const parted = beside.reduce((a, b) => (Math.abs(gainPerM(b)) > Math.abs(gainPerM(a)) ? b : a));
  const missingM2 = parted.wantedM2 - parted.areaM2 - gainOf(parted.lastPull, last.at, last.exact);
  const firstPlaces = first === last ? [first.at] : listPrintedPlaces(first.line, first.exact, reachMm);
  for (const place of firstPlaces) {
    const leftM2 = missingM2 - gainOf(parted.firstPull, first.at, place);
    const slideM = Math.max(-reachMm, Math.min(reachMm, (1000 * leftM2) / gainPerM(parted))) / 1000;
    const balanced = { x: last.exact.x + slideM * along.x, y: last.exact.y + slideM * along.y };
    for (const lastPlace of listPrintedPlaces(last.line, balanced, lastReachMm)) yield [place, lastPlace];
  }
}

/** The price of both places. The sum of all lots counts only where the surplus of those away from the cut is given. */
function priceOf(
  { first, last, lengthM, beside }: MovableCut,
  [firstPlace, lastPlace]: Places,
  surplusOfOthers: Surplus | undefined,
): number {
  let price = (1000 * widthPerAlong * distance(lastPlace, last.exact)) ** 2;
  const surplus = { areaM2: 0, printed: 0, ...surplusOfOthers };
  for (const { areaM2, wantedM2, firstPull, lastPull } of beside) {
    const gainM2 = gainOf(firstPull, first.at, firstPlace) + gainOf(lastPull, last.at, lastPlace);
    price += ((1000 * (areaM2 + gainM2 - wantedM2)) / lengthM) ** 2;
    surplus.areaM2 += areaM2 + gainM2;
    surplus.printed += printedArea(areaM2 + gainM2);
  }
  const seenM2 = surplusOfOthers ? toSeenM2(surplus) : 0;
  return seenM2 > 0 ? price + priceOfOtherSum + pricePerSeenM2 * seenM2 : price;
}

import { type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { dot, type Side } from './cutRing';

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

/** What the printed areas of all lots should add up to. */
export interface PrintedSum {
  printedM2: number;
  /** The last digit that is printed. */
  stepM2: number;
}

export interface SettledCut {
  lots: readonly PlaneLot[];
  ends: readonly CutEnd[];
}

export const areaOf = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));
export const distance = (a: PlanePoint, b: PlanePoint) => Math.hypot(a.x - b.x, a.y - b.y);
export const isSamePoint = (a: PlanePoint, b: PlanePoint) => a.x === b.x && a.y === b.y;

const printedArea = (areaM2: number, stepM2: number) => stepM2 * Math.round(areaM2 / stepM2);

/** Areas are printed with two decimals, those under a hectare with four. */
export function printedSumOf(tractM2: number): PrintedSum {
  const stepM2 = tractM2 < 10_000 ? 0.0001 : 0.01;
  return { printedM2: printedArea(tractM2, stepM2), stepM2 };
}

/** By how much the printed areas of the lots miss their sum. */
export function missedSum(lots: readonly PlaneLot[], { printedM2, stepM2 }: PrintedSum): number {
  const sumM2 = lots.reduce((sum, { ring }) => sum + printedArea(areaOf(ring), stepM2), 0);
  return printedArea(sumM2 - printedM2, stepM2);
}

const noPull: PlanePoint = { x: 0, y: 0 };

/** What a corner adds to the area of its ring for each metre that it moves; nothing in the rings of others. */
function pullOf(ring: readonly PlanePoint[], corner: PlanePoint): PlanePoint {
  const at = ring.findIndex((point) => isSamePoint(point, corner));
  if (at < 0) return noPull;
  const [previous, next] = [ring.at(at - 1)!, ring[(at + 1) % ring.length]!];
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

/** The whole millimetres along a line, up to so many before and behind a place. */
function listPrintedPlaces([from, to]: Side, { x, y }: PlanePoint, reachMm: number): PlanePoint[] {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  return Array.from({ length: 2 * reachMm + 1 }, (_, i) => {
    const step = (i - reachMm) / 1000;
    if (Math.abs(dx) >= Math.abs(dy)) {
      const along = toPrinted(x + step);
      return { x: along, y: toPrinted(from.y + ((along - from.x) * dy) / dx) };
    }
    const along = toPrinted(y + step);
    return { x: toPrinted(from.x + ((along - from.y) * dx) / dy), y: along };
  });
}

/** How far the ends may go along their sides: a cut turns by ten seconds at most, or by what millimetres need. */
const reachOf = (lengthM: number) => Math.round(Math.max(2, Math.min(25, 0.024 * lengthM)));
/** The last end keeps so near to the place that gives the lot its area. */
const lastReachMm = 1;
/** Of another printed sum, each square metre of it, and a millimetre along the side, beside one of a lot's width. */
const prices = { missed: 4, missedM2: 150, alongMm: 0.05 };

/** A lot that has an end of the cut for a corner, or both. */
interface LotAtCut extends PlaneLot {
  areaM2: number;
  pull: PlanePoint;
  lastPull: PlanePoint;
}

/** Where the first and the last end of a cut could stand. Of a cut with one free end it is the last. */
type Places = readonly [first: PlanePoint, last: PlanePoint];

/**
 * Puts the ends of a cut on the whole millimetres of their sides that serve the lots best, and the printed sum if one is
 * given. Over a bay a cut has more than two; those between stand where it meets their sides.
 */
export function settleEnds(lots: readonly PlaneLot[], ends: readonly CutEnd[], sum?: PrintedSum): SettledCut {
  const [first, last] = [ends.length > 1 ? ends[0] : undefined, ends.at(-1)!];
  const atCut = new Map<PlaneLot, LotAtCut>();
  for (const lot of lots) {
    const [pull, lastPull] = [first ? pullOf(lot.ring, first.at) : noPull, pullOf(lot.ring, last.at)];
    if (pull !== noPull || lastPull !== noPull) {
      atCut.set(lot, { ...lot, areaM2: areaOf(lot.ring), pull, lastPull });
    }
  }
  const beside = [...atCut.values()];
  const along = directionOf(last.line);
  const lengthM = 2 * Math.max(...beside.map(({ lastPull }) => Math.abs(dot(lastPull, along))));
  const restM2 =
    sum &&
    missedSum(
      lots.filter((lot) => !atCut.has(lot)),
      sum,
    );

  const priceOf = ([place, lastPlace]: Places) => {
    let price = (1000 * prices.alongMm * distance(lastPlace, last.exact)) ** 2;
    let missedM2 = restM2 ?? 0;
    for (const { areaM2, wantedM2, pull, lastPull } of beside) {
      const movedM2 = (first ? gainOf(pull, first.at, place) : 0) + gainOf(lastPull, last.at, lastPlace);
      price += ((1000 * (areaM2 + movedM2 - wantedM2)) / lengthM) ** 2;
      if (sum) missedM2 += printedArea(areaM2 + movedM2, sum.stepM2);
    }
    const isMissed = sum !== undefined && Math.abs(missedM2) > sum.stepM2 / 2;
    return isMissed ? price + prices.missed + prices.missedM2 * Math.abs(missedM2) : price;
  };
  let [best, bestPrice]: [Places | undefined, number] = [undefined, Number.POSITIVE_INFINITY];
  for (const places of listPlaces(first, last, beside, lengthM)) {
    const price = priceOf(places);
    if (price < bestPrice) [best, bestPrice] = [places, price];
  }
  const settled = ends.map((end) => {
    const at =
      end === last ? best![1] : end === first ? best![0] : listPrintedPlaces(end.line, end.exact, 0)[0]!;
    return { ...end, at };
  });
  const move = (point: PlanePoint) => {
    const index = ends.findIndex(({ at }) => isSamePoint(at, point));
    return settled[index]?.at ?? point;
  };
  return {
    lots: lots.map((lot) => (atCut.has(lot) ? { ...lot, ring: lot.ring.map(move) } : lot)),
    ends: settled,
  };
}

/** The first end tries all places within reach, and the last one makes up for what that does to the areas. */
function* listPlaces(
  first: CutEnd | undefined,
  last: CutEnd,
  beside: readonly LotAtCut[],
  lengthM: number,
): Generator<Places> {
  const reachMm = reachOf(lengthM);
  const along = directionOf(last.line);
  const gainPerM = ({ lastPull }: LotAtCut) => dot(lastPull, along);
  const parted = beside.reduce((a, b) => (Math.abs(gainPerM(b)) > Math.abs(gainPerM(a)) ? b : a));
  const missingM2 = parted.wantedM2 - parted.areaM2 - gainOf(parted.lastPull, last.at, last.exact);
  for (const place of first ? listPrintedPlaces(first.line, first.exact, reachMm) : [last.at]) {
    const leftM2 = first ? missingM2 - gainOf(parted.pull, first.at, place) : missingM2;
    const slideM = Math.max(-reachMm, Math.min(reachMm, (1000 * leftM2) / gainPerM(parted))) / 1000;
    const balanced = { x: last.exact.x + slideM * along.x, y: last.exact.y + slideM * along.y };
    for (const lastPlace of listPrintedPlaces(last.line, balanced, lastReachMm)) yield [place, lastPlace];
  }
}

import { type PlanePoint, signedRingArea, valueAround } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import { areaOf, dot, isSamePoint, type Side, toPrinted } from './divisionFrame';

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

interface SettledCut {
  lots: readonly PlaneLot[];
  ends: readonly CutEnd[];
}

/**
 * Puts the ends of a cut on whole millimetres of the sides that they meet: on those that come nearest to the areas that
 * the lots should have and, where the tract's area is given, to their sum. Over a bay a cut has more than two ends: those
 * between stand where it meets their sides.
 */
export function settleEnds(lots: readonly PlaneLot[], ends: readonly CutEnd[], tractM2?: number): SettledCut {
  if (ends.length === 0) return { lots, ends };
  const between = ends.slice(1, -1).map(({ line, exact }) => findPrintedPlace(line, exact));
  const begun =
    between.length > 0
      ? moveEnds({ lots, ends }, [ends[0]!.at, ...between, ends.at(-1)!.at])
      : { lots, ends };
  const isBeside = ({ ring }: PlaneLot) =>
    ring.some((point) => begun.ends.some(({ at }) => isSamePoint(at, point)));
  const others = begun.lots.filter((lot) => !isBeside(lot));
  const cut = describeCut(
    begun.lots.filter(isBeside),
    begun.ends.at(-1)!,
    ends.length > 1 ? ends[0] : undefined,
  );
  const places = findBestPlaces(cut, tractM2 === undefined ? undefined : findSurplus(others, tractM2));
  return moveEnds(begun, [places.first, ...between, places.last].slice(-ends.length));
}

/** Where a corner has to stand on its side to give the ring so many square metres more. */
export function slideCorner(
  ring: readonly PlanePoint[],
  at: PlanePoint,
  side: Side,
  missingM2: number,
): PlanePoint {
  const along = directionOf(side);
  return slide(at, along, missingM2 / dot(pullOf(ring, at), along));
}

/** The cut with its ends at these places, and the lots beside it with them. */
function moveEnds({ lots, ends }: SettledCut, places: readonly PlanePoint[]): SettledCut {
  const findEnd = (point: PlanePoint) => ends.findIndex(({ at }) => isSamePoint(at, point));
  return {
    lots: lots.map((lot) =>
      lot.ring.some((point) => findEnd(point) >= 0)
        ? { ...lot, ring: lot.ring.map((point) => places[findEnd(point)] ?? point) }
        : lot,
    ),
    ends: ends.map((end, i) => ({ ...end, at: places[i]! })),
  };
}

/** The whole millimetre on a line that is nearest to a place, or so many metres behind that. */
export function findPrintedPlace([from, to]: Side, place: PlanePoint, stepM = 0): PlanePoint {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  // Along the axis beside which it runs, each millimetre of a line has a place of its own.
  if (Math.abs(dy) > Math.abs(dx)) {
    return swapAxes(findPrintedPlace([swapAxes(from), swapAxes(to)], swapAxes(place), stepM));
  }
  const x = toPrinted(place.x + stepM);
  return { x, y: toPrinted(from.y + ((x - from.x) * dy) / dx) };
}

const swapAxes = ({ x, y }: PlanePoint): PlanePoint => ({ x: y, y: x });

/** The whole millimetres along a line, up to so many before and behind a place. */
export function listPrintedPlaces(line: Side, place: PlanePoint, reachMm: number): PlanePoint[] {
  return Array.from({ length: 2 * reachMm + 1 }, (_, i) =>
    findPrintedPlace(line, place, (i - reachMm) / 1000),
  );
}

/** A cut whose outer ends can slide along their sides. */
interface SlidingCut {
  last: CutEnd;
  /**
   * Where the first end is, and could be. A cut that begins in a corner of the tract stays there: no area depends on
   * this end then, and the last one's place stands for it.
   */
  first: { at: PlanePoint; places: readonly PlanePoint[] };
  lengthM: number;
  beside: readonly LotAtCut[];
  /** The lot beside the cut whose area changes most when the last end slides. */
  mostChanged: LotAtCut;
}

interface LotAtCut {
  wantedM2: number;
  areaM2: number;
  /** By how much it grows for each metre that an end moves east or north. */
  pulls: EndPlaces;
  /** By how much it grows for each metre that the last end slides along its side. */
  gainPerM: number;
}

/** A value for each of the outer ends of a cut. */
interface EndPlaces {
  last: PlanePoint;
  first: PlanePoint;
}

function describeCut(lots: readonly PlaneLot[], last: CutEnd, first: CutEnd | undefined): SlidingCut {
  const along = directionOf(last.line);
  const beside = lots.map(({ ring, wantedM2 }): LotAtCut => {
    const pulls = { last: pullOf(ring, last.at), first: first ? pullOf(ring, first.at) : noPull };
    return { wantedM2, areaM2: areaOf(ring), pulls, gainPerM: dot(pulls.last, along) };
  });
  // Never empty: the last end is a corner of the lots on both sides of the cut.
  const mostChanged = beside.reduce((a, b) => (Math.abs(b.gainPerM) > Math.abs(a.gainPerM) ? b : a));
  // It grows by half the cut's length for each metre that one end moves.
  const lengthM = 2 * Math.abs(mostChanged.gainPerM);
  const places = first ? listPrintedPlaces(first.line, first.exact, reachOf(lengthM)) : [last.at];
  return { last, first: { at: first?.at ?? last.at, places }, lengthM, beside, mostChanged };
}

const noPull: PlanePoint = { x: 0, y: 0 };

/** By how much the ring's area grows for each metre that a corner moves east or north. */
function pullOf(ring: readonly PlanePoint[], corner: PlanePoint): PlanePoint {
  const half = Math.sign(signedRingArea(ring)) / 2;
  // A lot in parts comes to some of its corners twice.
  return ring.reduce((pull, point, at) => {
    if (!isSamePoint(point, corner)) return pull;
    const [previous, next] = [valueAround(ring, at - 1), valueAround(ring, at + 1)];
    return { x: pull.x + half * (next.y - previous.y), y: pull.y + half * (previous.x - next.x) };
  }, noPull);
}

const directionOf = ([from, to]: Side): PlanePoint => {
  const lengthM = distanceBetween(to, from);
  return { x: (to.x - from.x) / lengthM, y: (to.y - from.y) / lengthM };
};

const slide = ({ x, y }: PlanePoint, along: PlanePoint, metres: number): PlanePoint => ({
  x: x + metres * along.x,
  y: y + metres * along.y,
});

function findBestPlaces(cut: SlidingCut, surplusOfOthers: AreaSurplus | undefined): EndPlaces {
  let best: EndPlaces = { last: cut.last.at, first: cut.first.at };
  let bestPrice = Number.POSITIVE_INFINITY;
  for (const places of listEndPlaces(cut)) {
    const price = priceOf(cut, places, surplusOfOthers);
    if (price < bestPrice) [best, bestPrice] = [places, price];
  }
  return best;
}

/** How far the ends may slide along their sides. Except on short cuts, these turn by 15 seconds at most. */
const slideMm = { least: 2, most: 25, perMetreOfCut: 0.036 };
const reachOf = (lengthM: number) =>
  Math.round(Math.max(slideMm.least, Math.min(slideMm.most, slideMm.perMetreOfCut * lengthM)));
/** The last end stays this close to the place that gives the lot its area. */
const lastReachMm = 1;

/** The first end tries all places within reach, and the last one makes up for what that does to the areas. */
function* listEndPlaces(cut: SlidingCut): Generator<EndPlaces> {
  const { last, mostChanged } = cut;
  const reachMm = reachOf(cut.lengthM);
  const along = directionOf(last.line);
  for (const first of cut.first.places) {
    const areaM2 = areaWith(mostChanged, cut, { last: last.exact, first });
    const missingMm = (1000 * (mostChanged.wantedM2 - areaM2)) / mostChanged.gainPerM;
    const balanced = slide(last.exact, along, Math.max(-reachMm, Math.min(reachMm, missingMm)) / 1000);
    for (const place of listPrintedPlaces(last.line, balanced, lastReachMm)) yield { last: place, first };
  }
}

/** The lot's area once the ends have moved to these places. */
function areaWith({ areaM2, pulls }: LotAtCut, { last, first }: SlidingCut, places: EndPlaces): number {
  const gainM2 = (pull: PlanePoint, from: PlanePoint, to: PlanePoint) =>
    dot(pull, { x: to.x - from.x, y: to.y - from.y });
  return areaM2 + (gainM2(pulls.last, last.at, places.last) + gainM2(pulls.first, first.at, places.first));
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
function priceOf(cut: SlidingCut, places: EndPlaces, surplusOfOthers: AreaSurplus | undefined): number {
  const areas = cut.beside.map((lot) => areaWith(lot, cut, places));
  const price = cut.beside.reduce(
    (sum, { wantedM2 }, i) => sum + ((1000 * (areas[i]! - wantedM2)) / cut.lengthM) ** 2,
    (widthPerAlong * 1000 * distanceBetween(places.last, cut.last.exact)) ** 2,
  );
  const seenM2 = surplusOfOthers ? seenSurplusM2(areas.reduce(addArea, surplusOfOthers)) : 0;
  return seenM2 > 0 ? price + wrongSumPrice + pricePerSeenM2 * seenM2 : price;
}

/** By how much the areas of all lots exceed that of their tract, as they are and as they are printed. */
export interface AreaSurplus {
  areaM2: number;
  /** In hundredths of a square metre. */
  printed: number;
}

const printedArea = (areaM2: number) => Math.round(100 * areaM2);

export const addArea = (surplus: AreaSurplus, areaM2: number): AreaSurplus => ({
  areaM2: surplus.areaM2 + areaM2,
  printed: surplus.printed + printedArea(areaM2),
});

export function findSurplus(lots: readonly { ring: readonly PlanePoint[] }[], tractM2: number): AreaSurplus {
  const nothing = { areaM2: -tractM2, printed: -printedArea(tractM2) };
  return lots.reduce((surplus, { ring }) => addArea(surplus, areaOf(ring)), nothing);
}

/** How many square metres of it a reader sees who adds up the areas in all documents, or those in the plan. */
export const seenSurplusM2 = ({ areaM2, printed }: AreaSurplus) =>
  Math.max(0, Math.abs(areaM2) - 0.005) + Math.abs(printed) / 100;

export const addsUp = (lots: readonly { ring: readonly PlanePoint[] }[], tractM2: number) =>
  seenSurplusM2(findSurplus(lots, tractM2)) === 0;

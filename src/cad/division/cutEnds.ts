import { type PlanePoint, signedRingArea } from '../../core/geometry/ring';

/**
 * Documents print coordinates to the millimetre, and compute areas from what they print. So the ends of a cut stand on
 * whole millimetres, chosen so that each lot has the area that was asked for, and all lots that of their tract.
 */
const toPrinted = (metres: number) => Math.round(metres * 1000) / 1000;
export const roundPoint = ({ x, y }: PlanePoint): PlanePoint => ({ x: toPrinted(x), y: toPrinted(y) });
export const roundArea = (areaM2: number) => Math.round(areaM2 * 100) / 100;

/** Where a cut crosses a side of the ring. */
export interface Crossing {
  point: PlanePoint;
  /** Unit vector across the side. */
  normal: PlanePoint;
  /** Of the side. */
  lengthM: number;
  /** From the nearer end of the side. */
  roomM: number;
}

/** An end of a cut, to be moved to whole millimetres. */
interface CutEnd extends Crossing {
  printed: PlanePoint;
  /** Length of the side of a finished lot that gets this corner too; 0 where there is none. */
  settledM: number;
}

interface Part {
  ring: readonly PlanePoint[];
  wantedM2: number;
}

const leastPartM2 = 1;
/** So far from a whole hundredth an area is still printed as that, and so are the areas of many lots together. */
const unseenAreaM2 = 0.0023;
const weightOfLot = 10_000;
const weightOfNeighbour = 1000;
/** Of what the last lot has beyond its own area: in a column as for its neighbours, else only the tract's sides differ. */
const weightOfLast = { column: 1000, tract: 1 };
/** Of what a cut leaves to the next ones of a column: unwatched it would add up to square metres in the last lot. */
const weightOfPassedOn = 50;
/** Cuts are moved farther for more, in the last lot or in the neighbours. */
const passableM2 = 0.02;
/** What the next cuts can put right. */
const passedOnM2 = 0.2;
const mostLossCost = passableM2 * weightOfNeighbour;
/** An end of a cut is not moved by a millimetre along its side, or beside it, for less. */
const worthOfStep = { along: 0.002, beside: 0.01 };
/** How far ends are moved, in millimetres: farther only where nothing nearer will do. */
const reaches = [
  { beside: 2, along: 10 },
  { beside: 4, along: 40 },
  { beside: 8, along: 200 },
];
/** A cut that begins in a corner has only its other end to move: it can't fit both lots as exactly. */
const reachOfOne = { beside: 25, along: 200, areaM2: 0.03 };
/** A cut turns by less than a minute of arc. */
const mostTurnMmPerM = 0.25;
const leastAlongMm = 10;

interface Move extends PlanePoint {
  lotM2: number;
  restM2: number;
  cost: number;
}

/** What both parts lack, and how the ends of the cut follow each other in their rings. */
interface Task {
  lackingM2: number;
  restLackingM2: number;
  lotTurn: number;
  restTurn: number;
  /** No other cut follows: what is left is a lot as well. */
  isLast: boolean;
  isColumn: boolean;
}

/**
 * Moves the ends of a cut to whole millimetres. `isLast` leaves no further cut; `isStraight` keeps it parallel to the others,
 * so that the lots on both sides can be as high.
 *
 * A tract of 100.003 × 20 m is halved: 1000.03 m² each, so the cut stands 50.0015 m from the edge. Printed at 50.001 m it
 * gives the first lot 1000.02 m², at 50.002 m 1000.04 m². With one end at each both lots have 1000.03 m².
 */
export function settleCut(
  lot: Part,
  rest: Part,
  ends: readonly CutEnd[],
  { isLast, isColumn, isStraight }: Pick<Task, 'isLast' | 'isColumn'> & { isStraight: boolean },
): void {
  const [first, last] = [ends[0], ends.at(-1)];
  if (!first || !last || lot.wantedM2 < leastPartM2 || rest.wantedM2 < leastPartM2) return;
  if (first === last) slideToArea(first, lot);
  const task: Task = {
    lackingM2: missingArea(lot),
    restLackingM2: missingArea(rest),
    lotTurn: findTurn(lot, first, last),
    restTurn: findTurn(rest, first, last),
    isLast,
    isColumn,
  };
  const cutM = Math.hypot(last.point.x - first.point.x, last.point.y - first.point.y);
  const mostTurnMm = isStraight ? 0 : cutM * mostTurnMmPerM;
  const stay: Move[] = [{ x: 0, y: 0, lotM2: 0, restM2: 0, cost: 0 }];
  let best: Choice | undefined;
  for (const { beside, along } of first === last ? [...reaches, reachOfOne] : reaches) {
    const reach = { beside, along: Math.min(along, Math.max(leastAlongMm, mostTurnMm)) };
    const firstMoves = first === last ? stay : listMoves(first, lot, rest, reach);
    best = choosePair(firstMoves, listMoves(last, lot, rest, reach), task);
    if (best.isExact) break;
  }
  if (first !== last) moveByMm(first, best!.first);
  moveByMm(last, best!.last);
}

/** A cut from a corner turns about it until the lot has its area. */
function slideToArea(end: CutEnd, lot: Part): void {
  const { normal, printed, roomM } = end;
  const gain = gainsPerMm(lot.ring, printed);
  const mm = missingArea(lot) / (gain.x * normal.y - gain.y * normal.x);
  if (Math.abs(mm) < 400 * roomM) moveByMm(end, { x: mm * normal.y, y: -mm * normal.x });
}

function moveByMm({ printed }: CutEnd, { x, y }: PlanePoint): void {
  Object.assign(printed, roundPoint({ x: printed.x + x / 1000, y: printed.y + y / 1000 }));
}

/** The whole millimetres along the side, with what each gives to the areas on both sides of the cut. */
function listMoves(end: CutEnd, lot: Part, rest: Part, reach: { beside: number; along: number }): Move[] {
  const { point, printed, normal, roomM, settledM } = end;
  const [gainLot, gainRest] = [gainsPerMm(lot.ring, printed), gainsPerMm(rest.ring, printed)];
  const start = 1000 * ((printed.x - point.x) * normal.x + (printed.y - point.y) * normal.y);
  const costBeside = worthOfStep.beside + (weightOfNeighbour * settledM) / 2000;
  // Steps along the axis that the side follows more than the other.
  const isEast = Math.abs(normal.y) >= Math.abs(normal.x);
  const [across, along] = isEast ? [normal.y, normal.x] : [normal.x, normal.y];
  const most = Math.floor(Math.min(reach.along, 400 * roomM) * Math.abs(across));
  const width = reach.beside / Math.abs(across);
  const moves: Move[] = [];
  for (let i = -most; i <= most; i++) {
    const middle = -(start + along * i) / across;
    for (let j = Math.ceil(middle - width); j <= middle + width; j++) {
      const [x, y] = isEast ? [i, j] : [j, i];
      const besideMm = Math.abs(start + along * i + across * j);
      moves.push({
        x,
        y,
        lotM2: gainLot.x * x + gainLot.y * y,
        restM2: gainRest.x * x + gainRest.y * y,
        cost: besideMm * costBeside + Math.abs(i) * worthOfStep.along,
      });
    }
  }
  return moves;
}

/** Which way the ring goes from one end of the cut to the other; 0 when another corner lies between. */
function findTurn({ ring }: Part, first: CutEnd, last: CutEnd): number {
  const steps = (ring.indexOf(last.printed) - ring.indexOf(first.printed) + ring.length) % ring.length;
  return steps === 1 ? 1 : steps === ring.length - 1 ? -1 : 0;
}

/** What both ends add together, beside what each does alone. */
const jointM2 = (a: PlanePoint, b: PlanePoint) => (a.x * b.y - a.y * b.x) / 2e6;

interface Choice {
  first: PlanePoint;
  last: PlanePoint;
  /** Nothing needs a farther move. */
  isExact: boolean;
}

/** The moves of both ends that together give the lot what it lacks, for the least moving. */
function choosePair(firstMoves: readonly Move[], lastMoves: readonly Move[], task: Task): Choice {
  const sorted = [...lastMoves].sort((a, b) => a.lotM2 - b.lotM2);
  const farthest = sorted.reduce((most, { x, y }) => Math.max(most, Math.hypot(x, y)), 0);
  let least = Number.POSITIVE_INFINITY;
  let best: Choice = { first: { x: 0, y: 0 }, last: { x: 0, y: 0 }, isExact: false };
  for (const first of firstMoves) {
    if (first.cost >= least) continue;
    const wanted = task.lackingM2 - first.lotM2;
    const reachM2 =
      (firstMoves.length === 1 ? reachOfOne.areaM2 : unseenAreaM2) +
      (Math.hypot(first.x, first.y) * farthest) / 2e6;
    // Where nothing fits, those next to the gap come nearest.
    for (let k = Math.max(0, findFirst(sorted, wanted - reachM2) - 1); k < sorted.length; k++) {
      const last = sorted[k]!;
      const joint = jointM2(first, last);
      const excess = excessOf(wanted - last.lotM2 - task.lotTurn * joint);
      const cost = first.cost + last.cost + excess * weightOfLot;
      const rest = judgeRest(task.restLackingM2 - first.restM2 - last.restM2 - task.restTurn * joint, task);
      if (cost + rest.cost < least) {
        least = cost + rest.cost;
        const isExact = excess + rest.excess === 0 && first.cost + last.cost < mostLossCost;
        best = { first, last, isExact };
      }
      if (last.lotM2 > wanted + reachM2) break;
    }
  }
  return best;
}

const excessOf = (errorM2: number) => Math.max(0, Math.abs(errorM2) - unseenAreaM2);

/**
 * The last lot takes what whole millimetres leave, but a whole number of hundredths, so that the printed areas sum up.
 */
function judgeRest(lackingM2: number, { isLast, isColumn }: Task) {
  const weight = !isColumn ? weightOfLast.tract : isLast ? weightOfLast.column : weightOfPassedOn;
  const excess = isLast ? excessOf(lackingM2 - roundArea(lackingM2)) : 0;
  return {
    excess: excess + Math.max(0, Math.abs(lackingM2) - (isLast ? passableM2 : passedOnM2)),
    cost: excess * weightOfLot + Math.abs(lackingM2) * weight,
  };
}

function findFirst(sorted: readonly Move[], lotM2: number): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sorted[middle]!.lotM2 < lotM2) low = middle + 1;
    else high = middle;
  }
  return low;
}

/**
 * The ring of what is left, as the next cut will find it: that one ends on the tract's sides again, so that a hair beside
 * them here costs the tract a hair of one lot's width, not of the whole side.
 */
export function expectNextCut(rest: readonly PlanePoint[], lot: Part['ring'], ends: readonly CutEnd[]) {
  const ring = [...rest];
  for (const { point, printed } of ends) {
    const [before, after] = neighboursOf(ring, printed);
    const isCut = (other: PlanePoint) => ends.some((end) => end.printed === other);
    const beyond = isCut(before) ? after : before;
    const width = Math.min(
      ...neighboursOf(lot, printed).map((other) => (isCut(other) ? Infinity : distance(other, point))),
    );
    const share = Math.min(0.5, width / distance(beyond, point));
    if (isCut(beyond) || !(share > 0)) continue;
    const next = { x: point.x + share * (beyond.x - point.x), y: point.y + share * (beyond.y - point.y) };
    const at = ring.indexOf(printed);
    ring.splice(beyond === after ? at + 1 : at, 0, next);
  }
  return ring;
}

const distance = (a: PlanePoint, b: PlanePoint) => Math.hypot(a.x - b.x, a.y - b.y);

function neighboursOf(ring: readonly PlanePoint[], vertex: PlanePoint): [PlanePoint, PlanePoint] {
  const at = ring.indexOf(vertex);
  return [ring.at(at - 1)!, ring[(at + 1) % ring.length]!];
}

/** What the signed area of a ring lacks. */
function missingArea({ ring, wantedM2 }: Part): number {
  const area = signedRingArea(ring);
  return wantedM2 * Math.sign(area) - area;
}

/** What a vertex adds to the signed area of its ring with each millimetre that it moves east or north. */
function gainsPerMm(ring: readonly PlanePoint[], vertex: PlanePoint): PlanePoint {
  const [previous, next] = neighboursOf(ring, vertex);
  return { x: (next.y - previous.y) / 2000, y: (previous.x - next.x) / 2000 };
}

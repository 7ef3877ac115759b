import { type PlanePoint, signedRingArea } from '../../core/geometry/ring';

/**
 * Documents print coordinates to the millimetre, and compute areas from what they print. So the ends of a cut stand on
 * whole millimetres, chosen so that each lot has the area that was asked for, and all lots that of their tract.
 */
const toPrinted = (metres: number) => Math.round(metres * 1000) / 1000;
export const roundPoint = ({ x, y }: PlanePoint): PlanePoint => ({ x: toPrinted(x), y: toPrinted(y) });
export const roundArea = (areaM2: number) => Math.round(areaM2 * 100) / 100;
/** Areas under a hectare are printed to the ten-thousandth. */
export const printedStepOf = (tractM2: number) => (tractM2 < 10_000 ? 0.0001 : 0.01);
/** What an area has beyond its printed one. */
export const unprintedOf = (areaM2: number, stepM2: number) => areaM2 - stepM2 * Math.round(areaM2 / stepM2);

/** Where a cut crosses a side of the ring. */
export interface Crossing {
  /** Stands in the rings on both sides of the cut, and moves with it. */
  corner: PlanePoint;
  /** Where cut and side meet, between millimetres. */
  exact: PlanePoint;
  /** Unit vector across the side. */
  normal: PlanePoint;
  /** Of the side, before and behind it. */
  beforeM: number;
  behindM: number;
}

export interface FinishedLot {
  ring: PlanePoint[];
  wantedM2: number;
}

export interface Cut {
  lot: readonly PlanePoint[];
  rest: readonly PlanePoint[];
  ends: readonly Crossing[];
  /** Finished lots that have got the corner of an end, too. */
  beside: readonly FinishedLot[];
  /** Of the lot. */
  wantedM2: number;
  /** Of what is left. */
  restM2: number;
  /** The last digit that is printed of the tract's area. */
  stepM2: number;
  /** What the other lots so far have beyond their printed areas. */
  unprintedM2: number;
  /** Whether another cut follows that can put the sum right, what is left is a lot, or even the last of all. */
  restIs: 'cut' | 'lot' | 'last';
  /** Nobody prints the area of a column of lots. */
  isColumn: boolean;
}

/** What a millimetre along the side, or a square metre too much, weighs against one millimetre beside the side. */
const weights = { along: 0.06, alongOfStraight: 0.3, lotM2: 300 };
/** A square metre too much in all lots and what is left. */
const weightOfSum = ({ restIs, stepM2 }: Cut) => ({ cut: 5, lot: 300, last: 40 / stepM2 })[restIs];
const leastPartM2 = 1;
const unseenM2 = 0.0045;
/** Beyond these shares of the last digit the lots would add up to another area than the tract's. */
const unseenShares = { half: 0.49, lots: 0.3, sum: 0.4 };
/** Of the way to the next corner. */
const mostShare = 0.6;
const prices = { wrongDigit: 100, tooFar: 1e12 };
/** No lot is a square metre wrong for the last digit of the sum, and none of a small tract a tenth for its fourth decimal. */
const priceOfWrongSum = ({ stepM2 }: Cut) => (stepM2 < 0.01 ? 2000 : 200_000);
/** Dearer moves are looked for again from where they led, and farther around while the sum is wrong. */
const fairPrice = 100;
const reaches = [1, 2, 3, 4];

/**
 * Moves the ends of a cut to whole millimetres. One along its side changes a lot by half the length of the cut, so many
 * square metres are out of reach of short moves; among all pairs of moves the shortest that fits is looked for.
 *
 * A tract of 100.003 × 20 m is halved: 1000.03 m² each, so the cut stands 50.0015 m from the edge. Printed at 50.001 m it
 * gives the first lot 1000.02 m², at 50.002 m 1000.04 m². With one end at each both lots have 1000.03 m².
 */
export function settleCut(cut: Cut): void {
  const ends = cut.ends.length > 1 ? [cut.ends[0]!, cut.ends.at(-1)!] : cut.ends;
  if (ends.length === 0 || cut.wantedM2 < leastPartM2 || cut.restM2 < leastPartM2) return;
  let best: { price: number; corners: PlanePoint[] } | undefined;
  for (const [attempt, reach] of reaches.entries()) {
    if (best && best.price < (attempt > 1 ? priceOfWrongSum(cut) : fairPrice)) break;
    // One end alone has fewer ways to go.
    const { price, moves } = chooseMoves(cut, ends, ends.length > 1 ? reach : 5 * reach);
    const corners = ends.map(({ corner }, i) =>
      roundPoint({ x: corner.x + moves[2 * i]! / 1000, y: corner.y + moves[2 * i + 1]! / 1000 }),
    );
    for (const [i, { corner }] of ends.entries()) Object.assign(corner, corners[i]);
    if (!best || price < best.price) best = { price, corners };
  }
  for (const [i, { corner }] of ends.entries()) Object.assign(corner, best!.corners[i]);
}

/** Steps of the ends by millimetres, two numbers an end, with what they change. */
interface Step {
  moves: number[];
  /** Weighed: along and beside the side of each end, lots beside, the sum of all, and last the lot. */
  effects: number[];
}

function chooseMoves(cut: Cut, ends: readonly Crossing[], reach: number): { price: number; moves: number[] } {
  const steps = ends.flatMap((end) => [
    describeStep(cut, ends, end, { x: 1, y: 0 }),
    describeStep(cut, ends, end, { x: 0, y: 1 }),
  ]);
  shortenSteps(steps);
  const start = describeStart(cut, ends);
  const judge = createJudge(cut, ends);
  // All others may lead too far.
  let best = { price: judge(start), moves: start.moves };
  shorten(start, steps);
  const look = (step: Step, next: number) => {
    if (next < steps.length) {
      for (let times = -reach; times <= reach; times++) look(addTimes(step, steps[next]!, times), next + 1);
      return;
    }
    const price = judge(step, best.price);
    if (price < best.price) best = { price, moves: step.moves };
  };
  look(start, 0);
  return best;
}

/** Millimetres from where cut and side meet. */
const moveOf = ({ corner, exact }: Crossing): PlanePoint => ({
  x: 1000 * (corner.x - exact.x),
  y: 1000 * (corner.y - exact.y),
});

function weighMove({ isColumn, ends }: Cut, { normal }: Crossing, { x, y }: PlanePoint): number[] {
  const along = x * normal.y - y * normal.x;
  // Lots in columns can only be as high as each other between parallel cuts; over a bay a cut has parts in one line.
  const weight = isColumn || ends.length > 2 ? weights.alongOfStraight : weights.along;
  return [along * weight, x * normal.x + y * normal.y];
}

function describeStep(cut: Cut, ends: readonly Crossing[], end: Crossing, step: PlanePoint): Step {
  const gain = (ring: readonly PlanePoint[]) => gainOf(ring, end.corner, step);
  const besideM2 = cut.beside.map(({ ring }) => gain(ring));
  const sumM2 = besideM2.reduce((sum, m2) => sum + m2, gain(cut.lot) + gain(cut.rest));
  return {
    moves: ends.flatMap((other) => (other === end ? [step.x, step.y] : [0, 0])),
    effects: [
      ...ends.flatMap((other) => weighMove(cut, other, other === end ? step : { x: 0, y: 0 })),
      ...besideM2.map((m2) => m2 * weights.lotM2),
      sumM2 * weightOfSum(cut),
      gain(cut.lot) * weights.lotM2,
    ],
  };
}

/** What is wrong where the ends stand now. */
function describeStart(cut: Cut, ends: readonly Crossing[]): Step {
  const lotM2 = areaOf(cut.lot) - cut.wantedM2;
  const besideM2 = cut.beside.map(({ ring, wantedM2 }) => areaOf(ring) - wantedM2);
  const sumM2 = besideM2.reduce((sum, m2) => sum + m2, lotM2 + areaOf(cut.rest) - cut.restM2);
  return {
    moves: ends.flatMap(() => [0, 0]),
    effects: [
      ...ends.flatMap((end) => weighMove(cut, end, moveOf(end))),
      ...besideM2.map((m2) => m2 * weights.lotM2),
      sumM2 * weightOfSum(cut),
      lotM2 * weights.lotM2,
    ],
  };
}

/**
 * Tells what moves cost, with what both ends add together beside what each does alone. Of those that cost more than the
 * best so far it doesn't tell how much more.
 */
function createJudge(cut: Cut, ends: readonly Crossing[]): (step: Step, bestPrice?: number) => number {
  // Moves go on from earlier ones, and together must not lead past the end of the side.
  const starts = ends.map(moveOf);
  const turn = ends.length > 1 ? findTurn(cut.lot, ends[0]!.corner, ends[1]!.corner) : 0;
  return ({ moves, effects }, bestPrice = Number.POSITIVE_INFINITY) => {
    const [x = 0, y = 0, otherX = 0, otherY = 0] = moves;
    const lotM2 = effects.at(-1)! / weights.lotM2 + (turn * (x * otherY - y * otherX)) / 2e6;
    const isFar = ends.some(({ normal, beforeM, behindM }, i) => {
      const [x, y] = [starts[i]!.x + moves[2 * i]!, starts[i]!.y + moves[2 * i + 1]!];
      const along = x * normal.y - y * normal.x;
      return Math.abs(along) > Math.max(2, 1000 * mostShare * (along < 0 ? beforeM : behindM));
    });
    const alone = effects.slice(0, -1);
    const price = dot(alone, alone) + (lotM2 * weights.lotM2) ** 2 + (isFar ? prices.tooFar : 0);
    if (cut.isColumn || price >= bestPrice) return price;
    const besideM2 = effects.slice(2 * ends.length, -2).map((effect) => effect / weights.lotM2);
    const sumM2 = effects.at(-2)! / weightOfSum(cut);
    const restM2 = besideM2.reduce((rest, m2) => rest - m2, sumM2 - lotM2);
    const lots = [lotM2, ...besideM2, ...(cut.restIs === 'cut' ? [] : [restM2])];
    const wrongCount = lots.filter((m2) => Math.abs(m2) > unseenM2).length;
    return (
      price +
      wrongCount * prices.wrongDigit +
      (isSumWrong(cut, lotM2, besideM2, sumM2) ? priceOfWrongSum(cut) : 0)
    );
  };
}

/** Whether the printed areas of the lots would add up to another one than the tract's. */
function isSumWrong(cut: Cut, lotM2: number, besideM2: readonly number[], sumM2: number): boolean {
  const areasM2 = [cut.wantedM2 + lotM2, ...cut.beside.map(({ wantedM2 }, i) => wantedM2 + besideM2[i]!)];
  const unprinted = areasM2.map((areaM2) => unprintedOf(areaM2, cut.stepM2) / cut.stepM2);
  // Half a digit is printed up or down by the last digit of a computation.
  if (unprinted.some((share) => Math.abs(share) > unseenShares.half)) return true;
  const unprintedShare = unprinted.reduce((sum, share) => sum + share, cut.unprintedM2 / cut.stepM2);
  if (cut.restIs !== 'last') return Math.abs(unprintedShare) > unseenShares.lots;
  return Math.abs(unprintedShare - sumM2 / cut.stepM2) > unseenShares.sum;
}

const dot = (a: readonly number[], b: readonly number[]) =>
  a.reduce((sum, value, i) => sum + value * b[i]!, 0);

function addTimes(to: Step, step: Step, times: number): Step {
  if (times === 0) return to;
  return {
    effects: to.effects.map((value, i) => value + times * step.effects[i]!),
    moves: to.moves.map((value, i) => value + times * step.moves[i]!),
  };
}

const lengthOf = ({ effects }: Step) => dot(effects, effects);

/** Some ten are enough; what is left then is short enough. */
const mostRounds = 100;

/** Takes whole steps off until none makes the effects smaller; tells whether there was one. */
function shorten(target: Step, steps: readonly Step[]): boolean {
  for (let round = 0; round < mostRounds; round++) {
    let isChanged = false;
    for (const step of steps) {
      const share = step === target ? 0 : dot(target.effects, step.effects) / lengthOf(step);
      // At a half it would go to and fro.
      if (!(Math.abs(share) > 0.501)) continue;
      Object.assign(target, addTimes(target, step, -Math.round(share)));
      isChanged = true;
    }
    if (!isChanged) return round > 0;
  }
  return true;
}

/** Other steps that lead to the same places, with effects as small as can be. */
function shortenSteps(steps: readonly Step[]): void {
  for (let round = 0; round < mostRounds; round++) {
    if (!steps.map((step) => shorten(step, steps)).includes(true)) return;
  }
}

const areaOf = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));

/** Which way the ring goes from one end of the cut to the other; 0 when another corner lies between. */
function findTurn(ring: readonly PlanePoint[], first: PlanePoint, last: PlanePoint): number {
  const steps = (ring.indexOf(last) - ring.indexOf(first) + ring.length) % ring.length;
  return Math.sign(signedRingArea(ring)) * (steps === 1 ? 1 : steps === ring.length - 1 ? -1 : 0);
}

/** What a corner adds to the area of its ring when it moves by so many millimetres. */
function gainOf(ring: readonly PlanePoint[], corner: PlanePoint, { x, y }: PlanePoint): number {
  const at = ring.indexOf(corner);
  if (at < 0) return 0;
  const [previous, next] = [ring.at(at - 1)!, ring[(at + 1) % ring.length]!];
  return (Math.sign(signedRingArea(ring)) * (x * (next.y - previous.y) + y * (previous.x - next.x))) / 2000;
}

import { type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween, squaredDistanceToSegment } from '../../../core/geometry/segment';
import { addsUp, type CutEnd, type PlaneLot, settleEnds, slideCorner } from './cutEnds';
import { areaOf, type Directions, dot, findLevel, isSamePoint, type Side } from './divisionFrame';
import { type PartedRing, partRing } from './partRing';

/** A tract while it is being divided. */
export interface CutPlan {
  /** Those cut so far, in their order, and behind them what lies around a lot that is divided again. */
  lots: readonly PlaneLot[];
  /** Straight sides and cuts that have corners on them by now, or will have. */
  lines: readonly Side[];
  /** Ends of the cuts that can still move. */
  cuts: readonly (readonly CutEnd[])[];
  /** The area of the whole tract. */
  tractM2: number;
}

export interface CutWay extends Directions {
  /** Turned a little, if need be, to begin where the neighbour's cut ended. */
  joinsNeighbours: boolean;
}

/** A lot that is to be divided, or a whole tract, with the tract's other lots behind it. */
export function beginPlan(
  divided: readonly PlanePoint[],
  tract: readonly PlanePoint[],
  others: readonly (readonly PlanePoint[])[],
): CutPlan {
  return {
    lots: [divided, ...others].map((ring) => ({ ring, wantedM2: areaOf(ring) })),
    lines: [...sidesOf(tract), ...sidesOf(divided)],
    cuts: [],
    tractM2: areaOf(tract),
  };
}

/** Cuts strips of these areas off a lot, one after the other. What is left of it stands behind them. */
export function cutStrips(plan: CutPlan, index: number, areas: readonly number[], way: CutWay): CutPlan {
  return areas.reduce((cut, areaM2, i) => cutLot(cut, index + i, areaM2, way), plan);
}

/** Cuts a lot into so many of the same area. */
export function cutEqually(plan: CutPlan, index: number, count: number, way: CutWay): CutPlan {
  const shareM2 = areaOf(plan.lots[index]!.ring) / count;
  return cutStrips(plan, index, Array(count - 1).fill(shareM2), way);
}

/** Moves ends of cuts until the lots add up to their tract, on paper too, as far as millimetres on its sides allow that. */
export function addUp({ lots, cuts, tractM2 }: CutPlan): readonly PlaneLot[] {
  let best = lots;
  for (const ends of cuts.toReversed()) {
    if (addsUp(best, tractM2)) break;
    best = settleEnds(best, ends, tractM2).lots;
  }
  return best;
}

/** Cuts one of the lots in two, the first of which has the wanted area. */
function cutLot(plan: CutPlan, index: number, wantedM2: number, way: CutWay): CutPlan {
  const { ring, wantedM2: wholeM2 } = plan.lots[index]!;
  const { below, above, crossings, met } = partForArea(ring, wantedM2, way);
  const parts = [
    { ring: below, wantedM2 },
    { ring: above, wantedM2: wholeM2 - wantedM2 },
  ];
  const lots = plan.lots.flatMap((lot, i) =>
    i === index ? parts : crossings.reduce(addNeighbourCorner, lot),
  );
  const ends = crossings.map(({ at, side }) => ({ at, exact: at, line: findLine(plan.lines, side) }));
  // A lot without an area is shown as such, and can't be applied.
  const isFlat = parts.some((part) => part.wantedM2 < 1);
  const settled = isFlat ? { lots, ends } : settleEnds(lots, ends);
  const corners = [...settled.ends.map(({ at }) => at), ...met].sort((a, b) => dot(a, way.u) - dot(b, way.u));
  const [from, to] = [corners[0], corners.at(-1)];
  return {
    ...plan,
    lots: settled.lots,
    lines: from && to && from !== to ? [...plan.lines, [from, to]] : plan.lines,
    cuts: isFlat ? plan.cuts : [...plan.cuts, settled.ends],
  };
}

/** Adds the new corner to a lot that has the same side. The way between the parts of a lot runs there and back on it. */
function addNeighbourCorner(lot: PlaneLot, { at, side }: PartedRing['crossings'][number]): PlaneLot {
  const [from, to] = side;
  if (!lot.ring.some((point) => isSamePoint(point, from))) return lot;
  const ring = sidesOf(lot.ring).flatMap(([a, b]) => {
    const isSame = isSamePoint(a, to) ? isSamePoint(b, from) : isSamePoint(a, from) && isSamePoint(b, to);
    return isSame ? [a, at] : [a];
  });
  return ring.length > lot.ring.length ? { ...lot, ring } : lot;
}

/** Corners that stand on a line are at most half a millimetre beside it. */
const onLineM = 0.0006;

/** The whole straight side on which a side between two corners lies. */
function findLine(lines: readonly Side[], side: Side): Side {
  const standsOn = ([from, to]: Side) =>
    side.every(({ x, y }) => squaredDistanceToSegment(x, y, from, to) < onLineM ** 2);
  return lines.find(standsOn) ?? side;
}

/** Metres. A cut that comes this close to a corner ends in it: in documents the two would be one. */
const cornerReachM = 0.05;

/** How far a cut may turn to meet corners: by a share of its length, but not so many metres. */
const turn = { share: 0.01, mostM: 0.4 };
/** Metres of a lot's width, by which a turned cut may miss the wanted area. */
const mostMissedM = 0.002;

/**
 * Parts the ring with a level cut, or with one that is turned to begin where the neighbour's cut ended, or to run along a
 * side. Exactly level, the lots would have a side of some centimetres there, or a strip as narrow:
 *
 *     neighbour │            neighbour │
 *     ──────────┤            ──────────┼─────────
 *               ├─────────             │
 *               │  level               │  turned
 */
export function partForArea(ring: readonly PlanePoint[], wantedM2: number, way: CutWay): PartedRing {
  const level = findLevel(ring, way, wantedM2);
  const usual = partRing(ring, way, level, cornerReachM);
  const lengthM = lengthOf(usual, way);
  const reachM = Math.max(cornerReachM, Math.min(turn.mostM, turn.share * lengthM));
  if (way.joinsNeighbours || runsBesideSide(ring, way, level, reachM)) {
    const turned = correctArea(partRing(ring, way, level, reachM), wantedM2);
    if (Math.abs(areaOf(turned.below) - wantedM2) < mostMissedM * lengthM) return turned;
  }
  return correctArea(usual, wantedM2);
}

/** A side at least so many times as long as it is far from the cut runs along it. */
const leastSlenderness = 10;

/** Whether a side keeps so close to a cut that between them there would be a strip of no use. */
function runsBesideSide(ring: readonly PlanePoint[], { nrm }: CutWay, level: number, reachM: number) {
  const isNear = (point: PlanePoint) => Math.abs(dot(point, nrm) - level) < reachM;
  return sidesOf(ring).some(
    ([from, to]) => isNear(from) && isNear(to) && distanceBetween(from, to) > leastSlenderness * reachM,
  );
}

function lengthOf({ crossings, met }: PartedRing, { u }: Directions): number {
  const along = [...crossings.map(({ at }) => at), ...met].map((point) => dot(point, u));
  return Math.max(...along) - Math.min(...along);
}

/** A cut that ends in a corner has a slightly wrong area, and its other end slides along its side to correct that. */
function correctArea(parted: PartedRing, wantedM2: number): PartedRing {
  const { below, above, crossings, met } = parted;
  const [end] = crossings;
  if (!end || met.length === 0) return parted;
  const at = slideCorner(below, end.at, end.side, wantedM2 - areaOf(below));
  const [from, to] = end.side;
  const isOnSide =
    Math.min(distanceBetween(at, from), distanceBetween(at, to)) > cornerReachM && isBetween(at, end.side);
  if (!isOnSide) return parted;
  const move = (ring: readonly PlanePoint[]) => ring.map((point) => (point === end.at ? at : point));
  return { below: move(below), above: move(above), crossings: crossings.with(0, { ...end, at }), met };
}

const isBetween = (point: PlanePoint, [from, to]: Side) =>
  (point.x - from.x) * (to.x - point.x) + (point.y - from.y) * (to.y - point.y) > 0;

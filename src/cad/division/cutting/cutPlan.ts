import { type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../../core/geometry/segment';
import { type CutEnd, type PlaneLot, settleEnds } from './cutEnds';
import { type CutWay, partForArea } from './partForArea';
import type { PartedRing } from './partRing';
import { addsUp } from './printedPlaces';
import { areaOf, dot, isSamePoint, type Side } from './ringLevels';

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

/** Moves ends of cuts until the lots add up to their tract, on paper too, as far as millimetres on its sides allow that. */
export function addUp({ lots, cuts, tractM2 }: CutPlan): readonly PlaneLot[] {
  let best = lots;
  for (const ends of cuts.toReversed()) {
    if (addsUp(best, tractM2)) break;
    best = settleEnds(best, ends, tractM2).lots;
  }
  return best;
}

import { type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import { slideCorner } from './cutEnds';
import { type PartedRing, partRing } from './partRing';
import { areaOf, type Directions, dot, findLevel, type Side } from './ringLevels';

export interface CutWay extends Directions {
  /** Turned a little, if need be, to begin where the neighbour's cut ended. */
  joinsNeighbours: boolean;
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

import { sidesOf, valueAround } from '../../../core/geometry/ring';
import { zoneOfRing } from '../../../core/geometry/ringMeasures';
import type { LatLon } from '../../../core/records';
import type { DivisionSettings, FrontLine } from '../divisionRecords';
import { sweepFrame } from './divisionFrame';
import { cutAzimuthForRoad } from './frontage';

/** The side of the ring that faces the road; none while lots need not face one. */
export function frontEdgeOf(
  ring: readonly LatLon[],
  { frontEnabled, frontEdgeIdx }: Pick<DivisionSettings, 'frontEnabled' | 'frontEdgeIdx'>,
): FrontLine | undefined {
  if (!frontEnabled || ring.length < 3) return undefined;
  return {
    a: { ...valueAround(ring, frontEdgeIdx), zone: zoneOfRing(ring) },
    b: valueAround(ring, frontEdgeIdx + 1),
  };
}

/** The azimuth of the cuts: square to the road, or the chosen one along a side that runs nearly so. */
export function cutAzimuthOf(ring: readonly LatLon[], settings: DivisionSettings): number {
  const road = frontEdgeOf(ring, settings);
  return road ? cutAzimuthForRoad(road) : alignWithSide(ring, settings.az);
}

/** As far as a side drawn straight up or across the map can lean in the plane of the documents. */
const leaningDeg = 2;

/**
 * Turns an azimuth of whole degrees to the longest side of the tract that runs nearly so, or square to it. With cuts a
 * hair askew to the sides, the lots of a grid would have corners beside those of their neighbours.
 */
function alignWithSide(ring: readonly LatLon[], azimuthDeg: number): number {
  const mostTurnDeg = azimuthDeg % 90 === 0 ? leaningDeg : 0.5;
  let [turnDeg, longestM] = [0, 0];
  for (const [from, to] of sidesOf(sweepFrame(ring, azimuthDeg)?.poly ?? [])) {
    const [x, y] = [to.x - from.x, to.y - from.y];
    const beyondDeg = (Math.atan2(x, y) * 180) / Math.PI - azimuthDeg;
    const sideTurnDeg = beyondDeg - 90 * Math.round(beyondDeg / 90);
    const lengthM = Math.hypot(x, y);
    if (Math.abs(sideTurnDeg) <= mostTurnDeg && lengthM > longestM) {
      [turnDeg, longestM] = [sideTurnDeg, lengthM];
    }
  }
  return azimuthDeg + turnDeg;
}

import { describe, expect, it } from 'vitest';
import { formatCadArea, formatCadLength } from '../format/format';
import { formatCadDms } from '../format/formatAngle';
import { computeRingArea } from '../geometry/ringMeasures';
import type { LatLon } from '../records';
import { latLonToUtm, utmToLatLon } from '../systems/utmCoordinates';
import type { CadEntity, CadVertex } from './drawing';
import {
  arcThroughPoints,
  circleRing,
  lineIntersection,
  offsetPolyline,
  pointAtDistanceAzimuth,
} from './drawingConstructions';
import { drawingSegments, entityAreaM2, utmDistanceAzimuth } from './drawingGeometry';

/** Metres east and north of a corner in the zone 22S. */
const at = (e: number, n: number): LatLon => utmToLatLon(600_000 + e, 9_000_000 + n, '22S');
const planeOf = ({ lat, lon }: LatLon) => {
  const { e, n } = latLonToUtm(lat, lon, '22S');
  return [e - 600_000, n - 9_000_000] as const;
};

function expectAt(point: LatLon | undefined, e: number, n: number) {
  const [actualE, actualN] = planeOf(point!);
  expect(Math.hypot(actualE - e, actualN - n)).toBeLessThan(0.0005);
}

it('measures as documents do: a typed side reads as it was typed', () => {
  const next = pointAtDistanceAzimuth(at(0, 0), 250, 30);
  expectAt(next, 125, 250 * Math.cos(Math.PI / 6));
  const measured = utmDistanceAzimuth(at(0, 0), next);
  expect(measured.distM).toBeCloseTo(250, 3);
  expect(measured.azimuthDeg).toBeCloseTo(30, 5);
});

describe('arcs and circles', () => {
  const onCircle = (degrees: number, radius = 100) =>
    at(radius * Math.cos((degrees * Math.PI) / 180), radius * Math.sin((degrees * Math.PI) / 180));

  it.each([
    [90, 45, 0],
    [0, 45, 90],
    [170, 180, -170],
    [10, -170, 0],
  ])('run from %i° by way of %i° to %i°', (start, middle, end) => {
    const arc = arcThroughPoints(onCircle(start), onCircle(middle), onCircle(end));
    expect(arc).toHaveLength(29);
    expectAt(arc[0], ...planeOf(onCircle(start)));
    expectAt(arc.at(-1), ...planeOf(onCircle(end)));
    const radii = arc.map((point) => Math.hypot(...planeOf(point)));
    expect(Math.max(...radii) - Math.min(...radii)).toBeLessThan(0.0005);
    const nearest = Math.min(...arc.map((point) => utmDistanceAzimuth(point, onCircle(middle)).distM));
    expect(nearest).toBeLessThan(13);
  });

  it('keep a small arc on its circle to the millimetre, and points in line straight', () => {
    const small = arcThroughPoints(onCircle(0, 2), onCircle(10, 2), onCircle(20, 2));
    for (const point of small) expect(Math.hypot(...planeOf(point))).toBeCloseTo(2, 3);
    expect(arcThroughPoints(at(0, 0), at(50, 0), at(100, 0))).toHaveLength(3);
  });

  it('begin a circle due east and end it where it began', () => {
    const ring = circleRing(at(0, 0), 10);
    expect(ring).toHaveLength(49);
    expect(ring.at(-1)).toEqual(ring[0]);
    expectAt(ring[0], 10, 0);
    expectAt(ring[12], 0, 10);
  });
});

it('crosses lines beyond their segments, and parallel ones never', () => {
  expectAt(lineIntersection(at(0, 0), at(10, 0), at(50, 20), at(50, 30)), 50, 0);
  expect(lineIntersection(at(0, 0), at(10, 0), at(0, 5), at(10, 5))).toBeUndefined();
});

describe('parallels', () => {
  const square = [at(0, 0), at(100, 0), at(100, 100), at(0, 100)];

  it.each([
    [5, 5, 95],
    [-5, -5, 105],
  ])('move a ring that runs counter-clockwise by %i m to its left', (distance, low, high) => {
    const moved = offsetPolyline(square, distance, true);
    expectAt(moved[0], low, low);
    expectAt(moved[2], high, high);
  });

  it('move the ends of an open line by the distance, and cut sharp corners', () => {
    const [start, end] = offsetPolyline([at(0, 0), at(100, 0)], -2.5, false);
    expectAt(start, 0, -2.5);
    expectAt(end, 100, -2.5);
    const spike = offsetPolyline([at(0, 0), at(100, 0), at(0, 1)], 5, false);
    const [e, n] = planeOf(spike[1]!);
    expect(Math.hypot(e - 100, n)).toBeLessThan(25.001);
    expect(offsetPolyline([at(1, 2)], 5, true)).toHaveLength(1);
  });

  it('keep their distance inside sharp corners, too', () => {
    const angle = (15 * Math.PI) / 180;
    const parcel = [at(0, 0), at(1000, 0), at(1000 * Math.cos(angle), 1000 * Math.sin(angle))];
    expectAt(offsetPolyline(parcel, 30, true)[0], 30 / Math.tan(angle / 2), 30);
    // The short side at its tip has no room: the long ones meet where they would without it.
    const cutOff = offsetPolyline([at(0, 0), at(1000, 0), at(990, 2), at(0, 260)], 30, true);
    const whole = offsetPolyline([at(0, 0), at(990 + (2 * 990) / 258, 0), at(0, 260)], 30, true);
    const [e, n] = planeOf(whole[1]!);
    for (const corner of cutOff.slice(1, 3)) expectAt(corner, e, n);
  });

  it('keep their distance where a vertex comes twice', () => {
    const line = [at(0, 0), at(100, 0), at(100, 0), at(100, 50)];
    const moved = offsetPolyline(line, 10, false);
    for (const [i, [e, n]] of [
      [0, 10],
      [90, 10],
      [90, 10],
      [90, 50],
    ].entries())
      expectAt(moved[i], e!, n!);
    const ring = offsetPolyline([at(0, 0), at(100, 0), at(100, 100), at(0, 100), at(0, 0)], 10, true);
    expectAt(ring[0], 10, 10);
    expectAt(ring[4], 10, 10);
    expectAt(offsetPolyline([at(3, 4), at(3, 4)], 10, true)[1], 3, 4);
  });
});

function outline(layerId: string, closed: boolean, count = 3): CadEntity {
  const corners = [at(0, 0), at(100, 0), at(100, 50), at(0, 50)];
  const vertices = corners.slice(0, count).map((corner, i): CadVertex => ({ ...corner, id: `v${i}` }));
  return { id: `${layerId}${closed}`, type: 'polygon', layerId, vertices, closed };
}

it('counts the closing side of closed entities only, and areas of polygons only', () => {
  const closed = outline('perimetro', true, 4);
  expect(drawingSegments(closed).map(({ distM }) => Math.round(distM))).toEqual([100, 50, 100, 50]);
  expect(drawingSegments({ ...closed, closed: false })).toHaveLength(3);
  expect(drawingSegments({ ...closed, vertices: closed.vertices.slice(0, 1) })).toEqual([]);
  expect(entityAreaM2(closed)).toBeCloseTo(computeRingArea(closed.vertices), 6);
  expect(entityAreaM2({ ...closed, type: 'polyline' })).toBe(0);
});

it.each([
  [formatCadLength(999.96), '1.000,0 m'],
  [formatCadLength(1234.6), '1,235 km'],
  [formatCadArea(9999.99), '10.000,0 m²'],
  [formatCadArea(12345.6), '1,2346 ha'],
  [formatCadDms(123.456789), `123°27'24"`],
  [formatCadDms(359.99999), `360°00'00"`],
  [formatCadDms(45.5), `45°30'00"`],
])('writes %s', (text, expected) => {
  expect(text).toBe(expected);
});

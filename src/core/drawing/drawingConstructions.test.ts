/*
 * Checks the constructions in metres east and north of a test origin: places go in as degrees, and
 * the results are read back as metres within small tolerances.
 */
import { describe, expect, it } from 'vitest';
import {
  arcThroughPoints,
  circleRing,
  lineIntersection,
  pointAtDistanceAzimuth,
} from './drawingConstructions';
import { utmDistanceAzimuth } from './drawingGeometry';
import { at, expectAt, placeOf } from './drawnPlaces.testkit';

it('measures as documents do: a typed side reads as it was typed', () => {
  const next = pointAtDistanceAzimuth(at(0, 0), 250, 30);
  // Azimuths run clockwise from north, so 250 m at 30° lead 250 · sin 30° = 125 m east and about
  // 216.5 m north.
  expectAt(next, 125, 250 * Math.cos(Math.PI / 6));
  const measured = utmDistanceAzimuth(at(0, 0), next);
  expect(measured.distM).toBeCloseTo(250, 3);
  expect(measured.azimuthDeg).toBeCloseTo(30, 5);
});

describe('arcs and circles', () => {
  const onCircle = (degrees: number, radius = 100) =>
    at(radius * Math.cos((degrees * Math.PI) / 180), radius * Math.sin((degrees * Math.PI) / 180));

  // The middle point decides the direction: the third row crosses the jump from 180° to -180°, and
  // the last goes 350° round instead of 10° back.
  it.each([
    [90, 45, 0],
    [0, 45, 90],
    [170, 180, -170],
    [10, -170, 0],
  ])('run from %i° by way of %i° to %i°', (start, middle, end) => {
    const arc = arcThroughPoints(onCircle(start), onCircle(middle), onCircle(end));
    expect(arc).toHaveLength(29);
    expectAt(arc[0], ...placeOf(onCircle(start)));
    expectAt(arc.at(-1), ...placeOf(onCircle(end)));
    const radii = arc.map((point) => Math.hypot(...placeOf(point)));
    expect(Math.max(...radii) - Math.min(...radii)).toBeLessThan(0.0005);
    const nearest = Math.min(...arc.map((point) => utmDistanceAzimuth(point, onCircle(middle)).distM));
    // The longest sweep, 350° in 28 sides, has a corner every 12.5°, so the middle is at most 10.9
    // m from one; an arc run the wrong way would miss it by 17 m or more.
    expect(nearest).toBeLessThan(13);
  });

  it('keep a small arc on its circle to the millimetre, and points in line straight', () => {
    const small = arcThroughPoints(onCircle(0, 2), onCircle(10, 2), onCircle(20, 2));
    for (const point of small) expect(Math.hypot(...placeOf(point))).toBeCloseTo(2, 3);
    expect(arcThroughPoints(at(0, 0), at(50, 0), at(100, 0))).toHaveLength(3);
  });

  it('begin a circle due east and end it where it began', () => {
    const ring = circleRing(at(0, 0), 10);
    expect(ring).toHaveLength(49);
    expect(ring.at(-1)).toEqual(ring[0]);
    expectAt(ring[0], 10, 0);
    // Corner 12 of 48 is a quarter turn, which lies north only if the ring runs counter-clockwise.
    expectAt(ring[12], 0, 10);
  });
});

it('crosses lines beyond their segments, and parallel ones never', () => {
  expectAt(lineIntersection(at(0, 0), at(10, 0), at(50, 20), at(50, 30)), 50, 0);
  expect(lineIntersection(at(0, 0), at(10, 0), at(0, 5), at(10, 5))).toBeUndefined();
});

/*
 * Checks the cutting of polygons into convex pieces by areas that are known beforehand. Most
 * shapes are drawn in metres. Those that pass as geometries are turned into degrees and measured
 * again in a plane about the property, so they are compared with some tolerance; pieces used
 * directly stay in metres.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry } from '../earth/publicFeature';
import { clipConvex, clipHalfPlane, subtractPolygon } from './convexPieces';
import { localProjection } from './localPlane';
import {
  buildClipIndex,
  clipGeometriesToIndex,
  clipToIndex,
  intersectPieces,
  makeDisjoint,
  piecesToLonLatRings,
  subtractPieces,
} from './pieces';
import type { PlanePoint } from './ring';
import { geometryAreaM2, piecesAreaM2 } from './trapezoids';

const box = (x: number, y: number, width: number, height = width): PlanePoint[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
];
const plane = localProjection(0, 0);
const ring = (points: PlanePoint[]) => points.map(plane.inverse);
const polygon = (...rings: PlanePoint[][]): FeatureGeometry => ({
  type: 'Polygon',
  coordinates: rings.map(ring),
});

/** A ring of many corners that goes in and out. */
const star = (count: number, radius: number, middle = 0) =>
  Array.from({ length: count }, (_, i) => {
    const angle = (2 * Math.PI * i) / count;
    // Seven bulges, with a reach from 0.4 to 1 times the radius: the ring is not convex, but
    // doesn't cross itself.
    const reach = radius * (0.7 + 0.3 * Math.cos(7 * angle));
    return { x: middle + reach * Math.cos(angle), y: middle + reach * Math.sin(angle) };
  });
/**
 * A second way to the area, without any pieces. It holds for rings that don't cross themselves,
 * where no loops cancel.
 */
const shoelace = (points: PlanePoint[]) =>
  Math.abs(
    points.reduce((sum, { x, y }, i) => {
      const next = points[(i + 1) % points.length]!;
      return sum + x * next.y - next.x * y;
    }, 0),
  ) / 2;

test('an area is the one of the outline, less its holes, whichever way the rings run', () => {
  const outline = star(501, 900);
  expect(geometryAreaM2(polygon(outline))).toBeCloseTo(shoelace(outline), 0);
  expect(geometryAreaM2(polygon(box(0, 0, 100), box(20, 20, 10).reverse()))).toBeCloseTo(9900, 2);
  expect(geometryAreaM2(polygon(box(0, 0, 100), box(20, 20, 10)))).toBeCloseTo(9900, 2);
  expect(geometryAreaM2(polygon([{ x: 0, y: 0 }]))).toBe(0);
});

test('an outline that crosses itself has the area of its loops', () => {
  const corners = (...points: [number, number][]) => polygon(points.map(([x, y]) => ({ x, y })));
  // Two triangles of 2500 each that meet at (50, 50). They run opposite ways, so a plain signed
  // sum would give 0.
  expect(geometryAreaM2(corners([0, 0], [100, 100], [100, 0], [0, 100]))).toBeCloseTo(5000, 1);
  // The lines cross at x = 43.75: 70 * 43.75 / 2 = 1531.25 on the left, and 90 * 56.25 / 2 =
  // 2531.25 on the right.
  expect(geometryAreaM2(corners([0, 0], [100, 100], [100, 10], [0, 70]))).toBeCloseTo(4062.5, 1);
  // A star of five points: its middle is wound around twice, and is no part of it.
  const tips = Array.from({ length: 5 }, (_, i): [number, number] => {
    const angle = (4 * Math.PI * i) / 5;
    return [100 * Math.sin(angle), 100 * Math.cos(angle)];
  });
  expect(geometryAreaM2(corners(...tips))).toBeCloseTo(7756.77, 1);
});

test('what lies in a property, in its hole, beside it and on its edge', () => {
  const index = buildClipIndex(polygon(box(0, 0, 1000), box(400, 400, 200)))!;
  expect(index.areaM2).toBeCloseTo(960_000, 0);
  const areaOf = (geometry: FeatureGeometry) => clipToIndex(geometry, index).areaM2;
  expect(areaOf(polygon(box(450, 450, 100)))).toBe(0);
  expect(areaOf(polygon(box(1000, 0, 100)))).toBeLessThan(1e-3);
  expect(areaOf(polygon(box(900, 900, 200)))).toBeCloseTo(10_000, 1);
  // The hole takes 200 * 200 out of 300 * 300.
  expect(areaOf(polygon(box(350, 350, 300)))).toBeCloseTo(50_000, 1);
  // The same from both sides, for outlines of many corners.
  const [one, other] = [polygon(star(301, 900)), polygon(star(207, 700, 300))];
  const common = clipToIndex(one, buildClipIndex(other)!).areaM2;
  // Each index has a plane about its own property, so the two areas are compared by their ratio.
  expect(clipToIndex(other, buildClipIndex(one)!).areaM2 / common).toBeCloseTo(1, 4);
  const [ringOfPiece] = piecesToLonLatRings(clipToIndex(polygon(box(0, 0, 10)), index).pieces, index.proj);
  expect(ringOfPiece![0]).toEqual(ringOfPiece!.at(-1));
});

test('overlapping ground counts once, and parts add up to the whole', () => {
  const [a, b] = [box(0, 0, 100), box(50, 0, 100)];
  expect(piecesAreaM2(makeDisjoint([a, b, a]))).toBeCloseTo(15_000, 6);
  expect(piecesAreaM2(subtractPieces([a], [b]))).toBeCloseTo(5000, 6);
  // Without making b and its double disjoint first, the common 5000 would count twice.
  expect(piecesAreaM2(intersectPieces([a], [b, b]))).toBeCloseTo(5000, 6);
  expect(subtractPolygon(a, a)).toEqual([]);
  // The first side taken is x = 500, and all of a lies outside it, so a comes back whole and is
  // not cut along the lines of the other sides.
  expect(subtractPolygon(a, box(500, 0, 10))).toHaveLength(1);
  const index = buildClipIndex(polygon(box(0, 0, 100)))!;
  expect(piecesAreaM2(clipGeometriesToIndex([polygon(a), polygon(b)], index))).toBeCloseTo(10_000, 1);
});

test('a convex polygon clips the same in both directions, and a line keeps what touches it', () => {
  const clip = box(50, 50, 100);
  expect(shoelace(clipConvex(box(0, 0, 100), clip.toReversed()))).toBe(2500);
  expect(clipConvex(box(0, 0, 100), clip.slice(0, 2))).toEqual([]);
  const [from, to] = [
    { x: 0, y: 0 },
    { x: 0, y: 1 },
  ];
  // The line runs along the left side of the box, whose two corners stay though they enclose no
  // ground. That is why subtractPolygon asks hasGround of what it cuts.
  expect(clipHalfPlane(box(0, 0, 10), from, to, true).every(({ x }) => x === 0)).toBe(true);
  expect(shoelace(clipHalfPlane(box(0, 0, 10), from, to, false))).toBe(100);
});

test('a piece that ends in a corner, with a side without length, is taken away and cut like any other', () => {
  const corner = { x: 5, y: 8 };
  const triangle = [{ x: 0, y: 0 }, { x: 10, y: 0 }, corner, corner];
  // A side without length has no direction: every point would count as on its line, and the whole
  // triangle would be left over. So listSides skips it.
  expect(subtractPolygon(triangle, triangle)).toEqual([]);
  // 40 from the triangle, 60 from the box around it, and nothing from the triangle's second turn.
  expect(piecesAreaM2(makeDisjoint([triangle, box(0, 0, 10), triangle]))).toBeCloseTo(100, 6);
});

test('no ground is lost at the corners of a property, however it is turned', () => {
  for (let turn = 0; turn < 60; turn++) {
    const corners = Array.from({ length: 7 }, (_, i): [number, number] => {
      const angle = turn / 9 + (2 * Math.PI * i) / 7;
      const reach = 0.01 * (0.6 + 0.4 * Math.cos(3 * i + turn));
      return [-48.486 + reach * Math.cos(angle), -2.479 + reach * Math.sin(angle)];
    });
    const property: FeatureGeometry = { type: 'Polygon', coordinates: [corners] };
    const index = buildClipIndex(property)!;
    // Clipped to itself, a property must keep its whole area: ground lost where its pieces end in
    // a corner would bring the ratio below 1.
    expect(clipToIndex(property, index).areaM2 / index.areaM2).toBeCloseTo(1, 6);
  }
});

/*
 * Checks when two outlines get the same key and when they get none. One perimeter with two inner
 * rings serves as the model, and its variants are compared with the key made from it once at the
 * start. Polygons of a survey are tested apart, since their key also holds year and class.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry, LonLatRing } from '../../../core/earth/publicFeature';
import { cyrb128Hex } from '../../../core/hashText';
import { squareRing, testVector } from '../survey.testkit';
import { canonicalGeometryKey, temporalSurveyKey, vectorDedupKey } from './surveyKey';

const outer = squareRing(-48.5, -2.5, 0.01);
const [a, b] = [squareRing(-48.499, -2.499, 0.001), squareRing(-48.495, -2.495, 0.001)];
/**
 * The closed ring begun at its third corner and then reversed: corners 0 1 2 3 0 become 2 1 0 3 2.
 */
const turned = [...outer.slice(2, 4), ...outer.slice(0, 3)].toReversed() as LonLatRing;
const polygon = (...coordinates: LonLatRing[]): FeatureGeometry => ({ type: 'Polygon', coordinates });
const key = temporalSurveyKey(polygon(outer, a, b));

// The last row shifts by 0.000002 degrees, which rounding to five decimals swallows.
test.each<[string, FeatureGeometry]>([
  ['from another corner, the other way round', polygon(turned, b, a)],
  ['closed twice', polygon([...outer, outer[0]!], a, b)],
  ['left open', polygon(outer.slice(0, 4), a, b)],
  ['as the only part of several', { type: 'MultiPolygon', coordinates: [[outer, a, b]] }],
  ['off by less than a hand', polygon(outer.map(([x, y]) => [x + 0.000002, y]) as LonLatRing, a, b)],
])('a perimeter keeps its survey: %s', (_, geometry) => {
  expect(key).toMatch(/^t2_[0-9a-f]{32}$/);
  expect(temporalSurveyKey(geometry)).toBe(key);
});

test('another perimeter has another, and what encloses nothing has none', () => {
  // One corner moves by 0.0001 degrees, ten steps of the fifth decimal, so rounding can't hide it.
  const moved = outer.map(([x, y], i) => (i === 1 ? [x + 0.0001, y] : [x, y])) as LonLatRing;
  expect(temporalSurveyKey(polygon(moved, a, b))).not.toBe(key);
  // Without its closing point the inner ring has two places, and one unusable ring voids the whole
  // key.
  expect(temporalSurveyKey(polygon(outer, [a[0]!, a[1]!, a[0]!]))).toBeNull();
  expect(temporalSurveyKey({ type: 'Point', coordinates: [1, 2] } as never)).toBeNull();
  expect(temporalSurveyKey({ type: 'MultiPolygon', coordinates: [] })).toBeNull();
});

test('writes places as stored keys were made from them', () => {
  // The first value rounds to −0 and must be written without a sign, or stored keys would no
  // longer match.
  const triangle: LonLatRing = [
    [-0.000001, 0.5],
    [1, -47.000005],
    [2, 2],
  ];
  // -47.000005 lies a little beyond the half.
  expect(canonicalGeometryKey(polygon(triangle))).toBe('[0.00000,0.50000;1.00000,-47.00001;2.00000,2.00000]');
  expect(cyrb128Hex('')).toHaveLength(32);
});

test('knows a polygon again by year, class and shape', () => {
  const one = testVector({ rings: [outer, a, b] });
  expect(vectorDedupKey({ ...one, rings: [b, turned, a] })).toBe(vectorDedupKey(one));
  expect(vectorDedupKey({ ...one, classe: 'outra' })).not.toBe(vectorDedupKey(one));
  // 1980 lies before the first year a review can have, so there is no key.
  expect(vectorDedupKey({ ...one, year: 1980 })).toBeNull();
});

/*
 * Checks with simple numbers which part of a picture the report shows: the property with a little
 * room around it, and a closer detail of the outlines. The squares start at their south-west
 * corner near the equator, and an aspect of 1 keeps the frames' widths easy to work out.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import type { LonLatBox } from '../../../core/records';
import { squareRing } from '../../review/survey.testkit';
import { findDetailFrame, findPropertyFrame } from './evidenceFrames';

/**
 * Leaves 0.01 degrees of picture free on each side.
 */
const property: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(0, 0, 0.02)] };
const picture: LonLatBox = [-0.01, -0.01, 0.03, 0.03];
const widthOf = ([west, , east]: LonLatBox) => east - west;

test('a picture is cut to the property, unless it leaves a part of it out', () => {
  const frame = findPropertyFrame(picture, property, 1)!;
  // 0.02 plus 5 % on both sides.
  expect(widthOf(frame)).toBeCloseTo(0.022, 6);
  expect(findPropertyFrame([0.001, -0.01, 0.03, 0.03], property, 1)).toBeUndefined();
  expect(findPropertyFrame(undefined, property, 1)).toBeUndefined();
});

// The margin makes each outline 1.7 times as wide. 0.02 gives 0.034, or 85 % of the picture's
// 0.04, above the limit of 60 %. 0.01 gives 0.017. 0.0001 would give under 1 %, so it is raised to
// 12 %, 0.0048.
test.each([
  ['large on the first picture', 0.02, undefined],
  ['small', 0.01, 0.017],
  ['tiny: not enlarged to single pixels', 0.0001, 0.0048],
])('the detail of an outline that is %s', (_, size, width) => {
  const detail = findDetailFrame({ picture }, [[squareRing(0.005, 0.005, size)]], 1);
  if (width === undefined) expect(detail).toBeUndefined();
  else expect(widthOf(detail!)).toBeCloseTo(width, 6);
  if (detail) expect((detail[0] + detail[2]) / 2).toBeCloseTo(0.005 + size / 2, 9);
});

// In the west the frame would start at -0.0114; it is moved by 0.0014 and keeps its width of
// 0.0068.
test.each([
  ['west', squareRing(-0.01, 0.005, 0.004)],
  ['south', squareRing(0.005, -0.01, 0.004)],
  ['north-east', squareRing(0.026, 0.026, 0.004)],
])('the detail of an outline at the %s edge shows nothing beyond the picture', (_, ring) => {
  const detail = findDetailFrame({ picture }, [[ring]], 1)!;
  const [west, south, east, north] = detail;
  expect(widthOf(detail)).toBeCloseTo(0.0068, 6);
  // The tiny allowance absorbs rounding.
  expect(Math.min(west, south)).toBeGreaterThanOrEqual(-0.01 - 1e-12);
  expect(Math.max(east, north)).toBeLessThanOrEqual(0.03 + 1e-12);
});

test('the detail keeps its place where the picture goes on beyond the part shown first', () => {
  // The frame starts at -0.0014, outside the part shown but inside the picture, so it stays.
  const shown: LonLatBox = [0, 0, 0.02, 0.02];
  const [west, , east] = findDetailFrame({ picture, shown }, [[squareRing(0, 0.005, 0.004)]], 1)!;
  expect((west + east) / 2).toBeCloseTo(0.002, 9);
});

test('the detail shows the whole of an outline that reaches beyond the picture', () => {
  // The outline widens the allowed ground to -0.012, where the frame then stops.
  const [west] = findDetailFrame({ picture }, [[squareRing(-0.012, 0.005, 0.004)]], 1)!;
  expect(west).toBeCloseTo(-0.012, 9);
});

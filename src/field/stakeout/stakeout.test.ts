import { expect, test } from 'vitest';
import { measureNavigation } from '../../platform/device/positionFix';
import { stepTo } from '../track/track.testkit';
import { findNearestVertex, pickNavigationTarget } from './navigationTargets';
import {
  compassPointLabel,
  formatBearingDms,
  formatNavDistance,
  formatWholeBearing,
} from './navigationTexts';
import { makeStakeoutTarget, type NavigationEdge } from './stakeout';

const here = stepTo(0, 0, 0);

test.each([
  [4, 3, 'arrived'],
  [9.9, 10, 'arrived'],
  [10.1, 10, 'on the way'],
  [42, 48, 'too vague'],
  [600, 800, 'too vague'],
  [60, 48, 'on the way'],
  [3, null, 'too vague'],
  [4.1, null, 'on the way'],
])('%s m away with an accuracy of %s m: %s', (metres, accuracy, where) => {
  // The millimetre less keeps the computed distance just under the named one, so that
  // floating-point error can't decide a case that lies on a limit.
  const target = stepTo(0, metres - 0.001, 0);
  const { hasArrived, isTooVague } = measureNavigation(here, target, accuracy);
  // Arrival is asked first, so it would win if both flags were set.
  expect(hasArrived ? 'arrived' : isTooVague ? 'too vague' : 'on the way').toBe(where);
});

// Halfway between two points the later one clockwise wins: 22.5 / 45 is 0.5, which rounds up to
// NE, and 67.5 / 45 is 1.5, which rounds up to L.
test.each([
  [22.5, 'NE'],
  [337.5, 'N'],
  [-22.5, 'N'],
  [67.5, 'L'],
  [-90, 'O'],
  [720, 'N'],
])('%s° is %s', (degrees, label) => {
  expect(compassPointLabel(degrees)).toBe(label);
});

test('texts of angles and distances', () => {
  expect([359.4, 359.6, 0.4].map(formatWholeBearing)).toEqual(['359°', '360°', '0°']);
  // The second and third angles test the carry: 0.9999° is 0° 59' 59.64", whose seconds round to
  // 60 and must raise both minutes and degrees.
  expect([123.5, 359.99999, 0.9999, -90].map(formatBearingDms)).toEqual([
    `123° 30' 00"`,
    `0° 00' 00"`,
    `1° 00' 00"`,
    `270° 00' 00"`,
  ]);
  const distances = [1234.5, 999.96, 99.96, 12.34, null, Number.NaN].map(formatNavDistance);
  expect(distances.map(({ value, unit }) => `${value} ${unit}`.trim())).toEqual([
    '1,23 km',
    '1.000 m',
    '100,0 m',
    '12,3 m',
    '—',
    '—',
  ]);
});

/** A pixel is a metre, north up. */
const view = {
  // Latitude grows upwards and y downwards, hence the changed sign here and back again in
  // groundAt.
  pixelOf: ({ lat, lon }: { lat: number; lon: number }) => ({ x: lon, y: -lat }),
  groundAt: ({ x, y }: { x: number; y: number }) => ({ lat: -y, lon: x }),
};
const p2 = makeStakeoutTarget({ lat: 0, lon: 0, name: 'P2', origin: 'project' });
const p3 = makeStakeoutTarget({ lat: 0, lon: 300, name: 'P3', origin: 'project' });
const side: NavigationEdge = {
  a: p2.coord,
  b: p3.coord,
  origin: 'project',
  id: 'draw-e1',
  fromName: 'P2',
  toName: 'P3',
};

// A vertex near enough beats a closer side: the first tap is about 28 px from P2 and only 5 px
// from the side, yet means P2. A tap too far from both gives no target at all.
test.each([
  ['28 px from a vertex, 5 px from a side', { x: 27.5, y: 5 }, 'P2'],
  ['20 px from a side, 100 px from its end', { x: 100, y: 20 }, 'Divisa P2–P3'],
  ['beyond the end of a side', { x: -25, y: -18 }, 'P2'],
  ['140 px from everything', { x: 300, y: 140 }, 'P3'],
  ['far from everything', { x: 150, y: 400 }, undefined],
])('a tap %s', (_, tap, name) => {
  const target = pickNavigationTarget(tap, { vertices: [p2, p3], edges: [side] }, view);
  expect(target?.name).toBe(name);
  if (name?.startsWith('Divisa'))
    expect(target).toMatchObject({ id: 'draw-e1-foot-0.000000', coord: { lon: 100 } });
});

test('a tap on the last letter of a vertex’s name means the vertex, though a side is nearer', () => {
  const named = { ...p2, name: 'SBV-M-0002', isNameShown: true };
  const pick = (x: number, y: number) =>
    pickNavigationTarget({ x, y }, { vertices: [named, p3], edges: [side] }, view)?.name;
  // Negative y is above the vertex, where its name is written. The same x below it, or an x past
  // the last letter, falls to the side 18 px away.
  expect([pick(42, -18), pick(42, 18), pick(60, -18)]).toEqual([
    'SBV-M-0002',
    'Divisa P2–P3',
    'Divisa P2–P3',
  ]);
});

test('the nearest vertex is the first of equals; a blank name becomes a vertex', () => {
  // Both copies of p2 are equally near, so only the index tells which one was found.
  const vertices = [p3, p2, p2].map((vertex, index) => ({ ...vertex, id: String(index) }));
  expect(findNearestVertex({ lat: 0, lon: 1 }, vertices)).toMatchObject({ index: 1 });
  expect(findNearestVertex(here, [])).toBeNull();
  // The doubled hyphens in the id are the separator followed by the minus sign of a negative
  // coordinate.
  expect(makeStakeoutTarget({ lat: -1, lon: -50, name: '  ' })).toMatchObject({
    id: 'manual--1.000000--50.000000',
    name: 'Vértice',
  });
});

/*
 * Checks how map features become navigation targets: the names of their corners, the trust their
 * origin claims, and the sides built between them. Small hand-made polygons go through
 * describeFeatureRing, and the last test passes its result on to buildNavigationTargets together
 * with a typed place.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { buildNavigationTargets, describeFeatureRing, navigationOriginByBase } from './navigationTargets';
import { getTargetOriginLabels, makeStakeoutTarget } from './stakeout';

/**
 * Corners are in GeoJSON order, longitude first. The cast lets the tests leave out whatever else
 * the type asks for.
 */
const feature = (corners: number[][], properties = {}) =>
  ({
    type: 'Feature',
    id: 'f1',
    geometry: { type: 'Polygon', coordinates: [corners] },
    properties,
  }) as unknown as PublicFeature;

/**
 * Closed as GeoJSON demands: four pairs, but three corners once the repeated one is dropped.
 */
const triangle = [
  [-50, -15],
  [-49, -15],
  [-49, -14],
  [-50, -15],
];

test.each([
  ['car', 'CAR V1'],
  ['sigef', 'SIGEF V1'],
  ['ambiental', 'Imóvel V1'],
] as const)('the corners of a feature of the base %s are named after it', (base, name) => {
  const source = describeFeatureRing(feature(triangle), navigationOriginByBase[base])!;
  expect(source.places).toHaveLength(3);
  expect(source.nameOf(0)).toBe(name);
});

test("no corner of an embargo or of the state's tracts is called certified", () => {
  const { sigef, ambiental, iterpa } = navigationOriginByBase;
  const trust = [sigef, ambiental, iterpa].map((origin) => getTargetOriginLabels(origin).reliabilityLabel);
  expect(trust).toEqual([
    'certificada',
    'limite publicado, sem certificação',
    'limite publicado, sem certificação',
  ]);
});

test('corners keep the names that the feature has for them', () => {
  const source = describeFeatureRing(feature(triangle, { vertices: ['AKE-M-1', 'AKE-M-2'] }), 'sigef')!;
  // Two names for three corners: index 2 finds none and falls back to the prefix and its number,
  // V3.
  expect([0, 1, 2].map(source.nameOf)).toEqual(['AKE-M-1', 'AKE-M-2', 'SIGEF V3']);
});

test('a ring has a side back to its first corner, a line of two places has one side; typed places come last', () => {
  const ring = describeFeatureRing(feature(triangle), 'car')!;
  const typed = makeStakeoutTarget({ lat: -15, lon: -50, name: 'Poço', origin: 'manual' });
  // Shares the ring's nameOf, hence the repeated CAR V1 and CAR V2 below.
  const line = { ...ring, id: 'line', places: ring.places.slice(0, 2) };
  const { vertices, edges } = buildNavigationTargets([ring, line], [typed]);
  expect(vertices.map(({ name }) => name)).toEqual([
    'CAR V1',
    'CAR V2',
    'CAR V3',
    'CAR V1',
    'CAR V2',
    'Poço',
  ]);
  expect(edges.map(({ fromName, toName }) => `${fromName} ${toName}`)).toEqual([
    'CAR V1 CAR V2',
    'CAR V2 CAR V3',
    'CAR V3 CAR V1',
    'CAR V1 CAR V2',
  ]);
});

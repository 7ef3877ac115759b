/*
 * Checks what is said and what is kept when one outline can't stand for a whole feature.
 * findLeftOut counts parts and holes, two functions put the counts into words, and withoutMainPart
 * returns the parts that remain.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry, LonLatRing, PublicFeature } from '../../core/earth/publicFeature';
import { buildImportFromFeature } from './featureImport';
import { describeDrawnOutline, describeProjectOutline, findLeftOut, withoutMainPart } from './featureOutline';

/**
 * An open ring from its south-west corner, with sides in degrees.
 */
const square = (west: number, side: number): LonLatRing => [
  [west, -3],
  [west + side, -3],
  [west + side, -3 + side],
  [west, -3 + side],
];
const feature = (geometry: FeatureGeometry) =>
  ({
    id: 'a',
    sourceId: 'car-area-imovel',
    geometry,
    properties: {},
    sanitizedProperties: {},
    areaHa: 9,
  }) as unknown as PublicFeature;
const small = [square(-48, 0.01)];
/**
 * The second ring is a hole. With sides of 0.02 against 0.01 degrees, this is the main part beside
 * small.
 */
const large = [square(-47, 0.02), square(-46.99, 0.001)];

test.each([
  [{ type: 'Polygon', coordinates: small }, undefined, undefined],
  [{ type: 'Polygon', coordinates: large }, /só a divisa externa, sem descontar o vazio/, /não desconta/],
  [
    { type: 'MultiPolygon', coordinates: [small, large] },
    /só a maior das 2 partes.*vazio/,
    /continua no mapa/,
  ],
] as [FeatureGeometry, RegExp?, RegExp?][])(
  'says what an outline leaves out of %j',
  (geometry, project, drawing) => {
    const leftOut = findLeftOut(feature(geometry));
    // Without a pattern the sentence itself has to be undefined, not empty.
    const says = (pattern?: RegExp) => (pattern ? expect.stringMatching(pattern) : undefined);
    expect(describeProjectOutline(leftOut)).toEqual(says(project));
    expect(describeDrawnOutline(leftOut)).toEqual(says(drawing));
  },
);

test('the other parts stay, without the area of all, which is not that of the project either', () => {
  const whole = feature({ type: 'MultiPolygon', coordinates: [small, large] });
  // The 9 ha were stated for both parts, so the remaining one can't keep them.
  expect(withoutMainPart(whole)).toMatchObject({ geometry: { coordinates: [small] }, areaHa: undefined });
  expect(withoutMainPart(feature({ type: 'Polygon', coordinates: large }))).toBeUndefined();
  expect(buildImportFromFeature(whole).prefilledInfo).not.toHaveProperty('areaDeclared');
});

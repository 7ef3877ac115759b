/*
 * Checks that a title carries the plainest mark that no namesake shares, and that attribute values
 * read as Portuguese text. The features are bare objects cast to the full type, so code that
 * starts reading another field finds it undefined here.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { listAttributes, titleBeside } from './featureTexts';

const feature = (sourceId: string, areaHa: number, shown: object) =>
  ({ sourceId, sourceLabel: '', areaHa, sanitizedProperties: shown }) as unknown as PublicFeature;
const car = (cod_imovel: string, areaHa = 120) =>
  feature('car-area-imovel', areaHa, { nome_imovel: 'Boa Vista', cod_imovel });
const parcel = feature('sigef-parcela', 120, { nome_area: 'Boa Vista', codigo_imo: '9500413354019' });

// In the code case the second CAR feature shares registry and area, so the last six characters
// decide. The spread copy is another object, so it counts as a namesake.
test.each([
  ['nothing beside another name', [car('GO-1'), feature('sigef-parcela', 1, { nome_area: 'Serra' })], ''],
  ['its registry', [car('GO-1'), parcel], ' · CAR — Área do Imóvel'],
  ['its area', [car('GO-1'), car('GO-2', 80)], ' · 120,00 ha'],
  ['the end of its code', [car('GO-1ABCDEF'), car('GO-2FEDCBA'), parcel], ' · código …ABCDEF'],
  ['nothing that others share', [parcel, { ...parcel }], ''],
])('tells a feature from its namesakes by %s', (_, [one, ...others], difference) => {
  expect(titleBeside(one!, [one!, ...others])).toBe(`Boa Vista${difference}`);
});

test.each([
  [0.1 + 0.2, '0,3'],
  [12.3456789, '12,3456789'],
  [9007199254740991, '9007199254740991'],
  [2024, '2024'],
  [true, 'sim'],
  [[false, 1.5], 'não, 1,5'],
])('shows the attribute %s of a file as %s', (value, text) => {
  expect(listAttributes(feature('arquivo', 1, { valor: value }))[0]!.value).toBe(text);
});

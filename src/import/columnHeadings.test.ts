import { expect, test } from 'vitest';
import { areHeightsAboveSea, arePrecisionsAt95, mapHeaderColumns, normalizeHeader } from './columnHeadings';
import type { PointField } from './results';

test.each([
  ['Coord. E (m)', 'coord_e_m'],
  ['AltitudeOrtométrica', 'altitude_ortometrica'],
  ['Nº', 'no'],
  ['N (m)', 'n_m'],
  ['σE', 'sigma_e'],
])('"%s" counts as %s', (text, heading) => {
  expect(normalizeHeader(text)).toBe(heading);
});

/** The headings with the field that each column is taken for; none for those that aren't read. */
test.each<[heading: string, field?: PointField][][]>([
  [
    [
      ['Ponto', 'name'],
      ['Este', 'e'],
      ['Norte', 'n'],
      ['Cota', 'h'],
      ['Código', 'code'],
    ],
  ],
  // A table that also numbers its vertices.
  [[['Nº'], ['Vértice', 'name'], ['Coord. N (m)', 'n'], ['Coord. E (m)', 'e']]],
  // Names of others than the points.
  [[['Nome do confrontante'], ['Marco', 'name'], ['X', 'e'], ['Y', 'n']]],
  [
    [
      ['Name', 'name'],
      ['Measured Northing', 'n'],
      ['Measured Easting', 'e'],
      ['Elevation', 'h'],
    ],
  ],
  // Both heights, and one that is the antenna's.
  [[['Ponto', 'name'], ['Altura da antena'], ['Alt. elipsoidal', 'ellipsoidalH'], ['Alt. ortométrica', 'h']]],
  [[['P'], ['N', 'n'], ['E', 'e'], ['Z', 'h'], ['B', 'lat'], ['L', 'lon'], ['H', 'ellipsoidalH']]],
  // "H" is the horizontal precision beside "V", and the height's beside E and N.
  [
    [
      ['E', 'e'],
      ['N', 'n'],
      ['Prec. H', 'hrms'],
      ['Prec. V', 'vrms'],
    ],
  ],
  [
    [
      ['E', 'e'],
      ['N', 'n'],
      ['σE', 'sigmaE'],
      ['σN', 'sigmaN'],
      ['σH', 'vrms'],
    ],
  ],
  // In another unit.
  [[['E', 'e'], ['N', 'n'], ['HRMS (cm)'], ['VRMS (m)', 'vrms']]],
  [
    [
      ['E', 'e'],
      ['N', 'n'],
      ['Base', 'base'],
      ['Base Easting', 'baseE'],
      ['Base Northing', 'baseN'],
    ],
  ],
])('reads the headings %j', (columns) => {
  const { mapping } = mapHeaderColumns(columns.map(([heading]) => heading));
  const expected = columns.flatMap(([, field], column) => (field ? [[field, column]] : []));
  expect(mapping).toEqual(Object.fromEntries(expected));
});

test('tells from the headings what heights and precisions count from', () => {
  const read = (...header: string[]) => {
    const { mapping } = mapHeaderColumns(header);
    return [areHeightsAboveSea(header, mapping), arePrecisionsAt95(header, mapping)];
  };
  expect(read('E', 'N', 'Alt. ortométrica', 'Este 95%')).toEqual([true, true]);
  expect(read('E', 'N', 'Altitude', 'σE')).toEqual([false, false]);
  expect(read('E', 'N', 'Alt. ortométrica', 'Alt. elipsoidal')).toEqual([false, false]);
});

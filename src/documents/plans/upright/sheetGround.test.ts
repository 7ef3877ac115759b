/*
 * Checks that spellings of one datum give one name, that an unlisted system keeps its first part,
 * and that empty gives a dash.
 */
import { expect, test } from 'vitest';
import { nameDatum } from './sheetGround';

test.each([
  ['SIRGAS 2000 / UTM zone 22S', 'SIRGAS 2000'],
  ['SIRGAS2000_UTM zone 22S', 'SIRGAS 2000'],
  ['SAD 69 / UTM zone 23S', 'SAD 69'],
  ['UTM_23S_SAD69', 'SAD 69'],
  ['Levantamento da sede / UTM zone 22S', 'Levantamento da sede'],
  ['', '—'],
])('of the system "%s" plans name the datum %s', (system, datum) => {
  expect(nameDatum(system)).toBe(datum);
});

/*
 * Table-driven Vitest cases pin down how spellings of classes and satellites in the source map to
 * fixed categories and names.
 */
import { expect, test } from 'vitest';
import { normalizeSatelliteName, prodesCategory } from './prodesAttributes';

test.each([
  ['D2019', 'desmatamento'],
  ['resíduo desmatamento', 'residuo'],
  ['r2019', 'residuo'],
  ['residual', 'residuo'],
  ['HIDROGRAFIA', 'reservatorio'],
  ['Reservatório', 'reservatorio'],
  ['Fogo', 'queimada'],
  ['NUVEM', 'outro'],
])('the class "%s" is of the category %s', (text, category) => {
  expect(prodesCategory(text)).toBe(category);
});

// Covers a leading zero ("04A"), an underscore, and a camera name that must not turn CBERS-4 into
// CBERS-4A.
test.each([
  ['LANDSAT-8', 'Landsat 8'],
  ['Landsat 8', 'Landsat 8'],
  ['cbers', 'CBERS'],
  ['CBERS 04A', 'CBERS-4A'],
  ['CBERS-4A WFI', 'CBERS-4A'],
  ['CBERS 4 AWFI', 'CBERS-4'],
  ['CBERS4_WFI', 'CBERS-4'],
  ['sentinel 2', 'Sentinel-2'],
  ['—', ''],
  ['AMAZONIA', 'Amazonia'],
])('the satellite "%s" is called "%s"', (text, name) => {
  expect(normalizeSatelliteName(text)).toBe(name);
});

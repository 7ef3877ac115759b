/*
 * Runs tables of sample texts through the two functions: the first two check which texts pass as
 * vertex names, the third what remains of a label once the measures behind its name are cut.
 */
import { expect, test } from 'vitest';
import { dropMeasures, isPlausibleVertexName } from './plausibleNames';

test.each(['M-01', 'P12', 'V7', '123', 'ABC', 'CFXT-M-0453'])('%s can be a vertex name', (text) => {
  expect(isPlausibleVertexName(text)).toBe(true);
});

test.each([
  '',
  'ABCD',
  'ÁÉ',
  '1234',
  '12,5',
  '-3.5',
  '25 m',
  'P3M',
  '3 ha',
  'A=3',
  "45°12'",
  '100 m²',
  'M-'.padEnd(25, '0'),
])('"%s" is no vertex name', (text) => {
  expect(isPlausibleVertexName(text)).toBe(false);
});

// A trailing number goes if it has a unit or two decimals, unless a word such as "Lote" or "Mat."
// stands before it. Where no digit would be left, as in "Gleba 2.10", the trimmed text stays
// whole.
test.each([
  ['M-01 812,35', 'M-01'],
  ['12 H=812.345 m', '12'],
  ['LOTE 3 1.450,00 m²', 'LOTE 3'],
  ['Lote 3 Área: 450 m2 Perímetro: 90,00 m', 'Lote 3'],
  ['Lote 1 (450,00 m²)', 'Lote 1'],
  ['Lote 1 - Área 450,00 m² (0,0450 ha)', 'Lote 1'],
  ['M-01 Cota 812.345', 'M-01'],
  ['Lote 01 Mat. 12.341', 'Lote 01 Mat. 12.341'],
  ['Lote 01 Mat. nº 12.341 1.450 m²', 'Lote 01 Mat. nº 12.341'],
  ['Quadra 2 Lote 1.10', 'Quadra 2 Lote 1.10'],
  ['V1 TN 812.345', 'V1 TN'],
  [' Lote 3 ', 'Lote 3'],
  ['Gleba 2.10', 'Gleba 2.10'],
  ['Quadra 2 Lote 1.2', 'Quadra 2 Lote 1.2'],
  ['Área = 450,00 m²', 'Área = 450,00 m²'],
])('the name in "%s" is "%s"', (text, name) => {
  expect(dropMeasures(text)).toBe(name);
});

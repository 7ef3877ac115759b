import { expect, test } from 'vitest';
import { createBlankSplitter } from './blankColumns';

const splitAll = (lines: readonly string[]) => lines.map(createBlankSplitter(lines));

test('columns set out with blanks may have blanks in their cells', () => {
  expect(splitAll(['Ponto    Coord. E (m)   Coord. N (m)', 'Marco 1  512345.678     7456123.456'])).toEqual([
    ['Ponto', 'Coord. E (m)', 'Coord. N (m)'],
    ['Marco 1', '512345.678', '7456123.456'],
  ]);
});

test('an empty cell keeps its place among columns that stand under each other', () => {
  const lines = [
    'Ponto    E           N            H        HRMS',
    'P1       512345.678  7456123.456  612.300  0.012',
    'Marco 2  512445.678  7456123.456           0.015',
  ];
  expect(splitAll(lines)[2]).toEqual(['Marco 2', '512445.678', '7456123.456', '', '0.015']);
});

test('a remark under its heading is one cell', () => {
  const lines = [
    'Ponto  Este (m)    Norte (m)    Cota (m)  Descrição',
    'P1     512345,678  7456123,456   812,345  Cerca de arame',
    'P2     512445,678  7456123,456            Canto do muro',
  ];
  expect(splitAll(lines)[2]).toEqual(['P2', '512445,678', '7456123,456', '', 'Canto do muro']);
});

test('a gap behind short names tells nothing of the numbers', () => {
  const lines = [
    'P1   512345.678 7456123.456 612.3 0.012',
    'P2   512445.678 7456123.456 612.4 0.011',
    'P3   512445.678 7456023.456 0.015',
  ];
  expect(splitAll(lines)[2]).toEqual(['P3', '512445.678', '7456023.456']);
});

const points = ['P1 512345.678 7456123.456 612.3 102', 'P2 512445.678 7456123.456 613.1 102'];

test.each([
  [
    'lacks a height keeps only its coordinates',
    points,
    'P3 512445.6 7456023.4 102',
    ['P3', '512445.6', '7456023.4'],
  ],
  [
    'lacks its code keeps its height',
    points,
    'P3 512445.6 7456023.4 613.3',
    ['P3', '512445.6', '7456023.4', '613.3'],
  ],
  [
    'has a numbered name',
    points,
    'Marco 3 512345.6 7456023.4 613.3 102',
    ['Marco 3', '512345.6', '7456023.4', '613.3', '102'],
  ],
  ['has another name of two words stays whole', points, 'M 3A 512345.6 7456023.4 613.3', undefined],
  [
    'has one on a local grid stays whole',
    ['P1 10.5 20.5 3.1', 'P2 11.5 20.5 3.1'],
    'M 3A 12.5 20.5 3.1',
    undefined,
  ],
  [
    'lies nearer to the equator keeps its place',
    ['P1 512345.6 10012.4 61.3', 'P2 512445.6 10024.4 61.3'],
    'P3 512345.6 9990.4 61.3',
    ['P3', '512345.6', '9990.4', '61.3'],
  ],
  [
    'has a remark keeps it',
    ['1 512345.6 7456123.4 612.3 CERCA', '2 512445.6 7456123.4 612.3 CERCA'],
    '10 512445.6 7456023.4 613 CERCA 2',
    ['10', '512445.6', '7456023.4', '613', 'CERCA', '2'],
  ],
])('among words that are only counted a point that %s', (_, others, line, cells) => {
  expect(splitAll([...others, line]).at(-1)).toEqual(cells ?? [line]);
});

test('headings between which some gaps are wide are parted as the points are', () => {
  const lines = ['Ponto        Este       Norte    Cota Obs', ...points];
  expect(splitAll(lines)[0]).toEqual(['Ponto', 'Este', 'Norte', 'Cota', 'Obs']);
});

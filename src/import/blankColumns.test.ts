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

test('a number unlike all others of its column belongs to the next', () => {
  const lines = [
    'P1   512345.678 7456123.456 612.3 0.012',
    'P2   512445.678 7456123.456 612.4 0.011',
    'P3   512445.678 7456023.456 0.015',
  ];
  expect(splitAll(lines)[2]).toEqual(['P3', '512445.678', '7456023.456', '', '0.015']);
});

test.each([
  [
    'texts before the coordinates',
    [
      'Ponto  Confrontante   E (m)       N (m)        Cota',
      '1      João da Silva  498211.347  7392455.118  655.210',
      '2      Marco          498333.902  7392470.553  661.873',
      '3      Rio Claro      498402.118  7392391.007  649.914',
    ],
    ['3', 'Rio Claro', '498402.118', '7392391.007', '649.914'],
  ],
  [
    'numbers in remarks, below heights of unequal width',
    [
      'Ponto E          N           Z       Obs',
      '1     498211.347 7392455.118 98.210  CERCA 4 FIOS',
      '2     498333.902 7392470.553 101.873 MURO 2.5 M',
    ],
    ['2', '498333.902', '7392470.553', '101.873', 'MURO 2.5 M'],
  ],
  [
    'precisions, but no heights',
    [
      'Ponto  E           N            Cota     HRMS   VRMS',
      '1      498211.347  7392455.118  655.210  0.012  0.020',
      '2      498333.902  7392470.553           0.015  0.021',
    ],
    ['2', '498333.902', '7392470.553', '', '0.015', '0.021'],
  ],
  [
    'angles written with blanks',
    ['Ponto   Latitude         Longitude        Alt', 'P1      23 34 16.4442 S  47 01 16.8042 W  640.25'],
    ['P1', '23 34 16.4442 S', '47 01 16.8042 W', '640.25'],
  ],
  [
    'seconds of the week before degrees',
    [
      '%  GPST          latitude(deg) longitude(deg)  height(m)   Q  ns',
      '2305 219600.000  -23.571234500  -47.021334500   640.2534   1   9',
    ],
    ['2305', '219600.000', '-23.571234500', '-47.021334500', '640.2534', '1', '9'],
  ],
])('reads points with %s', (_, lines, cells) => {
  expect(splitAll(lines).at(-1)).toEqual(cells);
});

test('headings are no help where a number could stand under several', () => {
  const lines = [
    'Ponto  E           N            Cota  Código',
    '1      498211.347  7392455.118        101',
    '2      498333.902  7392470.553        102',
  ];
  expect(splitAll(lines)[0]).toEqual([lines[0]]);
});

const points = ['P1 512345.678 7456123.456 612.3 102', 'P2 512445.678 7456123.456 613.1 102'];

test.each([
  [
    'lacks a height keeps its code',
    points,
    'P3 512445.6 7456023.4 102',
    ['P3', '512445.6', '7456023.4', '', '102'],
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
  [
    'has another name than numbered ones keeps its height',
    ['1 512345.6 7456123.4 612.3', '2 512445.6 7456123.4 613.1'],
    'BASE 512445.6 7456023.4 613.3',
    ['BASE', '512445.6', '7456023.4', '613.3'],
  ],
  [
    'has a name of two words on a local grid',
    ['P1 10.5 20.5 3.1', 'P2 11.5 20.5 3.1'],
    'M 3A 12.5 20.5 3.1',
    ['M 3A', '12.5', '20.5', '3.1'],
  ],
  ['lacks a coordinate stays whole', points, 'P3 7456023.4 613.3 102', undefined],
  [
    'lacks an angle stays whole',
    ['P1 23 34 16.4 S 47 01 16.8 W 640.2', 'P2 23 34 17.4 S 47 01 16.8 W 640.3'],
    'P3 47 01 16.8 W 640.4 102',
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
    ['10', '512445.6', '7456023.4', '613', 'CERCA 2'],
  ],
])('among words that are only counted a point that %s', (_, others, line, cells) => {
  expect(splitAll([...others, line]).at(-1)).toEqual(cells ?? [line]);
});

test('headings between which some gaps are wide are parted as the points are', () => {
  const lines = ['Ponto        Este       Norte    Cota Obs', ...points];
  expect(splitAll(lines)[0]).toEqual(['Ponto', 'Este', 'Norte', 'Cota', 'Obs']);
});

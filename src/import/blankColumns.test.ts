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
  ['whole metres of a local grid as words', ['M-1 380 694 5.821'], ['M-1', '380', '694', '5.821']],
  [
    'a whole height far from the others, where each word has its heading',
    ['Ponto E N Cota HRMS', '1 699441.1 9306548.2 241.5 0.012', '2 699273.1 9306562.2 9 0.011'],
    ['2', '699273.1', '9306562.2', '9', '0.011'],
  ],
  [
    'several names of several words, which wide gaps part',
    ['Ponto        Confrontante  E         N', 'Marco velho  Rio Claro     498402.1  7392391.0'],
    ['Marco velho', 'Rio Claro', '498402.1', '7392391.0'],
  ],
  [
    'remarks where no height is filled in',
    ['Ponto E N Cota Obs', 'P1 512345.6 7456123.4 CERCA', 'P2 512345.6 7456223.4 MURO'],
    ['P2', '512345.6', '7456223.4', '', 'MURO'],
  ],
  [
    'a remark that begins with a number, behind a wide gap',
    ['Ponto  E         N          Obs', 'P1     512345.6  7456123.4  4 FIOS'],
    ['P1', '512345.6', '7456123.4', '4 FIOS'],
  ],
  [
    'a remark that begins with a number, behind the height',
    ['P1 512345.6 7456123.4 612.3 4 FIOS'],
    ['P1', '512345.6', '7456123.4', '612.3', '4 FIOS'],
  ],
  [
    'a whole height, behind which a gap is wide',
    [
      'Ponto  E         N          Cota  Obs',
      'P1     512345.6  7456123.4  611   CERCA',
      'P2     512345.6  7456223.4  612   CERCA nova',
    ],
    ['P2', '512345.6', '7456223.4', '612', 'CERCA nova'],
  ],
  [
    'several remarks, which wide gaps part',
    ['P1  512345.6  7456123.4  CERCA  de divisa'],
    ['P1', '512345.6', '7456123.4', 'CERCA', 'de divisa'],
  ],
  [
    'written angles and a whole height',
    [`P1 2°36'48,6"S 68°46'4,2"W 812 CERCA`],
    ['P1', `2°36'48,6"S`, `68°46'4,2"W`, '812', 'CERCA'],
  ],
  [
    'a code behind a numbered name',
    ['Marco 1 CERCA 512345.6 7456123.4'],
    ['Marco 1', 'CERCA', '512345.6', '7456123.4'],
  ],
])('reads points with %s', (_, lines, cells) => {
  expect(splitAll(lines).at(-1)).toEqual(cells);
});

test.each([
  [
    'under headings',
    ['Ponto X Y Z', '1 1000.00 5000.00 100.00', '2 1012 5020.11 100.51', '3 1045.01 5033 101.21'],
  ],
  ['without headings', ['1 1000.25 5000.25 100.25', '2 1012 5020.11 100.51', '3 1045.01 5033 101.21']],
  ['in the first point', ['Ponto X Y Z', 'P1 1000 5000 100', 'P2 1012.5 5020.11 100.51']],
  [
    'behind a name without a number',
    ['Ponto X Y Z', '1 1000.25 5000.25 100.25', 'BASE 1012 5020.11 100.51', '2 1045.01 5033.21 101'],
  ],
  [
    'before a precision',
    ['Ponto X Y Z HRMS', 'M-1 33.8 4 26.42 0.012', 'M-2 3.39 22.45 27.41 0.012', 'M-3 44.59 49 24 0.012'],
  ],
  [
    'before remarks of one word',
    ['Ponto X Y Z Obs', '1 1000.25 5000.25 100.25 CERCA', '2 1012 5020.11 100 MURO'],
  ],
])('whole metres of a local grid keep their column %s', (_, lines) => {
  expect(splitAll(lines)).toEqual(lines.map((line) => line.split(' ')));
});

test.each([
  ['P2 1012 5020.11 100.51 CERCA nova', ['P2', '1012', '5020.11', '100.51', 'CERCA nova']],
  ['Marco 3 1012.25 5020.11 100.51 CERCA', ['Marco 3', '1012.25', '5020.11', '100.51', 'CERCA']],
  ['P2 102 1012.25 5020.11 100.51 CERCA', ['P2 102', '1012.25', '5020.11', '100.51', 'CERCA']],
])('among remarks of several words the other points tell where "%s" lies', (line, cells) => {
  const lines = ['Ponto X Y Z Obs', 'P1 1000.25 5000.25 100.25 CERCA', 'P3 1045.01 5033.21 101.21', line];
  expect(splitAll(lines).at(-1)).toEqual(cells);
});

test('whole metres behind a numbered name are no angle', () => {
  const lines = ['Marco 1 7.82 24.28 24.47', 'Marco 2 41.63 63.5 18.43', 'Marco 3 14 16.45 13.98'];
  expect(splitAll(lines)[2]).toEqual(['Marco 3', '14', '16.45', '13.98']);
});

test('a point stays whole where its name may end with a number or its easting be one', () => {
  const lines = ['Ponto X Y Z', '1 10.25 20.25 15.25', '2 14.25 26.25 15.5', 'BASE 12 21.5 15.5'];
  expect(splitAll(lines).at(-1)).toEqual([lines.at(-1)]);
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
    'lacks a height, as most do, keeps its code',
    ['P1 512345.6 7456123.4 612.3 102', 'P2 512445.6 7456123.4 102', 'P4 512445.6 7456223.4 102'],
    'P3 512445.6 7456023.4 102',
    ['P3', '512445.6', '7456023.4', '', '102'],
  ],
  [
    'lacks a height of the same size as its code keeps this',
    ['P1 512345.6 7456123.4 101.3 102', 'P2 512445.6 7456123.4 101.4 102'],
    'P3 512445.6 7456023.4 102',
    ['P3', '512445.6', '7456023.4', '', '102'],
  ],
  [
    'has a code where the others have a height keeps both apart',
    ['P1 512345.6 7456123.4 61.3', 'P2 512445.6 7456123.4 61.4'],
    'P3 512445.6 7456023.4 102',
    ['P3', '512445.6', '7456023.4', '', '102'],
  ],
  [
    'lies up the hill keeps its height',
    points,
    'P3 512445.6 7456023.4 660.1',
    ['P3', '512445.6', '7456023.4', '660.1'],
  ],
  [
    'lacks a precision keeps a height that is nearly as small',
    ['P1 512345.6 7456123.4 12.3 0.012', 'P2 512445.6 7456123.4 10.3 0.011'],
    'P3 512445.6 7456023.4 12.5',
    ['P3', '512445.6', '7456023.4', '12.5'],
  ],
  [
    'lacks a precision keeps its height among those near the sea',
    ['P1 512345.6 7456123.4 2.3 0.012 1.8', 'P2 512445.6 7456123.4 3.4 0.011 1.9'],
    'P3 512445.6 7456023.4 12.5',
    ['P3', '512445.6', '7456023.4', '12.5'],
  ],
  [
    'lacks a precision keeps its height far up the hill',
    ['P1 512345.6 7456123.4 612.3 0.012', 'P2 512445.6 7456123.4 618.4 0.011'],
    'P3 512445.6 7456023.4 731.5',
    ['P3', '512445.6', '7456023.4', '731.5'],
  ],
  [
    'lacks a height keeps a large PDOP',
    ['P1 512345.6 7456123.4 612.3 0.012 1.8', 'P2 512445.6 7456123.4 618.4 0.011 1.9'],
    'P3 512445.6 7456023.4 0.015 6.2',
    ['P3', '512445.6', '7456023.4', '', '0.015', '6.2'],
  ],
  [
    'has one of two like precisions loses it',
    ['P1 512345.6 7456123.4 0.012 0.020', 'P2 512445.6 7456123.4 0.011 0.021'],
    'P3 512445.6 7456023.4 0.015',
    ['P3', '512445.6', '7456023.4'],
  ],
  [
    'alone has a number in its remark keeps that whole',
    ['P1 512345.6 7456123.4 CERCA', 'P2 512445.6 7456123.4 CERCA'],
    'P3 512445.6 7456023.4 4 FIOS',
    ['P3', '512445.6', '7456023.4', '4 FIOS'],
  ],
  [
    'has its metres with as many decimals as degrees keeps its place',
    ['P1 512345.67891 7456123.12345', 'P2 512445.67891 7456123.12345'],
    'P3 512445.67891 7456023.12345',
    ['P3', '512445.67891', '7456023.12345'],
  ],
  [
    'lies on a local grid as small as degrees keeps its place',
    ['P1 10.5 20.5', 'P2 14.5 20.5'],
    'P3 14.5 26.5',
    ['P3', '14.5', '26.5'],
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

test('a height above all from which the columns are known keeps its place', () => {
  const lines = Array.from({ length: 1000 }, (_, i) => `P${i} 512345.6 7456123.4 612.3`);
  expect(splitAll([...lines, 'P1000 512345.6 7456123.4 812.3']).at(-1)?.[3]).toBe('812.3');
});

test.each([
  ['some gaps are wide', 'Ponto        Este       Norte    Cota Obs', points, 'Ponto|Este|Norte|Cota|Obs'],
  ['no point has a height', 'Ponto E N Cota', ['P1 512345.6 7456123.4'], 'Ponto|E|N|Cota'],
  ['no point has a remark', 'Ponto E N Cota Obs', ['P1 512345.6 7456123.4 612.3'], 'Ponto|E|N|Cota|Obs'],
  [
    'a word stands over cells, but not the one before it',
    'Ponto  Coord. Este      Norte',
    ['P1            512345.6  7456123.4'],
    'Ponto|Coord. Este|Norte',
  ],
  [
    'two words stand over one cell',
    'UTM E  Norte   Alt. Elip.',
    ['677.4  2624.2  10.5'],
    'UTM E|Norte|Alt. Elip.',
  ],
])('parts headings as the points are where %s', (_, heading, lines, cells) => {
  expect(splitAll([heading, ...lines])[0]).toEqual(cells.split('|'));
});

test('headings above those of the units are parted at wide gaps', () => {
  const lines = ['Ponto  Coord. E  Coord. N', 'm  m', 'P1  512345.6  7456123.4'];
  expect(splitAll(lines)[0]).toEqual(['Ponto', 'Coord. E', 'Coord. N']);
});

test('a title with small numbers is no point', () => {
  const lines = ['Folha 3 12', 'Ponto E N Cota', 'P1 512345.6 7456123.4 612.3'];
  expect(splitAll(lines)[1]).toEqual(['Ponto', 'E', 'N', 'Cota']);
});

/*
 * Checks how createBlankSplitter cuts the lines of a list that only blanks part. Most cases are
 * lists with bars at the expected cell borders: expectCells turns the bars into blanks, lets a
 * splitter learn from the whole list and compares its cells with those between the bars. The
 * tables go from columns under each other to words that can only be told apart by their values.
 * The tests that call the splitter directly cover lines that must stay whole, a number that is
 * dropped, and a list longer than the part it learns from.
 */
import { expect, test } from 'vitest';
import { createBlankSplitter } from './blankColumns';

/** Bars show where cells begin, in the place of blanks. Lines without any aren't looked at. */
function expectCells(_: string, lines: readonly string[]) {
  // A run of bars becomes a single blank, so "7456023.4||102" reaches the splitter as "7456023.4
  // 102", without a trace of the empty cell. A lone bar takes up one place and so does its blank,
  // which keeps columns under each other.
  const withBlanks = (line: string) => line.replace(/\|+/g, ' ');
  // Lines without bars still count: the splitter learns from them below, they just aren't
  // compared.
  const parted = lines.filter((line) => line.includes('|'));
  const cells = parted.map((line) => line.split('|').map((cell) => cell.trim()));
  // The splitter cuts empty cells off the end of a point, so a line that lacks its last values
  // must be written without bars for them.
  expect(parted.map(withBlanks).map(createBlankSplitter(lines.map(withBlanks)))).toEqual(cells);
}

/**
 * Both have a height near 612 and the code 102. Cases add a third point that lacks one of these,
 * or has an unusual one.
 */
const points = ['P1 512345.678 7456123.456 612.3 102', 'P2 512445.678 7456123.456 613.1 102'];

// Under the units "m  m", only that line counts as the heading line, being the last above the
// points. The line over it has no digit and is cut at gaps of two blanks or more. "Folha 3 12" has
// neither a decimal nor five digits in a row, so it isn't taken for a point.
test.each([
  [
    'columns set out with blanks may have blanks in their cells',
    ['Ponto   |Coord. E (m)  |Coord. N (m)', 'Marco 1 |512345.678    |7456123.456'],
  ],
  [
    'an empty cell keeps its place among columns that stand under each other',
    [
      'Ponto    E           N            H        HRMS',
      'P1       512345.678  7456123.456  612.300  0.012',
      'Marco 2 |512445.678 |7456123.456|         |0.015',
    ],
  ],
  [
    'a remark under its heading is one cell',
    [
      'Ponto  Este (m)    Norte (m)    Cota (m)  Descrição',
      'P1     512345,678  7456123,456   812,345  Cerca de arame',
      'P2    |512445,678 |7456123,456|          |Canto do muro',
    ],
  ],
  [
    'a number unlike all others of its column belongs to the next',
    [
      'P1   512345.678 7456123.456 612.3 0.012',
      'P2   512445.678 7456123.456 612.4 0.011',
      'P3  |512445.678|7456023.456||0.015',
    ],
  ],
  [
    'whole metres behind a numbered name are no angle',
    ['Marco 1 7.82 24.28 24.47', 'Marco 2 41.63 63.5 18.43', 'Marco 3|14|16.45|13.98'],
  ],
  [
    'headings above those of the units are parted at wide gaps',
    ['Ponto |Coord. E |Coord. N', 'm  m', 'P1  512345.6  7456123.4'],
  ],
  ['a title with small numbers is no point', ['Folha 3 12', 'Ponto|E|N|Cota', 'P1 512345.6 7456123.4 612.3']],
])('%s', expectCells);

// In the case with the height 9, five headings meet five words in both points, so each word is a
// cell and 9 stays under Cota although the other height is 241.5. The comma in 36'48,6 survives
// because only commas before a blank or the line's end are blanked.
test.each([
  [
    'texts before the coordinates',
    [
      'Ponto  Confrontante   E (m)       N (m)        Cota',
      '1      João da Silva  498211.347  7392455.118  655.210',
      '2      Marco          498333.902  7392470.553  661.873',
      '3     |Rio Claro     |498402.118 |7392391.007 |649.914',
    ],
  ],
  [
    'numbers in remarks, below heights of unequal width',
    [
      'Ponto E          N           Z       Obs',
      '1     498211.347 7392455.118 98.210  CERCA 4 FIOS',
      '2    |498333.902|7392470.553|101.873|MURO 2.5 M',
    ],
  ],
  [
    'precisions, but no heights',
    [
      'Ponto  E           N            Cota     HRMS   VRMS',
      '1      498211.347  7392455.118  655.210  0.012  0.020',
      '2     |498333.902 |7392470.553|         |0.015 |0.021',
    ],
  ],
  [
    'angles written with blanks',
    ['Ponto   Latitude         Longitude        Alt', 'P1     |23 34 16.4442 S |47 01 16.8042 W |640.25'],
  ],
  [
    'seconds of the week before degrees',
    [
      '%  GPST          latitude(deg) longitude(deg)  height(m)   Q  ns',
      '2305|219600.000 |-23.571234500 |-47.021334500  |640.2534  |1  |9',
    ],
  ],
  ['whole metres of a local grid as words', ['M-1|380|694|5.821']],
  [
    'a whole height far from the others, where each word has its heading',
    ['Ponto E N Cota HRMS', '1 699441.1 9306548.2 241.5 0.012', '2|699273.1|9306562.2|9|0.011'],
  ],
  [
    'several names of several words, which wide gaps part',
    ['Ponto        Confrontante  E         N', 'Marco velho |Rio Claro    |498402.1 |7392391.0'],
  ],
  [
    'remarks where no height is filled in',
    ['Ponto E N Cota Obs', 'P1 512345.6 7456123.4 CERCA', 'P2|512345.6|7456223.4||MURO'],
  ],
  [
    'a remark that begins with a number, behind a wide gap',
    ['Ponto  E         N          Obs', 'P1    |512345.6 |7456123.4 |4 FIOS'],
  ],
  ['a remark that begins with a number, behind the height', ['P1|512345.6|7456123.4|612.3|4 FIOS']],
  [
    'a whole height, behind which a gap is wide',
    [
      'Ponto  E         N          Cota  Obs',
      'P1     512345.6  7456123.4  611   CERCA',
      'P2    |512345.6 |7456223.4 |612  |CERCA nova',
    ],
  ],
  ['several remarks, which wide gaps part', ['P1 |512345.6 |7456123.4 |CERCA |de divisa']],
  ['written angles and a whole height', [`P1|2°36'48,6"S|68°46'4,2"W|812|CERCA`]],
  ['a code behind a numbered name', ['Marco 1|CERCA|512345.6|7456123.4']],
])('reads points with %s', expectCells);

// A whole number such as 1012 behind a name looks like a part of that name or a code, and one such
// as 100 behind the coordinates like a code. Each must stay in its own column here.
test.each([
  [
    'under headings',
    ['Ponto|X|Y|Z', '1|1000.00|5000.00|100.00', '2|1012|5020.11|100.51', '3|1045.01|5033|101.21'],
  ],
  ['without headings', ['1|1000.25|5000.25|100.25', '2|1012|5020.11|100.51', '3|1045.01|5033|101.21']],
  ['in the first point', ['Ponto|X|Y|Z', 'P1|1000|5000|100', 'P2|1012.5|5020.11|100.51']],
  [
    'behind a name without a number',
    ['Ponto|X|Y|Z', '1|1000.25|5000.25|100.25', 'BASE|1012|5020.11|100.51', '2|1045.01|5033.21|101'],
  ],
  [
    'before a precision',
    ['Ponto|X|Y|Z|HRMS', 'M-1|33.8|4|26.42|0.012', 'M-2|3.39|22.45|27.41|0.012', 'M-3|44.59|49|24|0.012'],
  ],
  [
    'before remarks of one word',
    ['Ponto|X|Y|Z|Obs', '1|1000.25|5000.25|100.25|CERCA', '2|1012|5020.11|100|MURO'],
  ],
])('whole metres of a local grid keep their column %s', expectCells);

// The line under test is also the test's title, which expectCells ignores.
test.each([
  'P2|1012|5020.11|100.51|CERCA nova',
  'Marco 3|1012.25|5020.11|100.51|CERCA',
  'P2 102|1012.25|5020.11|100.51|CERCA',
])('among remarks of several words the other points tell where "%s" lies', (line) => {
  // Word counts can't help: there are five headings, while P1 has five words, P3 four and the
  // tested line six. So the split must come from the points, P1 and P3 among them, which have no
  // bars and are only learnt from.
  expectCells(line, [
    'Ponto X Y Z Obs',
    'P1 1000.25 5000.25 100.25 CERCA',
    'P3 1045.01 5033.21 101.21',
    line,
  ]);
});

// Single blanks everywhere, so a number finds its column by its value. After heights of 612.3 and
// 613.1 with the code 102, a lone 102 is the code and leaves the height empty, while 660.1 is
// still a height. The other cases move the values closer together, or change the name or the
// remark.
test.each([
  ['lacks a height keeps its code', [...points, 'P3|512445.6|7456023.4||102']],
  ['lacks its code keeps its height', [...points, 'P3|512445.6|7456023.4|613.3']],
  [
    'lacks a height, as most do, keeps its code',
    [
      'P1 512345.6 7456123.4 612.3 102',
      'P2 512445.6 7456123.4 102',
      'P4 512445.6 7456223.4 102',
      'P3|512445.6|7456023.4||102',
    ],
  ],
  [
    'lacks a height of the same size as its code keeps this',
    ['P1 512345.6 7456123.4 101.3 102', 'P2 512445.6 7456123.4 101.4 102', 'P3|512445.6|7456023.4||102'],
  ],
  [
    'has a code where the others have a height keeps both apart',
    ['P1 512345.6 7456123.4 61.3', 'P2 512445.6 7456123.4 61.4', 'P3|512445.6|7456023.4||102'],
  ],
  ['lies up the hill keeps its height', [...points, 'P3|512445.6|7456023.4|660.1']],
  [
    'lacks a precision keeps a height that is nearly as small',
    ['P1 512345.6 7456123.4 12.3 0.012', 'P2 512445.6 7456123.4 10.3 0.011', 'P3|512445.6|7456023.4|12.5'],
  ],
  [
    'lacks a precision keeps its height among those near the sea',
    [
      'P1 512345.6 7456123.4 2.3 0.012 1.8',
      'P2 512445.6 7456123.4 3.4 0.011 1.9',
      'P3|512445.6|7456023.4|12.5',
    ],
  ],
  [
    'lacks a precision keeps its height far up the hill',
    ['P1 512345.6 7456123.4 612.3 0.012', 'P2 512445.6 7456123.4 618.4 0.011', 'P3|512445.6|7456023.4|731.5'],
  ],
  [
    'lacks a height keeps a large PDOP',
    [
      'P1 512345.6 7456123.4 612.3 0.012 1.8',
      'P2 512445.6 7456123.4 618.4 0.011 1.9',
      'P3|512445.6|7456023.4||0.015|6.2',
    ],
  ],
  [
    'alone has a number in its remark keeps that whole',
    ['P1 512345.6 7456123.4 CERCA', 'P2 512445.6 7456123.4 CERCA', 'P3|512445.6|7456023.4|4 FIOS'],
  ],
  [
    'has its metres with as many decimals as degrees keeps its place',
    ['P1 512345.67891 7456123.12345', 'P2 512445.67891 7456123.12345', 'P3|512445.67891|7456023.12345'],
  ],
  [
    'lies on a local grid as small as degrees keeps its place',
    ['P1 10.5 20.5', 'P2 14.5 20.5', 'P3|14.5|26.5'],
  ],
  ['has a numbered name', [...points, 'Marco 3|512345.6|7456023.4|613.3|102']],
  [
    'has another name than numbered ones keeps its height',
    ['1 512345.6 7456123.4 612.3', '2 512445.6 7456123.4 613.1', 'BASE|512445.6|7456023.4|613.3'],
  ],
  ['has a name of two words on a local grid', ['P1 10.5 20.5 3.1', 'P2 11.5 20.5 3.1', 'M 3A|12.5|20.5|3.1']],
  [
    'lies nearer to the equator keeps its place',
    ['P1 512345.6 10012.4 61.3', 'P2 512445.6 10024.4 61.3', 'P3|512345.6|9990.4|61.3'],
  ],
  [
    'has a remark keeps it',
    [
      '1 512345.6 7456123.4 612.3 CERCA',
      '2 512445.6 7456123.4 612.3 CERCA',
      '10|512445.6|7456023.4|613|CERCA 2',
    ],
  ],
])('among words that are only counted a point that %s', expectCells);

// Under "Coord. Este" the easting starts at place 14, as "Este" does, and nothing lies at
// "Coord.", so the two stay one heading. In "UTM E" the cell 677.4 starts with the first word and
// ends with the second, but it begins left of "E" and so counts for "UTM" alone.
test.each([
  ['some gaps are wide', ['Ponto       |Este      |Norte   |Cota|Obs', ...points]],
  ['no point has a height', ['Ponto|E|N|Cota', 'P1 512345.6 7456123.4']],
  ['no point has a remark', ['Ponto|E|N|Cota|Obs', 'P1 512345.6 7456123.4 612.3']],
  [
    'a word stands over cells, but not the one before it',
    ['Ponto |Coord. Este     |Norte', 'P1            512345.6  7456123.4'],
  ],
  ['two words stand over one cell', ['UTM E |Norte  |Alt. Elip.', '677.4  2624.2  10.5']],
])('parts headings as the points are where %s', expectCells);

// "BASE 12 21.5 15.5" can be a point named "BASE 12" without a height, or "BASE" with the easting
// 12. Where a coordinate is missing, cutting would push the later numbers into the wrong columns.
test.each([
  ['lacks a coordinate', [...points, 'P3 7456023.4 613.3 102']],
  [
    'lacks an angle',
    ['P1 23 34 16.4 S 47 01 16.8 W 640.2', 'P2 23 34 17.4 S 47 01 16.8 W 640.3', 'P3 47 01 16.8 W 640.4 102'],
  ],
  [
    'has a name that may end with a number, or an easting that may be one',
    ['Ponto X Y Z', '1 10.25 20.25 15.25', '2 14.25 26.25 15.5', 'BASE 12 21.5 15.5'],
  ],
])('a point stays whole that %s', (_, lines) => {
  // The last line is learnt from as well, and must come back as a single cell.
  expect(lines.map(createBlankSplitter(lines)).at(-1)).toEqual([lines.at(-1)]);
});

test('a point that has one of two like precisions loses it', () => {
  const lines = ['P1 512345.6 7456123.4 0.012 0.020', 'P2 512445.6 7456123.4 0.011 0.021'];
  // 0.015 lies between the columns of 0.012 and 0.020, so it could belong to either. It is left
  // out and the coordinates are kept.
  const line = 'P3 512445.6 7456023.4 0.015';
  expect(createBlankSplitter([...lines, line])(line)).toEqual(['P3', '512445.6', '7456023.4']);
});

test('headings are no help where a number could stand under several', () => {
  // Two headings follow Norte, but each point has just one number there, 101 or 102, which could
  // be a height or a code.
  const lines = [
    'Ponto  E           N            Cota  Código',
    '1      498211.347  7392455.118        101',
    '2      498333.902  7392470.553        102',
  ];
  expect(lines.map(createBlankSplitter(lines))[0]).toEqual([lines[0]]);
});

test('a height above all from which the columns are known keeps its place', () => {
  // Fills the 1000 lines that the splitter learns from, so P1000 comes too late to be among them.
  // Its height is 200 above the only one learnt, 612.3, and must still land in the fourth cell.
  // With fewer lines here, the point would be learnt from and the test would no longer check this.
  const lines = Array.from({ length: 1000 }, (_, i) => `P${i} 512345.6 7456123.4 612.3`);
  const line = 'P1000 512345.6 7456123.4 812.3';
  expect(createBlankSplitter([...lines, line])(line)[3]).toBe('812.3');
});

/*
 * Pins down how headings and the cells below them decide a list's columns together. The first
 * tests send headings and rows through findNamedColumns, which chooses the names and the solution
 * and may give up the whole mapping. Those after them hand a ready mapping to fitToNumbers, which
 * changes only what the two coordinate columns are called. Columns count from 0, and where whole
 * mappings are compared, a column added by mistake fails the case too.
 */
import { expect, test } from 'vitest';
import { findNamedColumns, fitToNumbers } from './namedColumns';

const place = ['512345,678', '7456123,456'];

// In "a count where nothing else differs", "Sede" stands in both rows and tells nothing apart, so
// the numbers 1 and 2 become the names.
test.each([
  [
    'names before a count',
    'Nº;Nome;E;N',
    [
      ['1', 'M-01'],
      ['2', 'M-02'],
    ],
    { name: 1 },
  ],
  [
    'a count where nothing else differs',
    'Nº;Nome;E;N',
    [
      ['1', 'Sede'],
      ['2', 'Sede'],
    ],
    { name: 0 },
  ],
  [
    'a heading over names',
    'Nome;Obs;E;N',
    [
      ['A', 'B-1'],
      ['A', 'B-2'],
    ],
    { name: 0, description: 1 },
  ],
  [
    'texts that could be names',
    'Sigla;Dono;E;N',
    [
      ['M-01', 'Ana'],
      ['M-02', 'Rui'],
    ],
    { name: 0 },
  ],
  [
    'names among which one is a word',
    'Sigla;Dono;E;N',
    [
      ['M-01', 'Ana'],
      ['M-02', 'Rui'],
      ['BASE', 'Rui'],
    ],
    { name: 0 },
  ],
  [
    'a code that names the points',
    'Código;Dono;E;N',
    [
      ['M-01', 'Ana'],
      ['M-02', 'Rui'],
    ],
    { code: 0, name: 0 },
  ],
  [
    'the solution',
    'Ponto;Tipo;E;N',
    [
      ['A', 'Fixo'],
      ['B', 'Float'],
    ],
    { name: 0, solution: 1 },
  ],
  [
    'the solution beside a word of its own',
    'Ponto;Solução;E;N',
    [
      ['A', 'Fixa'],
      ['B', 'Fixa'],
      ['C', 'refazer'],
    ],
    { name: 0, solution: 1 },
  ],
  [
    'kinds of boundaries',
    'Ponto;Tipo;E;N',
    [
      ['A', 'Cerca'],
      ['B', 'Muro'],
    ],
    { name: 0 },
  ],
])('finds %s', (_, header, texts, columns) => {
  const points = texts.map((cells) => [...cells, ...place]);
  expect(findNamedColumns(header.split(';'), points).columnMapping).toEqual({ ...columns, e: 2, n: 3 });
});

// "Cerca" and "Muro" under "Tipo" name no solution, so that heading is blanked and the search runs
// again, reaching "Status".
test('finds the solution beside another column that is called so', () => {
  const points = [
    ['A', 'Cerca', 'Fixo', ...place],
    ['B', 'Muro', 'Float', ...place],
  ];
  expect(findNamedColumns(['Ponto', 'Tipo', 'Status', 'E', 'N'], points).columnMapping.solution).toBe(2);
});

test('asks for the columns where no number below them can be a coordinate', () => {
  expect(findNamedColumns(['Ponto', 'E', 'N'], [['A', 'leste', 'norte']]).columnMapping).toEqual({});
});

// A single row is its own middle and has no width, so degrees are tried first. In "exchanged
// degrees" the column called lon holds -33,1234, within 34 of the equator, and the other -53,2345,
// beyond 28: the two change places.
test.each([
  ['metres', { e: 0, n: 1 }, ['512345,678', '7456123,456'], { e: 0, n: 1 }],
  ['X counted northwards', { e: 0, n: 1 }, ['7456123,456', '512345,678'], { e: 1, n: 0 }],
  ['degrees under X and Y', { e: 0, n: 1 }, ['-50,8012', '-23,0012'], { lon: 0, lat: 1 }],
  ['degrees under X counted northwards', { e: 0, n: 1 }, ['-23,0012', '-50,8012'], { lat: 0, lon: 1 }],
  ['a local grid', { e: 0, n: 1 }, ['1000,5', '2000,5'], { e: 0, n: 1 }],
  ['metres under E/Long and N/Lat', { lon: 0, lat: 1 }, ['512345,678', '7456123,456'], { e: 0, n: 1 }],
  ['grouped metres under them', { lon: 0, lat: 1 }, ['512.345,678', '7.456.123,456'], { e: 0, n: 1 }],
  ['exchanged degrees', { lat: 0, lon: 1 }, ['-53,2345', '-33,1234'], { lat: 1, lon: 0 }],
  ['degrees', { lon: 0, lat: 1 }, ['-50,8012', '-23,0012'], { lon: 0, lat: 1 }],
  ['no numbers', { e: 0, n: 1 }, ['a', 'b'], { e: 0, n: 1 }],
  ['half a position', { e: 0, h: 1 }, ['-50,8012', '-23,0012'], { e: 0, h: 1 }],
])('%s', (_, mapping, cells, fitted) => {
  expect(fitToNumbers({ name: 2, ...mapping }, [[...cells, 'M-01']])).toEqual({ name: 2, ...fitted });
});

// With both e and lat mapped, fitToNumbers returns before it looks at a number, although these
// metres look exchanged.
test('metres beside degrees stay what their headings say', () => {
  const mapping = { e: 0, n: 1, lat: 2, lon: 3 };
  expect(fitToNumbers(mapping, [['7456123', '512345', '-23,1', '-50,8']])).toEqual(mapping);
});

// The middle of the first column stays 7456123,4 despite 745612,3, which lacks a digit; an average
// would fall to about 5219320.
test('one wrong number among many changes nothing', () => {
  const points = ['7456123,4', '745612,3', '7456223,4'].map((north) => [north, '512345,6']);
  expect(fitToNumbers({ e: 0, n: 1 }, points)).toEqual({ e: 1, n: 0 });
});

// By size alone, 42,5 and 30,5 could be a longitude and a latitude. Only the spread of the
// corners, 12 by 30, rules degrees out.
test('a lot on a grid of its own is wider than a degree', () => {
  const points = [
    ['30,5', '0,5'],
    ['42,5', '0,5'],
    ['42,5', '30,5'],
    ['30,5', '30,5'],
  ];
  expect(fitToNumbers({ e: 0, n: 1 }, points)).toEqual({ e: 0, n: 1 });
});

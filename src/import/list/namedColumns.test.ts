import { expect, test } from 'vitest';
import { findNamedColumns } from './namedColumns';

const place = ['512345,678', '7456123,456'];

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

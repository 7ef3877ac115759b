/*
 * Runs the perimeter validation on rings built from test points, going through the memorial model
 * as its input. Small hand-made rings pin the status and the Portuguese text of single checks, and
 * a table covers the precision limits. The last test builds random rings and compares the answers
 * on crossings and coincident vertices with a plain comparison of every pair. The expected texts
 * name vertices as P1, P2 and so on, by their place in the ring, unless a point brings its own
 * name.
 */
import { expect, test } from 'vitest';
import { sidesOf } from '../core/geometry/ring';
import { computeSideDistance } from '../core/geometry/ringGeometry';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import type { SurveyPoint } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { describeValidation, type ValidationCheck, validatePerimeter } from './perimeterValidation';
import { segmentsIntersect } from './ringFaults';

function validate(vertices: SurveyPoint[]) {
  return validatePerimeter(buildMemorialModel(vertices, []));
}

/**
 * Gives undefined when the validation left the check out, which is an outcome of its own and not
 * the same as "ok".
 */
function find(vertices: SurveyPoint[], id: ValidationCheck['id']): ValidationCheck | undefined {
  return validate(vertices).checks.find((check) => check.id === id);
}

/**
 * Listed in ring order, with sides of 10 m, far above the distance at which vertices count as
 * coincident.
 */
const square = [testPoint(0, 0), testPoint(0, 10), testPoint(10, 10), testPoint(10, 0)];
const precise = { solution: 'Fixo', hrms: 0.01 };

/**
 * Qualities go to vertices by position. A vertex without one stays as it was, since spreading
 * undefined adds nothing.
 */
function measuredSquare(...qualities: Partial<SurveyPoint>[]): SurveyPoint[] {
  return square.map((vertex, i) => ({ ...vertex, ...qualities[i] }));
}

test('a sound perimeter passes; two vertices are only told to be too few', () => {
  expect(validate(measuredSquare(precise, precise, precise, precise))).toEqual({
    checks: [
      { id: 'min', label: 'Vértices', status: 'ok', detail: '4 vértices.' },
      { id: 'self', label: 'Auto-interseção', status: 'ok', detail: 'Perímetro sem cruzamentos.' },
      { id: 'dup', label: 'Vértices coincidentes', status: 'ok', detail: 'Sem vértices duplicados.' },
      {
        id: 'gnss',
        label: 'Precisão posicional (INCRA)',
        status: 'ok',
        detail: 'Todos os 4 vértices medidos com solução Fixo e RMS ≤ 0,50 m.',
      },
    ],
    overall: 'ok',
  });
  // With two vertices there is no ring to examine, so the exact comparison also demands that the
  // other checks are absent.
  const detail = 'Apenas 2 vértice(s) — um polígono precisa de ao menos 3.';
  expect(validate(square.slice(0, 2))).toEqual({
    checks: [{ id: 'min', label: 'Vértices', status: 'error', detail }],
    overall: 'error',
  });
});

// The geometry and the measurement are told apart: missing measurements only add a remark to
// "Geometria correta", whereas float solutions replace it with a count of points to look at. The
// crossed ring counts two problems; besides crossing itself it has no net area, as its cross
// products 0, 100, −100 and 0 cancel out.
test.each<[string, SurveyPoint[], string]>([
  ['measured', measuredSquare(precise, precise, precise, precise), 'Geometria correta'],
  ['typed', measuredSquare({ source: 'typed' }), 'Geometria correta · sem dados da medição'],
  ['partly measured', measuredSquare(precise, precise), 'Geometria correta · parte dos vértices sem medição'],
  [
    'computed in part, as its sheet says',
    measuredSquare(precise, precise, precise, { positioningMethod: 'PA1', hrms: 0.02, source: 'file' }),
    'Geometria correta',
  ],
  [
    'measured with a PDOP alone',
    measuredSquare(...Array(4).fill({ solution: 'Autônomo', pdop: 2 })),
    'Geometria correta · precisão não informada',
  ],
  ['float', measuredSquare({ ...precise, solution: 'Float' }), '1 ponto a revisar antes do SIGEF'],
  [
    'float at each vertex',
    measuredSquare(...Array(4).fill({ ...precise, solution: 'Float' })),
    '4 pontos a revisar antes do SIGEF',
  ],
  [
    'crossed',
    [testPoint(0, 0), testPoint(10, 10), testPoint(0, 10), testPoint(10, 0)],
    '2 problemas a corrigir',
  ],
])('the verdict on a ring that is %s speaks of its geometry', (_, vertices, verdict) => {
  expect(describeValidation(validate(vertices))).toBe(verdict);
});

test('crossing, touching and overlapping sides are named by the points of the survey', () => {
  // P1–P2 and P3–M4 meet at (5, 5). The last point has a name of its own to show that the text
  // uses the point's name and not its position.
  const bowTie = [testPoint(0, 0), testPoint(10, 10), testPoint(10, 0), testPoint(0, 10, { name: 'M4' })];
  expect(find(bowTie, 'self')?.detail).toBe(
    'O perímetro se cruza entre os lados P1–P2 e P3–M4. Reordene os vértices.',
  );
  // P2 and P5 are the same place, so sides that aren't neighbours touch there. One fault in the
  // drawing thus shows up in two checks, as a crossing and as a pair 0,0 cm apart.
  const eight = [
    testPoint(0, 0),
    testPoint(5, 5),
    testPoint(0, 10),
    testPoint(10, 10),
    testPoint(5, 5),
    testPoint(10, 0),
  ];
  expect(find(eight, 'self')?.status).toBe('error');
  expect(find(eight, 'dup')?.detail).toBe(
    'Vértices praticamente no mesmo ponto: P2=P5 (0,0 cm). Desmarque as duplicatas na etapa "Selecionar".',
  );
  // The closing side P4–P1 runs back over P2–P3, which isn't its neighbour, so the overlap is
  // found. With the first three points alone each side is a neighbour of the other two and nothing
  // is left to compare; only the area check catches that flat ring.
  const onOneLine = [0, 1, 2, 3].map((e) => testPoint(e, 0));
  expect(find(onOneLine, 'self')?.status).toBe('error');
  expect(validate(onOneLine.slice(0, 3))).toMatchObject({
    overall: 'error',
    checks: [
      { id: 'min', status: 'ok' },
      { id: 'self', status: 'ok' },
      { id: 'dup', status: 'ok' },
      { id: 'area', status: 'error' },
      { id: 'source', status: 'warn' },
    ],
  });
});

test('a vertex on the line of a far side touches it, also far from the origin', () => {
  // P4 lies two thirds of the way along P1–P2: 67.178 of 100.767 m east and 117.394 of 176.091 m
  // north. Such decimals have no exact binary form, and at coordinates in the millions a test for
  // exactly zero distance from the line could miss the touch.
  const touching = [
    testPoint(200_241.355, 7_913_028.97),
    testPoint(200_342.122, 7_913_205.061),
    testPoint(200_166.031, 7_913_305.828),
    testPoint(200_308.533, 7_913_146.364),
    testPoint(200_123.961, 7_913_096.148),
  ];
  expect(find(touching, 'self')?.detail).toContain('os lados P1–P2 e P3–P4.');
});

test('coincident vertices are listed up to the fourth pair', () => {
  // X is the last vertex and lies 2 cm from P1, across the closing side. The pair is reported as
  // coincident, but so short a side must not count as a crossing as well.
  const close = [...square, testPoint(0.02, 0, { name: 'X' })];
  expect(find(close, 'dup')?.detail).toContain(': P1=X (2,0 cm). ');
  expect(find(close, 'self')?.status).toBe('ok');
  // Four points a millimetre apart make six pairs. The text lists the first four, ordered by the
  // first vertex and then by the second, and an ellipsis stands for the rest.
  const fourAtOnce = [0, 1, 2, 3].map((n) => testPoint(5, n / 1000));
  expect(find([...square, ...fourAtOnce], 'dup')?.detail).toBe(
    'Vértices praticamente no mesmo ponto: P5=P6 (0,1 cm), P5=P7 (0,2 cm), P5=P8 (0,3 cm), P6=P7 (0,1 cm)…. Desmarque as duplicatas na etapa "Selecionar".',
  );
});

test.each<[string, Partial<SurveyPoint>[], string | undefined, string]>([
  ['nothing measured', [{ solution: 'Float' }], undefined, ''],
  ['good', [{ hrms: 0.5, solution: 'Fixo' }], 'ok', 'O único vértice medido tem solução Fixo e'],
  [
    'good, of a SIGEF spreadsheet',
    [{ hrms: 0.5, solution: 'Desconhecido' }, { hrms: 0.02 }],
    'ok',
    'Todos os 2 vértices com precisão informada têm RMS ≤ 0,50 m.',
  ],
  [
    'good, with the base station on a corner',
    [{ hrms: 0.02, solution: 'Base' }],
    'ok',
    'O único vértice com precisão informada tem RMS ≤ 0,50 m.',
  ],
  [
    'imprecise by less than its digits tell',
    [{ hrms: 0.5004, solution: 'Fixo' }, { hrms: 3.002 }],
    'error',
    ': P1 (0,5004 m), P2 (3,002 m). Limite',
  ],
  [
    'imprecise',
    [{ hrms: 0.6, solution: 'Fixo' }],
    'warn',
    '1 vértice(s) acima de 0,50 m ou sem solução Fixo: P1 (0,60 m). Limite',
  ],
  [
    'good on each axis, imprecise on both together',
    [{ hrms: 0.45, sigmaE: 0.45, sigmaN: 0.45, positioningMethod: 'PG1' }],
    'warn',
    ': P1 (0,64 m). Limite',
  ],
  ['beyond the natural limit', [{ hrms: 3.5 }], 'error', ': P1 (3,50 m). Limite'],
  [
    'good enough for a boundary out of reach',
    [{ hrms: 5, positioningMethod: 'PS1' }],
    'warn',
    ': P1 (5,00 m). Limite artificial ≤ 0,50 m (natural ≤ 3,00 m, inacessível ≤ 7,50 m) —',
  ],
  ['beyond every limit', [{ hrms: 7.502, positioningMethod: 'PS1' }], 'error', ': P1 (7,502 m). Limite'],
  ['float', [{ hrms: 0.02, solution: 'Float' }], 'warn', ': P1 (0,02 m, Float). Limite'],
  ['some millimetres above the limit', [{ hrms: 0.503 }], 'warn', ': P1 (0,503 m). Limite'],
  [
    'float without a precision beside good ones',
    [precise, precise, precise, { solution: 'Float', pdop: 4.5 }],
    'warn',
    '1 vértice(s) acima de 0,50 m ou sem solução Fixo: P4 (Float). Limite',
  ],
  [
    'fixed without a precision beside good ones',
    [precise, precise, precise, { solution: 'Fixo' }],
    'ok',
    'Todos os 3 vértices com precisão informada têm RMS',
  ],
])('precision: %s', (_, qualities, status, text) => {
  // Vertices beyond the given qualities carry no precision, so most rows judge one corner of the
  // square.
  const check = find(measuredSquare(...qualities), 'gnss');
  expect(check?.status).toBe(status);
  // The fallback gives `toContain` a string to search where no check is expected.
  expect(check?.detail ?? '').toContain(text);
});

test('large perimeters get the answer of comparing every pair', () => {
  // A fixed seed yields the same rings in each run, so a failure can be repeated. The product
  // stays near 10¹⁴, within the whole numbers that a double holds exactly.
  let state = 7;
  const random = () => (state = (state * 48271) % 2147483647) / 2147483647;
  for (let round = 0; round < 300; round++) {
    // Between 4 and 15 vertices, as the random number stays below 1.
    const count = 4 + Math.floor(random() * 12);
    // At size 0.2 the star-like rings have radii of about 0.12 to 0.32 m, which brings vertices
    // closer than 5 cm without being equal. On the grid, points either coincide exactly or lie at
    // least one step apart.
    const size = round % 3 === 0 ? 0.2 : 30;
    const vertices = Array.from({ length: count }, (_, i) => {
      // Whole numbers bring touching and overlapping sides, a star-like ring often none at all.
      if (round % 2) return testPoint(Math.round(random() * 6) * size, Math.round(random() * 6) * size);
      // Angles grow with the index, so the ring goes once around the origin without crossing
      // itself. Shifting about one vertex in ten by a whole size brings some crossings back.
      const angle = (i / count) * 2 * Math.PI;
      const radius = size * (0.6 + random());
      return testPoint(radius * Math.cos(angle) + (random() < 0.1 ? size : 0), radius * Math.sin(angle));
    });
    // The expected texts need names; these copies get the numbers that the validation reports for
    // the same positions.
    const named = vertices.map((vertex, i) => ({ ...vertex, name: `P${i + 1}` }));
    // Each pair is taken once, with the earlier vertex first, which is also the order that the
    // check must list them in.
    const coincident = named.flatMap((one, i) =>
      named
        .slice(i + 1)
        .filter((other) => computeSideDistance(one, other) < 0.05)
        .map((other) => `${one.name}=${other.name}`),
    );
    // From a vertex to its own repetition runs no side.
    const sides = sidesOf(
      sidesOf(named).flatMap(([from, to]) => (computeSideDistance(from, to) >= 0.05 ? from : [])),
    );
    // Only the first hit counts, by the first side and then by the second, so the check must name
    // that same pair and not just some crossing.
    const [crossing] = sides.flatMap(([a, b], i) =>
      sides.flatMap(([c, d], j) => {
        // Neighbours share a vertex and would always intersect. The first and the last side are
        // neighbours too, across the start of the ring.
        const areNeighbours = j === i + 1 || (i === 0 && j === sides.length - 1);
        if (j <= i || areNeighbours || !segmentsIntersect(a, b, c, d)) return [];
        return `O perímetro se cruza entre os lados ${a.name}–${b.name} e ${c.name}–${d.name}. Reordene os vértices.`;
      }),
    );
    expect(find(vertices, 'self')?.detail).toBe(crossing ?? 'Perímetro sem cruzamentos.');
    // The text for a ring without duplicates holds no pair, so the match is null and becomes an
    // empty list.
    const listed = find(vertices, 'dup')!.detail.match(/P\d+=P\d+/g) ?? [];
    expect(listed).toEqual(coincident.slice(0, 4));
  }
});

/*
 * Exercises diagnoseProject from outside, through the ids, texts and scores of its report.
 * diagnose() fills in a complete project around a 100 m square, so each test states only what it
 * changes, and any finding beyond the expected ones comes from that change. Tables cover the
 * single faults, the vertex sources and the GNSS texts; separate tests cover the full approval,
 * the correcting steps, the lower end of the score and the declared area.
 */
import { expect, test } from 'vitest';
import { valueAround } from '../../core/geometry/ring';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { emptyPropertyInfo } from '../../core/memorial/propertyInfo';
import {
  type CompanyInfo,
  emptyCompanyInfo,
  type PropertyInfo,
  type SurveyPoint,
  type VertexSource,
} from '../../core/records';
import { testPoint } from '../../core/survey/surveyPoint.testkit';
import { type DiagnosisReport, diagnoseProject } from './diagnosis';

/**
 * The blanks around the property name are deliberate: the first test expects them to be gone from
 * the detail.
 */
const completeInfo: PropertyInfo = {
  ...emptyPropertyInfo,
  nomeImovel: ' Sítio Boa Vista ',
  proprietario: 'Ana',
  matricula: '123',
  tecnico: 'João',
};

interface Project {
  vertices?: SurveyPoint[];
  info?: Partial<PropertyInfo>;
  company?: Partial<CompanyInfo>;
  confrontantes?: string[];
  coordSystem?: string;
  isZoneGuessed?: boolean;
}

/**
 * Good quality in every respect, so that a vertex causes no finding until a test changes it.
 */
const fixed = { h: 700, solution: 'Fixo', pdop: 1.8, hrms: 0.012 };

/** Vertices around a place in UTM. */
const at = (...places: [number, number][]) =>
  places.map(([e, n]) => testPoint(500_000 + e, 8_000_000 + n, fixed));

/**
 * Encloses 10,000 m² with a perimeter of 400 m, the numbers behind the area texts below.
 */
const square = at([0, 0], [0, 100], [100, 100], [100, 0]);

/**
 * Each side gets a named neighbour by default, one per vertex, so the list fits when a test
 * changes the number of vertices. The info and company given are laid over complete or empty
 * records and replace single fields.
 */
function diagnose({ vertices = square, info, company, ...rest }: Project): DiagnosisReport {
  return diagnoseProject({
    vertices,
    polygon: buildMemorialModel(vertices, []),
    propertyInfo: { ...completeInfo, ...info },
    companyInfo: { ...emptyCompanyInfo, ...company },
    confrontantes: rest.confrontantes ?? vertices.map(() => 'Estrada'),
    coordSystem: rest.coordSystem ?? 'SIRGAS 2000 / UTM 22S',
    isZoneGuessed: rest.isZoneGuessed,
  });
}

/** The ids of what is wrong, in the order shown. */
function problems({ errors, warnings }: DiagnosisReport): string {
  return [...errors, ...warnings].map(({ id }) => id).join(' ');
}

/**
 * Searches all three lists, so a test need not know the severity. It gives undefined if the id is
 * missing, which then fails the comparison with a text.
 */
function detailOf(report: DiagnosisReport, id: string): string | undefined {
  return [...report.errors, ...report.warnings, ...report.approved].find((item) => item.id === id)?.detail;
}

test('a complete project scores 100 and tells what was found', () => {
  const report = diagnose({});
  expect(report).toMatchObject({ score: 100, status: 'ready', errors: [], warnings: [] });
  expect(report.clearance).toBe('Tudo verificado e aprovado.');
  // Compares the whole list in order, so an additional approval or a changed order of the checks
  // fails here too.
  expect(report.approved.map(({ id, detail }) => `${id}: ${detail}`)).toEqual([
    'vertices-ok: Quantidade suficiente para fechar o polígono.',
    'altitude-ok: Os vértices possuem cotas altimétricas.',
    'segments-ok: Nenhum segmento anormalmente curto detectado.',
    'area-ok: Área: 1,0000 ha (10.000,00 m²) | Perímetro: 400,00 m',
    'property-name-ok: "Sítio Boa Vista"',
    'owner-ok: Ana',
    'matricula-ok: 123',
    'technician-ok: João',
    'coordsystem-ok: SIRGAS 2000 / UTM 22S',
    'confrontantes-ok: Todos os lados do polígono têm confrontante identificado.',
    'gnss-fixed: Todos os pontos com solução Fixo | PDOP: 1,8 | HRMS: 1,2 cm',
  ]);
});

test('weak points among good ones make the quality a reduced one only there', () => {
  // Changes only the first vertex and reads the first warning. The other three keep their fixed
  // solution and an HRMS of 0.012.
  const titleOf = (changes: Partial<SurveyPoint>) =>
    diagnose({ vertices: square.map((vertex, i) => (i === 0 ? { ...vertex, ...changes } : vertex)) })
      .warnings[0]?.title;
  // One weak point is the only problem, so the title can say how many points it concerns. With an
  // HRMS of 0.9 the mean becomes (0.9 + 3 × 0.012) / 4 = 0.234 m, a second problem, and the count
  // leaves the title.
  expect(titleOf({ solution: 'Float' })).toBe('Qualidade GNSS reduzida em 1 ponto');
  expect(titleOf({ solution: 'Float', hrms: 0.9 })).toBe('Qualidade GNSS reduzida');
});

test.each([
  ['measured', { ...fixed, h: 0, lacksHeight: true as const }],
  ['computed by a division', { source: 'divided' as const }],
])('a missing height of a vertex that was %s is not said to be there', (_, facts) => {
  // Only the fourth vertex is replaced, which makes the case "some missing" rather than "none
  // known".
  const vertices = square.map((vertex, i) => (i === 3 ? testPoint(vertex.e, vertex.n, facts) : vertex));
  const { warnings, approved } = diagnose({ vertices });
  expect(warnings.map(({ title }) => title)).toContain('1 vértice sem altitude');
  expect(approved.map(({ id }) => id)).not.toContain('altitude-ok');
});

// Each row gives the change, the ids expected and the score left. Two vertices cost 25 for the
// count and 10 for the area, so 65 remains. A repeated vertex costs 15 and its short side 8, which
// leaves 77. Points 0.3 m apart are 'points-too-close' between the second and fourth vertex, but
// 'short-segment' between the last and first, since those two are neighbours. A zero position
// among UTM vertices is invalid, whereas the same corner moved to the origin together with its
// whole drawing has to pass.
test.each<[string, Project, string, number]>([
  [
    'names missing',
    { info: { nomeImovel: ' ', proprietario: '', tecnico: '' } },
    'missing-property-name missing-owner missing-technician',
    70,
  ],
  ['two vertices', { vertices: square.slice(0, 2) }, 'too-few-vertices suspicious-area', 65],
  [
    'a vertex repeated',
    { vertices: at([0, 0], [0, 0], [0, 90], [90, 0]) },
    'duplicate-points short-segment',
    77,
  ],
  [
    'the last vertex on the first',
    { vertices: at([0, 0], [0, 90], [90, 0], [0, 0]) },
    'duplicate-points short-segment',
    77,
  ],
  [
    'second and fourth close',
    { vertices: at([0, 0], [50, 50], [99, 0], [50, 49.7]) },
    'points-too-close',
    92,
  ],
  ['two sides crossed', { vertices: at([0, 0], [90, 90], [90, 0], [0, 30]) }, 'crossed-perimeter', 75],
  [
    'a vertex measured to 3 m',
    { vertices: square.map((vertex, i) => (i > 0 ? vertex : { ...vertex, hrms: 3.04 })) },
    'precision-limit gnss-quality',
    70,
  ],
  ['first and last close', { vertices: at([0, 0], [0, 90], [90, 0], [0.3, 0]) }, 'short-segment', 92],
  ['no coordinates', { vertices: [...square.slice(1), testPoint(0, 0, fixed)] }, 'invalid-coords', 80],
  [
    'a drawing that begins at its own corner',
    { vertices: square.map((vertex) => ({ ...vertex, e: vertex.e - 500_000, n: vertex.n - 8_000_000 })) },
    '',
    100,
  ],
  ['no heights', { vertices: square.map((vertex) => ({ ...vertex, h: 0 })) }, 'missing-altitude', 95],
  [
    'neighbours and system missing',
    { confrontantes: ['', ' ', 'x', 'x'], coordSystem: ' ' },
    'missing-coordsystem empty-confrontantes',
    87,
  ],
  ['a zone that nobody named', { isZoneGuessed: true }, 'guessed-zone', 92],
  ['an identity without content', { company: { usarLogoNosDocumentos: true } }, 'white-label-incomplete', 95],
])('%s', (_, project, ids, score) => {
  const report = diagnose(project);
  // Errors come before warnings, and within each the order is that of the checks. The full string
  // is compared, so a side effect of a change has to be listed in its row.
  expect(problems(report)).toBe(ids);
  expect(report.score).toBe(score);
});

// A row without a title expects no warning. Traced or walked vertices cost 25, even when mixed
// with measured ones; registry and divided ones cost 8.
test.each<[VertexSource[], string | undefined, number]>([
  [['typed'], undefined, 100],
  [['file'], undefined, 100],
  [['measured', 'file'], undefined, 100],
  [['traced'], 'Perímetro sem levantamento topográfico próprio', 75],
  [['measured', 'walked'], 'Parte dos vértices sem levantamento topográfico próprio', 75],
  [['registry'], 'Perímetro sem levantamento topográfico próprio', 92],
  [['measured', 'divided'], 'Parte dos vértices sem levantamento topográfico próprio', 92],
])('ground whose vertices are %j is not approved as a survey', (sources, title, score) => {
  const vertices = square.map(({ e, n }, i) => {
    // The sources repeat around the ring, so ['measured', 'walked'] makes every second vertex a
    // walked one.
    const source = valueAround(sources, i);
    // Only measured vertices get quality values. The others have a height, so that no altitude
    // warning mixes with the one under test.
    return testPoint(e, n, source === 'measured' ? fixed : { h: 700, source });
  });
  const report = diagnose({ vertices });
  expect(report.warnings.map((item) => item.title)).toEqual(title ? [title] : []);
  expect(report.score).toBe(score);
  // Having no warnings is not yet a verified precision: the clearance has to say so, also where
  // measured vertices alternate with those from a file.
  if (!title) expect(report.clearance).toContain('A precisão da medição não foi verificada');
});

test('an error leads to the step that corrects it', () => {
  // The last vertex repeats the first, so the error has to be found across the closing side of the
  // ring.
  const vertices = at([0, 0], [0, 90], [90, 0], [0, 0]);
  const { errors } = diagnose({ vertices, info: { tecnico: '' } });
  // The repeated vertex comes first because its check runs before the one for the technician.
  expect(errors.map(({ mendAt }) => mendAt)).toEqual(['order-vertices', 'property-info']);
});

// Too few vertices cost 25 and the three missing names 30, and the remaining faults take the sum
// far enough that the score has to stop at 0.
test('everything wrong at once scores 0, not less', () => {
  const report = diagnose({
    vertices: [testPoint(0, 0), testPoint(0, 0)],
    info: emptyPropertyInfo,
    confrontantes: ['', ''],
    coordSystem: '',
  });
  expect(report).toMatchObject({ score: 0, status: 'fix' });
});

test.each<[string, Partial<SurveyPoint>[], string, string]>([
  [
    'float with a high PDOP',
    [{ solution: 'Float', pdop: 6.24 }],
    'gnss-quality',
    '1 ponto sem solução Fixo · PDOP médio elevado: 6,2',
  ],
  [
    'imprecise, in the words of a receiver',
    [{ solution: 'DGPS', hrms: 0.08 }],
    'gnss-quality',
    '1 ponto sem solução Fixo · HRMS médio: 8,0 cm',
  ],
  [
    'a vertical precision alone',
    [{ solution: 'Desconhecido', vrms: 3 }],
    'gnss-quality',
    'VRMS médio: 300,0 cm',
  ],
  [
    'imprecise in height',
    Array(4).fill({ solution: 'Fixo', hrms: 0.01, vrms: 0.6 }),
    'gnss-quality',
    'VRMS médio: 60,0 cm',
  ],
  [
    'a mean exactly at the limit',
    Array(3).fill({ solution: 'Fixo', pdop: 5, hrms: 0.05, vrms: 0.08 }),
    'gnss-fixed',
    '3 de 4 pontos com solução Fixo | PDOP: 5,0 | HRMS: 5,0 cm',
  ],
  [
    'a SIGEF spreadsheet, which states no solutions',
    Array(3).fill({ solution: 'Desconhecido', pdop: 0, hrms: 0.03 }),
    'gnss-fixed',
    'Solução não informada em 3 pontos | HRMS: 3,0 cm',
  ],
  [
    'a list that states the solution alone',
    Array(3).fill({ solution: 'Fixo' }),
    'gnss-fixed',
    '3 de 4 pontos com solução Fixo | HRMS não informado',
  ],
  [
    'a base station, whose position was given to it',
    [{ solution: 'Base', hrms: 1.2 }, ...Array(3).fill({ solution: 'Fixo', hrms: 0.01 })],
    'gnss-fixed',
    'Todos os pontos com solução Fixo | HRMS: 1,0 cm',
  ],
  [
    'a total station',
    Array(4).fill({ solution: 'Desconhecido', hrms: 0.01, positioningMethod: 'PT1' }),
    'gnss-unknown',
    'O levantamento não traz dados de qualidade GNSS.',
  ],
  [
    'the word that points without a record are given',
    [{ solution: 'Autônomo' }],
    'gnss-unknown',
    'O levantamento não traz dados de qualidade GNSS.',
  ],
])('GNSS: %s', (_, qualities, id, detail) => {
  // Spreading the missing entry of a short list adds nothing, so such a vertex has only its
  // height.
  const vertices = square.map(({ e, n }, i) => testPoint(e, n, { h: 1, ...qualities[i] }));
  expect(detailOf(diagnose({ vertices }), id)).toBe(detail);
});

test('the declared area is compared with the measured one', () => {
  // Returns only the findings about the declared area, as a list, so that "no finding" can be
  // expected as an empty one.
  const compare = (areaDeclared: string) =>
    [diagnose({ info: { areaDeclared } })].flatMap(({ warnings, approved }) =>
      [...warnings, ...approved].filter(({ id }) => id.startsWith('declared-area')),
    );
  // The square measures 10.000 m².
  expect(compare('')).toEqual([]);
  // Read as 9,800 m²: 10,000 / 9,800 - 1 is about 2 %, within the tolerance of 5 %.
  expect(compare('9.800')).toMatchObject([{ severity: 'ok', title: 'Área declarada × calculada' }]);
  // The pattern leaves no room for a sign: a difference that rounds to zero is expected without
  // one.
  expect(compare('10000,1')).toMatchObject([{ detail: expect.stringMatching(/Diferença: 0,00 %$/) }]);
  // Read as hectares, so 8,000 m²: 10,000 / 8,000 - 1 = 0.25, which is over the tolerance.
  expect(compare('0,8')).toMatchObject([
    { severity: 'warning', detail: expect.stringMatching(/^Declarada: 0,8 ha .*\+25,00 %$/) },
  ]);
});

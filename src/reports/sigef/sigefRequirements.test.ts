/*
 * Checks which facts the SIGEF spreadsheet demands and how the gaps are worded. describeSurvey
 * builds a context and puts codes on its vertices and sides, listWants runs
 * checkSigefOdsRequirements and flattens the answer into short lines, and a table of cases
 * compares those lines. The later tests cover the refusal in buildSigefOds and the texts made from
 * the check's result.
 */
import { describe, expect, test } from 'vitest';
import { buildDocumentContext, type DocumentContext } from '../../core/memorial/documentContext';
import { emptySigefData, type SigefData } from '../../core/records';
import {
  buildTestModel,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../documents/surveys.testkit';
import { buildTestContext } from '../reports.testkit';
import { buildSigefOds, type SigefOdsOptions, SigefOdsPendingError } from './sigefOds';
import {
  buildSigefPendingText,
  checkSigefOdsRequirements,
  describeSigefIssue,
  listPendingItems,
} from './sigefRequirements';

/**
 * Enough for a sound survey to pass; sncr is empty because the check doesn't demand it.
 */
const complete: SigefData = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };

interface SurveyFacts {
  /**
   * Five when left out, so lists of codes in the cases below are complete with five entries.
   */
  vertexCount?: number;
  coordinateSystem?: string;
  /** On a grid of its own, as a total station's. */
  isLocal?: true;
  /**
   * By vertex index. An undefined entry clears the method, and vertices past the end of the list
   * keep what they have.
   */
  methods?: (string | undefined)[];
  /**
   * By side index, where side i starts at vertex i.
   */
  boundaryTypes?: (string | undefined)[];
}

/**
 * For a local grid only the centroid is moved; the vertices keep their coordinates.
 */
function describeSurvey({ vertexCount = 5, coordinateSystem, isLocal, methods, boundaryTypes }: SurveyFacts) {
  const polygon = buildTestModel(vertexCount);
  const context = buildDocumentContext({
    polygon: isLocal ? { ...polygon, centroid: { e: 1000, n: 2000 } } : polygon,
    info: testPropertyInfo,
    companyInfo: plainCompanyInfo,
    parsedData: {
      info: {
        name: '',
        coordinateSystem: coordinateSystem ?? testCoordinateSystem,
        distanceUnit: 'm',
      },
      points: [],
      format: 'LS7',
    },
  });
  // Codes are set on the finished context, so the check meets them exactly as the case spells
  // them, small letters and spaces included.
  methods?.forEach((method, i) => {
    context.vertices[i]!.positioningMethod = method;
  });
  boundaryTypes?.forEach((type, i) => {
    context.segments[i]!.boundaryType = type;
  });
  return context;
}

/** The check's answer as short lines: missing labels, then issues. */
function listWants(context: DocumentContext | undefined, sigef?: SigefData, options?: SigefOdsOptions) {
  // Missing fields show their label, issues their raw key with its index, so a case can tell the
  // two kinds apart.
  const { pronto, faltando, issues } = checkSigefOdsRequirements(context, sigef, options);
  const wants = [
    ...faltando.map(({ label }) => label),
    ...issues.map(({ campo, motivo }) => `${campo}: ${motivo}`),
  ];
  // Runs for each case: pronto must be true exactly when nothing is missing or wrong.
  expect(pronto).toBe(wants.length === 0);
  return wants;
}

describe('what the SIGEF spreadsheet still wants', () => {
  // A single space, to show that a blank answer counts as none.
  const noMethod = { ...complete, metodoPosicionamento: ' ' };
  const noType = { ...complete, tipoLimite: '' };
  const oneMethodEach = ['PG3', 'PG3', 'PG3', 'PG3', 'PG3'];
  // Each row holds a title, the survey, the answers and the exact lines expected, in order.
  // Methods and types differ when some are lacking: as soon as one vertex has a method, each
  // vertex without one is named (P2 and P4), while four types for five sides ask for one general
  // "Tipo de limite". PG10 shows that a code must match whole, not just begin like PG1. The pair
  // 189 and 190 marks the limit of the sheet.
  test.each<[string, SurveyFacts, SigefData, string[]]>([
    ['nothing', {}, complete, []],
    ['a method of each vertex is enough', { methods: oneMethodEach }, noMethod, []],
    [
      'a method for the vertices without one',
      { methods: ['PG3', undefined, 'PG1', ' ', 'PG3'] },
      noMethod,
      [
        'metodoPosicionamento[1]: obrigatório para o vértice P2',
        'metodoPosicionamento[3]: obrigatório para o vértice P4',
      ],
    ],
    ['one method for all', {}, noMethod, ['metodoPosicionamento: obrigatório (código SIGEF, ex.: PG6)']],
    [
      'a method that SIGEF knows',
      {},
      { ...complete, metodoPosicionamento: 'PG10' },
      ['metodoPosicionamento: código SIGEF inválido: "PG10"'],
    ],
    ['a type of each side is enough', { boundaryTypes: ['LA1', 'LN6', 'LA2', 'LA1', 'LA7'] }, noType, []],
    ['a type for all sides', { boundaryTypes: ['LA1', 'LA1', 'LA1', 'LA1'] }, noType, ['Tipo de limite']],
    [
      'a type that SIGEF knows',
      { boundaryTypes: [undefined, 'cerca'] },
      complete,
      ['tipoLimite[1]: código SIGEF inválido: "cerca"'],
    ],
    [
      'no capitals, as a sheet that was filled by hand has none',
      { methods: ['pg3', 'PG3', ' pg1', 'PG3', 'PG3'], boundaryTypes: ['la1', 'ln6'] },
      { ...complete, tipoLimite: 'la2' },
      [],
    ],
    ['the registry office', {}, { ...complete, cns: ' ' }, ['CNS do cartório']],
    ['at most 189 vertices', { vertexCount: 189 }, complete, []],
    ['fewer vertices', { vertexCount: 190 }, complete, ['vertices: o modelo comporta até 189 vértices']],
    [
      'coordinates that are what they are said to be',
      { coordinateSystem: 'SIRGAS 2000 Geográficas' },
      complete,
      ['coordSystem: o levantamento está em metros, mas o sistema informado é geográfico'],
    ],
    [
      'coordinates of a zone, also when the file names one',
      { isLocal: true },
      complete,
      ['coordSystem: as coordenadas são locais; o SIGEF só recebe as de um fuso UTM'],
    ],
    [
      'the datum that SIGEF takes',
      { coordinateSystem: 'SAD 69 / UTM zone 22S' },
      complete,
      [
        'coordSystem: o levantamento está em SAD 69; o SIGEF só recebe coordenadas em SIRGAS 2000: converta-as e importe de novo',
      ],
    ],
    ['WGS 84 will do', { coordinateSystem: 'WGS 84 / UTM zone 22S' }, complete, []],
  ])('%s', (_, survey, sigef, wants) => {
    expect(listWants(describeSurvey(survey), sigef)).toEqual(wants);
  });

  test('types given by side win over those of the survey and are checked too', () => {
    // "cerca" on the first side would be refused if it were still read.
    const context = describeSurvey({ boundaryTypes: ['cerca', 'LA1', 'LA1', 'LA1', 'LA1'] });
    // The list covers the first side only; the other four keep LA1 from the survey, so no general
    // type is needed.
    expect(listWants(context, noType, { tipoLimitePorSegmento: ['LA3'] })).toEqual([]);
    // XX displaces a valid LA1 on the second side, hence the index 1 in the issue.
    expect(listWants(context, noType, { tipoLimitePorSegmento: ['LA3', 'XX'] })).toEqual([
      'tipoLimite[1]: código SIGEF inválido: "XX"',
    ]);
  });

  test('without a project and answers', () => {
    // With no context there are no vertices to name, so the method is asked for once, and the
    // minimum of three vertices isn't reported.
    expect(listWants(undefined)).toEqual([
      'CNS do cartório',
      'Tipo de limite',
      'metodoPosicionamento: obrigatório (código SIGEF, ex.: PG6)',
    ]);
  });
});

test('an incomplete spreadsheet is refused before the template is loaded', async () => {
  // If the template were loaded first, this rejection would surface as a plain Error and the
  // instance check below would fail.
  const loadTemplate = () => Promise.reject(new Error('loaded'));
  const failure = await buildSigefOds(describeSurvey({}), emptySigefData, { loadTemplate }).catch(
    (error: unknown) => error,
  );
  expect(failure).toBeInstanceOf(SigefOdsPendingError);
  // The error carries the check's result, from which the missing field can be read by key.
  expect((failure as SigefOdsPendingError).requirements.faltando.map(({ key }) => key)).toContain('cns');
});

// The first case loses its index and gains a label; the second has no label and keeps its key.
test.each([
  ['tipoLimite[3]', 'código SIGEF inválido: "X"', 'Tipo de limite: código SIGEF inválido: "X"'],
  ['cns', 'ausente', 'cns: ausente'],
])('what is wrong with %s reads as the user knows it', (campo, motivo, text) => {
  expect(describeSigefIssue({ campo, motivo })).toBe(text);
});

/**
 * Zero precision and an autonomous solution.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

test('what is said to be wrong is not called missing as well', () => {
  const vertices = buildTestModel(4).vertices.map((vertex) => ({ ...vertex, ...bare }));
  const context = buildTestContext({ polygon: { ...buildTestModel(4), vertices } });
  // describeSigefIssue words the issues only; missing fields come with labels of their own.
  const items = listPendingItems(checkSigefOdsRequirements(context), describeSigefIssue);
  // One line, though the check is given no method at all: a field that has an issue under the same
  // key is dropped from the missing ones.
  expect(items.filter((item) => item.startsWith('Método de posicionamento'))).toEqual([
    'Método de posicionamento: obrigatório (código SIGEF, ex.: PG6)',
  ]);
});

test('an unknown code is told with its vertex or side', () => {
  const polygon = buildTestModel(4);
  // Set on the polygon before the context is built, whereas the side's type is set on the context
  // itself.
  polygon.vertices[0]!.positioningMethod = 'RTK';
  const context = buildTestContext({ polygon });
  context.segments[2]!.boundaryType = 'Cerca';
  const given = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };
  // The place in brackets comes from lugar, since the reason names only the code. Side 2 joins the
  // vertices at 2 and (2 + 1) % 4 = 3, which are P3 and P4.
  expect(listPendingItems(checkSigefOdsRequirements(context, given), describeSigefIssue)).toEqual([
    'Método de posicionamento: código SIGEF inválido: "RTK" (vértice P1)',
    'Tipo de limite: código SIGEF inválido: "Cerca" (lado P3–P4)',
  ]);
});

test('the pending list as a file', () => {
  // Without an error the list follows the title directly, after one empty line.
  expect(buildSigefPendingText(['CNS do cartório', 'vertices: poucos'])).toBe(
    `PLANILHA SIGEF — PENDÊNCIAS

Campos faltantes ou inválidos:
  • CNS do cartório
  • vertices: poucos

Complete os dados na seção "Planilha SIGEF ODS" na tela de Exportação e gere novamente.`,
  );
  // With an error and no items, the error line stands alone between two empty lines.
  expect(buildSigefPendingText([], 'sem modelo').split('\n').slice(1, 4)).toEqual([
    '',
    'Erro ao gerar: sem modelo',
    '',
  ]);
});

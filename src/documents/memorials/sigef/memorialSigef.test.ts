/*
 * Pins the wording of the SIGEF memorial as text and as a page, and the cases in which it is
 * refused. The cases build a small survey model, change vertices, segments or property facts, and
 * turn the result into a document context through `buildContext`. That context goes to the
 * readiness check or to a renderer, in several cases with the user's SIGEF answers narrowed first
 * by `pickMemorialSigefData`. Changes to a model come before `buildContext`, so the context is
 * computed from the changed survey.
 */
import { expect, test } from 'vitest';
import { formatArea, formatCoordinate, formatDecimal, formatDistance } from '../../../core/format/format';
import { buildDocumentContext } from '../../../core/memorial/documentContext';
import {
  emptySigefData,
  type MemorialModel,
  type PropertyInfo,
  type SurveyPoint,
} from '../../../core/records';
import { parseCoordinateSystem } from '../../../core/systems/systemText';
import {
  buildTestModel,
  fullCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../surveys.testkit';
import {
  formatSigefCoordinateSystem,
  renderMemorialSigefHtml,
  renderMemorialSigefText,
} from './memorialSigef';
import {
  checkMemorialSigefReadiness,
  findPositioningMethod,
  MemorialSigefPendingError,
  pickMemorialSigefData,
} from './memorialSigefReadiness';

/**
 * Overrides in `info` win over the test property because they are spread last; a field left out
 * keeps its filled-in value. The survey points are the polygon's own vertices, so a change made to
 * a vertex before the call shows in both.
 */
function buildContext(
  polygon: MemorialModel,
  info: Partial<PropertyInfo> = {},
  coordinateSystem = testCoordinateSystem,
) {
  return buildDocumentContext({
    polygon,
    info: { ...testPropertyInfo, ...info },
    companyInfo: fullCompanyInfo,
    parsedData: {
      info: { name: 'Levantamento', coordinateSystem, distanceUnit: 'm' },
      points: polygon.vertices,
      format: 'LS7',
    },
  });
}

// The whole text is compared line by line, so a line that is added, lost or moved fails the test.
// Labels carry their padding here: values start after 19 characters among the property's facts and
// after 24 among the areas, as with `Comarca:` and its eleven blanks.
test('the text holds its lines in fixed columns', () => {
  const model = buildTestModel(3);
  const [first, second, third] = model.vertices;
  const [a, b, c] = model.segments;
  const rule = '─'.repeat(70);
  const at = (point: { e: number; n: number }) =>
    `de coordenadas E ${formatCoordinate(point.e)} m e N ${formatCoordinate(point.n)} m`;
  // A side ends at `toLabel`; the caller adds the coordinates, because the last side puts "ponto
  // inicial desta descrição" between the two.
  const way = (side = a!) =>
    `Deste, segue confrontando com ${side.confrontante}, com azimute de ${side.azimuthDMS} e distância de ${formatDistance(side.distance)}, até o vértice ${side.toLabel}`;
  // Widths of 10, 17, 17 and 10 with one blank between neighbours give 57 characters, the length
  // of the rule expected under the table's head.
  const row = (label: string, point = first!) =>
    `${label.padEnd(10)} ${formatCoordinate(point.e).padStart(17)} ${formatCoordinate(point.n).padStart(17)} ${formatDecimal(point.h, 3).padStart(10)}`;
  expect(renderMemorialSigefText(buildContext(model)).split('\n')).toEqual([
    'MEMORIAL DESCRITIVO',
    'Padrão INCRA/SIGEF',
    '',
    rule,
    '',
    'IDENTIFICAÇÃO DO IMÓVEL',
    '',
    'Imóvel:            Fazenda Boa Esperança',
    'Proprietário:      Maria Aparecida de Souza',
    'CPF/CNPJ:          123.456.789-09',
    'Matrícula:         12.345',
    'Município/UF:      Goiânia/GO',
    'Comarca:           Goiânia',
    'Tipo de Serviço:   Georreferenciamento de Imóvel Rural',
    '',
    rule,
    '',
    'DADOS TOPOGRÁFICOS',
    '',
    `Área calculada:         ${formatArea(model.area)}`,
    'Área declarada:         400.000 m²',
    `Perímetro calculado:    ${formatDistance(model.perimeter)}`,
    'Sistema de Coordenadas: SIRGAS 2000, Projeção UTM, Zona 22S, MC -51°',
    'Método de Posicionamento: GNSS = RTK/PPK (solução Fixo)',
    '',
    rule,
    '',
    'DESCRIÇÃO DO PERÍMETRO',
    '',
    `Inicia-se a descrição deste perímetro no vértice P1, ${at(first!)}, situado no imóvel denominado "Fazenda Boa Esperança", Município de Goiânia, Estado de GO.`,
    '',
    `${way(a)}, ${at(second!)};`,
    '',
    `${way(b)}, ${at(third!)};`,
    '',
    `${way(c)}, ponto inicial desta descrição, ${at(first!)}, encerrando assim a descrição deste perímetro.`,
    '',
    rule,
    '',
    'QUADRO DE COORDENADAS DOS VÉRTICES',
    '',
    'Vértice                E (m)             N (m)   Alt. (m)',
    '─'.repeat(57),
    row('P1', first!),
    row('P2', second!),
    row('P3', third!),
    '',
    rule,
    '',
    'RESPONSÁVEL TÉCNICO',
    '',
    'Goiânia, 05 de março de 2027.',
    '',
    '',
    '_'.repeat(40),
    'João Batista Ferreira',
    'CREA/CFT: 12345/D-GO    ART/TRT: 1020230012345',
    'Responsável Técnico',
  ]);
});

// A single blank in `comarca` counts like the empty `tipoServico`: both lines disappear. `Código
// INCRA:` has 13 characters, so six blanks bring its value to column 19, and `Área declarada:`
// with 15 takes nine to reach 24.
test('lines of absent facts are left out, a parcel’s own unit is not doubled, a long code widens its column', () => {
  const context = buildContext(buildTestModel(3, { nameOf: sigefVertexName }), {
    comarca: ' ',
    tipoServico: '',
    dataLaudo: '',
    areaDeclared: '12,5 ha',
    codigoIncra: '950.123.456.789-0',
  });
  const text = renderMemorialSigefText(context);
  expect(text).not.toMatch(/Comarca|Tipo de Serviço/);
  expect(text).toMatch(/^Código INCRA: {6}950\.123\.456\.789-0$/m);
  expect(text).toMatch(/^Área declarada: {9}12,5 ha$/m);
  // With the date empty the place stands alone and still gets its full stop, without a comma.
  expect(text).toMatch(/^Goiânia\.$/m);
  const lines = text.split('\n');
  const head = lines.findIndex((line) => line.startsWith('Vértice '));
  // Head, rule and three rows make the five lines.
  const table = lines.slice(head, head + 5);
  expect(table[2]).toMatch(new RegExp(`^DMW7-M-0102 {7,}${formatCoordinate(context.vertices[0]!.e)}`));
  // The 11 characters of `DMW7-M-0102` exceed the 10 of the first column, so head, rule and rows
  // all grow from 57 to 58 and stay aligned.
  expect(table.map(({ length }) => length)).toEqual(Array(5).fill(58));
});

// The check keeps two lists: labels of property fields to fill in, and reasons that lie in the
// survey itself. A CREA of one blank counts as missing. In the last case the vertices stay as
// built, and a centroid at E 1000, N 2000 is enough to have the coordinates taken as local.
test.each([
  ['two vertices', buildContext(buildTestModel(2)), [], ['mínimo de 3 vértices para descrever o perímetro']],
  [
    'no technician',
    buildContext(buildTestModel(4), { tecnico: '', crea: ' ', art: '' }),
    ['Responsável Técnico (RT)', 'CREA/CFT', 'ART/TRT'],
    [],
  ],
  [
    'another datum',
    buildContext(buildTestModel(4), {}, 'Córrego Alegre / UTM zone 22S'),
    [],
    [
      'o levantamento está em Córrego Alegre; o SIGEF só recebe coordenadas em SIRGAS 2000: converta-as e importe de novo',
    ],
  ],
  [
    "a total station's own grid",
    buildContext({ ...buildTestModel(4), centroid: { e: 1000, n: 2000 } }),
    [],
    ['as coordenadas são locais; o SIGEF só recebe as de um fuso UTM'],
  ],
])('with %s the memorial is refused and says why', (_, context, missing, reasons) => {
  const readiness = checkMemorialSigefReadiness(context);
  expect(readiness.faltando.map((field) => field.label)).toEqual(missing);
  expect(readiness.issues.map((issue) => issue.motivo)).toEqual(reasons);
  // Both renderers must refuse; the first check pins the error's class, the second its message.
  expect(() => renderMemorialSigefText(context)).toThrow(MemorialSigefPendingError);
  expect(() => renderMemorialSigefHtml(context)).toThrow('há campos obrigatórios pendentes');
});

// `unchosen` is the method read from the vertices while the user has picked none. An empty or
// typed solution yields no method, unchanged test vertices yield the fixed one, and a choice of
// PG1 is what gets printed in all three cases.
test.each([
  ['without a solution', { solution: '' }, undefined],
  ['that were typed', { solution: 'Manual', pdop: 0, hrms: 0, vrms: 0 }, undefined],
  ['with a fixed solution', {}, 'GNSS = RTK/PPK (solução Fixo)'],
])('for vertices %s the memorial names the method that the user chose for SIGEF', (_, change, unchosen) => {
  const model = buildTestModel(3);
  for (const vertex of model.vertices) Object.assign(vertex, change);
  const context = buildContext(model);
  expect(findPositioningMethod(checkMemorialSigefReadiness(context))).toBe(unchosen);
  // Unanswered SIGEF fields are dropped, so an untouched form yields an empty object.
  expect(pickMemorialSigefData(context, emptySigefData)).toEqual({});
  const provided = pickMemorialSigefData(context, { ...emptySigefData, metodoPosicionamento: 'PG1' });
  expect(renderMemorialSigefText(context, provided)).toContain('Método de Posicionamento: PG1\n');
});

// A vertex's own method outranks the chosen PG1, which fills in just for the vertex without one.
// Methods are named once, in the order in which they first occur: PG6, PA1, PG6 becomes "PG6 e
// PA1".
test.each([
  [['PG6', 'PA1', 'PG6'], 'PG6 e PA1'],
  [['PG6', '', 'PA1'], 'PG6, PG1 e PA1'],
])('vertices with the methods %j have these in the memorial, as in the spreadsheet', (own, methods) => {
  const model = buildTestModel(3);
  model.vertices.forEach((vertex, i) => {
    vertex.positioningMethod = own[i];
  });
  const context = buildContext(model);
  const provided = pickMemorialSigefData(context, { ...emptySigefData, metodoPosicionamento: 'PG1' });
  expect(renderMemorialSigefText(context, provided)).toContain(`Método de Posicionamento: ${methods}\n`);
});

// Each case gives the changes to the three vertices, then the method expected without a choice and
// with PG6 chosen. Two static points and one PPP point give "PG1 e PG9" whatever the user picked.
// One RTK word among three vertices leaves the general "GNSS", while total-station points are
// named beside the chosen method.
test.each<[Partial<SurveyPoint>[], unchosen: string, asPG6: string]>([
  [[{ methodWord: 'Estático' }, { methodWord: 'Estático' }, { methodWord: 'PPP' }], 'PG1 e PG9', 'PG1 e PG9'],
  [
    [{ methodWord: 'RTK' }, { methodWord: 'RTK' }, { solution: 'Base' }],
    'GNSS = RTK (solução Fixo)',
    'PG6 (exceto a base)',
  ],
  [[{ methodWord: 'RTK' }, {}, {}], 'GNSS', 'PG6'],
  [
    [{ methodWord: 'RTK' }, { methodWord: 'RTK' }, { methodWord: 'Irradiação', solution: 'Desconhecido' }],
    'RTK e estação total',
    'PG6 e estação total',
  ],
  [[{}, {}, { solution: 'Base' }], 'GNSS = RTK/PPK (solução Fixo)', 'PG6 (exceto a base)'],
])('the memorial believes what the list says of %j', (changes, unchosen, asPG6) => {
  const model = buildTestModel(3);
  // An empty change leaves the test vertex as it was built.
  for (const [i, vertex] of model.vertices.entries()) Object.assign(vertex, changes[i]);
  const context = buildContext(model);
  const methodWith = (metodoPosicionamento: string) =>
    findPositioningMethod(
      checkMemorialSigefReadiness(
        context,
        pickMemorialSigefData(context, { ...emptySigefData, metodoPosicionamento }),
      ),
    );
  expect([methodWith(''), methodWith('PG6')]).toEqual([unchosen, asPG6]);
});

const traced = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0, source: 'traced' } as const;

// `slice` copies the array but not the vertices, so the changes land in the model. PG3 is chosen
// in both cases and must not appear: three traced vertices get a sentence about the whole, one
// gets a sentence that parts measured from traced.
test.each([
  [3, 'coordenadas traçadas sobre imagem de satélite, sem medição em campo'],
  [
    1,
    'coordenadas em parte obtidas por levantamento georreferenciado e em parte traçadas sobre imagem de satélite, sem medição em campo',
  ],
])('with %i of 3 vertices traced the memorial names no method of the field for them', (count, method) => {
  const model = buildTestModel(3);
  for (const vertex of model.vertices.slice(0, count)) Object.assign(vertex, traced);
  const context = buildContext(model);
  const provided = pickMemorialSigefData(context, { ...emptySigefData, metodoPosicionamento: 'PG3' });
  expect(renderMemorialSigefText(context, provided)).toContain(`Método de Posicionamento: ${method}\n`);
});

// The central meridian follows from the zone: 22 × 6 − 183 = −51, and zone 23 gives −45. A datum
// that the text does not name is left out without a stray comma, and a text that names no known
// system comes back as typed.
test.each([
  ['SIRGAS 2000 / UTM zone 22S', 'SIRGAS 2000, Projeção UTM, Zona 22S, MC -51°'],
  ['UTM 23 S', 'Projeção UTM, Zona 23S, MC -45°'],
  ['SIRGAS 2000 geográficas', 'SIRGAS 2000, Coordenadas Geográficas'],
  ['Lat Long', 'Coordenadas Geográficas'],
  ['Local da obra', 'Local da obra'],
])('the system "%s" reads "%s"', (text, label) => {
  expect(formatSigefCoordinateSystem(parseCoordinateSystem(text))).toBe(label);
});

// The property's name is checked in the title and in the body, which are filled separately. The
// apostrophe is expected to stay as it is.
test('the page shows the text with its markup escaped', () => {
  const page = renderMemorialSigefHtml(
    buildContext(buildTestModel(3), { nomeImovel: 'Sítio <b>"São" & d\'Oeste' }),
  );
  expect(page).toContain("— Sítio &lt;b&gt;&quot;São&quot; &amp; d'Oeste</title>");
  expect(page).toContain('Imóvel:            Sítio &lt;b&gt;');
  expect(page).toContain('<header><p>Geo &amp; Terra');
});

// A neighbour of one blank counts as absent. One of three sides is changed, so exactly one
// placeholder may appear; with none, `match` returns null and the check fails too.
test('a side without a neighbour says so instead of leaving a gap', () => {
  const model = buildTestModel(3);
  model.segments[1]!.confrontante = ' ';
  const text = renderMemorialSigefText(buildContext(model));
  expect(text.match(/confrontando com \[CONFRONTANTE\], com azimute/g)).toHaveLength(1);
});

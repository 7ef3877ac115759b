/*
 * Builds small surveys, writes them with buildSigefOds and checks the spreadsheet bytes that come
 * out. Two routes lead back: importOds reads the file as a user's import would, while openSheets
 * unpacks it so that single cells and XML nodes can be compared. Unless a test passes template
 * bytes or a loader of its own, the template is fetched over HTTP, so the template must be served
 * where the tests run.
 */
import { expect, test } from 'vitest';
import { odsNamespaces } from '../../core/files/odsElements';
import { buildDocumentContext } from '../../core/memorial/documentContext';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import type { ImportedBoundary, PropertyInfo, SigefData, SurveyPoint } from '../../core/records';
import {
  buildTestVertices,
  plainCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../documents/surveys.testkit';
import { importOds } from '../../import/sheets/odsImporter';
import { findOdsSheet, parseOdsXml, readOdsCellText, readOdsContentXml, unzipOds } from './odsCells';
import { buildSigefOds } from './sigefOds';

/**
 * PG3 and LA1 answer for the whole survey: they turn up wherever a measured vertex or a side has
 * no code of its own.
 */
const answers: SigefData = {
  cns: '0024237',
  metodoPosicionamento: 'PG3',
  tipoLimite: 'LA1',
  sncr: '950.123.456.789-0',
};

/**
 * Only two neighbour names are given by default, so the third side has none. The first name holds
 * angle brackets, an ampersand and quotes, which must survive being written as XML.
 */
function describeSurvey(
  vertices: SurveyPoint[],
  {
    info = testPropertyInfo,
    coordinateSystem = testCoordinateSystem,
    neighbours = ['Sítio <A> & "B"', 'Rio das Almas'],
  } = {},
  boundaries?: ImportedBoundary[],
) {
  // The same vertices serve as polygon and as parsed points, so the point ids that a boundary
  // names can be found among them.
  return buildDocumentContext({
    polygon: buildMemorialModel(vertices, neighbours, true),
    info,
    companyInfo: plainCompanyInfo,
    parsedData: {
      info: { name: '', coordinateSystem, distanceUnit: 'm' },
      points: vertices,
      format: 'LS7',
      boundaries,
    },
  });
}

const openSheets = (bytes: Uint8Array) => {
  const document = parseOdsXml(readOdsContentXml(unzipOds(bytes)));
  return {
    document,
    identification: findOdsSheet(document, 'identificacao'),
    perimeter: findOdsSheet(document, 'perimetro_1'),
  };
};

// 189 vertices are the most that the sheet takes, so this also covers its last row.
test('the shipped template comes back through the import with every value, blanks staying blank', async () => {
  // Only the vertex at index 1 has a method and sigmas of its own; the others show the fallbacks.
  const vertices: SurveyPoint[] = buildTestVertices(189, { nameOf: sigefVertexName }).map((vertex, i) => ({
    ...vertex,
    ...(i === 1 && { positioningMethod: 'PT4', sigmaE: 0.011, sigmaN: 0.012, sigmaH: 0.021 }),
  }));
  // It runs from vertex 1 to vertex 2, which makes it the second side and so the second boundary
  // that is imported.
  const boundary: ImportedBoundary = {
    fromPointId: vertices[1]!.id,
    toPointId: vertices[2]!.id,
    boundaryType: 'LN1',
    neighborCns: '0012345',
    neighborMatricula: '9.876',
    confrontante: 'Rio das Almas',
  };
  // Municipality and state share one cell, "Sant'Ana-GO", which the import has to split again.
  const info: PropertyInfo = { ...testPropertyInfo, cpfCnpj: '123.456.789-09', municipio: "Sant'Ana" };
  const bytes = await buildSigefOds(describeSurvey(vertices, { info }, [boundary]), answers);
  const imported = importOds(bytes, 'planilha.ods');

  expect(imported.errors).toEqual([]);
  expect(imported.warnings).toEqual([]);
  expect(imported.coordSystem).toBe(testCoordinateSystem);
  expect(imported.points).toHaveLength(189);
  imported.points.forEach((point, i) => {
    // A vertex without sigmas comes back with hrms for both horizontal ones and vrms for the
    // height.
    const { name, e, n, h, hrms, vrms, positioningMethod, sigmaE, sigmaN, sigmaH } = vertices[i]!;
    expect(point).toMatchObject({
      name,
      e,
      n,
      h,
      sigmaE: sigmaE ?? hrms,
      sigmaN: sigmaN ?? hrms,
      sigmaH: sigmaH ?? vrms,
      positioningMethod: positioningMethod ?? 'PG3',
    });
  });
  const [first, second, third] = imported.boundaries!;
  const plain = { boundaryType: 'LA1', neighborCns: undefined, neighborMatricula: undefined };
  expect(first).toMatchObject({ ...plain, confrontante: 'Sítio <A> & "B"' });
  expect(second).toMatchObject({
    boundaryType: 'LN1',
    neighborCns: '0012345',
    neighborMatricula: '9.876',
    confrontante: 'Rio das Almas',
  });
  // The side without a neighbour must come back as undefined, not as an empty text.
  expect(third).toMatchObject({ ...plain, confrontante: undefined });
  expect(imported.prefilledInfo).toEqual({
    proprietario: info.proprietario,
    cpfCnpj: info.cpfCnpj,
    nomeImovel: info.nomeImovel,
    matricula: info.matricula,
    codigoIncra: answers.sncr,
    municipio: "Sant'Ana",
    uf: 'GO',
  });
  expect(imported.importedSigef).toEqual({ cns: answers.cns, sncr: answers.sncr });

  // A name of one space counts as blank, and without municipality and state not even their hyphen
  // may be left in the cell.
  const blank: PropertyInfo = { ...info, nomeImovel: ' ', municipio: '', uf: '' };
  const sparse = importOds(
    await buildSigefOds(describeSurvey(vertices.slice(0, 3), { info: blank }), { ...answers, sncr: '' }),
    'planilha.ods',
  );
  // Blank fields are left out altogether; an empty text under a key would fail here.
  expect(Object.keys(sparse.prefilledInfo!).sort()).toEqual(['cpfCnpj', 'matricula', 'proprietario']);
});

// The central meridian of a UTM zone is 6 × zone − 183: zone 23 gives −45, zone 20 gives −63.
// Without a zone, meridian and hemisphere both stay blank.
test.each([
  ['SIRGAS 2000 / UTM zone 23S', ['UTM', '-45', 'Sul'], 3],
  ['SIRGAS 2000 / UTM zone 20N', ['UTM', '-63', 'Norte'], 3],
  ['SIRGAS 2000', ['UTM', '', ''], 3],
  ['SIRGAS 2000 Geográficas', ['Geográfica', '', ''], 9],
])('the header of a survey in %s', async (coordinateSystem, header, decimals) => {
  // A geographic survey needs degrees here: an easting in metres lies beyond 180 and would be
  // refused before anything is written.
  const vertices = buildTestVertices(3).map((vertex, i) =>
    decimals === 9 ? { ...vertex, e: -49.2612345678 - i / 1000, n: -16.5 + i / 1000 } : vertex,
  );
  const { perimeter } = openSheets(
    await buildSigefOds(describeSurvey(vertices, { coordinateSystem }), answers),
  );
  // Rows and columns count from 0, so row 11 below is row 12 of the spreadsheet, the first with a
  // vertex.
  expect([1, 3, 5].map((column) => readOdsCellText(perimeter, 8, column))).toEqual(header);
  expect(readOdsCellText(perimeter, 11, 1)).toBe(vertices[0]!.e.toFixed(decimals));
});

// PG3 holds for the measured vertex only, the traced one getting PS4 and the divided one PA2. PS1
// holds for all three.
test.each([
  ['PG3', ['PG3', 'PS4', 'PA2']],
  ['PS1', ['PS1', 'PS1', 'PS1']],
])(
  'with %s chosen, measured, traced and computed vertices carry the codes %j',
  async (metodoPosicionamento, codes) => {
    const [first, second, third] = buildTestVertices(3);
    const unmeasured = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };
    const context = describeSurvey([
      first!,
      { ...second!, ...unmeasured, source: 'traced' },
      { ...third!, ...unmeasured, source: 'divided' },
    ]);
    const { perimeter } = openSheets(await buildSigefOds(context, { ...answers, metodoPosicionamento }));
    expect([11, 12, 13].map((row) => readOdsCellText(perimeter, row, 7))).toEqual(codes);
  },
);

test('formula, lists, styles and the rows after the last vertex stay the template’s', async () => {
  // The template is fetched once and handed over as bytes, so that both sides of the comparison
  // start from the same file.
  const reply = await fetch('/document-models/technical-library/SIGEF_PLANILHA_MODELO.ODS');
  const template = new Uint8Array(await reply.arrayBuffer());
  const bytes = await buildSigefOds(describeSurvey(buildTestVertices(4)), answers, {
    templateBytes: template,
  });
  const [before, after] = [template, bytes].map((file) => openSheets(file).document);
  for (const [namespace, name] of [
    [odsNamespaces.table, 'content-validations'],
    [odsNamespaces.office, 'automatic-styles'],
  ] as const) {
    const [kept, written] = [before!, after!].map(
      (document) => document.getElementsByTagNameNS(namespace, name)[0]!,
    );
    expect(written!.isEqualNode(kept!)).toBe(true);
  }
  const formulas = [...after!.getElementsByTagNameNS(odsNamespaces.table, 'table-cell')]
    .map((cell) => cell.getAttributeNS(odsNamespaces.table, 'formula'))
    .filter(Boolean);
  // A12 to A200 are 189 rows, one for each vertex that fits.
  expect(formulas).toEqual(['of:=COUNTA([.A12:.A200])']);
  const rows = [
    ...findOdsSheet(after!, 'perimetro_1').getElementsByTagNameNS(odsNamespaces.table, 'table-row'),
  ];
  // Four vertices take four of the 189 rows; the other 185 must remain a single repeated row.
  expect(rows.at(-1)!.getAttributeNS(odsNamespaces.table, 'number-rows-repeated')).toBe('185');
  // Blanking content.xml on both sides leaves the other entries of the archive, which must be
  // equal.
  const entries = [template, bytes].map((file) => ({ ...unzipOds(file), 'content.xml': undefined }));
  expect(entries[1]).toEqual(entries[0]);
});

test('a template that cannot be had is told in Portuguese', async () => {
  // A web page in place of the archive: loading succeeds, so the error has to come from unpacking.
  const loadTemplate = async () => new TextEncoder().encode('<!doctype html>');
  await expect(
    buildSigefOds(describeSurvey(buildTestVertices(3)), answers, { loadTemplate }),
  ).rejects.toThrow('ODS inválido: não é um arquivo ODS');
});

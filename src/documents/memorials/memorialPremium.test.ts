/*
 * Checks the themed memorial by what can be read from the finished PDF, not by its document
 * definition. The print helper builds the definition from test data, renders it and reads the
 * pages back as text and text items; the tests then look for expected wording, for text faults,
 * and for words or numbers cut at a line's end. The first page read is the cover, so tests on the
 * body take the second page or join the pages. Blanks are dropped before comparing wherever a line
 * break may fall inside the expected text.
 */
import { expect, test } from 'vitest';
import { formatArea, formatCoordinate, formatDecimal, formatDistance } from '../../core/format/format';
import { formatLatitudeDms, formatLongitudeDms } from '../../core/format/formatAngle';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import type { CompanyInfo, PropertyInfo } from '../../core/records';
import { utmToLatLon } from '../../core/systems/utmCoordinates';
import { renderDocumentPdf } from '../../print/pdf/flowPdf';
import type { PlanThemeKey } from '../../print/planThemes';
import { dropBlanks, findTextFaults, joinPages, readPdf } from '../pdf.testkit';
import {
  buildTestModel,
  buildTestOutline,
  buildTestVertices,
  fullCompanyInfo,
  listedPropertyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
  testSignatureDataUrl,
} from '../surveys.testkit';
import { buildMemorialDocDefinition, type MemorialPdfOptions } from './memorialPremium';

/**
 * Each test names just the facts it is about; the rest falls back to a model of four vertices,
 * theme B and the plain company. An empty text is not replaced by a default, which the tests on
 * removed images rely on.
 */
async function print(
  model = buildTestModel(4),
  facts: {
    info?: PropertyInfo;
    company?: CompanyInfo;
    theme?: PlanThemeKey;
    system?: string;
    options?: MemorialPdfOptions;
  } = {},
) {
  const { info = testPropertyInfo, company = plainCompanyInfo, theme = 'B', options } = facts;
  const system = facts.system ?? testCoordinateSystem;
  return readPdf(
    await renderDocumentPdf(buildMemorialDocDefinition(model, info, system, company, theme, options)),
  );
}

test('every vertex and side of the model is printed, in the description and in the tables', async () => {
  const model = buildTestModel(60, { nameOf: sigefVertexName });
  // Long neighbours must not squeeze the columns beside them.
  model.segments.forEach((side, i) => {
    // Changes the model before it is printed. The running number makes each neighbour unique, so a
    // side printed with another side's neighbour fails.
    side.confrontante = `Espólio de José Antônio da Silva Sauro Filho e outros, matrícula ${i + 1}`;
  });
  const pages = await print(model, { company: fullCompanyInfo });
  const text = joinPages(pages);
  model.segments.forEach((side, i) => {
    const { e, n, h } = side.to;
    // The zone is written out here, so the default system must name the same one for the table's
    // angles to match.
    const { lat, lon } = utmToLatLon(e, n, '22S');
    const position = `de coordenadas E ${formatCoordinate(e)} m e N ${formatCoordinate(n)} m`;
    // Of the sixty sides the last, with index 59, leads back to the starting vertex and has a
    // closing phrase of its own.
    const end =
      i < 59 ? `, ${position};` : `, ponto inicial desta descrição, ${position}, encerrando o perímetro.`;
    expect(text).toContain(
      `Deste, segue confrontando com ${side.confrontante}, com azimute de ${side.azimuthDMS} e distância de ${formatDistance(side.distance)}, até o vértice ${side.toLabel}${end}`,
    );
    // A table row is read back as its cells joined by single blanks, so this also fixes the order
    // of the columns.
    expect(text).toContain(
      [
        side.toLabel,
        formatCoordinate(e),
        formatCoordinate(n),
        formatDecimal(h, 3),
        formatLatitudeDms(lat),
        formatLongitudeDms(lon),
      ].join(' '),
    );
    expect(text).toContain(
      `${side.fromLabel} – ${side.toLabel} ${side.azimuthDMS} ${formatDistance(side.distance)} ${side.confrontante}`,
    );
  });
  expect(text).toContain(formatArea(model.area));
  expect(text).toContain(formatDistance(model.perimeter));
  // The cover carries no number but is counted, so the last page's number equals the count of all
  // pages.
  expect(pages.at(-1)!.text).toContain(`Pág. ${pages.length} de ${pages.length}`);
});

// The counts give coordinate tables of one block for 4 and 13 vertices, and of three blocks for 38
// (13, 13 and 12 rows).
test.each<[PlanThemeKey, number]>([
  ['A', 4],
  ['B', 13],
  ['C', 38],
])('theme %s: with long names no text lies over another or leaves the paper', async (theme, count) => {
  for (const company of [plainCompanyInfo, fullCompanyInfo]) {
    const model = buildTestModel(count, { nameOf: sigefVertexName });
    const pages = await print(model, { info: longPropertyInfo, company, theme });
    expect(pages.flatMap(findTextFaults)).toEqual([]);
    expect(dropBlanks(pages[0]!.text)).toContain(dropBlanks(longPropertyInfo.nomeImovel));
    // Also shows that the cover took a single page: a second cover page would have no footer, and
    // so no number.
    expect(pages[1]!.text).toContain('Pág. 2 de');
  }
});

test.each(
  (['A', 'B', 'C'] as const).flatMap((theme) => [
    { theme, name: 'long', property: longPropertyInfo },
    { theme, name: 'short', property: testPropertyInfo },
  ]),
)(
  'the cover of theme $theme has room for two dozen heirs of a property with a $name name',
  async ({ theme, property }) => {
    // Joined by commas they make one very long owner, the text that presses hardest on the cover.
    const heirs = Array.from({ length: 24 }, (_, i) => `José Antônio da Silva Pereira ${i + 1}`);
    const info = { ...property, proprietario: heirs.join(', ') };
    const [cover, next] = await print(buildTestModel(4), { info, company: fullCompanyInfo, theme });
    expect(findTextFaults(cover!)).toEqual([]);
    expect(dropBlanks(cover!.text)).toContain(dropBlanks(info.tecnico));
    // The summary opens the body, so finding it on the second page proves that the cover did not
    // run over.
    expect(next!.text).toContain('Resumo Técnico');
  },
);

// Fourteen rows are the most a block takes. Fifteen need two blocks of at most 8, and twenty-nine
// need three of at most 10; a full block followed by a tiny one would fail.
test.each([
  [14, [14]],
  [15, [8, 7]],
  [29, [10, 10, 9]],
])('%i vertices stand in blocks of %j rows, each under its own header', async (count, blocks) => {
  const text = joinPages(await print(buildTestModel(count)));
  // The text is cut at the table headers. The first piece, all that stands before the first
  // header, is dropped.
  const [, ...parts] = text.split(/Vért\. E \(m\) N \(m\) Alt \(m\) Latitude Longitude/);
  // A western longitude ends in these two characters, so their number is the number of rows under
  // that header.
  expect(parts.map((part) => part.match(/"W/g)!.length)).toEqual(blocks);
});

test('what is missing prints as its placeholder', async () => {
  // A typed blank is no neighbour either.
  const model = buildMemorialModel(buildTestVertices(3), [' ']);
  // Takes its keys from the complete test data, so a field added there is blanked here too.
  const blank = Object.fromEntries(Object.keys(testPropertyInfo).map((key) => [key, ''])) as never;
  const [cover, ...body] = await print(model, {
    info: blank,
    system: 'Local',
    options: { signedAt: 'hoje' },
  });
  const text = joinPages(body);
  expect(cover!.text).toContain('Documento Nº — —, —');
  // One neighbour is a blank and the other two are not given at all; the placeholder is expected
  // for all three sides.
  expect(text.match(/confrontando com \[confrontante\], com azimute/g)).toHaveLength(3);
  // The dash in the neighbour's column is pinned down by what surrounds it: the first side's
  // distance before it and the second side's label after it.
  expect(text).toContain(`${formatDistance(model.segments[0]!.distance)} — P2 – P3`);
  expect(text).toContain('22S · -51°');
  expect(text).toContain('[RESPONSÁVEL TÉCNICO] Responsável Técnico');
  expect(text).toContain('Velunor · Doc. —');
  // A signing time was given, but without a signature picture it must not claim a signature.
  expect(text).not.toContain('Assinado visualmente');
});

test('an image given as an empty text removes the company’s; one not given leaves it', async () => {
  const signedAt = '05/03/2027 10:22';
  const line = `Assinado visualmente no Velunor em ${signedAt}.`;
  const company = { ...plainCompanyInfo, assinaturaDataUrl: testSignatureDataUrl };
  const model = buildTestModel(3);
  expect(joinPages(await print(model, { company, options: { signedAt } }))).toContain(line);
  // The company still has its signature; the empty text in the options has to win over it. If
  // empty were treated like missing, the company's picture would come back.
  const without = await print(model, { company, options: { signedAt, assinaturaDataUrl: '' } });
  expect(joinPages(without)).not.toContain(line);
});

test('a letterhead takes the place of the header band on every page but the cover', async () => {
  const company = { ...plainCompanyInfo, nomeEmpresa: 'Topo Sul', timbreA4DataUrl: testSatelliteDataUrl };
  // Written without blanks because both sides are compared that way, which makes letter spacing
  // and the gap between the two texts irrelevant.
  const band = 'TopoSulMEMORIALDESCRITIVO';
  const [, withLetterhead] = await print(undefined, { company });
  // The same company with an empty letterhead gets the band again, so it is the picture that
  // removes it and not some other fact.
  const [, without] = await print(undefined, { company: { ...company, timbreA4DataUrl: '' } });
  expect(dropBlanks(withLetterhead!.text)).not.toContain(band);
  expect(dropBlanks(without!.text)).toContain(band);
});

// One outline is wide and one is tall, so both directions get to limit the scale. The bar changes
// with it: 50 m at 1:3.550 are about 14 mm on paper, 500 m at 1:38.100 about 13 mm.
test.each([
  [200, 100, 'Escala aprox. 1:3.550 · barra = 50 m'],
  [12, 1800, 'Escala aprox. 1:38.100 · barra = 500 m'],
])('the sketch of %d × %d m states the scale it is drawn in', async (width, height, scale) => {
  const corners = [
    [0, 0],
    [width, 0],
    [width, height],
    [0, height],
  ] as const;
  // Both prints name the same coordinate system. It is the position of the corners that decides
  // which north is stated.
  const model = buildTestOutline(corners, { e: 680_000, n: 8_150_000 });
  expect(joinPages(await print(model))).toContain(`${scale} · norte de quadrícula (UTM)`);
  const local = joinPages(await print(buildTestOutline(corners)));
  expect(local).toContain(`${scale} · norte de quadrícula local`);
});

test('ground traced on a picture is not declared as surveyed, and has no height', async () => {
  // The height is zero because it was never measured, not because the ground lies at sea level.
  const unmeasured = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0, h: 0, source: 'traced' } as const;
  const vertices = buildTestVertices(4).map((vertex) => ({ ...vertex, ...unmeasured }));
  const text = joinPages(await print(buildMemorialModel(vertices, [])));
  expect(text).toContain('traçadas sobre imagem de satélite, sem medição em campo');
  // A height of zero written with three decimals would show up as the second alternative.
  expect(text).not.toMatch(/levantamento georreferenciado|0,000/);
});

test('the area of a very large farm keeps its unit beside it', async () => {
  const [, summary] = await print(buildTestModel(8, { radiusM: 8600 }));
  // A circle of this radius holds some 23 thousand hectares, so the figure has two digits before
  // its thousands point, as the pattern asks. The item must also end in the unit: a unit wrapped
  // to the next line would be an item of its own.
  const [line] = summary!.items.filter(({ text }) => /^\d\d\.\d{3},\d{4}/.test(text));
  expect(line!.text).toMatch(/ ha$/);
});

test('a system with remarks in several brackets is printed with all of them', async () => {
  // The slash becomes a middle dot and the zone word is translated, while both brackets have to
  // survive.
  const system = 'SIRGAS 2000 / UTM (zone 23S) (MC -45)';
  expect(joinPages(await print(undefined, { system }))).toContain('SIRGAS 2000 · UTM (fuso 23S) (MC -45)');
});

test('registrations typed without blanks stay on the paper, each in one piece', async () => {
  const pages = await print(buildTestModel(4), { info: listedPropertyInfo });
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  // A number counts only where a slash or the item's end follows it, and it must lie whole within
  // one item. One split over two lines is not found.
  const printed = pages[1]!.items.flatMap(({ text }) => text.match(/\d\d\.\d{3}(?=\/|$)/g) ?? []);
  for (const number of listedPropertyInfo.matricula.split('/')) expect(printed).toContain(number);
});

test.each<PlanThemeKey>(['A', 'B', 'C'])(
  'theme %s: the cover ends no line within a registration, however many were typed without blanks',
  async (theme) => {
    const numbers = Array.from({ length: 20 }, (_, i) => `12.${340 + i}`);
    const info = { ...testPropertyInfo, matricula: numbers.join('/') };
    const [cover] = await print(undefined, { info, theme });
    // A registration broken at a line's end would come out as two pieces, neither of which is in
    // the list.
    const printed = cover!.items.flatMap(({ text }) => text.split(/[\s/]/));
    expect(printed).toEqual(expect.arrayContaining(numbers));
  },
);

test.each<PlanThemeKey>(['A', 'B', 'C'])(
  'theme %s: the cover breaks no word of the company’s name',
  async (theme) => {
    const company = { ...plainCompanyInfo, nomeEmpresa: 'GEORREFERENCIAMENTO SILVA LTDA' };
    const [cover] = await print(undefined, { company, theme });
    const words = cover!.items.flatMap(({ text }) => text.split(/\s/));
    // A set, because the name may be printed more than once. Any cut piece would either add a
    // second entry or leave the full word missing.
    expect(new Set(words.filter((word) => word.startsWith('GEORR')))).toEqual(
      new Set(['GEORREFERENCIAMENTO']),
    );
  },
);

test('a company whose name is blank counts as one without a name', async () => {
  const company = { ...plainCompanyInfo, nomeEmpresa: '  ' };
  const [cover] = await print(undefined, { company });
  expect(cover!.text).toContain('Velunor');
});

test('a technician typed without a blank pushes nothing off the paper', async () => {
  // Seventy-six letters without a single place to break, so the word has to be divided to fit; the
  // last check therefore compares without blanks.
  const info = { ...testPropertyInfo, tecnico: 'JoãoBatistaFerreira'.repeat(4) };
  const pages = await print(undefined, { info });
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  expect(dropBlanks(joinPages(pages))).toContain(info.tecnico);
});

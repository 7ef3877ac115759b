/*
 * Makes real PDFs of plans and plain memorials from generated surveys, reads them back and checks
 * the text, its position and the number of pages. Expected rows are built with the project's own
 * formatters and row builders, so these tests show that values are printed whole and in order, not
 * that the figures are right.
 */
import { expect, test } from 'vitest';
import { formatArea, formatCoordinate, formatDecimal, formatDistance } from '../core/format/format';
import { renderMemorialText } from '../core/memorial/memorialText';
import type { CompanyInfo, PropertyInfo } from '../core/records';
import { exportMemorialPdf } from './exportMemorials';
import {
  exportPlantaLoteamentoPdf,
  exportPlantaPdf,
  exportPlantaSigefPdf,
  exportSvgPagesPdf,
} from './exportPlans';
import { findTextFaults, joinPages, readPdf } from './pdf.testkit';
import { buildPlanSheetVertexRows } from './plans/sigef/sigefVertexRows';
import {
  buildTestLots,
  buildTestModel,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
} from './surveys.testkit';

/**
 * The inner `svg` closes before the outer one, so a search that stopped at the first closing tag
 * would cut the drawing short.
 */
const sheet = (text: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1190 842" width="1190" height="842"><text x="20" y="40">${text}</text><svg x="5" y="5" width="9" height="9"></svg></svg>`;

test('each text with a drawing becomes a landscape page, the others are left out', async () => {
  const pages = await readPdf(
    await exportSvgPagesPdf([`<!DOCTYPE html><p>${sheet('um')}</p>`, 'sem desenho', sheet('dois')]),
  );
  expect(pages.map((page) => page.text)).toEqual(['um', 'dois']);
  expect(pages[0]!.width).toBeGreaterThan(pages[0]!.height);
  // The drawing is 1190 wide and is scaled to the page: on a page 842 wide, x 20 would land near
  // 14. Precision 0 allows a difference of less than half a point.
  expect(pages[0]!.items[0]!.x).toBeCloseTo((20 / 1190) * pages[0]!.width, 0);
  // With no drawing at all the result is zero bytes, which callers can tell from a PDF by its
  // length.
  expect(await exportSvgPagesPdf(['nada'])).toHaveLength(0);
  expect(await exportPlantaPdf('')).toHaveLength(0);
});

test('the SIGEF plan has the pages it announces and lists every vertex on them', async () => {
  // With 150 vertices the table takes five pages after the plan, hence six sheets in all.
  const model = buildTestModel(150, { nameOf: sigefVertexName });
  const pages = await readPdf(
    await exportPlantaSigefPdf(model, longPropertyInfo, testCoordinateSystem, fullCompanyInfo),
  );
  const [plan, ...table] = pages;
  expect(plan!.text).toContain('Fl. 01/06');
  expect(table.map((page) => page.text.match(/Fl\. \d\d\/\d\d/)![0])).toEqual([
    'Fl. 02/06',
    'Fl. 03/06',
    'Fl. 04/06',
    'Fl. 05/06',
    'Fl. 06/06',
  ]);
  // The table pages are joined first, so a row is found whichever page it falls on.
  const text = joinPages(table);
  for (const { label, azi, dist, lat, lon, e, nn, z } of buildPlanSheetVertexRows(
    model,
    testCoordinateSystem,
  )) {
    expect(text).toContain([label, azi, dist, lat, lon, e, nn, z].join(' '));
  }
  // Comparing with an empty list, not a length, makes a failure show the faults themselves.
  expect(table.flatMap(findTextFaults)).toEqual([]);
  expect(table.at(-1)!.text).toContain(
    `Área total: ${formatArea(model.area)} · Perímetro: ${formatDistance(model.perimeter)}`,
  );
});

test('a subdivision plan states the area of every lot, on further pages where there are many', async () => {
  // Forty lots on 100 by 288 have 28,800 / 40 = 720 m² each, which is the 0,0720 hectares expected
  // in every row.
  const { lots, perimeter } = buildTestLots(5, 8, 100, 288);
  const print = async (count: number) =>
    readPdf(
      await exportPlantaLoteamentoPdf(
        lots.slice(0, count),
        perimeter,
        testPropertyInfo,
        testCoordinateSystem,
      ),
    );
  const [plan, ...table] = await print(40);
  expect(plan!.text).toContain('Fl. 01/03');
  expect(table.map(({ text }) => text.match(/Fl. 0./)![0])).toEqual(['Fl. 02', 'Fl. 03']);
  lots.forEach(({ name, areaM2 }, i) => {
    expect(joinPages(table)).toContain(`${i + 1} ${name} 0,0720 ${formatDecimal(areaM2, 2)}`);
  });
  expect(table.flatMap(findTextFaults)).toEqual([]);
  // Twelve lots need no further page: the list has a single entry, and the sheet announces itself
  // as 01/01.
  expect((await print(12)).map(({ text }) => text.match(/Fl. .{5}/)![0])).toEqual(['Fl. 01/01']);
});

test('sheets that cannot be drawn leave a blank page, not an empty file', async () => {
  const system = testCoordinateSystem;
  // Two vertices enclose no area, and the subdivision below has no lots. Both must still give one
  // page without text, unlike the zero bytes expected when no drawing is passed in.
  const plan = await exportPlantaSigefPdf(buildTestModel(2), testPropertyInfo, system, plainCompanyInfo);
  const lots = await exportPlantaLoteamentoPdf([], [], testPropertyInfo, system);
  for (const bytes of [plan, lots]) expect((await readPdf(bytes)).map((page) => page.text)).toEqual(['']);
});

async function printPlainMemorial(count: number, info: PropertyInfo, company?: CompanyInfo) {
  const model = buildTestModel(count, { nameOf: sigefVertexName });
  // The text is rendered from the same model and facts as the PDF, as the exporter takes it ready
  // made.
  const text = renderMemorialText(model, info, testCoordinateSystem);
  const bytes = await exportMemorialPdf(model, info, testCoordinateSystem, text, company);
  return { model, pages: await readPdf(bytes) };
}

test('the plain memorial prints every vertex and side whole', async () => {
  const { model, pages } = await printPlainMemorial(60, longPropertyInfo, fullCompanyInfo);
  const text = joinPages(pages);
  model.segments.forEach((side, i) => {
    // Side `i` is paired with vertex `i`, so the model must list its sides in the order of the
    // vertices they belong to.
    const { name, e, n, h } = model.vertices[i]!;
    const row = [side.fromLabel, name, formatCoordinate(e), formatCoordinate(n), formatDecimal(h, 3)];
    expect(text).toContain(row.join(' '));
    expect(text).toContain(
      `${side.fromLabel}→${side.toLabel} ${formatDistance(side.distance)} ${side.azimuthDMS} ${side.confrontante}`,
    );
  });
  expect(pages.flatMap(findTextFaults)).toEqual([]);
});

test('its signature stands at the foot of the last page', async () => {
  // Different vertex counts fill the last page to different depths, yet the signature must not
  // move.
  for (const count of [3, 9, 20]) {
    const { pages } = await printPlainMemorial(count, testPropertyInfo);
    // `findLast` takes the lowest match in reading order, in case the same place and date also
    // stand earlier on the page.
    const place = pages.at(-1)!.items.findLast((item) => item.text === 'Goiânia, 05 de março de 2027');
    // Millimetres turned into points: 244 / 25.4 × 72 is about 691.7.
    expect(place!.y).toBeCloseTo(((232 + 12) / 25.4) * 72, 0);
  }
});

// Each row holds the words for the test's name, the company fields to change and whether the
// company's name must be printed.
test.each([
  ['the logo alone', { mostrarNomeComLogo: false }, false],
  ['the logo and the name', { mostrarNomeComLogo: true }, true],
  ['the name, for a logo that cannot be printed', { logoDataUrl: 'data:image/svg+xml,<svg/>' }, true],
])('its head shows %s', async (_, choice, named) => {
  // `choice` is spread last so that it replaces the fields of the full company.
  const { pages } = await printPlainMemorial(3, testPropertyInfo, { ...fullCompanyInfo, ...choice });
  // Only text is compared, so this proves the name is there or not, and says nothing of the logo
  // picture.
  expect(pages[0]!.text.includes(fullCompanyInfo.nomeEmpresa)).toBe(named);
});

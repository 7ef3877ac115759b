/*
 * Prints the analytic table from test surveys and checks the text found on the finished pages.
 * Most tests change one fact of the survey, print it through the shared helper and look for an
 * exact run of words, so they cover column order and placeholders as well as values. The layout
 * tests look for overlapping text and for titles cut off from their tables.
 */
import { expect, test } from 'vitest';
import { formatCoordinate, formatDecimal, formatDistance } from '../core/format/format';
import { formatLatitudeDmsPrecise, formatLongitudeDmsPrecise } from '../core/format/formatAngle';
import { buildMemorialModel } from '../core/memorial/memorialModel';
import { utmToLatLon } from '../core/systems/utmCoordinates';
import { findTextFaults, joinPages } from '../documents/pdf.testkit';
import {
  buildTestModel,
  buildTestVertices,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testSatelliteDataUrl,
} from '../documents/surveys.testkit';
import type { PlanThemeKey } from '../print/planThemes';
import { buildAnalyticTableDocDefinition } from './analyticTable';
import {
  blankPropertyInfo,
  buildTestContext,
  changeVertices,
  printReport,
  type TestReportFacts,
  unmeasured,
} from './reports.testkit';

/**
 * Facts left out come from the test context, so each test names only what it changes. The theme is
 * 'B' unless a test passes another.
 */
const print = (facts: TestReportFacts = {}, theme: PlanThemeKey = 'B') =>
  printReport(buildAnalyticTableDocDefinition(buildTestContext(facts), theme));

test('every vertex and side is printed with the figures of the model', async () => {
  const polygon = buildTestModel(60, { nameOf: sigefVertexName });
  const pages = await print({ polygon, company: fullCompanyInfo });
  const text = joinPages(pages);
  // Segment i starts at vertex i, so fromLabel is also the name in that vertex's row and one loop
  // can check both tables.
  polygon.vertices.forEach(({ e, n, h, pdop, hrms, vrms }, i) => {
    // The expected degrees are worked out from the metres in the test, so they do not depend on
    // what the table computed.
    const { lat, lon } = utmToLatLon(e, n, '22S');
    const { fromLabel, toLabel, distance, azimuthDMS } = polygon.segments[i]!;
    // Joining the cells with single spaces checks that they stand side by side in column order,
    // not merely somewhere in the document.
    expect(text).toContain(
      [
        fromLabel,
        formatCoordinate(e),
        formatCoordinate(n),
        formatDecimal(h, 3),
        formatLatitudeDmsPrecise(lat),
        formatLongitudeDmsPrecise(lon),
        'Fixo',
        formatDecimal(pdop, 2),
        formatDecimal(hrms, 3),
        formatDecimal(vrms, 3),
      ].join(' '),
    );
    // The labels come twice because the segment column "A – B" is followed by separate columns for
    // start and end. Neighbours count from 1, so the side at index 0 belongs to "Fazenda Vizinha
    // 1".
    expect(text).toContain(
      `${fromLabel} – ${toLabel} ${fromLabel} ${toLabel} ${formatDistance(distance)} ${azimuthDMS} Fazenda Vizinha ${i + 1} —`,
    );
  });
  // A hectare is 10,000 m², so 25,000 m² would be expected as 2.5 ha with four decimals.
  expect(text).toContain(
    `${formatDecimal(polygon.area / 10_000, 4)} ha (${formatDecimal(polygon.area, 2)} m²)`,
  );
  // Sixty vertices spread over three pages, and the column titles must be repeated on each of
  // them.
  const header = 'Vértice E (m) N (m) Alt (m) Latitude Longitude Sol. GNSS PDOP HRMS (m) VRMS (m)';
  expect(pages.filter((page) => page.text.includes(header))).toHaveLength(3);
});

// Each theme runs with one vertex count only, so the cases cover three theme and length pairs, not
// every combination.
test.each<[PlanThemeKey, number]>([
  ['A', 4],
  ['B', 13],
  ['C', 29],
])('theme %s: with long names no text lies over another or leaves the paper', async (theme, count) => {
  // The repeated phrase can wrap at its spaces, while the 200 letters at the end offer no place to
  // break and test what happens to an overlong word.
  const neighbour = `${'Espólio de Antônio Carlos Albuquerque de Vasconcelos '.repeat(4)}${'x'.repeat(200)}`;
  const vertices = buildTestVertices(count, {
    nameOf: (i) => `MARCO-DE-CONCRETO-DO-CÓRREGO-${i}-${'W'.repeat(30)}`,
  });
  const polygon = buildMemorialModel(vertices, Array(count).fill(neighbour), true);
  // Both kinds of company data are printed, since the letterhead also takes room on the page.
  for (const company of [plainCompanyInfo, fullCompanyInfo]) {
    const pages = await print({ polygon, info: longPropertyInfo, company }, theme);
    // Comparing with an empty list makes a failure show the faults found on all pages.
    expect(pages.flatMap(findTextFaults)).toEqual([]);
  }
});

test('what is missing prints as its placeholder', async () => {
  // The height is set to 0 because zero counts as not measured. After the two coordinates, seven
  // dashes are expected: height, latitude, longitude, solution, PDOP, HRMS and VRMS. The empty
  // neighbour list gives three sides the "não informado" text.
  const polygon = changeVertices(buildMemorialModel(buildTestVertices(3), []), () => ({
    ...unmeasured,
    h: 0,
  }));
  const text = joinPages(await print({ polygon, info: blankPropertyInfo, system: 'Local' }));
  expect(text).toContain('FUSO / MC — FATOR DE ESCALA (K) — CONVERGÊNCIA MERIDIANA — —');
  expect(text).toMatch(/P1 [\d.,]+ [\d.,]+ — — — — — — —/);
  expect(text.match(/Confrontante não informado —/g)).toHaveLength(3);
  expect(text).toContain('CREA/CFT: — · ART/TRT: — Velunor');
});

test('local coordinates have neither degrees nor a zone, also where the survey names one', async () => {
  // Only the coordinates are replaced, by values far too small for a UTM northing or easting.
  // Height and solution keep their values, so the expected row has dashes for latitude and
  // longitude alone.
  const vertices = [
    [1000, 2000],
    [1000, 2100],
    [1100, 2000],
  ].map(([e, n], i) => ({ ...buildTestVertices(3)[i]!, e: e!, n: n! }));
  const text = joinPages(await print({ polygon: buildMemorialModel(vertices, []) }));
  expect(text).toContain('FUSO / MC — FATOR DE ESCALA (K) — CONVERGÊNCIA MERIDIANA — —');
  expect(text).toMatch(/P1 1\.000,000 2\.000,000 [\d.,]+ — — Fixo/);
});

test('degrees that stand beside metres of another datum name their own', async () => {
  // The first print is the control: with the default system the headings stay plain. Only the
  // second, in SAD 69, must name SIRGAS 2000 beside the degrees.
  expect(joinPages(await print())).toContain('Alt (m) Latitude Longitude');
  const text = joinPages(await print({ system: 'SAD 69 / UTM zone 22S' }));
  expect(text).toContain('Alt (m) Lat. SIRGAS 2000 Long. SIRGAS 2000');
});

test('no solution breaks within its word', async () => {
  // Each of the four rows must hold the word whole, with a space on either side. A word split over
  // two lines would lower the count.
  const polygon = changeVertices(buildTestModel(4), () => ({ solution: 'Desconhecido' }));
  expect(joinPages(await print({ polygon })).match(/ Desconhecido /g)).toHaveLength(4);
});

test('a blank number of the company leaves no label alone', async () => {
  // The registration is a single space rather than empty, so it must be treated as blank. The
  // company name is then followed directly by the next heading.
  const company = { ...plainCompanyInfo, nomeEmpresa: 'Topo Sul', creaEmpresa: ' ' };
  expect(joinPages(await print({ company }))).toContain('Topo Sul IMÓVEL');
});

test('an upright letterhead is not squashed onto the lying page: its own band stays', async () => {
  const company = { ...plainCompanyInfo, nomeEmpresa: 'Topo Sul', timbreA4DataUrl: testSatelliteDataUrl };
  // Sixty vertices ensure a second page, which is the one examined.
  const [, second] = await print({ polygon: buildTestModel(60), company });
  expect(second!.text).toContain('Topo Sul TABELA ANALÍTICA');
});

test('no table title stands alone at the foot of a page', async () => {
  // Each added vertex moves the second table further down, so this range carries its title across
  // the foot of a page.
  for (let count = 14; count <= 24; count += 1) {
    for (const page of await print({ polygon: buildTestModel(count) })) {
      // Matches the title directly before the page footer, with or without the column headings
      // between them. Data rows contain an en dash, which the pattern excludes, so a title
      // followed by at least one row passes.
      expect(page.text).not.toMatch(/Confrontações( Segmento[^–]*)? Velunor Documento/);
    }
  }
});

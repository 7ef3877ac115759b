/*
 * Runs the LandStar importer from report text to parsed result, in a browser because the importer
 * parses with DOMParser. Three fixtures, one for each layout, hold the same survey, so a single
 * list of expected points serves them all. Later tests rewrite or damage a fixture by string
 * replacement and parse it again. They therefore depend on the fixtures' exact markup: a
 * replacement that matches nothing leaves the report as it was.
 */
import { expect, test } from 'vitest';
import { decodeText } from '../../core/files/decodeText';
import { readFixture } from '../fixtures.testkit';
import { parseLandstarNumber } from './landstarHtml';
import { landstarImporter } from './landstarImporter';

/** As typed into the three reports. */
const surveyed = [
  ['M-01', 421537.1234, 8449873.5678, 412.345, 'Fixo', 1.2, 0.011, 0.02, '08:00:30'],
  ['M-02', 422101.0005, 8449790.25, 410.002, 'Fixo', 1.3, 0.013, 0.021, '08:01:30'],
  ['P-03', 422087.75, 8449102.125, 405.5, 'Float', 2.4, 0.45, 0.8, '08:02:30'],
] as const;

const readReport = async (fixture: string) => decodeText(await readFixture(`${fixture}.fixture`));
/**
 * The importer's parse uses only the text, so the file name and the empty options have no effect
 * here.
 */
const read = (text: string) => landstarImporter.parse(text, 'relatorio.html', {});

test.each([
  [
    'landstar7-fichas.html',
    0.97,
    {
      name: 'Fazenda São João da Boa Esperança',
      coordinateSystem: 'SIRGAS 2000 / UTM 22S',
      version: 'LandStar 7',
    },
  ],
  [
    'landstar7-tabela.html',
    0.95,
    {
      name: 'Gleba 2 – Água Boa',
      coordinateSystem: 'SIRGAS 2000 / UTM zone 22S',
      version: '7.3.5',
      operator: 'José Antônio',
    },
  ],
  [
    'landstar8.html',
    0.95,
    {
      name: 'Gleba 2 – Água Boa',
      coordinateSystem: 'SIRGAS 2000 / UTM zone 22S',
      version: '8.1.0',
      operator: 'José Antônio',
    },
  ],
])('reads %s', async (fixture, score, info) => {
  const text = await readReport(fixture);
  // The name ends in .txt to show that the content alone earns the score: the extension is looked
  // at only after both content patterns have failed.
  expect(landstarImporter.canParse(text, 'relatorio.txt')).toBe(score);
  const result = read(text);
  expect(result).toMatchObject({ skipped: [], warnings: [], errors: [], coordSystem: info.coordinateSystem });
  expect(result.info).toEqual({ distanceUnit: 'm', ...info });
  expect(result.points).toEqual(
    surveyed.map(([name, e, n, h, solution, pdop, hrms, vrms, time], i) => ({
      id: `pt_${name}_${i}`,
      name,
      e,
      n,
      h,
      solution,
      pdop,
      hrms,
      vrms,
      date: '2024-05-17',
      time,
      base: 'BASE-1',
    })),
  );
});

test('finds the point tables of an old report whose sections are wrapped', async () => {
  const report = await readReport('landstar7-fichas.html');
  // Each heading now opens a div of its own, so tables under later headings are no siblings of the
  // first one. The first search then finds no point, and the second collects the tables from the
  // heading "Levantar" on.
  const wrapped = report.replaceAll('<font', '</div><div><font').replace('<body>', '<body><div>');
  expect(read(wrapped).points.map((point) => point.name)).toEqual(['M-01', 'M-02', 'P-03']);
});

test('tells eastings from northings by their size', async () => {
  const report = await readReport('landstar7-fichas.html');
  // The question mark holds the place of the first label during the exchange. Replacing x by y
  // directly would make both labels alike, and the last step would turn both back.
  const named = (x: string, y: string) =>
    read(report.replaceAll(`>${x}<`, '>?<').replaceAll(`>${y}<`, `>${x}<`).replaceAll('>?<', `>${y}<`));
  // With the labels exchanged, M-01 is first read as e 8449873.5678 and n 421537.1234. The axes
  // are turned back only because every point shows this pattern.
  expect(named('x', 'y').points).toEqual(read(report).points);
});

test('finds the tables below headings in paragraphs of their own', async () => {
  const report = await readReport('landstar8.html');
  // The heading has no sibling inside its b element, so the table search has to climb through b
  // and p before it meets the table.
  const { points, info } = read(report.replace(/<font.*?<\/font>/g, '<p><b>$&</b></p>'));
  expect(points.map((point) => point.name)).toEqual(['M-01', 'M-02', 'P-03']);
  expect(info?.coordinateSystem).toBe('SIRGAS 2000 / UTM zone 22S');
});

test.each([
  ['812.5', 812.5],
  ['812,5 m', 812.5],
  ['7.456.123,456', 7456123.456],
  ['7,456,123.456 m', 7456123.456],
  ['7.456.123', 7456123],
  ['-0,02', -0.02],
  ['sem', Number.NaN],
  ['12.34.5,6', Number.NaN],
  ['1,234.56.78', Number.NaN],
])('reads the report number "%s"', (text, number) => {
  // toBe compares with Object.is, so an expected NaN matches a NaN result.
  expect(parseLandstarNumber(text)).toBe(number);
});

test('passes over rows that start no point and hands back points it cannot use', async () => {
  const report = await readReport('landstar8.html');
  // Seven cells are one too few for a point, and the row below is the coordinate row of M-02, not
  // a solution row. The reader therefore moves on by one row and stays in step with the groups of
  // three.
  const extraRow = '<tr><td>Nota</td><td>a</td><td>b</td><td>c</td><td>d</td><td>e</td><td>f</td></tr>';
  const shifted = report.replace('<tr><td>M-02', `${extraRow}<tr><td>M-02`).replace('422087.75', 'sem sinal');
  const { points, skipped } = read(shifted);
  expect(points.map((point) => point.name)).toEqual(['M-01', 'M-02']);
  expect(skipped).toEqual([{ name: 'P-03', e: 'sem sinal', n: '8449102.125', h: '405.5' }]);
});

test('a height that cannot be read stays unknown, and is named', async () => {
  for (const fixture of ['landstar7-fichas.html', 'landstar7-tabela.html', 'landstar8.html']) {
    // Only the first match is replaced, which is the height of M-02, whichever decimal mark and
    // unit the layout writes.
    const { points, warnings } = read((await readReport(fixture)).replace(/>410[.,]002[^<]*</, '>—<'));
    expect(points.map(({ h, lacksHeight }) => [h, lacksHeight])).toEqual([
      [412.345, undefined],
      [0, true],
      [405.5, undefined],
    ]);
    expect(warnings.map(({ code, pointName }) => [code, pointName])).toEqual([['MISSING_ALTITUDE', 'M-02']]);
  }
});

test('names a point whose row has lost a cell', async () => {
  const report = await readReport('landstar8.html');
  // The row falls below eight cells, but the solution and quality rows under it still mark it as a
  // point. All three are consumed, so P-03 is read correctly.
  const { points, skipped } = read(report.replace(/(<tr><td>M-02.*?)<td>Tempo<\/td>/, '$1'));
  expect(points.map((point) => point.name)).toEqual(['M-01', 'P-03']);
  expect(skipped).toEqual([{ name: 'M-02' }]);
});

test('a report that breaks off says so, wherever it is cut', async () => {
  for (const fixture of ['landstar7-fichas.html', 'landstar7-tabela.html', 'landstar8.html']) {
    const report = await readReport(fixture);
    const firstPointEnd = report.indexOf('M-02');
    // Cuts start at M-02, so the first point is whole, and end before the closing body tag, whose
    // absence gives the warning.
    for (let length = firstPointEnd; length < report.indexOf('</body'); length += 37) {
      const { points, warnings } = read(report.slice(0, length));
      expect(points.length, `${fixture} cut to ${length}`).toBeGreaterThan(0);
      expect(warnings.map((warning) => warning.code)).toContain('INCOMPLETE_FILE');
    }
  }
});

test.each(['landstar7-fichas.html', 'landstar7-tabela.html', 'landstar8.html'])(
  'a damaged tag loses no point of %s unsaid',
  async (fixture) => {
    const report = await readReport(fixture);
    for (let i = report.indexOf('M-01'); i < report.lastIndexOf('PDOP'); i++) {
      if (!'</>'.includes(report.charAt(i))) continue;
      const { points, skipped, warnings } = read(`${report.slice(0, i)}=${report.slice(i + 1)}`);
      // A point handed back as skipped counts as told; only one missing from both lists needs the
      // warning.
      if (points.length + skipped.length < 3) {
        expect(
          warnings.map(({ code }) => code),
          report.slice(i - 20, i + 20),
        ).toContain('INCOMPLETE_FILE');
      }
    }
  },
);

test('a page that is no report has no points', () => {
  // Without a td cell the page does not count as another program's report, so the general message
  // is thrown, not the advice to export a CSV.
  expect(() => read('<html><body><table class="gridtable"></table></body></html>')).toThrow(
    'Nenhum ponto foi encontrado no relatório LandStar.',
  );
});

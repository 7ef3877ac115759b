/*
 * Checks the import from its innermost step outwards: first how a text's content and file name
 * choose a format, then what importing that text yields, then whole files with their size limits,
 * encodings and damage. Unreadable input is expected to come back as a result with a fatal error,
 * not as an exception. The last tests import fixtures, then damaged and renamed copies of them,
 * and compare cut copies with the points of the intact file.
 */
import { describe, expect, test } from 'vitest';
import { damagedCopies, findResultFault, renamedExtensions } from './damagedCopies.testkit';
import { pickFixture, readFixture } from './fixtures.testkit';
import { isPdfFile } from './formats';
import { detectImporter, importFile, importText } from './importFile';

const codes = (issues: { code: string }[]) => issues.map((issue) => issue.code);

// Content and extension add up: a kml tag gives 0.99 in a .KML file and 0.95 in a .txt, while the
// extension alone gives 0.7. The gpx row begins with a byte order mark and a space, and its
// confidence of 0 still comes with a format.
test.each([
  ['<font class=source_1>', 'a.txt', 'landstar-html', 0.97],
  ['<b>Levantamento</b>', 'a.csv', 'landstar-html', 0.95],
  ['<HTML>', 'a.HTM', 'landstar-html', 0.6],
  ['P1;1;2', 'a.html', 'landstar-html', 0.4],
  ['<kml >', 'a.KML', 'kml', 0.99],
  ['<kml xmlns="x">', 'a.txt', 'kml', 0.95],
  ['P1;1;2', 'a.kml', 'kml', 0.7],
  ['P1;1;2', 'a.asc', 'generic-csv', 0.4],
  ['P1;1;2', 'pontos', 'generic-csv', 0.2],
  ['\uFEFF <gpx>', 'a.gpx', 'landstar-html', 0],
])('takes %s in %s for %s', (text, fileName, format, confidence) => {
  expect(detectImporter(text, fileName)).toMatchObject({ format, confidence });
});

describe('importText', () => {
  test('warns about a format it is not sure of, after everything else', () => {
    // "Total" and "Fim" fill the name column but have no coordinates, so both are left out and
    // counted in one warning. The codes are compared as a whole list, which fixes their order too.
    const { warnings } = importText('P1;500000;7456123;1\nTotal;;;\nFim;;;\n', 'a.csv');
    expect(codes(warnings)).toEqual(['MISSING_QUALITY', 'INCOMPLETE_FILE', 'LOW_CONFIDENCE_FORMAT']);
    expect(warnings[1]?.message).toBe(
      '2 registros do arquivo ficaram de fora por falta de nome ou de coordenadas legíveis: "Total", "Fim".',
    );
    expect(importText('A;B;C\nP1;1;2\n', 'a.csv').warnings).toEqual([]);
    // Named columns leave nothing to guess.
    const named = importText('Nome;E;N;H\nP1;500000;7456123;1\n', 'a.csv');
    expect(codes(named.warnings)).toEqual(['MISSING_QUALITY']);
  });

  test.each([
    [' \r\n ', 'a.csv', 'unknown', 'O arquivo está vazio.'],
    ['# nada', 'a.csv', 'generic-csv', 'O arquivo está vazio ou só contém comentários.'],
    ['<lista></lista>', 'a.xml', 'landstar-html', 'Nenhum ponto foi encontrado no relatório LandStar.'],
    ['<?xml version="1.0"?><gpx></gpx>', 'a.gpx', 'landstar-html', /^Arquivos GPX não são lidos\./],
    [
      '<?xml version="1.0"?>\n<LandXML></LandXML>',
      'a.xml',
      'landstar-html',
      /^Arquivos LandXML e JobXML .* CSV/,
    ],
    ['<?xml version="1.0"?><JOBFile>', 'a.jxl', 'landstar-html', /^Arquivos LandXML e JobXML .* CSV/],
    ['<html><table><tr><td>M01</table></html>', 'a.html', 'landstar-html', /^Este relatório HTML .* CSV/],
    ['*110001+0000000000000M01 81..00+0000000512345678', 'a.txt', 'generic-csv', /arquivo bruto da estação/],
    ['{\n"type": "FeatureCollection"}', 'a.txt', 'generic-csv', /GeoJSON com polígonos são lidos no mapa/],
    [
      '%PDF-1.7\nP1;1;2',
      'a.csv',
      'generic-csv',
      'Não foi possível ler o arquivo. Verifique se o formato está correto.',
    ],
    ['PK\x03\x04\0\0', 'sitio.kml', 'kml', /^Arquivos KMZ não são lidos\. No Google Earth/],
    ['PK\x03\x04\0\0', 'sitio.KMZ', 'generic-csv', /^Arquivos KMZ não são lidos\. No Google Earth/],
    ['PK\x03\x04\0\0', 'pontos.xlsx', 'generic-csv', /Salve a tabela como CSV ou ODS/],
  ])('answers the unreadable text %j with a fatal error', (text, fileName, detectedFormat, message) => {
    const result = importText(text, fileName);
    // toMatchObject compares the length of arrays, so this demands no points at all and exactly
    // one error.
    expect(result).toMatchObject({ detectedFormat, points: [], errors: [{ fatal: true }] });
    // Given a string, toMatch looks for it anywhere in the message; only the patterns that begin
    // with ^ tie it to the start.
    expect(result.errors[0]?.message).toMatch(message);
  });

  test('degrees that lost their signs are no place in Brazil', () => {
    // Brazil reaches a little north of the equator, so latitude 2 with a western longitude passes,
    // while 23 without its sign does not, even when the longitude has kept its own.
    const codesOf = (lat: string, lon: string) =>
      codes(importText(`Ponto;Latitude;Longitude;H\nA;${lat};${lon};1\n`, 'a.csv').warnings);
    expect(codesOf('23,0031', '44,8795')).toContain('COORD_OUTSIDE_BRAZIL');
    expect(codesOf('23,0031', '-44,8795')).toContain('COORD_OUTSIDE_BRAZIL');
    expect(codesOf('2,0031', '-60,8795')).not.toContain('COORD_OUTSIDE_BRAZIL');
    expect(codesOf('-23,0031', '-44,8795')).not.toContain('COORD_OUTSIDE_BRAZIL');
  });

  test('texts lose what fixed-width fields and other systems leave in them', () => {
    // NFD splits each accented letter into a base letter and a combining mark; the expected name
    // has them joined again.
    const name = 'São João'.normalize('NFD');
    expect(importText(`M-01\0\0;500000;7456123;1\n${name};500001;7456123;1\n`, 'a.csv').points).toMatchObject(
      [{ name: 'M-01' }, { name: 'São João' }],
    );
  });

  test('a stretch that was never written takes the lines along that it tore, and is named', () => {
    // Each easting is 500000 plus the index of its line, so a point that was read leads back to
    // the line it came from.
    const lines = Array.from({ length: 60 }, (_, i) => `P${i};${500_000 + i};${7_456_000 + i};1${i};CERCA`);
    const text = `Ponto;E;N;H;Obs\n${lines.join('\n')}\n`;
    const from = text.indexOf('P20;5000');
    // The text keeps its length: 512 characters turn into NUL from the seventh character of P20
    // on. Lines here are 29 characters long with their break, so the gap ends inside P37 and
    // spoils 18 of the 60 lines, leaving 42.
    const torn = `${text.slice(0, from + 6)}${'\0'.repeat(512)}${text.slice(from + 518)}`;
    const { points, warnings } = importText(torn, 'a.csv');
    expect(codes(warnings)).toContain('INCOMPLETE_FILE');
    expect(points.length).toBeLessThan(45);
    // A point pieced together from the two torn ends would not equal the line that its easting
    // names.
    for (const { name, e, n, h } of points) expect(`${name};${e};${n};${h};CERCA`).toBe(lines[e - 500_000]);
  });
});

describe('importFile', () => {
  // An own size property hides the getter of File, so the limits can be tested without allocating
  // megabytes; the content remains one byte.
  const fileOfSize = (name: string, size: number, type = '') =>
    Object.defineProperty(new File(['x'], name, { type }), 'size', { value: size });
  const megabyte = 2 ** 20;

  test.each([
    ['a.PDF', 20, 'O PDF SIGEF excede o limite de 20 MB.'],
    ['a.ods', 20, 'A planilha ODS excede o limite de 20 MB.'],
    ['a.dxf', 30, 'O arquivo DXF excede o limite de 30 MB.'],
    ['a.dwg', 30, 'O arquivo DWG excede o limite de 30 MB.'],
  ])('refuses %s above %i MB', async (name, megabytes, message) => {
    const messagesOf = async (size: number) => (await importFile(fileOfSize(name, size))).errors[0]?.message;
    expect(await messagesOf(0)).toBe('O arquivo está vazio.');
    // At exactly the limit, 20971520 bytes for 20 MB, the file may still fail for its content, so
    // only the limit's message is ruled out. One byte more must bring it.
    expect(await messagesOf(megabytes * megabyte)).not.toBe(message);
    expect(await messagesOf(megabytes * megabyte + 1)).toBe(message);
  });

  // The type is compared in lower case and without its parameters, so "Application/PDF; x=y"
  // counts in spite of the .ods name. A file called "pdf" has no extension and no type to go by.
  test('a media type tells a PDF whatever its name', () => {
    expect(isPdfFile({ name: 'a.ods', type: 'Application/PDF; x=y' })).toBe(true);
    expect(isPdfFile({ name: 'pdf', type: '' })).toBe(false);
  });

  test('reads the accents of a Windows-1252 spreadsheet export', async () => {
    const { points, warnings } = await importFile(await pickFixture('planilha-brasil.csv'));
    expect(points.map((p) => [p.name, p.e, p.n, p.h, p.solution, p.pdop, p.hrms, p.vrms])).toEqual([
      ['ABCD-M-0001', 421537.123, 8449873.568, 412.345, 'Fixo', 1.2, 0.011, 0.02],
      ['ABCD-M-0002', 422101.001, 8449790.25, 410.002, 'Fixo', 1.3, 0.013, 0.021],
      ['ABCD-P-0003', 422087.75, 8449102.125, 405.5, 'Float', 2.4, 0.45, 0.8],
      ['ABCD-V-0004', 421498.333, 8449166.667, 407.25, 'Autônomo', 3.1, 1.2, 2.1],
    ]);
    expect(warnings).toEqual([]);
  });

  test.each([
    'landstar7-fichas.html.fixture',
    'landstar7-tabela.html.fixture',
    'landstar8.html.fixture',
    'marcos-gdal.kml',
    'planilha-brasil.csv',
    'sigef-libreoffice.ods',
    'pontos-libreoffice.ods',
  ])('damaged and renamed copies of %s end in a result', async (fixture) => {
    const bytes = await readFixture(fixture);
    const name = fixture.replace('.fixture', '');
    // The intact file gives the number of points against which the cut copies are measured.
    const whole = await importFile(new File([bytes], name));
    for (const { label, kind, bytes: damaged } of damagedCopies(bytes, 48)) {
      // A rejected promise would fail the test here, so damage has to end in a result that
      // findResultFault accepts.
      const result = await importFile(new File([damaged], name));
      expect(findResultFault(result), label).toBeUndefined();
      // A table may end at the end of any line; every other format has to notice that it was cut.
      if (kind === 'cut' && !name.endsWith('.csv') && result.points.length < whole.points.length) {
        // Errors and warnings are searched together, since a cut may leave nothing readable or
        // only fewer points; one matching code is enough.
        expect(codes([...result.errors, ...result.warnings]).join(), label).toMatch(
          /INCOMPLETE|CORRUPT|NO_POINTS/,
        );
      }
    }
    // Under a foreign extension the intact bytes may reach another reader, so only a sound result
    // is asked for, not the same points.
    for (const extension of renamedExtensions) {
      const result = await importFile(new File([bytes], `renomeado${extension}`));
      expect(findResultFault(result), extension).toBeUndefined();
    }
  });
});

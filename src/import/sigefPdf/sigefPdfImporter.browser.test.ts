/*
 * Checks the PDF importer in three ways: against a stored memorial with known values, against a
 * small PDF built in memory, and against input that it must refuse with a given code. buildPdf
 * writes the raw PDF syntax itself, so page count and text can be chosen for each case.
 */
import { expect, test } from 'vitest';
import { readFixture } from '../fixtures.testkit';
import { parseSigefPdf } from './sigefPdfImporter';

/** A PDF whose pages hold these lines, in Helvetica that is not embedded. */
function buildPdf(pages: string[][]): Uint8Array {
  // Objects are numbered by their place in this list, from 1. The first three are fixed, so page i
  // is object 4 + 2i and its content 5 + 2i: the second page is 6, its text 7.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, i) => `${4 + i * 2} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  for (const [i, lines] of pages.entries()) {
    // Lines go into a PDF string as they are, so parentheses and backslashes in them have their
    // PDF meaning.
    const content = lines.map((line, k) => `BT /F1 8 Tf 40 ${780 - k * 12} Td (${line}) Tj ET`).join('\n');
    objects.push(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${5 + i * 2} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    );
  }
  let text = '%PDF-1.4\n';
  // The cross-reference table needs the position where each object starts, so the length is taken
  // before the object is appended.
  const offsets = objects.map((object, i) => {
    const offset = text.length;
    text += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return offset;
  });
  // Every entry must be exactly 20 bytes, hence the blank before the line break.
  const table = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`).join('');
  text += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`;
  // One character becomes one byte, which is why string lengths could serve as offsets. Characters
  // above code 255 would be cut to their low byte.
  return Uint8Array.from(text, (char) => char.charCodeAt(0));
}

test('reads a memorial printed by Chromium', async () => {
  const result = await parseSigefPdf(await readFixture('memorial-chromium.pdf'), 'memorial.pdf');
  expect(result).toMatchObject({
    coordSystem: 'SIRGAS 2000 / UTM zone 22S',
    info: { name: 'Fazenda São João do Rio Verdão' },
    sourceParcel: 'pdf-1-a4f-p-1201',
    prefilledInfo: {
      nomeImovel: 'Fazenda São João do Rio Verdão',
      proprietario: 'João Antônio da Conceição',
      cpfCnpj: '123.456.789-09',
      matricula: '12.345',
      codigoIncra: '9500171234560',
      municipio: 'Rio Verde',
      uf: 'GO',
      tecnico: 'Ana Lúcia Brandão',
      tituloTecnico: 'Engenheira Agrimensora',
      crea: '98765/D-GO',
      art: '1020260012345 - GO',
      areaDeclared: '2123456',
    },
    importedSigef: { cns: '02.345-6', sncr: '9500171234560' },
  });
  // Compares the whole list, so an additional warning or another order fails too.
  expect(result.warnings.map(({ code }) => code)).toEqual([
    'LAT_LON_CONVERTED',
    'ZONE_ASSUMED',
    'MISSING_QUALITY',
  ]);
  expect(result.points).toHaveLength(40);
  // Easting and northing as GDAL converts the printed degrees.
  for (const [index, name, e, n, h] of [
    [0, 'A4F-P-1201', 507419.3711, 8033754.4632, 612.35],
    [20, 'A4F-P-1221', 507418.8425, 8032338.3505, 639.75],
    [39, 'DNKM-M-1240', 507298.4271, 8033683.979, 665.78],
  ] as const) {
    // Three digits mean a difference below 0.0005 m; the height must match exactly.
    const place = { e: expect.closeTo(e, 3), n: expect.closeTo(n, 3), h };
    expect(result.points[index]).toMatchObject({ name, ...place });
  }
  const neighbours = result.boundaries!.map(({ confrontante }) => confrontante);
  expect(neighbours[0]).toBe(
    'CNS: 02.345-6 | Mat. 8.114 | Fazenda Boa Esperança, de Maria Aparecida de Souza Gonçalves',
  );
  expect(neighbours[19]).toBe('Estrada Municipal RV-210');
  expect(neighbours[39]).toBe('CNS: 02.345-6 | Mat. 977 | Sítio 3 Irmãos');
});

test('reads text in a font that the PDF does not carry', async () => {
  // In a PDF string \260 is the octal code of the degree sign, and an escape takes at most three
  // digits: \26055' reads as °55'.
  const row = (from: string, to: string, seconds: string) =>
    `${from}   -50\\26055'${seconds}"   -17\\26047'00,960"   612,35   ${to}   71\\26028'   180,72   Rio`;
  const pdf = buildPdf([
    [row('A-1', 'A-2', '48,000'), row('A-2', 'A-3', '40,000'), row('A-3', 'A-1', '30,5')],
  ]);
  const result = await parseSigefPdf(pdf, 'Sítio.pdf');
  expect(result.points.map(({ name }) => name)).toEqual(['A-1', 'A-2', 'A-3']);
  // The page names no property, so the name comes from the file name without its extension.
  expect(result.info).toEqual({ name: 'Sítio' });
});

// The 20 MiB case holds only zeros and still expects the limit code, so size has to be checked
// before content. The two text cases differ in length: one short word counts as no text layer, a
// sentence as text without points.
test.each([
  ['PDF_TEXT_LAYER_REQUIRED', buildPdf([['scan']])],
  ['NO_POINTS_FOUND', buildPdf([['Contrato de compra e venda de gado']])],
  ['PDF_LIMIT_EXCEEDED', buildPdf(Array(101).fill(['Contrato de compra e venda']))],
  ['PDF_LIMIT_EXCEEDED', new Uint8Array(20 * 1024 * 1024 + 1)],
  ['EMPTY_FILE', new Uint8Array()],
  ['CORRUPT_FILE', new TextEncoder().encode('nome;e;n\nP1;612300;7512400')],
])('refuses with %s', async (code, bytes) => {
  await expect(parseSigefPdf(bytes, 'x.pdf')).rejects.toMatchObject({ code });
});

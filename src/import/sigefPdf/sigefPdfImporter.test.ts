/*
 * Checks the import of a memorial from hand-written text lines and, in the last test, from damaged
 * copies of a PDF fixture. Small builders make the input: row writes one line of the vertex table,
 * ring joins such lines into a closed parcel, buildPage gives them a position, and convert takes a
 * single page through the whole conversion. Steps such as reading a heading or grouping text runs
 * are called directly where a full parcel is not needed.
 */
import { readFileSync } from 'node:fs';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { describe, expect, test } from 'vitest';
import { sidesOf } from '../../core/geometry/ring';
import { damagedCopies } from '../damagedCopies.testkit';
import type { ImportOptions } from '../results';
import { convertSigefMemorial } from './sigefPdfImporter';
import { readSigefMetadata } from './sigefPdfMetadata';
import { collectVertexRows } from './sigefPdfRows';
import { extractPdfText, groupTextLines } from './sigefPdfText';

/**
 * The neighbour column begins at 0.64 of this width, which is 380.8, so a line at 400 falls into
 * it and a line at 40 does not.
 */
const pageWidth = 595;

/** A page of these lines; a line of the neighbour column begins with ">". */
const buildPage = (page: number, ...texts: string[]) =>
  texts.map((text, i) => ({
    page,
    pageWidth,
    xMin: text.startsWith('>') ? 400 : 40,
    y: 800 - i * 12,
    text: text.replace('>', ''),
  }));

/**
 * Height, azimuth and distance are fixed, so a test can vary them by replacing their text, such as
 * "612,35". The trim takes off the blank that an empty rest leaves behind.
 */
const row = (
  from: string,
  to: string,
  { lon = '-50°55\'48,000"', lat = '-17°47\'00,960"', rest = '' } = {},
) => `${from} ${lon} ${lat} 612,35 ${to} 71°28' 180,72 ${rest}`.trim();
/**
 * The last code leads back to the first: A-1, A-2, A-3 give three rows, the third ending in A-1.
 * The seconds rise by one from row to row, which keeps the longitudes apart.
 */
const ring = (...codes: string[]) =>
  sidesOf(codes).map(([from, to], i) => row(from, to, { lon: `-50°55'${10 + i},5"` }));
const convert = (texts: string[], options?: ImportOptions) =>
  convertSigefMemorial([buildPage(1, ...texts)], 'Gleba.PDF', options);

describe('a vertex line', () => {
  // The line under test comes first and two plain rows close the ring behind it, since a parcel of
  // fewer than three vertices is refused. The zone is given, so it does not depend on the line.
  const read = (text: string) => {
    const { points } = convert([text, row('A-2', 'A-3'), row('A-3', 'A-1')], { utmZone: '22S' });
    return points[0]!;
  };
  const plain = read(row('A-1', 'A-2'));

  test.each([
    ['letters after the angles', row('A-1', 'A-2', { lon: '50°55\'48,000" O', lat: '17°47\'00,960" S' })],
    ['letters before the angles', row('A-1', 'A-2', { lon: 'W 50°55\'48,000"', lat: 'S 17°47\'00,960"' })],
    [
      'letters right before the angles',
      row('A-1', 'A-2', { lon: 'W50°55\'48,000"', lat: 'S17°47\'00,960"' }),
    ],
    ['other signs', row('A-1', 'A-2', { lon: '−50º 55’ 48.000”', lat: '−17˚47′00.960″' })],
    ['angles without a blank between them', row('A-1', 'A-2').replace('" -17', '"-17')],
  ])('reads the same with %s', (_what, text) => {
    // The whole point is compared, so a lost sign or a swapped axis would show in the easting or
    // northing.
    expect(read(text)).toEqual(plain);
  });

  test('may have heights above a thousand metres and below the sea', () => {
    expect(read(row('A-1', 'A-2').replace('612,35', '1.112,35')).h).toBe(1112.35);
    expect(read(row('A-1', 'A-2').replace('612,35', '−2,5')).h).toBe(-2.5);
  });

  // Two refusals are told apart here. A line that fits the row pattern but holds an impossible
  // value reports the value; one that does not fit, yet begins with a vertex code and has at least
  // two degree signs, reports that it cannot be read. Without the second, a damaged row would pass
  // for ordinary text and its vertex would be lost.
  test.each([
    ['a longitude to the north', row('A-1', 'A-2', { lon: '50°55\'48,000" N' }), 'possui coordenada'],
    ['a latitude beyond the pole', row('A-1', 'A-2', { lat: '90°00\'00,1"' }), 'possui coordenada'],
    ['a longitude above 180°', row('A-1', 'A-2', { lon: '180°00\'01"' }), 'possui coordenada'],
    ['60 minutes', row('A-1', 'A-2', { lat: '-17°60\'00,960"' }), 'possui coordenada'],
    ['a negative distance', row('A-1', 'A-2').replace('180,72', '-180,72'), 'possui coordenada'],
    ['a column missing', row('A-1', 'A-2').replace('612,35 ', ''), 'Não foi possível interpretar'],
    [
      'code and longitude run together',
      row('A-1', 'A-2').replace('A-1 -', 'A-1'),
      'Não foi possível interpretar',
    ],
  ])('with %s stops the import', (_what, text, message) => {
    expect(() => read(text)).toThrow(message);
  });
});

// The pole itself is still valid, the minus must survive zero degrees (-0°30' is -0.5), and a
// blank may follow the sign.
test.each([
  ['90°00\'00"', 90],
  ['-0°30\'00"', -0.5],
  ['− 17°30\'00"', -17.5],
])('the latitude %s is %d', (lat, degrees) => {
  const [vertex] = collectVertexRows([buildPage(1, row('A-1', 'A-2', { lat }))]);
  expect(vertex?.lat).toBe(degrees);
});

const [one, two, three] = ring('A-1', 'A-2', 'A-3') as [string, string, string];

test('neighbour texts go on below their row, in their column and page', () => {
  const pages = [
    buildPage(1, `${one} Fazenda  Boa`, '>Esperança, de', 'Sistema SIGEF', '>Página 1 de 2'),
    buildPage(2, '>Outra coluna', two, '>Rio Verdão', three),
  ];
  // "Esperança, de" joins the row above it, the footer is dropped, and "Outra coluna" has no row
  // above it on its own page, so it goes nowhere. "Rio Verdão" lies 12 below one row and 12 above
  // the next; with no clearly wider gap it stays with the upper row.
  expect(convertSigefMemorial(pages, 'x').boundaries).toEqual([
    { fromPointId: 'pdf_1_a_1_0', toPointId: 'pdf_1_a_1_1', confrontante: 'Fazenda Boa Esperança, de' },
    { fromPointId: 'pdf_1_a_1_1', toPointId: 'pdf_1_a_1_2', confrontante: 'Rio Verdão' },
    { fromPointId: 'pdf_1_a_1_2', toPointId: 'pdf_1_a_1_0' },
  ]);
});

test.each<[string, [below: number, text: string][]]>([
  [
    'beside the first line',
    [
      [0, `${one} Fazenda`],
      [9, '>Boa'],
      [18, '>Esperança'],
      [30, `${two} Rio`],
      [42, `${three} Sítio`],
      [51, '>Alto'],
    ],
  ],
  [
    'in the middle',
    [
      [0, '>Fazenda'],
      [9, `${one} Boa`],
      [18, '>Esperança'],
      [30, `${two} Rio`],
      [42, '>Sítio'],
      [46.5, three],
      [51, '>Alto'],
    ],
  ],
])('a row stands %s of its neighbour text', (_where, table) => {
  // The table's header line gives the first row something above it to measure from. In the second
  // table "Fazenda" lies 15 below the header and 9 above its row; 15 exceeds 9 × 1.1, so the text
  // belongs to the row below. Without the header it would be dropped.
  const rows = [[-15, 'Código Longitude Latitude'] as const, ...table];
  const lines = rows.flatMap(([below, text]) =>
    buildPage(1, text).map((line) => ({ ...line, y: 700 - below })),
  );
  expect(convertSigefMemorial([lines], 'x').boundaries).toMatchObject([
    { confrontante: 'Fazenda Boa Esperança' },
    { confrontante: 'Rio' },
    { confrontante: 'Sítio Alto' },
  ]);
});

// In order: a row that does not start where the last one ended, a vertex met again before the ring
// closes (also when its case differs), a closed ring of two, a ring left open, and two rings under
// one heading.
test.each([
  [
    [row('A-1', 'A-2'), row('A-2', 'A-3'), row('A-2', 'A-4')],
    'Topologia inválida na página 1: era esperado o vértice "A-3", mas foi encontrado "A-2".',
  ],
  [
    [row('A-1', 'A-2'), row('A-2', 'A-3'), row('A-3', 'a-2'), row('A-2', 'A-1')],
    'O vértice "A-2" aparece mais de uma vez antes do fechamento da parcela.',
  ],
  [ring('A-1', 'A-2'), 'A parcela SIGEF possui menos de três vértices.'],
  [ring('A-1', 'A-2', 'A-3', 'A-4').slice(0, 3), 'A parcela iniciada em "A-1" não fecha no vértice inicial.'],
  [
    ['Denominação: Gleba', ...ring('A-1', 'A-2', 'A-3'), ...ring('B-1', 'B-2', 'B-3')],
    'O memorial contém uma parcela com mais de um anel (exclusão ou furo interno). Esta versão não pode representar essa geometria com segurança.',
  ],
])('refuses rings that do not hold together (%#)', (texts, message) => {
  expect(() => convert(texts)).toThrow(message);
});

test('offers several parcels, each under its own heading', () => {
  const pages = [
    buildPage(1, 'Denominação: Gleba 1 Natureza da Área: Particular', ...ring('A-1', 'A-2', 'A-3')),
    buildPage(2, 'Denominacao : Gleba 2', ...ring('B-1', 'B-2', 'B-3', 'B-4')),
  ];
  // The first name ends where the next label begins, and the second heading is found without
  // accents and with a blank before its colon. The number in an id counts parcels through the
  // whole document.
  expect(convertSigefMemorial(pages, 'x').pdfParcelOptions).toEqual([
    { id: 'pdf-1-a-1', name: 'Gleba 1', pointCount: 3 },
    { id: 'pdf-2-b-1', name: 'Gleba 2', pointCount: 4 },
  ]);
  const chosen = convertSigefMemorial(pages, 'x', { pdfParcel: 'pdf-2-b-1' });
  expect([chosen.info!.name, chosen.points.length]).toEqual(['Gleba 2', 4]);
  expect(() => convertSigefMemorial(pages, 'x', { pdfParcel: 'pdf-9' })).toThrow(
    'A parcela "pdf-9" não foi encontrada no PDF.',
  );
});

// The longitudes average about -48.008°, just west of the zone limit at 48° W, so zone 22 is
// inferred although the third vertex lies in zone 23.
test('a parcel across two zones is converted in one, with a warning', () => {
  const texts = [
    row('A-1', 'A-2', { lon: '-48°01\'00,0"' }),
    row('A-2', 'A-3', { lon: '-48°00\'40,0"' }),
    row('A-3', 'A-1', { lon: '-47°59\'50,0"' }),
  ];
  const { coordSystem, warnings, info } = convert(texts);
  expect([coordSystem, info]).toEqual(['SIRGAS 2000 / UTM zone 22S', { name: 'Gleba' }]);
  expect(warnings.slice(0, 4).map(({ message }) => message)).toEqual([
    'Coordenadas geodésicas SIRGAS 2000 convertidas para UTM (zona 22S).',
    'Zona UTM 22S inferida pela longitude média da parcela. Confira se está correta.',
    'A parcela cruza limite de fuso ou hemisfério (22S, 23S). Todos os vértices foram convertidos na zona única 22S.',
    'O PDF não informou denominação, proprietário, município/UF. Complete esses dados antes de exportar os documentos.',
  ]);
  // A zone given by the user wins over the inferred one, and blanks and lower case in it do no
  // harm.
  expect(convert(texts, { utmZone: ' 23s ' }).coordSystem).toBe('SIRGAS 2000 / UTM zone 23S');
  expect(() => convert(texts, { utmZone: '61S' })).toThrow('Zona UTM inválida: "61S".');
});

// The mean latitude is about +0.006°, yet one vertex south of the equator is enough for the
// southern zone. Its false northing of 10,000,000 m keeps all northings positive: the northern
// vertices come out just above that number and the southern one just below.
test('a parcel across the equator gets southern northings, though most of it lies north', () => {
  const latitudes = ['0°00\'36,0"', '0°00\'36,0"', '-0°00\'03,6"'];
  const codes = sidesOf(['A-1', 'A-2', 'A-3']);
  const { points, coordSystem } = convert(codes.map(([from, to], i) => row(from, to, { lat: latitudes[i] })));
  expect(coordSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  // Expected by PROJ: cs2cs EPSG:4674 EPSG:31982.
  const expected = [10_001_105.3013, 10_001_105.3013, 9_999_889.4699];
  expect(points.map(({ n }) => n)).toEqual(expected.map((n) => expect.closeTo(n, 3)));
});

// The hyphen in "Embu-Guaçu" does not split off a state, because the two letters after it must end
// the value or be followed by a blank, comma or semicolon. Areas come out in square metres with at
// most four decimals: 12,3456 ha becomes 123456.
test.each([
  ['Município/UF: Embu-Guaçu - SP Cartório (CNS): 12.345-6', { municipio: 'Embu-Guaçu', uf: 'SP' }],
  ['Municipio/UF: Rio Verde/go (5218805)', { municipio: 'Rio Verde', uf: 'GO' }],
  ['Município/UF: Sinop-MT, Sorriso-MT', { municipio: 'Sinop', uf: 'MT' }],
  ['Município/UF: Brasília', { municipio: 'Brasília' }],
  [
    'Proprietário: Ana e Rui CPF/CNPJ: 12.345.678/0001-90',
    { proprietario: 'Ana e Rui', cpfCnpj: '12.345.678/0001-90' },
  ],
  [
    'Proprietário(a): Boa Vista Ltda CNPJ: 12.345.678/0001-90',
    { proprietario: 'Boa Vista Ltda', cpfCnpj: '12.345.678/0001-90' },
  ],
  [
    'Responsável Técnico(a): Ana Lúcia Formação: Agrimensora',
    { tecnico: 'Ana Lúcia', tituloTecnico: 'Agrimensora' },
  ],
  ['Conselho Profissional: 98765/GO Documento de RT: 123 - GO', { crea: '98765/GO', art: '123 - GO' }],
  ['Matrícula do imóvel: 77 Código INCRA/SNCR: 950', { matricula: '77', codigoIncra: '950' }],
  ['Área (Sistema Geodésico Local): 12,3456 ha', { areaDeclared: '123456' }],
  ['Área (SGL): 1.234,56789 m² Coordenadas: x', { areaDeclared: '1234,5679' }],
  ['Área (SGL): a definir', undefined],
])('reads the heading "%s"', (text, prefilledInfo) => {
  // The empty label on the first line must neither yield a name nor stop the search from going on
  // to the next line.
  expect(readSigefMetadata([{ text: 'Denominação:' }, { text }]).prefilledInfo).toEqual(prefilledInfo);
});

// B starts 0.5 after A ends and joins it directly, while C starts 0.9 after B ends and gets a
// blank. Heights 503, 501 and 500 share a line; D at 497 does not.
test('text runs on nearly one height make one line, with blanks where they stand apart', () => {
  const item = (str: string, x: number, y: number, width = 10) => ({ str, x, y, width, height: 10 });
  const items = [
    item('B', 10.5, 500),
    item('A', 0, 503),
    item('C', 21.4, 501),
    item('D', 0, 497),
    item('E', 50, 490),
  ];
  expect(groupTextLines(items, 1, pageWidth).map(({ text }) => text)).toEqual(['AB C', 'D', 'E']);
});

test('damaged copies of a memorial fail or keep every vertex', async () => {
  const bytes = new Uint8Array(readFileSync(new URL('../fixtures/memorial-chromium.pdf', import.meta.url)));
  let refused = 0;
  for (const copy of damagedCopies(bytes, 60)) {
    const task = getDocument({ data: copy.bytes, stopAtErrors: true, verbosity: 0 });
    try {
      const pages = await extractPdfText(await task.promise);
      expect(convertSigefMemorial(pages, 'x').points, copy.label).toHaveLength(40);
    } catch (error) {
      // A failed expectation is thrown inside this same try, so it has to be passed on; otherwise
      // a wrong number of vertices would count as a refusal.
      if ((error as Error).name === 'AssertionError') throw error;
      refused++;
    }
    await task.destroy();
  }
  // Guards the test itself: if the damage hardly ever reached the reader, the loop would pass
  // without having shown anything.
  expect(refused).toBeGreaterThan(20);
});

/*
 * Runs importOds from the bytes of a file to its result or its error message. Most spreadsheets
 * are built in memory: cells become rows, rows become sheets, sheets become content.xml, and that
 * is zipped with a mimetype entry. Two fixtures stand for files that a real program saved. The
 * groups follow the import: identification fields, choice of a sheet, coordinates and, last, the
 * limits on size and repetition.
 */
import { strToU8, type Zippable, zipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { odsMediaType, odsNamespaces } from '../../core/files/odsElements';
import { sigefIdentificationAnchors } from '../../core/files/sigefSheet';
import { readFixture } from '../fixtures.testkit';
import type { ImportOptions } from '../results';
import { importOds } from './odsImporter';

type CellValue = string | number | undefined;

/** A cell is written as a spreadsheet program does: a number beside its displayed text. */
function cellXml(value: CellValue): string {
  // A blank still writes an empty cell, or the values after it would move one column to the left.
  // Zero is not a blank: it is written as a number.
  if (value === undefined || value === '') return '<table:table-cell/>';
  // Text goes into the XML unescaped, which lets tests pass markup such as text:tab as a cell's
  // value. A value with a bare "<" or "&" would break the document.
  const number = typeof value === 'number' ? ` office:value-type="float" office:value="${value}"` : '';
  return `<table:table-cell${number}><text:p>${value}</text:p></table:table-cell>`;
}

const rowXml = (cells: readonly CellValue[]) =>
  `<table:table-row>${cells.map(cellXml).join('')}</table:table-row>`;

/**
 * A string is taken as finished row XML, for rows that plain values can't express, such as
 * repeated ones.
 */
const sheetXml = (name: string, content: readonly (readonly CellValue[])[] | string) =>
  `<table:table table:name="${name}">${typeof content === 'string' ? content : content.map(rowXml).join('')}</table:table>`;

const contentXml = (...sheets: string[]) =>
  `<?xml version="1.0" encoding="UTF-8"?><office:document-content xmlns:office="${odsNamespaces.office}"
   xmlns:table="${odsNamespaces.table}" xmlns:text="${odsNamespaces.text}">
   <office:body><office:spreadsheet>${sheets.join('')}</office:spreadsheet></office:body></office:document-content>`;

/**
 * An ODF package has its mimetype entry first and uncompressed, hence its place in the object and
 * level 0. Further entries follow the content.
 */
const odsBytes = (content: string, others: Zippable = {}) =>
  zipSync({ mimetype: [strToU8(odsMediaType), { level: 0 }], 'content.xml': strToU8(content), ...others });

const readSheets = (sheets: string[], options?: ImportOptions) =>
  importOds(odsBytes(contentXml(...sheets)), 'Gleba 2.ods', options);

const codes = (issues: { code: string }[]) => issues.map((issue) => issue.code);

/**
 * Each deviation stands right after its coordinate, so a row reads name, E, sigma E, N, sigma N,
 * h, sigma h, method. Rows in the tests may stop early, which leaves the remaining columns blank.
 */
const sigefHeader = [
  'Vértice',
  'E/Long',
  'Sigma Long',
  'N/Lat',
  'Sigma Lat',
  'h',
  'Sigma h',
  'Método Posicionamento',
];
const flatHeader = ['* VÉRTICE', 'ESTE=X', 'NORTE=Y', 'ALTIT=Z'];

/** As typed into the spreadsheets that LibreOffice saved. */
const surveyed = [
  ['ABCD-M-0001', 421537.1234, 8449873.5678, 412.345, 0.011, 0.012, 0.021, 'PG1'],
  ['ABCD-M-0002', 422101.0005, 8449790.25, 410.002, 0.013, 0.01, 0.019, 'PG1'],
  ['ABCD-P-0003', 422087.75, 8449102.125, 405.5, 0.02, 0.018, 0.03, 'PG2'],
  ['ABCD-V-0004', 421498.3331, 8449166.6667, 407.25, 0.015, 0.016, 0.025, 'PG1'],
] as const;

/**
 * The horizontal error expected is the larger of the two deviations: 0.011 and 0.012 give an hrms
 * of 0.012 for the first point. The vertical one is sigma h as it stands. Ids count the points
 * from 0, as in ods_perimetro_1_0.
 */
const surveyedPoints = (sheet: string) =>
  surveyed.map(([name, e, n, h, sigmaE, sigmaN, sigmaH, positioningMethod], i) => ({
    id: `ods_${sheet}_${i}`,
    name,
    e,
    n,
    h,
    solution: 'Desconhecido',
    pdop: 0,
    hrms: Math.max(sigmaE, sigmaN),
    vrms: sigmaH,
    sigmaE,
    sigmaN,
    sigmaH,
    positioningMethod,
  }));

const neighbours = [
  {
    boundaryType: 'LA1',
    neighborCns: '06.386-4',
    neighborMatricula: '9.876',
    confrontante: 'João Batista de Araújo',
  },
  {
    boundaryType: 'LA1',
    neighborCns: '06.386-4',
    neighborMatricula: '9.877',
    confrontante: 'Fazenda Água Limpa',
  },
  { boundaryType: 'LN1', confrontante: 'Ribeirão das Antas' },
  { boundaryType: 'LA1', confrontante: 'Estrada municipal AB-120' },
];

/**
 * The modulo closes the ring: with four neighbours the edge from point 3 leads to (3 + 1) % 4 = 0,
 * the first point again.
 */
const surveyedBoundaries = (sheet: string) =>
  neighbours.map((edge, i) => ({
    fromPointId: `ods_${sheet}_${i}`,
    toPointId: `ods_${sheet}_${(i + 1) % neighbours.length}`,
    ...edge,
  }));

describe('spreadsheets saved by LibreOffice', () => {
  test('the SIGEF layout with owner, codes and neighbours', async () => {
    // The extension in capitals has to be cut from the project's name as well. The same INCRA code
    // is expected twice below, as codigoIncra for the property and as sncr among the SIGEF codes.
    const result = importOds(await readFixture('sigef-libreoffice.ods'), 'Boa Esperança.ODS');
    expect(result).toEqual({
      points: surveyedPoints('perimetro_1').map((point) => ({ ...point, isEllipsoidal: true })),
      boundaries: surveyedBoundaries('perimetro_1'),
      skipped: [],
      warnings: [],
      errors: [],
      info: { name: 'Boa Esperança' },
      detectedFormat: 'ods',
      coordSystem: 'SIRGAS 2000 / UTM zone 22S',
      needsCoordinateSystem: false,
      preserveVertexNames: true,
      sourceSheet: 'perimetro_1',
      prefilledInfo: {
        proprietario: 'Maria Aparecida do Nascimento & Filhos',
        cpfCnpj: '123.456.789-09',
        nomeImovel: 'Fazenda São João da Boa Esperança - Gleba 2',
        codigoIncra: '950.041.234.567-8',
        matricula: '12.345',
        municipio: 'Água Boa',
        uf: 'MT',
      },
      importedSigef: { cns: '06.386-4', sncr: '950.041.234.567-8' },
    });
  });

  test('a flat table closed by its first vertex', async () => {
    // The fixture repeats its first vertex at the end. Four points must remain, with a warning,
    // and the last boundary must lead back to the first point rather than to a copy of it. In the
    // ids the blanks of the sheet's name turn into underscores, while sourceSheet keeps the name
    // as written.
    const result = importOds(await readFixture('pontos-libreoffice.ods'), 'pontos.ods');
    expect(result.points).toEqual(surveyedPoints('Pontos_da_gleba'));
    expect(result.boundaries).toEqual(surveyedBoundaries('Pontos_da_gleba'));
    expect(result).toMatchObject({ needsCoordinateSystem: true, sourceSheet: 'Pontos da gleba' });
    expect(result.coordSystem).toBeUndefined();
    expect(codes(result.warnings)).toEqual(['DUPLICATE_CLOSING_VERTEX', 'ODS_METADATA_PARTIAL']);
  });
});

test('a word for the method is no code, and a mistyped code is one to be named', () => {
  // Only "RTK" lands in methodWord. "pg1" and "PG66" keep their spelling in positioningMethod, so
  // neither the case nor the number is corrected on import.
  const rows = ['RTK', 'pg1', 'PG66'].map((method, i) => [`V${i}`, 500000 + i, 0, 7500000, 0, 1, 0, method]);
  const { points } = readSheets([sheetXml('perimetro_1', [sigefHeader, ...rows])]);
  expect(points.map(({ positioningMethod, methodWord }) => [positioningMethod, methodWord])).toEqual([
    [undefined, 'RTK'],
    ['pg1', undefined],
    ['PG66', undefined],
  ]);
});

describe('identification sheet', () => {
  // A spreadsheet without any point is refused, so the identification sheet needs a filled
  // perimeter beside it.
  const perimeter = sheetXml('perimetro_1', [sigefHeader, ['V1', 500000, 0, 7500000, 0, 1]]);
  const identify = (rows: CellValue[][]) => {
    const { prefilledInfo, importedSigef } = readSheets([sheetXml('IDENTIFICAÇÃO', rows), perimeter]);
    // Both parts are merged to keep expectations short. toEqual ignores undefined properties, so a
    // blank cns or sncr still equals an empty object.
    return { ...prefilledInfo, ...importedSigef };
  };

  test('blank fields of the official template stay blank', () => {
    // The callback makes a new array for each row; a single shared one would put every anchor into
    // all rows.
    const rows: CellValue[][] = Array.from({ length: 20 }, () => []);
    for (const { row, column, text } of sigefIdentificationAnchors) rows[row]![column] = text;
    rows[7] = ['Dados do imóvel'];
    rows[18] = ['Informe os municípios separados por ponto e vírgula'];
    expect(identify(rows)).toEqual({});
    // Now one fixed cell is filled, with the anchors untouched: only that field may appear, and
    // the explanatory texts in the other rows must not become values.
    rows[9]![1] = 'Sítio Só';
    expect(identify(rows)).toEqual({ nomeImovel: 'Sítio Só' });
  });

  // The cases cover the search by labels, since none of these sheets has all the anchors. A blank
  // between "Nome:" and "Ana" is skipped, and so is an empty row between "Denominação" and
  // "Sítio". "Nome:" followed by "CPF/CNPJ:" yields nothing, because the next label ends the
  // search. "Cuiabá - MT" stays whole, as the blank after the hyphen keeps the state from being
  // recognized.
  test.each([
    [
      'a value beside its label',
      [
        ['Nome:', '', 'Ana'],
        ['CPF:', '1'],
      ],
      { proprietario: 'Ana', cpfCnpj: '1' },
    ],
    [
      'a value below its label',
      [['Denominação'], [], ['Sítio'], ['Matrícula:', 7]],
      { nomeImovel: 'Sítio', matricula: '7' },
    ],
    ['no value from the next label', [['Nome:'], ['CPF/CNPJ:'], ['Matrícula:', '7']], { matricula: '7' }],
    [
      'the first municipality',
      [['Município:', 'Cuiabá-MT; Várzea Grande']],
      { municipio: 'Cuiabá', uf: 'MT' },
    ],
    ['a municipality without a state', [['Municípios', 'Cuiabá - MT']], { municipio: 'Cuiabá - MT' }],
  ])('reads %s', (_case, rows, expected) => {
    expect(identify(rows)).toEqual(expected);
  });
});

describe('choice of a sheet', () => {
  const perimeter = (name: string, count: number) =>
    sheetXml(name, [
      sigefHeader,
      ...Array.from({ length: count }, (_, i) => [`V${i}`, 500000 + i, 0, 7500000, 0, 1]),
    ]);
  // The third sheet has a header and no rows. It therefore counts as not filled, and is neither
  // offered as an option nor accepted by name.
  const sheets = [perimeter('perimetro_1', 3), perimeter('perimetro_2', 4), sheetXml('outra', [flatHeader])];

  test('asks when several perimeters are filled and reads the one named', () => {
    const question = readSheets(sheets);
    expect(question).toMatchObject({ needsOdsSheetSelection: true, points: [] });
    expect(codes(question.errors)).toEqual(['ODS_SHEET_REQUIRED']);
    expect(question.odsSheetOptions).toEqual([
      { name: 'perimetro_1', pointCount: 3, layout: 'sigef' },
      { name: 'perimetro_2', pointCount: 4, layout: 'sigef' },
    ]);
    // The name is compared without regard to case, and the four points show that the second sheet
    // was read.
    expect(readSheets(sheets, { odsSheet: 'PERIMETRO_2' }).points).toHaveLength(4);
    // A wrong name is an error here rather than a new question, since other perimeters are filled
    // and reading one of them would ignore the user's choice.
    expect(() => readSheets(sheets, { odsSheet: 'outra' })).toThrow(
      'A aba "outra" não contém um perímetro preenchido.',
    );
  });

  test('asks for flat tables only when no perimeter is filled', () => {
    const flat = (name: string) => sheetXml(name, [flatHeader, ['V1', 500000, 7500000, 1]]);
    expect(readSheets([flat('A'), flat('B')]).odsSheetOptions?.map((option) => option.layout)).toEqual([
      'topocad-flat',
      'topocad-flat',
    ]);
    // The perimeter wins although the flat sheet comes first: flat tables are looked at only after
    // no perimeter has given a result.
    expect(readSheets([flat('A'), perimeter('perimetro_1', 3)]).sourceSheet).toBe('perimetro_1');
    // With no filled perimeter the name is checked against the flat tables, so the message speaks
    // of points and not of a perimeter.
    expect(() => readSheets([flat('A')], { odsSheet: 'C' })).toThrow(
      'A aba "C" não contém pontos compatíveis.',
    );
    expect(() => readSheets([sheetXml('A', [['nada']])])).toThrow('Nenhum ponto foi encontrado');
  });

  test('reads a table of points under other names as the same list in a CSV', () => {
    const rows = [
      ['Vértice', 'Este', 'Norte', 'Altitude'],
      ['M-01; norte', 421537.1234, 8449873.5678, 412.345],
      ['M-02', 422101, 8449790.25, 1],
    ];
    const { points, detectedFormat, sourceSheet } = readSheets([
      sheetXml('Notas', [['nada']]),
      sheetXml('Pontos', rows),
    ]);
    expect({ detectedFormat, sourceSheet }).toEqual({ detectedFormat: 'ods', sourceSheet: 'Pontos' });
    expect(points.map(({ name, e, n, h }) => [name, e, n, h])).toEqual(rows.slice(1));
  });

  test('reads such a table beside a perimeter left blank, and none that is copied from another file', () => {
    const table = [
      ['Ponto', 'Este', 'Norte', 'Cota'],
      ['M-01', 421537.1234, 8449873.5678, 412.345],
    ];
    // The name of a sheet that mirrors another file, with its quotes as XML entities. If it
    // counted, there would be two tables and the import would ask instead of reading "Pontos".
    const copied = sheetXml('&apos;file:///base.ods&apos;#$Pontos', table);
    const blank = sheetXml('perimetro_1', [sigefHeader]);
    expect(readSheets([blank, sheetXml('Pontos', table), copied])).toMatchObject({
      points: [{ name: 'M-01', e: 421537.1234 }],
      sourceSheet: 'Pontos',
    });
    // "Listas" never has two filled cells in a row, so it isn't tried as a table at all.
    expect(() => readSheets([blank, sheetXml('Listas', [['Método'], ['PG1']])])).toThrow(
      'Nenhum ponto foi encontrado',
    );
  });

  test('keeps words apart that a tab, a line break or several blanks part', () => {
    // Each of the three elements must become one blank, and the text within the span must be kept,
    // or the parts would run together as "M01doRio".
    const name = 'M<text:s/>01<text:tab/>do<text:line-break/><text:span>Rio</text:span>';
    const rows = [flatHeader, [name, 500000, 7500000, 1]];
    expect(readSheets([sheetXml('Pontos', rows)]).points[0]?.name).toBe('M 01 do Rio');
  });

  test.each(['007', 'M-07'])('keeps the name %s that is a formatted number', (name) => {
    const header = rowXml(['Ponto', 'Este', 'Norte', 'Cota']);
    // Only the displayed text is replaced; office:value stays 7. The name must come from the text
    // then, whereas coordinates are taken from the number. The closing "<" in the search keeps it
    // to a text that is exactly 7.
    const point = rowXml([7, 421537.1234, 8449873.5678, 412]).replace('<text:p>7<', `<text:p>${name}<`);
    expect(readSheets([sheetXml('Pontos', header + point)]).points[0]?.name).toBe(name);
  });

  test('asks which of several such tables is meant', () => {
    const table = (name: string, e: number) =>
      sheetXml(name, [
        ['Ponto', 'Este', 'Norte', 'Cota'],
        ['M-01', e, 7456000, 800],
      ]);
    // Both are read in full before the question is asked, which is how the point count of each is
    // known.
    const sheets = [table('Gleba A', 500000), table('Gleba B', 505000)];
    expect(readSheets(sheets)).toMatchObject({
      points: [],
      needsOdsSheetSelection: true,
      odsSheetOptions: [{ name: 'Gleba A', pointCount: 1 }, { name: 'Gleba B' }],
    });
    expect(readSheets(sheets, { odsSheet: 'Gleba B' }).points[0]?.e).toBe(505000);
  });

  test('refuses a table of observations as the same list in a CSV is refused', () => {
    // The refusal from the list import is held back while other sheets are tried and thrown once
    // none gives points. "Notas" has a single cell, isn't tried, and so can't hide that message.
    const rows = [
      ['De', 'Para', 'Azimute', 'Distância'],
      ['M-01', 'M-02', `122°29'28"`, '312,05'],
    ];
    expect(() => readSheets([sheetXml('Notas', [['nada']]), sheetXml('Pontos', rows)])).toThrow(
      'Este arquivo traz ângulos e distâncias',
    );
  });
});

describe('coordinates of a SIGEF sheet', () => {
  // The row of metadata is row 1 of the sheet and the header row 2, so the first vertex stands in
  // row 3.
  const sheet = (top: CellValue[], ...rows: CellValue[][]) => [
    sheetXml('perimetro_1', [top, sigefHeader, ...rows]),
  ];

  test('geographic ones go into their own zone, whatever the sheet says', () => {
    const result = readSheets(
      sheet(
        ['Tipo de Coordenada:', 'Geográfica', 'Meridiano Central:', -51, 'Hemisfério:', 'Sul'],
        ['V1', `47°55'48,0"W`, 0, `15°46'48,0"S`, 0, 1100],
        ['V2', -47.93, 0, -15.78, 0, 1100],
      ),
    );
    expect(result.coordSystem).toBe('SIRGAS 2000 / UTM zone 23S');
    expect(codes(result.warnings)).toEqual([
      'LAT_LON_CONVERTED',
      'ZONE_METADATA_IGNORED',
      'DUPLICATE_CLOSING_VERTEX',
      'MISSING_QUALITY',
    ]);
    // Expected by PROJ: cs2cs EPSG:4674 EPSG:31983.
    expect(result.points[0]?.e).toBeCloseTo(186056.5806, 3);
    expect(result.points[0]?.n).toBeCloseTo(8253215.2094, 3);
  });

  test('plane numbers in a sheet that calls them geographic are refused, not converted', () => {
    const rows: CellValue[][] = [
      ['V1', 421537.123, 0, 8449873.568, 0, 1],
      ['V2', -47.93, 0, -15.78, 0, 1],
    ];
    const result = readSheets(sheet(['Tipo de Coordenada:', 'Geográfica'], ...rows));
    expect(result).toMatchObject({ coordSystem: 'SIRGAS 2000 / UTM zone 23S', skipped: [{ name: 'V1' }] });
    expect(result.points.map(({ name }) => name)).toEqual(['V2']);
  });

  test('plane ones without a meridian ask for the coordinate system', () => {
    // Points part the thousands and a comma the decimals, so "421.537,123" is 421537.123. The
    // blank altitude becomes 0 with a warning.
    const rows: CellValue[][] = [['V1', '421.537,123', 0, '8.449.873,568', 0, '']];
    const result = readSheets(sheet(['sem cabeçalho'], ...rows));
    expect(result).toMatchObject({ coordSystem: 'SIRGAS 2000', needsCoordinateSystem: true });
    expect(result.points[0]).toMatchObject({ e: 421537.123, n: 8449873.568, h: 0 });
    expect(codes(result.warnings)).toEqual(['MISSING_ALTITUDE', 'ODS_METADATA_PARTIAL', 'MISSING_QUALITY']);
    // The zone from the options fills the gap, whatever its case and blanks, and there is nothing
    // left to ask.
    expect(readSheets(sheet([], ...rows), { utmZone: '21 s' })).toMatchObject({
      coordSystem: 'SIRGAS 2000 / UTM zone 21S',
      needsCoordinateSystem: false,
    });
  });

  // A zone's central meridian is 6 × zone - 183, so -45 gives zone 23. The positive 45 must also
  // be taken as west, and "O" stands for "oeste".
  test.each([-45, 45, '45° W', '45 O', '-45,00'])('the meridian %s names zone 23S', (meridian) => {
    const rows = sheet(
      ['Meridiano Central:', meridian, 'Hemisfério:', 'Sul'],
      ['V1', 500000, 0, 7500000, 0, 1],
    );
    expect(readSheets(rows).coordSystem).toBe('SIRGAS 2000 / UTM zone 23S');
  });

  test('faulty rows are listed with their row in the sheet', () => {
    // The empty row counts too: V1 is in row 3, the blank in row 4, V2 in row 5 and the nameless
    // vertex in row 6. Skipped rows keep the text of their cells, so the user can find "leste"
    // again.
    const result = readSheets(
      sheet(
        ['Tipo de Coordenada', 'UTM'],
        ['V1', 500000, 0, 7500000, 0, 1],
        [],
        ['V2', 'leste', 0, 7500000],
        ['', 500000, 0, 7500000],
      ),
    );
    expect(result.points).toHaveLength(1);
    expect(result.errors.map((issue) => [issue.code, issue.row])).toEqual([
      ['INVALID_NUMBER', 5],
      ['MISSING_NAME', 6],
    ]);
    expect(result.skipped).toEqual([
      { name: 'V2', e: 'leste', n: '7500000', h: '' },
      { name: '', e: '500000', n: '7500000', h: '' },
    ]);
  });
});

describe('limits', () => {
  const point = rowXml(['V1', 500000, 7500000, 1]);
  // Every sheet starts with a good point, so a refusal can only come from the rows added after it.
  const flat = (...rows: string[]) => [sheetXml('A', [rowXml(flatHeader), point, ...rows].join(''))];
  const repeated = (rowRepeat: number, cellRepeat: number, text: string) =>
    `<table:table-row table:number-rows-repeated="${rowRepeat}"><table:table-cell table:number-columns-repeated="${cellRepeat}">${text && `<text:p>${text}</text:p>`}</table:table-cell></table:table-row>`;

  test('empty repetitions cost nothing', () => {
    // Written out, the empty rows would be over 16 billion cells, so they must be passed over
    // without being built. The 128 filled cells are the highest repetition accepted here; the row
    // they form is no valid point, which leaves one.
    expect(readSheets(flat(repeated(1_000_000, 16_384, ''), repeated(1, 128, 'x'))).points).toHaveLength(1);
  });

  // The second and third cases lie just past repetitions that the test above accepts: 129 filled
  // cells against 128, and 16,385 columns against 16,384. In the last one the row's own repetition
  // is "1", so replacing "2" reaches the column count only.
  test.each([
    [repeated(1_000_000, 1, 'x'), 'A planilha possui linhas preenchidas demais para importação segura.'],
    [repeated(1, 129, 'x'), 'Uma célula preenchida possui repetição excessiva.'],
    [repeated(1, 16_385, ''), 'A planilha ultrapassa os limites seguros de linhas, colunas ou repetições.'],
    [repeated(1_048_576, 1, ''), 'A planilha ultrapassa o limite seguro de linhas.'],
    [repeated(1, 2, '').replace('"2"', '"dois"'), 'Repetição ODS inválida: dois.'],
  ])('refuses %s', (row, message) => {
    expect(() => readSheets(flat(row))).toThrow(message);
  });

  // Each input fails at a different check, and the message tells which one answered. The case
  // without content has a valid mimetype, so it gets past that test and fails on the absent entry.
  test.each([
    ['a document type', odsBytes('<!DOCTYPE x><x/>'), 'content.xml contém uma declaração não permitida.'],
    ['broken XML', odsBytes('<x>'), 'O content.xml da planilha está corrompido.'],
    ['no content', zipSync({ mimetype: strToU8(odsMediaType) }), 'ODS inválido: content.xml ausente.'],
    [
      'another kind of document',
      zipSync({ mimetype: strToU8('text/plain') }),
      'O arquivo não possui o mimetype',
    ],
    ['a huge mimetype', zipSync({ mimetype: new Uint8Array(300) }), 'O mimetype da planilha ODS é inválido.'],
    ['no archive', strToU8('Nome;E;N\nP1;1;2'), 'O arquivo não é um contêiner ODS válido.'],
    ['nothing', new Uint8Array(), 'O arquivo ODS está vazio.'],
  ])('refuses a file with %s', (_case, bytes, message) => {
    expect(() => importOds(bytes, 'x.ods')).toThrow(message);
  });

  /** Writes a size into an entry's directory record, as a hostile archive would. */
  function declareSize(bytes: Uint8Array, entry: string, size: number): Uint8Array {
    // Works on a copy, because the same archive is used again for the next expectation.
    const copy = new Uint8Array(bytes);
    const view = new DataView(copy.buffer);
    // A directory record has 46 fixed bytes before the entry's name. Stopping that far from the
    // end keeps all reads below inside the buffer.
    for (let i = 0; i < copy.length - 46; i++) {
      // The signature of a central directory record in a ZIP file, read as little-endian.
      if (view.getUint32(i, true) !== 0x02014b50) continue;
      const name = new TextDecoder().decode(copy.subarray(i + 46, i + 46 + view.getUint16(i + 28, true)));
      // Offset 24 holds the uncompressed size. The data and the local header keep their true
      // values, so only the directory's claim changes.
      if (name === entry) view.setUint32(i + 24, size, true);
    }
    return copy;
  }

  test('refuses huge contents by what they declare, and liars by what they are', () => {
    const bytes = odsBytes(contentXml(...flat()), { 'Pictures/a.png': new Uint8Array(10) });
    // A wrong size on an entry that isn't needed does no harm while the total stays small. At 2 **
    // 27 bytes the claim alone is enough for a refusal, though the picture has 10 bytes.
    expect(importOds(declareSize(bytes, 'Pictures/a.png', 1000), 'x.ods').points).toHaveLength(1);
    expect(() => importOds(declareSize(bytes, 'Pictures/a.png', 2 ** 27), 'x.ods')).toThrow(
      'O conteúdo descompactado da planilha ultrapassa o limite seguro.',
    );
    // One byte more than 16 MB, which is 2 ** 24 = 16,777,216 bytes.
    expect(() => importOds(declareSize(bytes, 'content.xml', 2 ** 24 + 1), 'x.ods')).toThrow(
      'O content.xml ultrapassa o limite seguro de 16 MB.',
    );
    // Here the content really has 128 MB, all zeros that compress to very little, but declares
    // 1000 bytes. The limit must therefore also hold for what is unpacked, not just for the
    // declared size.
    const bomb = zipSync({ mimetype: strToU8(odsMediaType), 'content.xml': new Uint8Array(2 ** 27) });
    expect(() => importOds(declareSize(bomb, 'content.xml', 1000), 'x.ods')).toThrow(
      'O content.xml ultrapassa o limite seguro de 16 MB.',
    );
  });
});

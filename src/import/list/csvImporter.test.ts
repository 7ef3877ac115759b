/*
 * Feeds short lists, written out as text, to the CSV importer and checks what comes back: points,
 * coordinate system, warnings, rows left over and questions to the user. Nearly all cases run
 * through one helper that calls the parser with a fixed file name, and tables of cases vary one
 * feature of the text at a time. Three outcomes are kept apart: a result with points, a result
 * that asks for columns, axis order or system, and a thrown error whose Portuguese message tells
 * what is wrong or what to do. Many lists describe one place, E 512345.678 and N 7456123.456 in
 * zone 23S, so metres and degrees can be checked against each other.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { buildPerimeterCsv, buildPointsCsv } from '../../reports/csvFiles';
import { damagedCopies, findResultFault } from '../damagedCopies.testkit';
import type { ImportOptions } from '../results';
import { csvImporter } from './csvImporter';

/**
 * The file name is fixed because a name can itself suggest a coordinate system. The last test
 * needs other names and therefore calls the parser directly.
 */
const read = (text: string, options: ImportOptions = {}) => csvImporter.parse(text, 'pontos.csv', options);
/**
 * Keeps the order of the issues, so a comparison with toEqual also fixes the order in which
 * warnings come and rules out further ones.
 */
const codes = (issues: { code: string }[]) => issues.map((issue) => issue.code);

// Without a header the size of the numbers has to tell the axes. UTM eastings run from roughly
// 166000 to 834000, so neither 7456123,456 nor 123456,789 nor 3800,789 can be one, and the other
// number is the easting. The rest of the table puts codes, dates, a base position or a small
// precision near the height, where a wrong pick would still give a plausible number.
test.each([
  ['northing first', 'P1;7456123,456;512345,678;812,3', { e: 512345.678, n: 7456123.456, h: 812.3 }],
  ['easting first', 'P1;512345,678;7456123,456;812,3', { e: 512345.678, n: 7456123.456, h: 812.3 }],
  ['northing first in the north', 'P1;123456,789;655123,45;91,2', { e: 655123.45, n: 123456.789, h: 91.2 }],
  ['northing first on the equator', 'P1;3800,789;655123,45;91,2', { e: 655123.45, n: 3800.789, h: 91.2 }],
  ['code right after the height', 'P1  512345.678  7456123.456  812.3 CERCA', { e: 512345.678, h: 812.3 }],
  ['code before the height', 'P1;512345,678;7456123,456;CERCA;812,3', { e: 512345.678, h: 812.3 }],
  [
    'place of the base behind the height',
    'P1;512345,678;7456123,456;812,3;512000,5;7456000,5',
    { e: 512345.678, h: 812.3 },
  ],
  [
    'height before a date and a time',
    'P1;512345,678;7456123,456;812,3;12/11/2026;08:01:30',
    { e: 512345.678, h: 812.3 },
  ],
  ['commas before the blanks', 'P1: 512345.678, 7456123.456', { e: 512345.678 }],
  ['height in whole metres', 'P1;512345,678;7456123,456;812;0,012', { e: 512345.678, h: 812 }],
  ['column of codes empty', 'P1,,512345.678,7456123.456,812.3', { e: 512345.678, n: 7456123.456, h: 812.3 }],
  ['grouped thousands', 'P1;512.345,678;7.456.123,456;1.812,3', { e: 512345.678, n: 7456123.456, h: 1812.3 }],
])('reads headerless lines with the %s', (_case, line, expected) => {
  // The second line is a copy under another name. Together with the length check below it shows
  // that the first line was not used up as a header.
  const { points, coordSystem } = read(`${line}\n${line.replace('P1', 'P2')}\n`);
  expect(points[0]).toMatchObject({ name: 'P1', ...expected });
  expect(points).toHaveLength(2);
  // Metres alone do not tell the zone, so no system may be made up for them.
  expect(coordSystem).toBeUndefined();
});

// Degrees without signs stay north and east. Longitude 44.88 gives zone floor((44.88 + 180) / 6) +
// 1 = 38; had 23.00 been taken for the longitude, the zone would be 34.
test.each(['', 'Ponto;X;Y;H\n'])('takes degrees without signs under "%s" for degrees', (header) => {
  const { coordSystem } = read(`${header}A;44,8795297;23,0031772;800\nB;44,8805297;23,0031772;801\n`);
  expect(coordSystem).toBe('WGS84 / UTM zone 38N');
});

// The same place with its signs told in four ways. 23°00'11,438" is 23 + 11.438 / 3600 =
// 23.0031772, so the written angles and the decimal ones must meet in one point, and a lost sign
// would move it to another zone or hemisphere.
test.each([
  ['the headings', 'Ponto;Latitude (S);Longitude (W)\nA;23,0031772;44,8795297'],
  ['columns of their own', 'Name,Lat,N/S,Lon,E/W\nA,23.0031772,S,44.8795297,W'],
  ['signs before blanks', 'Ponto Latitude Longitude\nA -23 00 11.438 -44 52 46.307'],
  ['words', 'Punto;Latitud;Longitud\nA;23°00\'11,438" Sur;44°52\'46,307" Oeste'],
])('knows south and west by %s', (_case, text) => {
  const { points, coordSystem } = read(text);
  // closeTo with one digit leaves 0.05 m, enough for degrees with seven decimals. Matching against
  // an array also fixes its length, so no second point may appear.
  expect(points).toMatchObject([{ e: expect.closeTo(512345.68, 1), n: expect.closeTo(7456123.46, 1) }]);
  expect(coordSystem).toBe('WGS84 / UTM zone 23S');
});

// The lines with a percent sign hold a reference position and the headings. That position must not
// become a point: the expected array has two entries, one for each epoch. Date and time stand in
// front of the coordinates as two pieces parted by a blank.
test("reads a receiver's path as post-processing programs write it", () => {
  const { points } = read(
    [
      '% program   : RTKPOST ver.2.4.3',
      '% ref pos   :-23.571000000  -47.021000000   640.0000',
      '%',
      '%  GPST                  latitude(deg) longitude(deg)  height(m)   Q  ns',
      '2026/03/12 13:00:00.000  -23.003177222  -44.879529722   640.2534   1   9',
      '2026/03/12 13:00:01.000  -23.003177333  -44.879529722   640.2584   1  10',
    ].join('\n'),
  );
  expect(points).toMatchObject([
    { e: expect.closeTo(512345.68, 1), n: expect.closeTo(7456123.46, 1), h: 640.2534 },
    { h: 640.2584 },
  ]);
});

// The angle is torn over three columns, so no single column holds a latitude. The parser throws
// here instead of asking for columns, and the message asks for decimal degrees with a sign.
test('asks for another list where degrees, minutes and seconds have a column each', () => {
  const text = 'Ponto;Lat G;Lat M;Lat S;Long G;Long M;Long S\nA;-23;0;11,438;-44;52;46,307\n';
  expect(() => read(text)).toThrow(/em graus decimais com sinal/);
});

// The closing rule stands where a broken last line would stand, and it has no coordinates. It must
// yield neither a point nor the warning about an incomplete file. The headings contain single
// blanks, as in "NORTE (Y)", which do not part columns.
test('takes the rules around a printed table for no lost points', () => {
  const rule = '-'.repeat(44);
  const { points, warnings } = read(
    `PONTO      NORTE (Y)     ESTE (X)    COTA (Z)\n${rule}\nM-01     7456123.456   512345.678     812.300\nM-02     7456223.456   512395.678     813.300\n${rule}\n`,
  );
  expect(points.map(({ name, e, h }) => [name, e, h])).toEqual([
    ['M-01', 512345.678, 812.3],
    ['M-02', 512395.678, 813.3],
  ]);
  expect(codes(warnings)).not.toContain('INCOMPLETE_FILE');
});

// 1000 in the first line stands for 1000.000 in a grid whose later lines show three decimals.
// Small whole numbers must therefore still count as coordinates when nothing but the other lines
// hints at it.
test('reads a headerless local grid without the zeros that spreadsheets drop', () => {
  const { points } = read('E1,1000,2000,100\nE2,1050.123,2000,100.2\nE3,1050.123,2100.456,100.5\n');
  expect(points.map(({ e, n }) => [e, n])).toEqual([
    [1000, 2000],
    [1050.123, 2000],
    [1050.123, 2100.456],
  ]);
});

// In this headerless list the latitude comes first. Longitude -47.93 gives zone floor(132.07 / 6)
// + 1 = 23, and the negative latitude makes it south.
test('converts headerless geographic lines and says so', () => {
  const { points, warnings, coordSystem } = read('1 -15.78 -47.93 1100\n2 -15.79 -47.94 1101\n');
  expect(coordSystem).toBe('WGS84 / UTM zone 23S');
  // Compared as a whole list: the conversion, the assumed zone and the lack of quality data are
  // each reported once, in this order.
  expect(codes(warnings)).toEqual(['LAT_LON_CONVERTED', 'ZONE_ASSUMED', 'MISSING_QUALITY']);
  // Expected by PROJ: cs2cs EPSG:4674 EPSG:31983.
  expect(points[0]?.e).toBeCloseTo(186056.5806, 3);
  expect(points[0]?.n).toBeCloseTo(8253215.2094, 3);
});

/**
 * The point that the lists in the next table share. The tolerance of 0.05 m lets metres and
 * rounded degrees meet the same expectation.
 */
const corner = { name: 'A', e: expect.closeTo(512345.68, 1), n: expect.closeTo(7456123.46, 1) };

// Each list hides the same point behind another layout. With -44.88 and -23.00 either number would
// pass as a latitude, so the range alone does not settle the order. The seconds mark in 75°54'10"
// is also the CSV quote and must not open a quoted cell. In the last case quoted cells do hold
// line breaks and doubled quotes, so a plain split at line ends would break the table.
test.each([
  ['longitude before latitude', 'A,-44.8795297,-23.0031772,800'],
  ['degrees under "X" and "Y"', 'name,x,y\nA,-44.8795297,-23.0031772'],
  ['angles under "X" and "Y"', 'name;x;y\nA;44°52\'46,307"O;23°00\'11,438"S'],
  ['X pointing north', 'Ponto;X;Y\nA;7456123,456;512345,678'],
  ['seconds marked by a quote', 'Ponto;Azimute;E;N\nA;75°54\'10";512345,678;7456123,456'],
  [
    'columns set out with blanks',
    'Ponto   Coord. N (m)   Coord. E (m)\nA       7456123,456    512345,678\nA       7456123,456    512345,678',
  ],
  [
    'names of two words between wide gaps',
    'Ponto      Coord. N (m)  Coord. E (m)\nMarco 1   7456123,456    512345,678\nMarco 2   7456123,456    512345,678',
  ],
  [
    'the accuracy beside the coordinates',
    'Código;Sigma N;Y (m);Sigma E;X (m)\nA;0,007;7456123,456;0,006;512345,678',
  ],
  ['northing and easting written out', 'Vértice;NORTE(m);LESTE(m)\nA;7456123,456;512345,678'],
  [
    'written angles beside its metres',
    'Nome,Norte,Este,Latitude,Longitude\nA,7456123.456,512345.678,-023:00:11.4379,-044:52:46.3069',
  ],
  ['"#" over the numbers of its points', '#;Vértice;Y;X\n1;A;7456123,456;512345,678'],
  ['a header over two rows', 'Ponto;Coordenadas;;Altitude\n;E (m);N (m);(m)\nA;512345,678;7456123,456;800'],
  [
    'line breaks in its cells',
    'Ponto;"E\n(m)";"N\r\n(m)";Obs\nA;512345,678;7456123,456;"cerca ""nova""\nde arame"',
  ],
])('reads a list with %s', (_case, text) => {
  const { points, skipped } = read(`${text}\n`);
  // The name is matched by a pattern because the list with wide gaps calls its first point "Marco
  // 1"; a split at single blanks would tear that name apart.
  expect(points[0]).toMatchObject({ ...corner, name: expect.stringMatching(/^(A|Marco 1)$/) });
  // Second header rows, heading cells with line breaks and the like may not come back as rows that
  // could not be used.
  expect(skipped).toEqual([]);
});

// 512.345 alone could be a decimal number. 7.456.123 with two marks cannot, and 512.345,5 shows
// which mark groups and which one parts the decimals. So 1.012 has to become 1012 and 1.004 has to
// become 1004, although each would pass as a small height. The second case swaps the two marks.
test.each([
  [
    'points',
    'Ponto;E;N;Z;Alt. elipsoidal\nA;512.345;7.456.123;1.012;1.004\nB;512.345,5;7.456.123,25;812,5;804,5\n',
  ],
  [
    'commas',
    '"Ponto","E","N","Z","Alt. elipsoidal"\n"A","512,345","7,456,123","1,012","1,004"\n"B","512,345.5","7,456,123.25","812.5","804.5"\n',
  ],
])('reads whole metres grouped by %s', (_case, text) => {
  expect(read(text).points.map(({ e, n, h, ellipsoidalH }) => [e, n, h, ellipsoidalH])).toEqual([
    [512345, 7456123, 1012, 1004],
    [512345.5, 7456123.25, 812.5, 804.5],
  ]);
});

// The comma in 7456123,45 makes the point a mark of thousands, so 512.345 is 512345 and 1.012 is
// 1012. Yet 812.345 in the same column of heights stays 812.345, since grouped it would mean a
// height of 812 km. The reading is thus not settled for a column as a whole.
test('a point beside decimal commas stands between thousands', () => {
  const { points } = read('Ponto;E;N;H\nA;512.345;7456123,45;1.012\nB;512345,5;7456223,45;812.345\n');
  expect(points.map(({ e, h }) => [e, h])).toEqual([
    [512345, 1012],
    [512345.5, 812.345],
  ]);
});

// "*B" has coordinates behind it and is reported, while "# Base 12,5 m" is an ordinary remark that
// contains a number. The expected text closes right after "*B", and there is one such warning, so
// the remark may not be listed.
test('tells of points that were taken for comments, and of no other comment', () => {
  const { points, warnings } = read(
    '# Base 12,5 m\nPonto;E;N\nA;512345,6;7456123,4\n*B;512445,6;7456123,4\nC;512445,6;7456223,4\n',
  );
  expect(points.map(({ name }) => name)).toEqual(['A', 'C']);
  const told = warnings.filter(({ code }) => code === 'INCOMPLETE_FILE').map(({ message }) => message);
  expect(told).toEqual([expect.stringContaining('ficaram de fora: "*B".')]);
});

// With no point left there is no result to attach a warning to. The parser throws and names the
// lines that were left out, so the user can see why the list seems empty.
test('says so where all points were taken for comments', () => {
  expect(() => read('Ponto;E;N\n#1;512345,6;7456123,4\n#2;512445,6;7456123,4\n')).toThrow(/"#1", "#2"/);
});

// By the quoting rules of CSV the quote behind A would pair with the one behind B, and the line of
// B would vanish into A's remark. Three points show that each quote is taken as plain text.
test('a lone quote behind whole metres of a local grid swallows no point', () => {
  expect(read('Ponto;E;N;Obs\nA;0;0;"\nB;12;0;"\nC;12;30;"\n').points).toHaveLength(3);
});

// Zeros are real coordinates here and not empty cells. 12.5 and 30 would also pass as degrees, so
// the test guards against a conversion to UTM.
test('keeps the metres of a small local grid', () => {
  const { points } = read('1,0.000,0.000,100.0\n2,12.500,0.000,100.0\n3,12.500,30.000,100.0\n');
  expect(points.map(({ e, n }) => [e, n])).toEqual([
    [0, 0],
    [12.5, 0],
    [12.5, 30],
  ]);
});

// A column names the points when its heading allows it and its values differ. "cerca" repeats on
// both lines, and the satellite counts 17 and 14 differ but name nothing, so these lists get the
// numbered names P1 and on. The second list has its names in the last column and ends with a sum
// line without numbers.
test.each([
  ['Código;E;N\nDMW7-M-0001;512000;7456000\nDMW7-M-0002;512100;7456000', 'DMW7-M-0001'],
  ['E;N;Pto\n512000;7456000;1001\n512100;7456000;1002\nTotal;;', '1001'],
  ['Código;E;N\ncerca;512000;7456000\ncerca;512100;7456000', 'P1'],
  ['E;N;Satélites\n512000;7456000;17\n512100;7456000;14', 'P1'],
])('names the points by the column that tells them apart in %s', (text, name) => {
  expect(read(text).points[0]?.name).toBe(name);
});

// Values that set the points apart weigh most: "João" twice loses to M-01 and M-02, and CERCA
// twice loses to 1, 2, 3. Between two columns without repeats the marks win over the running
// number. A single repeat need not decide: M-3 occurs twice and "Marco" still beats "Nº", whereas
// "Rio" twice loses to "ID".
test.each([
  ['Ponto;Vértice;E;N\n1;DHQX-M-01;512000;7456000\n2;DHQX-M-02;512100;7456000', 'DHQX-M-01'],
  ['Nome;Marco;E;N\nJoão;M-01;512000;7456000\nJoão;M-02;512100;7456000', 'M-01'],
  [
    'Nome do ponto;Código do ponto;E;N\n1;CERCA;512000;7456000\n2;CERCA;512100;7456000\n3;PORTEIRA;512100;7456100',
    '1',
  ],
  ['ID;Nome;E;N\n1;Rio;512000;7456000\n2;Rua;512100;7456000\n3;Rio;512100;7456100', '1'],
  [
    'Nº;Marco;E;N\n1;M-1;512000;7456000\n2;M-2;512100;7456000\n3;M-3;512100;7456100\n4;M-3;512000;7456100',
    'M-1',
  ],
  ['Ponto;Marco;E;N\n7;3;512000;7456000\n8;3;512100;7456000', '7'],
])('of several columns that may name the points takes the one that tells most in %s', (text, name) => {
  expect(read(text).points[0]?.name).toBe(name);
});

// Heading and value are judged together: 1 means Fixo under "Solução" and Autônomo under "GPS
// Quality". "Cerca" and "M" say nothing about a solution and give Autônomo in these lists without
// precisions; a list that has precisions yields Desconhecido instead, as a later test shows.
test.each([
  ['Tipo', 'Cerca', 'Autônomo'],
  ['Tipo de vértice', 'M', 'Autônomo'],
  ['Tipo', 'RTK Fixo', 'Fixo'],
  ['Status', 'FLOAT', 'Float'],
  ['Qualidade', 'FIXO', 'Fixo'],
  ['Tipo;Solução', 'Ponto;Fixo', 'Fixo'],
  ['Solução', '1', 'Fixo'],
  ['Solução', 'Diferencial', 'Diferencial'],
  // Receivers' own messages count otherwise.
  ['GPS Quality', '1', 'Autônomo'],
  ['Fix Quality', '4', 'Fixo'],
  ['Qualidade GPS', '5', 'Float'],
  ['GPS Quality', 'RTK Float', 'Float'],
])('takes "%s: %s" for the solution %s', (heading, text, solution) => {
  expect(read(`Ponto;E;N;${heading}\nA;512000;7456000;${text}`).points[0]?.solution).toBe(solution);
});

// Compared as a whole object, so a column that lands in a wrong field fails the test. The time
// stays at the 10:00:05 of the file and is not moved to UTC, although the offset is given. The
// base keeps its digits as written, with a comma for the point: 381000.5 becomes "381000,5" and
// 8445000.000 keeps its three zeros. Without a PDOP column the value is 0.
test('keeps both heights, times, base and precisions of a collector that writes them all', () => {
  const header =
    'Name,Easting,Northing,Elevation,Longitude,Latitude,Ellipsoidal height,Easting RMS,Northing RMS,Elevation RMS,Lateral RMS,Solution status,Averaging start,Base easting,Base northing,Base elevation';
  const line =
    'M-01,381234.567,8446123.456,335.923,-52.099966916,-14.053107047,345.123,0.009,0.011,0.018,0.014,FIX,2027-01-01 10:00:05.0 UTC-03:00,381000.5,8445000.000,330.000';
  expect(read(`${header}\n${line}\n`).points).toEqual([
    {
      id: 'csv_0',
      name: 'M-01',
      e: 381234.567,
      n: 8446123.456,
      h: 335.923,
      ellipsoidalH: 345.123,
      solution: 'Fixo',
      pdop: 0,
      hrms: 0.014,
      vrms: 0.018,
      sigmaE: 0.009,
      sigmaN: 0.011,
      date: '2027-01-01',
      time: '10:00:05',
      base: 'E 381000,5 N 8445000,000',
    },
  ]);
});

// The flag is set when the one height column is named as orthometric. "Cota" does not say which
// height it is, and beside an ellipsoidal column the flag stays unset. With a single heading the
// row has one cell more than the header, and that surplus 690 must do no harm.
test('knows heights above the sea by their heading, unless others stand beside them', () => {
  const knowsIn = (heights: string) =>
    read(`Ponto;Este;Norte;${heights}\nA;512000;7456000;700;690\n`).points[0]?.isOrthometric;
  expect(
    ['Ortho. Hgt.', 'Alt. Ortométrica', 'Altitude Normal (m)', 'Altitude Geoidal', 'Altitude MSL'].map(
      knowsIn,
    ),
  ).toEqual([true, true, true, true, true]);
  expect(['Ellip. Hgt.', 'Cota', 'Ortho. Hgt.;Ellip. Hgt.'].map(knowsIn)).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test('knows heights that a list calls ellipsoidal', () => {
  const readFirst = (heading: string) =>
    read(`Ponto;Este;Norte;${heading}\nA;512000;7456000;700\n`).points[0];
  expect(readFirst('Altitude Elipsoidal (m)')).toMatchObject({ h: 700, isEllipsoidal: true });
  // Checks that the key itself is absent, which is stricter than a value of undefined.
  expect(readFirst('Altitude')).not.toHaveProperty('isEllipsoidal');
});

// Each bare "95%" belongs to the coordinate column before it. Along one axis the divisor is 1.96:
// 0.0196 becomes 0.01 and 0.0098 becomes 0.005. hrms then equals the larger of the two, not the
// 0.0112 of their squares summed.
test('brings precisions at 95% to one standard deviation', () => {
  const [point] = read('Ponto;Este;95%;Norte;95%\nA;512000;0,0196;7456000;0,0098\n').points;
  expect(point).toMatchObject({ sigmaE: 0.01, sigmaN: 0.005, hrms: 0.01, solution: 'Desconhecido' });
  // A horizontal precision covers two axes and has a divisor of its own: 0.017308 / 1.7308 = 0.01.
  // The vertical one is divided by 1.96 again, so using one factor for both would fail here.
  const [place] = read('Ponto;Este;Norte;Prec. H 95%;Prec. V 95%\nA;512000;7456000;0,017308;0,0196\n').points;
  expect(place?.hrms).toBeCloseTo(0.01, 9);
  expect(place?.vrms).toBeCloseTo(0.01, 9);
});

// A known code is brought to capitals, pg1 to PG1. A word that is no code is kept apart as
// written, and an empty cell leaves both fields unset.
test('keeps how a list says that its points were measured, as a code or in its own word', () => {
  const { points } = read(
    'Ponto;E;N;Método\nA;512000;7456000;pg1\nB;512100;7456000;Estático\nC;512100;7456100;',
  );
  expect(points.map(({ positioningMethod, methodWord }) => [positioningMethod, methodWord])).toEqual([
    ['PG1', undefined],
    [undefined, 'Estático'],
    [undefined, undefined],
  ]);
});

// "RTK" alone tells neither fixed nor float. Even with an HRMS of 0,01, as small as that of the
// fixed point, it stays unknown instead of being guessed from the precision.
test('finds the solution where a list has it beside the method', () => {
  const { points } = read(
    'Ponto;E;N;Método;HRMS\nA;512000;7456000;RTK Fixo;0,01\nB;512100;7456000;RTK Float;0,2\nC;512100;7456100;RTK;0,01',
  );
  expect(points.map(({ solution }) => solution)).toEqual(['Fixo', 'Float', 'Desconhecido']);
});

// The zone comes from the central meridian: (-45 + 183) / 6 = 23. The datum is not written in the
// sheet and is still expected as SIRGAS 2000. The second vertex has no height: it gets h 0
// together with lacksHeight, so that the zero is not mistaken for a measured one.
test("reads SIGEF's spreadsheet saved as text with its zone, sides and precisions", () => {
  const sheet = [
    'Tipo de coordenada;UTM;Hemisfério;S',
    'Meridiano central;-45',
    'Vértice;E/Long;Sigma long.;N/Lat;Sigma lat.;h;Sigma h.;Método posicionamento;Tipo limite;CNS;Matrícula;Descritivo',
    'DHQX-M-01;512000,123;0,01;7456000,456;0,02;823,9;0,04;PG1;LA1;05.123-4;12345;Fazenda São José',
    'DHQX-M-02;512100,123;0,01;7456000,456;0,02;;0,04;PG1;LN1;;;Rio Claro',
    'DHQX-M-03;512100,123;0,01;7456100,456;0,02;821,1;0,04;PG1;LA1;;;Estrada',
  ];
  const { points, boundaries, coordSystem, preserveVertexNames } = read(sheet.join('\n'));
  expect([coordSystem, preserveVertexNames]).toEqual(['SIRGAS 2000 / UTM zone 23S', true]);
  expect(points.map(({ name, e, h, lacksHeight, sigmaE }) => [name, e, h, lacksHeight, sigmaE])).toEqual([
    ['DHQX-M-01', 512000.123, 823.9, undefined, 0.01],
    ['DHQX-M-02', 512100.123, 0, true, 0.01],
    ['DHQX-M-03', 512100.123, 821.1, undefined, 0.01],
  ]);
  expect(boundaries?.map(({ confrontante, boundaryType }) => [confrontante, boundaryType])).toEqual([
    ['Fazenda São José', 'LA1'],
    ['Rio Claro', 'LN1'],
    ['Estrada', 'LA1'],
  ]);
});

// Without its head the table has no meridian, and the zone follows from the longitude: floor((180
// - 48.5) / 6) + 1 = 22. The three spellings are one angle, 48 + 30/60 + 12.345/3600 =
// 48.50342917. The row without coordinates must not come first among the points, nor bring a
// neighbour into the boundaries.
test.each([
  ['-48 30 12,345', '-22 59 10,5'],
  ['48 30 12,345 W', '22 59 10,5 S'],
  ['-48,50342917', '-22,98625'],
])("reads SIGEF's table without its head where angles are written as %s, %s", (lon, lat) => {
  const { points, boundaries, coordSystem } = read(
    `Vértice;E/Long;N/Lat;h;Descritivo\nUnmeasured;;;;\nA;${lon};${lat};800;Rio Claro\nB;-48,5;-22,98;801;Estrada\n`,
  );
  expect(coordSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  // Expected by PROJ: cs2cs EPSG:4674 EPSG:31982.
  expect(points[0]?.e).toBeCloseTo(755_934.97, 2);
  expect(boundaries?.map(({ confrontante }) => confrontante)).toEqual(['Rio Claro', 'Estrada']);
});

// An empty hemisphere is settled by the northing, 312000 north and 7312000 south, or by a letter.
// "Sul" supplies the sign that the angles lack, yet not blindly: -51,10;22,0011 comes out south
// and -60,67;2,82 north, though both have a signed longitude. Brazil reaches only about 5 degrees
// north, so 2,82 can be a northern latitude there and 22 cannot.
test.each([
  ['Hemisfério;', 'UTM;;', '-63', '755000,456;312000,123', 'SIRGAS 2000 / UTM zone 20N'],
  ['Hemisfério;', 'UTM;;', '-63', '755000,456;7312000,123', 'SIRGAS 2000 / UTM zone 20S'],
  ['Hemisfério;Sul', 'Geográfica;;', '-45', '44,8795297;23,0031772', 'SIRGAS 2000 / UTM zone 23S'],
  ['Hemisfério;', 'Geográfica;;', '-39', '38 32 10;3 43 20', 'SIRGAS 2000 / UTM zone 24S'],
  ['Hemisfério;', 'Geográfica;;', '-51', '51 05 48;0 02 48 N', 'SIRGAS 2000 / UTM zone 22N'],
  ['Hemisfério;Sul', 'Geográfica;;', '-51', '51 06 00 W;22 00 04', 'SIRGAS 2000 / UTM zone 22S'],
  ['Hemisfério;Sul', 'Geográfica;;', '-51', '-51,10;22,0011', 'SIRGAS 2000 / UTM zone 22S'],
  ['Hemisfério;Sul', 'Geográfica;;', '-63', '-60,67;2,82', 'SIRGAS 2000 / UTM zone 20N'],
])(
  "finds the hemisphere of SIGEF's table with %s for %s %s, %s",
  (hemisphere, kind, meridian, place, system) => {
    const head = `Tipo de coordenada;${kind}\n${hemisphere}\nMeridiano Central;${meridian}\nVértice;E/Long;N/Lat;h`;
    expect(read(`${head}\nA;${place};80\nB;${place};81\n`).coordSystem).toBe(system);
  },
);

// All corners must share one system. Those at 0.0010 degrees north therefore get northings above
// ten million, 10 000 000 + 110.53, instead of 110.53. Zones chosen corner by corner would put the
// farm's two sides ten thousand kilometres apart.
test("gives a farm across the equator southern northings from SIGEF's table, too", () => {
  const corners = ['-51,10;0,0010', '-51,09;0,0010', '-51,09;-0,0090', '-51,10;-0,0090'];
  const rows = corners.map((place, i) => `V${i + 1};${place};80`);
  const head = 'Tipo de coordenada;Geográfica;Hemisfério;Sul\nMeridiano Central;-51\nVértice;E/Long;N/Lat;h';
  const { points, coordSystem } = read([head, ...rows].join('\n'));
  expect(coordSystem).toBe('SIRGAS 2000 / UTM zone 22S');
  // Expected by PROJ: cs2cs EPSG:4674 EPSG:31982.
  const expected = [10_000_110.5302, 10_000_110.5302, 9_999_005.2283, 9_999_005.2281];
  expect(points.map(({ n }) => n)).toEqual(expected.map((n) => expect.closeTo(n, 3)));
});

// The comma serves both as separator and as decimal mark here, so 512345,678 falls into two cells
// and 678 would stand where the northing belongs. The lists are refused with and without a header,
// in metres and in degrees, and the message points to the semicolon.
test('refuses numbers that the separator tears apart', () => {
  const lines = 'A,512345,678,7456123,456,800,1\nB,512346,678,7456123,456,800,1\n';
  expect(() => read(lines)).toThrow(/ponto e vírgula/);
  expect(() => read(`Ponto,E,N,H\n${lines}`)).toThrow(/ponto e vírgula/);
  expect(() => read('Ponto,Lat,Long\nA,-23,0012345,-44,8812345\n')).toThrow(/ponto e vírgula/);
});

// The first call returns a question and does not throw: it carries the headings and rows for the
// user to choose from. The second call parses the same text again with the answer. A column may be
// given as a number or as its digits in a string, as with '1'.
test('asks for the columns it cannot name and reads the file with the answer', () => {
  const text = 'A;B;C\nP1;500000;7456123\nP2;500001;7456124\n';
  const question = read(text);
  expect(question).toMatchObject({ needsColumnMapping: true, rawHeaders: ['A', 'B', 'C'], points: [] });
  expect(question.rawRows).toEqual([
    ['P1', '500000', '7456123'],
    ['P2', '500001', '7456124'],
  ]);
  expect(codes(question.errors)).toEqual(['COLUMN_MAPPING_REQUIRED']);
  const answer = read(text, { columnMapping: { name: 0, e: '1', n: 2 } });
  expect(answer.points.map((p) => [p.name, p.e, p.n])).toEqual([
    ['P1', 500000, 7456123],
    ['P2', 500001, 7456124],
  ]);
});

// One column can never hold both an easting and a northing, so a question about columns would lead
// nowhere and the parser throws at once.
test.each(['12345\n12346\n', 'Lista\nMarco\n'])('finds no point in the one column of "%s"', (text) => {
  expect(() => read(text)).toThrow('Nenhum ponto válido foi encontrado no arquivo.');
});

// A list without a header must not lose its first line, even where many cells are text. The answer
// to the question keeps both points, too, and reports no headings. With headerRow set the caller
// declares the first line to be a header, and one point remains.
test('a headerless list keeps its first point, whatever texts stand in it', () => {
  const direct = read('P1;500000;7456123;cerca;estaca\nP2;500001;7456124;cerca;estaca\n');
  expect(direct.points.map((p) => p.name)).toEqual(['P1', 'P2']);
  const text = 'P1;cerca;12;500;745;estaca\nP2;cerca;12;501;746;estaca\n';
  expect(read(text).needsColumnMapping).toBe(true);
  const columnMapping = { name: 0, e: 3, n: 4 };
  const answer = read(text, { columnMapping });
  expect(answer.points.map((p) => p.name)).toEqual(['P1', 'P2']);
  expect(answer.rawHeaders).toBeUndefined();
  expect(read(text, { columnMapping, headerRow: true }).points).toHaveLength(1);
});

// In each of these lists at least one number has two plausible meanings. After name, E and N,
// 0,015 may be a precision or a local height, and 1,800 a rod or a height. A wrong guess would go
// unnoticed, so the importer has to ask and to return no points, even where the coordinates
// themselves are plain.
test.each([
  ['N, E, height, name', '7456000.456,512000.123,800.120,M-01'],
  ['E, N, height', '512000.123 7456000.456 800.120'],
  ['E, N', '512000,123;7456000,456'],
  ['name, E, N, numbered code, height', 'M-01;512000,123;7456000,456;102;812,3'],
  ['latitude, longitude, height', '-23.00012,-44.88012,800'],
  ['name, E, N, empty height, precisions', 'M-01;512000,123;7456000,456;;0,015;0,012'],
  ['name, E, N, precisions', 'M-01;512000,123;7456000,456;0,015;0,012'],
  ['name, E, N, precision', 'M-01;512000,123;7456000,456;0,015'],
  ['name, E, N, code, rod', 'M-01;512000,123;7456000,456;CERCA;1,800'],
  ['name, E, N, two heights', 'M-01;512000,123;7456000,456;812,3;820,1'],
  ['name, E, N, place of the base', 'M-01;512000,123;7456000,456;512000,5;7456000,5'],
  ['name, numbered code, local E, N', 'M-01;12;1044,445;1310,297'],
  ['N, E in whole metres, height', '7.456.123;512.345;812,3'],
  ['name, code, latitude, longitude', 'M-01;12;-23,00012;-44,88012'],
  ['latitude, longitude, height, name', '-23.00012,-44.88012,800,M-01'],
])('asks for the columns of headerless lists of %s', (_case, line) => {
  expect(read(`${line}\n${line}\n`)).toMatchObject({ needsColumnMapping: true, points: [] });
});

// What is already clear comes along with the question: name, E and N are filled in, and h is a
// proposal, since 1,100 and 2,000 may both be the height. The second list has the latitude first,
// hence n is 1 and e is 2.
test.each([
  ['M-01;512345,678;7456123,456;1,100;2,000', { name: 0, e: 1, n: 2, h: 3 }],
  ['M-01;-23°00\'11,438";-44°52\'46,307";1,100;2,000', { name: 0, e: 2, n: 1, h: 3 }],
])('asks only for the height of %s', (line, columns) => {
  const text = `${line}\n${line}\n`;
  const { needsColumnMapping, columnMapping } = read(text);
  expect([needsColumnMapping, columnMapping]).toEqual([true, columns]);
  // Handing the proposed mapping back unchanged must be a valid answer.
  const [point] = read(text, { columnMapping }).points;
  expect(point).toMatchObject({ name: 'M-01', e: expect.closeTo(512345.68, 1), h: 1.1 });
});

// 310000.2 and 480000.1 both fit as an easting and as a northing near the equator, so a swap would
// look just as good. 7456123.4 fits as a northing alone and needs no question.
test.each([
  ['near the equator both may be', 'P1,310000.2,480000.1,90.2', true],
  ['beside the equator one may be', 'P1,3800.2,490000.1,90.2', true],
  ['of a grid of its own both may be', 'P1,1044.445,1310.297,98.2', true],
  ['the size tells', 'P1,512345.6,7456123.4,98.2', undefined],
  ['the size tells in the north', 'P1,123456.7,655123.4,98.2', undefined],
])('leaves it to the user which number is the northing where %s', (_case, line, needsAxisOrder) => {
  expect(read(`${line}\n${line}\n`).needsAxisOrder).toBe(needsAxisOrder);
  // The same line under named columns raises no question, whatever the size of its numbers.
  expect(read(`Ponto,E,N,H\n${line}\n`).needsAxisOrder).toBeUndefined();
});

// The second line would settle the order by its 600100.1, while 599900.1 in the first would not.
// One answer applies to the whole list, so a hint from part of the lines is not enough.
test('leaves it to the user, too, where only some eastings are beyond any northing', () => {
  const list = 'P1,310000.2,599900.1,90.2\nP2,310100.2,600100.1,90.2\n';
  expect(read(list).needsAxisOrder).toBe(true);
});

// The coordinates sit together inside one quoted cell, where no choice of columns can reach them.
// The error therefore names a way out, which is to save the layer as KML.
test('says what to do with a geometry in one column', () => {
  expect(() => read('WKT,name\n"POINT (512345.6 7456123.4)",M1\n')).toThrow(/salve a camada como KML/);
});

// Split at blanks the header has seven words over five values, because "Altura da antena" is one
// heading. Matching word by word would put the antenna's 1,800 or the height under a wrong name,
// so the user is asked.
test('asks for the columns where the words of a header do not stand over them', () => {
  const lines = [1, 2, 3].map((k) => `V${k} 7456123,456 512345,678 1,800 812,35`).join('\n');
  expect(read(`Ponto Norte Este Altura da antena Cota\n${lines}\n`)).toMatchObject({
    needsColumnMapping: true,
    points: [],
  });
});

// "Marco 1" takes up two places. Counted word by word, its 1 stands under X and the easting
// 755000.1 under "Norte", so a reading by position would give a false northing without any error.
test('asks for the columns where eastings stand under another heading', () => {
  const text = 'Ponto X Norte (m) Alt. Antena Z\nMarco 1 755000.1 312000.2 2.0 80.1\n';
  expect(read(text)).toMatchObject({ needsColumnMapping: true, points: [] });
});

// The mapping names the axis and not the unit. Values that are degrees are still converted, and
// the result equals that of the same line read without a mapping.
test('takes degrees in the columns chosen for E and N as degrees', () => {
  const { points, coordSystem } = read('-15.78,-47.93,1100\n', { columnMapping: { n: 0, e: 1, h: 2 } });
  expect(coordSystem).toBe('WGS84 / UTM zone 23S');
  expect(points[0]?.e).toBeCloseTo(186056.5806, 3);
});

// Zone, datum and hemisphere may come from different places and are put together: "fuso 23" gets
// its S from a northing of 7456000, and a zone without a datum gets SIRGAS 2000. A meridian of -45
// means zone 23. Lookalikes such as a lot, a town quarter or a time zone give no system. Degrees
// beside the metres prove the zone only if they match: -23.0047 lies some 45 m from the place of
// the metres, so nothing is concluded.
test.each([
  ['a title', 'Sítio Alto\nSistema: SAD 69 fuso 23\nPonto;E;N\nA;512000;7456000', 'SAD 69 / UTM zone 23S'],
  ['columns', 'Ponto;E;N;Fuso;Datum\nA;512000;7456000;23S;SIRGAS2000', 'SIRGAS 2000 / UTM zone 23S'],
  ['a zone number', 'Ponto;E;N;Fuso\nA;512000;256000;20\nB;512100;256100;20', 'SIRGAS 2000 / UTM zone 20N'],
  ['the coordinate columns', 'Ponto;UTM E 23S;UTM N 23S\nA;512000;7456000', 'SIRGAS 2000 / UTM zone 23S'],
  [
    'a central meridian',
    'Ponto;E;N;Sistema de Referência\nA;512000;7456000;SAD69 MC-45',
    'SAD 69 / UTM zone 23S',
  ],
  ['a column of meridians', 'Ponto;E;N;MC\nA;512000;7456000;-45', 'SIRGAS 2000 / UTM zone 23S'],
  ['a meridian with points', 'M.C. 45º W\nPonto;E;N\nA;512000;7456000', 'SIRGAS 2000 / UTM zone 23S'],
  ['an EPSG code', 'id,x,y,epsg\n1,512000.1,7456000.4,31983', 'SIRGAS 2000 / UTM zone 23S'],
  ['another program', 'SAD_1969_UTM_Zone_23S;;\nPonto;E;N\nA;512000;7456000', 'SAD 69 / UTM zone 23S'],
  ['a latitude band', 'Datum WGS84 23K;;\nPonto;E;N\nA;512000;7456000', 'WGS 84 / UTM zone 23S'],
  ['a comment', '# WGS 84 UTM 21S\nA;512000;7456000;80', 'WGS 84 / UTM zone 21S'],
  ['a last line', 'Ponto;E;N\nA;512000;7456000\nSistema;SIRGAS 2000 / UTM 24S', 'SIRGAS 2000 / UTM zone 24S'],
  ['only a datum', 'Ponto;E;N;Datum\nA;512000;7456000;SAD69', 'SAD 69'],
  [
    'the longitude beside the metres',
    'Ponto,E,N,Lat,Lon\nA,512000,7456000,-23.0042949,-44.8829021',
    'SIRGAS 2000 / UTM zone 23S',
  ],
  ['degrees of another datum', 'Ponto,E,N,Lat,Lon\nA,512000,7456000,-23.0047,-44.8833', undefined],
  ['a lot that looks like a zone', 'Quadra 12 S\nPonto;E;N\nA;512000;7456000', undefined],
  ['a quarter of a town', 'Maringá, Zona 7 Sul\nPonto;E;N\nA;512000;7456000', undefined],
  ['a time zone', 'Ponto;E;N;Timezone\nA;512000;7456000;-03:00', undefined],
  ['a reference number', 'id,x,y,srid\n1,512000.1,7456000.4,31983', 'SIRGAS 2000 / UTM zone 23S'],
  [
    'a title for its zone and a column for its datum',
    'Fuso 23S\nPonto;E;N;Datum\nA;512000;7456000;SAD69',
    'SAD 69 / UTM zone 23S',
  ],
  ['a line for each', 'Datum: SAD 69\nFuso: 23 S\nPonto;E;N\nA;512000;7456000', 'SAD 69 / UTM zone 23S'],
  [
    'a farm called like a datum',
    'Fazenda Chuá\nSIRGAS2000, UTM 23S\nPonto;E;N\nA;512000;7456000',
    'SIRGAS 2000 / UTM zone 23S',
  ],
  ['a GIS', 'Corrego_Alegre_UTM_Zone_23S\nPonto,E,N\nA,512000,7456000', 'Córrego Alegre / UTM zone 23S'],
])('reads the system that %s names', (_case, text, system) => {
  const { points, coordSystem } = read(text);
  expect(coordSystem).toBe(system);
  // A title or comment above the table must not turn into the first point. Half a metre of
  // tolerance covers the lists that write 512000.1.
  expect(points[0]).toMatchObject({ name: expect.stringMatching(/^[A1]$/), e: expect.closeTo(512000, 0) });
});

// By its own longitude of -48.001 point A belongs to zone 22, while -48 starts zone 23. The metres
// of both points were computed in zone 23, so the longitude of the first point alone would give
// the wrong answer.
test('knows the zone by degrees beside the metres also where the first point lies across its border', () => {
  const lines = 'A,192354.5497,7453330.2193,-23,-48.001\nB,192457.1296,7453332.3202,-23,-48\n';
  expect(read(`Ponto,E,N,Lat,Lon\n${lines}`).coordSystem).toBe('SIRGAS 2000 / UTM zone 23S');
});

// The system is named in the result and still flagged as a question, so a caller must look at the
// flag and not just at whether coordSystem is set. For the EPSG code the name that comes back is
// the datum without a zone.
test.each([
  ['Datum: Aratu\nFuso: 24S', 'Aratu / UTM zone 24S'],
  ['Chua_UTM_Zone_23S', 'Chuá / UTM zone 23S'],
  ['EPSG:20824', 'Aratu'],
])('asks for the system of a list in "%s", which nothing here converts', (title, coordSystem) => {
  const result = read(`${title}\nPonto;E;N\nA;512000;7456000`);
  expect(result).toMatchObject({ coordSystem, needsCoordinateSystem: true });
});

// Degrees under another datum look the same but lie elsewhere, so the user has to be told. In the
// mixed list SAD 69 first appears in the second row; looking at the first row alone would miss it.
// SIRGAS 2000 raises no warning and goes into the name of the system.
test('warns when degrees may be those of another datum', () => {
  const lines = 'Ponto;Latitude;Longitude\nA;-23,0012;-50,8012\nB;-23,0022;-50,8012\n';
  for (const datum of ['SAD69', 'Aratu']) {
    expect(codes(read(`Datum ${datum}\n${lines}`).warnings)).toContain('ZONE_METADATA_IGNORED');
  }
  const mixed = read('Ponto;Latitude;Longitude;Datum\nA;-23,0012;-50,8012;SIRGAS 2000\nB;-23;-50,8;SAD 69');
  expect(mixed.warnings.map(({ message }) => message).join()).toContain('O arquivo indica SAD 69');
  const official = read(`Datum SIRGAS2000\n${lines}`);
  expect(codes(official.warnings)).not.toContain('ZONE_METADATA_IGNORED');
  expect(official.coordSystem).toBe('SIRGAS 2000 / UTM zone 22S');
});

// A result has a single coordSystem, so points from 22S and 23S cannot both be described by it.
test('warns when the points lie in several zones', () => {
  const { warnings } = read('Ponto;E;N;Fuso\nA;512000;7456000;22S\nB;512000;7456100;23S');
  expect(codes(warnings)).toContain('ZONE_METADATA_IGNORED');
});

// The 2.000 stands before the real height in every list, so taking the first column that sounds
// like a height would fail. "Altura" alone is ambiguous; beside "Cota" or "Altitude" it may not
// win.
test.each([
  ['Nome,E,N,Altura da antena,Altitude Geométrica', 800],
  ['Name,Easting,Northing,Antenna height,Height', 800],
  ['Nome,Este,Norte,Alt. Antena,Cota', 800],
  ['Nome,Este,Norte,Altura do Alvo,Cota (m)', 800],
  ['Name,Easting,Northing,Rod height,Elevation (m)', 800],
  ['Nome,Este,Norte,Alt. Inst.,Cota (m)', 800],
  ['Ponto,E,N,Altura,Cota', 800],
  ['Ponto,E,N,Altura (m),Altitude (m)', 800],
])('takes no antenna for the height in %s', (header, height) => {
  expect(read(`${header}\nM-01,512000.123,7456000.456,2.000,800`).points[0]?.h).toBe(height);
});

// Guards the exporters and the importer against drifting apart. The names are the awkward part:
// one starts with a minus, one contains the separator and one an apostrophe, and each has to come
// back unchanged.
test('reads back the lists of points and vertices that the program exports', () => {
  const point = { e: 512000.123, n: 7456000.456, h: 800.12, solution: 'Fixo', pdop: 1.2, hrms: 0.011 };
  const survey = ['-M-01', 'M;02', "D'Ávila"].map((name) => ({ id: name, name, ...point, vrms: 0.02 }));
  const { points, coordSystem } = read(buildPointsCsv(survey, 'SIRGAS 2000 / UTM zone 23S'));
  expect(coordSystem).toBe('SIRGAS 2000 / UTM zone 23S');
  // The ids are left out because the importer numbers the points itself, as in csv_0.
  expect(points).toMatchObject(survey.map(({ id: _, ...facts }) => facts));

  const perimeter = read(buildPerimeterCsv(buildMemorialModel(survey, []), 'SIRGAS 2000 / UTM zone 23S'));
  expect(perimeter.points.map(({ name, e, h }) => [name, e, h])).toEqual(
    survey.map(({ name, e, h }) => [name, e, h]),
  );
  expect(perimeter.skipped).toEqual([]);
});

// The ten spellings stand for one place. In the packed ones the digits are degrees, minutes and
// seconds in a row: -23.0011438 is 23°00'11.438", and -445246,307 is 44°52'46.307". Read as
// decimals the first would still be a valid latitude, about 220 m away.
test.each([
  ['Latitude;Longitude', '23°00\'11,438"S;44°52\'46,307"W'],
  ['Latitude;Longitude', 'S23°00\'11.438";W44°52\'46.307"'],
  ['B;L', '-23:00:11.438;-044:52:46.307'],
  ['Lat;Long', '23.00317717 S;44.87952965 O'],
  ['Latitude;Longitude', '-23 00 11,438;-44 52 46,307'],
  ['Latitude;Longitude', '-23 0.19063;-44 52.77178'],
  ['Latitude (DD.MMSSssss);Longitude (DDD.MMSSssss)', '-23.0011438;-44.5246307'],
  ['Latitude GMS;Longitude GMS', '-23,0011438;-44,5246307'],
  ['Lat GG.MMSS;Long GG.MMSS', '-23.0011438;-44.5246307'],
  ['Lat (GGMMSS,sss);Long (GGMMSS,sss)', '-230011,438;-445246,307'],
])('reads degrees, minutes and seconds under "%s" as in %s', (headings, angles) => {
  const lines = ['A', 'B'].map((name) => `${name};${angles};790`).join('\n');
  for (const text of [`Ponto;${headings};Altitude\n${lines}`, lines]) {
    // True for the packed spellings, whose digits carry no letter, colon or blank to show how they
    // are built. They depend on the heading, so the run without a header is left out for them.
    const isNamedByHeading = !/[NSWO:]|\d \d/.test(angles);
    if (isNamedByHeading && text === lines) continue;
    const [point] = read(text).points;
    expect(point).toMatchObject({ name: 'A', h: 790 });
    // A thousandth of a second is about 3 cm on the ground, so 4 cm is as strict as the written
    // digits allow.
    expect(Math.hypot(point!.e - 512345.678, point!.n - 7456123.456)).toBeLessThan(0.04);
  }
});

// The hint is given if minutes and seconds would both be below 60. In -23.0011438 the seconds are
// 11.438 and in -23.0031000 they are 31; in -23.0081438 they would be 81, which proves decimal
// degrees. The longitude fits in each case, with 52 and 46.307. The appended k makes four
// different points.
test('hints at degrees that may be minutes and seconds only where all digits fit', () => {
  const read4 = (latitude: string) =>
    codes(read([1, 2, 3, 4].map((k) => `P${k},${latitude}${k},-44.5246307${k},790`).join('\n')).warnings);
  expect(read4('-23.0011438')).toContain('DEGREES_MAY_BE_PACKED');
  expect(read4('-23.0081438')).not.toContain('DEGREES_MAY_BE_PACKED');
  expect(read4('-23.0031000')).toContain('DEGREES_MAY_BE_PACKED');
});

// Azimuths and distances between stations contain numbers but no position. The parser throws with
// a message about angles and distances, even though the first column could pass for names.
test('tells observations from coordinates', () => {
  const lines = `M1;M2;12°10'11";123,45\nM2;M3;102°10'11";123,45\n`;
  expect(() => read(`De;Para;Azimute;Distância\n${lines}`)).toThrow(/ângulos e distâncias/);
});

// The row "Total" counts in the numbering although it yields no point, so P2 gets csv_2, while the
// row of bare separators takes no number and is not handed back.
test('hands back the rows it cannot use', () => {
  const { points, skipped } = read('Nome;E;N\nP1;500000;7456123\nTotal;;\n;;\nP2;500001;7456124\n');
  expect(points.map((p) => [p.id, p.name])).toEqual([
    ['csv_0', 'P1'],
    ['csv_2', 'P2'],
  ]);
  expect(skipped).toEqual([{ name: 'Total', e: '', n: '' }]);
  // Rows without any value give a result with an error in it, whereas a text with nothing but
  // comments throws.
  expect(codes(read('Nome;E;N\n;;\n').errors)).toEqual(['NO_POINTS_FOUND']);
  expect(() => read('# só\n\n// comentários\n')).toThrow('O arquivo está vazio ou só contém comentários.');
});

// The break shows in two things at once: the last line lacks cells and no line end follows it.
// 7456 would pass as a northing, hence the request to check the coordinates. With a line end
// behind it the same short line counts as complete.
test('says when the last line is cut off before its height', () => {
  const text = 'Nome;E;N;H\nP1;500000;7456123;800\nP2;500001,5;7456';
  expect(read(text).warnings.find((w) => w.code === 'INCOMPLETE_FILE')?.message).toBe(
    'A última linha do arquivo parece cortada (ponto "P2"). Confira as coordenadas e se faltam pontos.',
  );
  expect(codes(read(`${text}\n`).warnings)).not.toContain('INCOMPLETE_FILE');
});

// The whole list has no line end either, so that alone may not raise the warning. The signs are a
// time such as 08:0 that is shorter than its column's usual form, or columns that the other lines
// have and the last one lacks.
test.each([
  ['columns behind the coordinates', 'P3;500002,123;7456124,500;802,100;CERCA;12/11/2026;08:0'],
  ['half of them', 'P3;500002,123;7456124,500;802,100;CER'],
  ['the height', 'P3;500002,123;7456124,500;80'],
])('a list that breaks off in %s says so, and whole ones do not', (_case, last) => {
  const line = (k: number) =>
    `P${k};50000${k},123;745612${k},500;80${k},100;${k % 2 ? 'RIO' : 'CERCA'};12/11/2026;08:0${k}:30`;
  const whole = ['Ponto;E;N;H;Obs;Data;Hora', ...[0, 1, 2].map(line)].join('\n');
  expect(codes(read(whole).warnings)).not.toContain('INCOMPLETE_FILE');
  expect(codes(read(`${whole}\n${last}`).warnings)).toContain('INCOMPLETE_FILE');
});

// read is called without a catch, so a throw fails the test just as a faulty result does. Decoding
// as windows-1252 gives some character for each byte, and it garbles the accents of the UTF-8
// heading "Solução" even before any damage.
test('damaged copies never raise anything but a coded error', () => {
  const lines = Array.from(
    { length: 60 },
    (_, i) => `P${i};${500000 + i},123;${7456000 + i},456;80${i};Fixo;1,2`,
  );
  const bytes = new TextEncoder().encode(`Nome;E;N;H;Solução;PDOP\n${lines.join('\r\n')}`);
  for (const copy of damagedCopies(bytes, 400)) {
    const text = new TextDecoder('windows-1252').decode(copy.bytes);
    // A copy with nothing but blanks is passed over, since there is no list in it to judge.
    if (!text.trim()) continue;
    expect(findResultFault(read(text)), copy.label).toBeUndefined();
  }
});

test.each([
  ['whole metres grouped by points', 'A;512.345;7.456.123;812\nB;512.346;7.456.124;813'],
  ['grouped by blanks', 'A;512 345;7 456 123;812\nB;512 346;7 456 124;813'],
  ['with their unit', 'A;512345 m;7456123 m;812 m\nB;512346 m;7456124 m;813 m'],
])('reads a column of metres %s', (_case, lines) => {
  const { points } = read(`Ponto;E;N;H\n${lines}\n`);
  expect(points.map(({ e, n, h }) => [e, n, h])).toEqual([
    [512345, 7456123, 812],
    [512346, 7456124, 813],
  ]);
});

// 5,12E+05 has three digits left and is exact to a kilometre at best, so the true place is lost
// and the list is refused. 5,12345678E+05 still holds every millimetre and is read as 512345.678.
// The name 1E5 must stay a text and not become 100000.
test('refuses coordinates that a spreadsheet rounded to kilometres', () => {
  for (const header of ['Ponto;E;N;H\n', '']) {
    expect(() => read(`${header}M0;5,12E+05;7,46E+06;812\n`)).toThrow(/arredondou.*"5,12E\+05"/);
  }
  // Under headings that name no coordinates the user is asked first.
  expect(read('A;B;C\nM0;5,12E+05;7,46E+06\n').needsColumnMapping).toBe(true);
  expect(read('Ponto;E;N\n1E5;5,12345678E+05;7.456123456E+06\n').points[0]).toMatchObject({
    name: '1E5',
    e: 512345.678,
    n: 7456123.456,
  });
});

// 381234567 is 381234.567 without its mark. The import stops and quotes the number, since as
// metres it lies far outside any UTM easting.
test('names metres without their decimal mark as that', () => {
  expect(() => read('Ponto;E;N\nA;381234567;8446123456\nB;381702118;8446240902\n')).toThrow(
    /falta a vírgula dos decimais em "381234567"/,
  );
});

// Patterns that backtrack need a time that grows with the square of such a run, and the test would
// then hit its time limit. The long text stands once as a cell and once as a line of its own,
// which must not count as a point.
test.each([
  ['digits', '7'.repeat(1_000_000)],
  ['blanks before a word', `${' '.repeat(100_000)}x`],
])('a line of many %s does not hold the page up', (_what, long) => {
  expect(read(`Ponto;E;N;Obs\nA;512000;7456000;${long}\n${long}\n`).points).toHaveLength(1);
});

// Each of the four lines has one quote, so the quotes would pair up neatly across the line ends
// and hide every second point. An even count is therefore no proof of real quoting.
test.each([
  ['in the last column', 'Ponto;E;N;Obs', (k: number) => `P${k};51200${k},5;7456000,5;"`],
  ['behind a blank', 'Ponto;E;N;Obs', (k: number) => `P${k};51200${k},5;7456000,5; " `],
  ['before the coordinates', 'Ponto;Obs;E;N', (k: number) => `P${k};";51200${k},5;7456000,5`],
  ['before a text', 'Ponto;E;N;Obs', (k: number) => `P${k};51200${k},5;7456000,5;"cerca`],
])('a lone quote %s swallows no point', (_where, header, line) => {
  expect(read([header, ...[1, 2, 3, 4].map(line)].join('\n')).points).toMatchObject(
    [1, 2, 3, 4].map((k) => ({ name: `P${k}`, e: 512000.5 + k, n: 7456000.5 })),
  );
});

// The sums are exact: 500000 + 500002 + 500004 = 1500006. The means equal point B to the last
// digit, so without the check they would pass as a fourth point. The repeated A closes the
// outline. It is removed before names are compared, or a warning about a duplicate name would
// follow.
test.each([
  ['its sums', 'TOTAL;1500006;22368366;2403', 'A linha "TOTAL" resume a tabela'],
  ['its means', 'Média;500002,0;7456122,0;801', 'A linha "Média" resume a tabela'],
  [
    'its means below a remark',
    'Lado da estrada;;;\nMédia;500002;7456122;801',
    'A linha "Média" resume a tabela',
  ],
  ['the first point once more', 'A;500000;7456120;800', 'O vértice final duplicado (A) foi removido'],
])('takes no point from a table that ends with %s', (_case, end, notice) => {
  const lines = 'Ponto;E;N;H\nA;500000;7456120;800\nB;500002;7456122;801\nC;500004;7456124;802\n';
  const { points, warnings } = read(`${lines}${end}\n`);
  expect(points.map(({ name }) => name)).toEqual(['A', 'B', 'C']);
  expect(warnings[0]?.message).toContain(notice);
  expect(codes(warnings)).not.toContain('DUPLICATE_NAME');
});

// The repeat is known by its coordinates, as the list has no names. The message uses P4, the name
// that the dropped line would have had.
test('takes the repeated first point from a list without names, too', () => {
  const { points, warnings } = read('E;N\n500000;7456120\n500002;7456122\n500004;7456124\n500000;7456120\n');
  expect(points.map(({ name }) => name)).toEqual(['P1', 'P2', 'P3']);
  expect(warnings[0]?.message).toContain('O vértice final duplicado (P4) foi removido');
});

// The name alone is not enough. 500900 is neither the sum nor the mean of the column, so "Total"
// stays a point. The last A lies 5 cm from the first one and stays as well, renamed to A_2 because
// names must differ.
test('keeps a last point that is only called like a sum, or like the first point', () => {
  const lines = 'Ponto;E;N;H\nA;500000;7456120;800\nB;500002;7456122;801\nC;500004;7456124;802\n';
  expect(read(`${lines}Total;500900;7456900;803\n`).points).toHaveLength(4);
  expect(read(`${lines}A;500000,05;7456120;800\n`).points[3]?.name).toBe('A_2');
});

// A file name is weak evidence, so its system goes into suggestedSystem and coordSystem stays
// unset. "Lote_22_S" looks like zone 22S but names no datum or projection and suggests nothing.
test.each([
  ['Boa_Vista_SIRGAS2000_UTM_21S.csv', 'SIRGAS 2000 / UTM zone 21S'],
  ['Lote_22_S.csv', undefined],
])('the name of "%s" suggests its system, and is no proof', (fileName, suggestedSystem) => {
  const result = csvImporter.parse('Ponto;E;N\nA;512000,5;7456000,5\n', fileName, {});
  expect([result.coordSystem, result.suggestedSystem]).toEqual([undefined, suggestedSystem]);
});

/*
 * Reads delimited text into points without knowing its layout beforehand. `parse` drops blank and
 * comment lines, settles the separator, then decides from the first six rows whether there is a
 * header and which column holds which field. Choices given in the options go before what is
 * detected. With a full pair of coordinate columns each line becomes a raw point and goes through
 * normalization; without one the result asks for a mapping and carries sample rows.
 */
import { removeAccents } from '../core/format';
import { checkPointRanges, normalizeRawPoints } from './normalize';
import { parseLocaleNumber } from './parseLocaleNumber';
import {
  type ColumnMapping,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type PointField,
  type RawPoint,
  type TextImporter,
} from './results';

/** Tried in this order; an earlier one keeps a tie. */
const separators = [';', '\t', ',', ' '];

const textExtensions = /\.(csv|txt|dat|asc)$/i;

/** Header names as `normalizeHeader` leaves them, fields in the order in which they claim a column. */
const columnAliases: [PointField, string[]][] = [
  [
    'name',
    [
      'nome',
      'name',
      'ponto',
      'point',
      'pt',
      'id',
      'descricao_ponto',
      'no',
      'num',
      'numero',
      'station',
      'pnt',
    ],
  ],
  ['e', ['e', 'este', 'easting', 'leste', 'x', 'coord_e', 'coordenada_e', 'utm_e', 'em', 'e_m']],
  ['n', ['n', 'norte', 'northing', 'y', 'coord_n', 'coordenada_n', 'utm_n', 'nm', 'n_m']],
  ['lat', ['lat', 'latitude', 'lat_dec', 'latitude_dec']],
  ['lon', ['lon', 'lng', 'long', 'longitude', 'lon_dec', 'longitude_dec']],
  ['h', ['h', 'alt', 'altitude', 'elevacao', 'elevation', 'elev', 'cota', 'z', 'altura']],
  ['code', ['cod', 'codigo', 'code', 'feature', 'descricao', 'desc']],
  ['description', ['obs', 'observacao', 'comentario', 'note', 'notes', 'remark']],
  ['solution', ['solucao', 'solution', 'sol', 'tipo', 'status', 'fix', 'quality']],
  ['pdop', ['pdop']],
  ['hrms', ['hrms', 'rmsh', 'sigmah']],
  ['vrms', ['vrms', 'rmsv', 'sigmav']],
  ['date', ['data', 'date']],
  ['time', ['hora', 'time', 'tempo']],
  // Some tables number the vertices beside the column of their names, which goes first.
  ['name', ['vertice']],
];

/**
 * The first alternative, the end of the line, makes blank lines count as comments too. Detection
 * and parsing both skip by this test, so a remark with many commas can't sway the choice of
 * separator.
 */
export function isCommentLine(line: string): boolean {
  return /^\s*($|#|\/\/|[!*$])/.test(line);
}

/** Without the decimal marks of numbers that stand alone: "P1 512345,678 7456123,456" has none. */
function countCommas(line: string): number {
  // Cells are cut at blanks and semicolons only, so "P1,512345.67,7456123.45" stays one cell and
  // keeps its two commas. Joining with a semicolon adds none.
  const cells = line.split(/[;\s]+/).filter((cell) => !/^[+-]?[\d.]+,\d+$/.test(cell));
  return cells.join(';').split(',').length - 1;
}

function countSeparators(line: string, separator: string): number {
  // A run of blanks counts once and indentation not at all, so columns aligned with padding give
  // the same count in each line.
  if (separator === ' ') return line.trim().match(/\s+/g)?.length ?? 0;
  return separator === ',' ? countCommas(line) : line.split(separator).length - 1;
}

/**
 * Picks the separator that occurs often and equally often in the first ten lines of data. A comma
 * is the answer when none occurs at least once per line on average.
 */
export function detectSeparator(text: string): string {
  const lines: string[] = [];
  // The matches come one at a time, so a large file is read only as far as the tenth usable line.
  for (const [line] of text.matchAll(/[^\r\n]+/g)) {
    if (!isCommentLine(line)) lines.push(line);
    if (lines.length === 10) break;
  }
  let best = { separator: ',', score: Number.NEGATIVE_INFINITY, mean: 0 };
  for (const separator of separators) {
    const counts = lines.map((line) => countSeparators(line, separator));
    const mean = counts.reduce((sum, count) => sum + count, 0) / counts.length;
    // Written as a negation so that it also rejects NaN, the mean when there are no lines.
    if (!(mean >= 1)) continue;
    // Blanks in lines that already have three columns belong to names and remarks.
    if (separator === ' ' && best.mean >= 2) continue;
    // Uneven counts cost score: 4, 4 and 4 give 4 - 0 = 4, while 2, 4 and 6 have the same mean but
    // a variance of 2.67 and score 1.33.
    const variance = counts.reduce((sum, count) => sum + (count - mean) ** 2, 0) / counts.length;
    const score = mean - variance - (separator === ' ' ? 0.5 : 0);
    if (score > best.score) best = { separator, score, mean };
  }
  return best.separator;
}

/**
 * Blanks split by runs, so they can't mark an empty cell. A tab is kept out of that branch because
 * two tabs in a row do enclose an empty cell, and losing it would shift the columns after it.
 */
export function splitDelimitedLine(line: string, separator: string): string[] {
  if (!separator.trim() && separator !== '\t') return line.trim().split(/\s+/);
  if (!line.includes('"')) return line.split(separator).map((cell) => cell.trim());
  const cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  for (let i = 0; i < line.length; i++) {
    const character = line[i]!;
    if (character === '"') {
      // Inside quotes a doubled quote stands for one quote character; the second is skipped so
      // that it doesn't end the quoted part.
      if (isQuoted && line[i + 1] === '"') {
        cell += '"';
        i++;
      } else isQuoted = !isQuoted;
    } else if (character === separator && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else cell += character;
  }
  cells.push(cell.trim());
  return cells;
}

/**
 * A row is a header when at least as many of its filled cells are text as are numbers.
 * "P1;512345,6;7456123,4" has one text and two numbers and is data; a further text cell makes a
 * tie, which counts as a header.
 */
export function isHeaderRow(cells: readonly string[]): boolean {
  const filled = cells.map((cell) => cell.trim()).filter(Boolean);
  const numeric = filled.filter((cell) => /^-?[\d.,]+$/.test(cell)).length;
  const text = filled.length - numeric;
  return text > 0 && numeric <= text;
}

/**
 * Brings a heading to the form of the aliases: lower case, no accents, each run of other
 * characters as one underscore and none at the ends. "Coord. E (m)" becomes "coord_e_m".
 */
export function normalizeHeader(text: string): string {
  // "Nº" and "N°" number the points; without the sign they would name the northing.
  const signed = text.toLowerCase().replace(/\bn\.?\s?[º°]/, 'no');
  return removeAccents(signed)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
}

/**
 * Compares with undefined because 0 is a valid column. Half of one pair and half of the other
 * don't make a position.
 */
const hasCoordinates = (mapping: ColumnMapping) =>
  (mapping.e !== undefined && mapping.n !== undefined) ||
  (mapping.lat !== undefined && mapping.lon !== undefined);

/**
 * Gives each field at most one column and each column at most one field. Fields claim in the order
 * of `columnAliases`, so moving an entry there can change which column a later field gets.
 */
export function mapHeaderColumns(header: readonly string[]): {
  mapping: ColumnMapping;
  matchedFields: number;
  hasCoordinates: boolean;
} {
  const names = header.map(normalizeHeader);
  const taken = new Set<number>();
  const mapping: ColumnMapping = {};
  const findColumn = (passes: (name: string) => boolean) =>
    names.findIndex((name, column) => !taken.has(column) && passes(name));
  for (const [field, aliases] of columnAliases) {
    // `name` stands twice in the list; its second entry counts only when the first found no
    // column.
    if (mapping[field] !== undefined) continue;
    // The surest match wins over the whole header: an exact alias, then one of three or more
    // letters contained in the heading, then a single letter after the last underscore. Short
    // aliases are kept out of the second search because "e" or "n" occurs in almost any word.
    const column = [
      findColumn((name) => aliases.includes(name)),
      findColumn((name) => aliases.some((alias) => alias.length >= 3 && name.includes(alias))),
      findColumn((name) => aliases.some((alias) => alias.length === 1 && name.endsWith(`_${alias}`))),
    ].find((found) => found >= 0);
    if (column === undefined) continue;
    taken.add(column);
    mapping[field] = column;
  }
  return { mapping, matchedFields: taken.size, hasCoordinates: hasCoordinates(mapping) };
}

/** Which of the usual headerless layouts the numbers of the first rows look like. */
export function guessColumnLayout(rows: readonly string[][]): ColumnMapping {
  const sample = rows.slice(0, 5).filter((row) => row.length >= 3);
  const meanOf = (column: number) => {
    // Cells that don't read as numbers, such as those of a header, are left out. If none remain
    // the mean is NaN, both comparisons below fail and the last layout applies.
    const numbers = sample.map((row) => parseLocaleNumber(row[column])).filter(Number.isFinite);
    return numbers.reduce((sum, number) => sum + number, 0) / numbers.length;
  };
  const [second, third] = [meanOf(1), meanOf(2)];
  // Means of -23.5 and -46.6 fit degrees. Otherwise 7456123 before 512345 is taken for northing
  // first, and anything else for easting first. Degrees must be tested first, since they would
  // also fall through to the last layout.
  if (Math.abs(second) <= 90 && Math.abs(third) <= 180) return { name: 0, lat: 1, lon: 2, h: 3, code: 4 };
  if (second > 1_000_000 && third < 1_000_000) return { name: 0, n: 1, e: 2, h: 3, code: 4 };
  return { name: 0, e: 1, n: 2, h: 3, code: 4 };
}

const columnIndex = (column: number | string | undefined) =>
  typeof column === 'string' ? Number.parseInt(column, 10) : column;

/** Columns as numbers, so that a hundred thousand rows don't each read them again. */
function mappedColumns(mapping: ColumnMapping): [PointField, number][] {
  // A column that is undefined or no number becomes NaN here, and the filter drops its field.
  return (Object.entries(mapping) as [PointField, number | string][])
    .map(([field, column]): [PointField, number] => [field, columnIndex(column) ?? Number.NaN])
    .filter(([, column]) => Number.isInteger(column));
}

export function mapRowToRawPoint(cells: readonly string[], mapping: ColumnMapping): RawPoint {
  return rawPointOf(cells, mappedColumns(mapping));
}

function rawPointOf(cells: readonly string[], columns: readonly [PointField, number][]): RawPoint {
  const point: RawPoint = {};
  // A row shorter than the mapping leaves its missing fields undefined.
  for (const [field, column] of columns) point[field] = cells[column];
  return point;
}

/** Whether the mapped coordinate cells of a row read as numbers, so that it is a point and no header. */
function holdsCoordinates(row: RawPoint): boolean {
  const isNumber = (value: RawPoint['e']) => Number.isFinite(parseLocaleNumber(value));
  return (isNumber(row.e) && isNumber(row.n)) || (isNumber(row.lat) && isNumber(row.lon));
}

/** A last line without line end that stops before the position or height the line above it has. */
function findCutLine(
  text: string,
  [previous, last]: readonly string[][],
  columns: readonly [PointField, number][],
): ImportIssue[] {
  // Needs two lines to compare. A line break at the end, even with blanks after it, shows that the
  // last line was finished.
  if (!previous || !last || /[\r\n]\s*$/.test(text)) return [];
  const measured = columns.filter(([field]) => ['e', 'n', 'lat', 'lon', 'h'].includes(field));
  // Only cells filled in the line above count. With the height in column 3, a last row of three
  // cells is reported if the row above has a height, but not if that cell is empty there too.
  if (!measured.some(([, column]) => column >= last.length && previous[column])) return [];
  const name = rawPointOf(last, columns).name;
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `A última linha do arquivo parece cortada${name ? ` (ponto "${name}")` : ''}. Confira as coordenadas e se faltam pontos.`,
      pointName: name === undefined ? undefined : String(name),
    },
  ];
}

/** Tells from the first rows whether they begin with a header and what their columns mean. */
function findColumns(
  rows: readonly string[][],
  { headerRow, columnMapping }: ImportOptions,
): { hasHeader: boolean; columnMapping: ColumnMapping } {
  // The caller must pass at least one row.
  const firstRow = rows[0]!;
  // A point with a text column looks like a header; once its columns are known, its coordinates tell.
  const isPointAfterAll =
    columnMapping && headerRow === undefined && holdsCoordinates(mapRowToRawPoint(firstRow, columnMapping));
  // A given `headerRow` settles that there is a header; otherwise the cells decide, unless the
  // given mapping finds coordinates in the row.
  const hasHeader = !isPointAfterAll && (headerRow !== undefined || isHeaderRow(firstRow));
  if (columnMapping) return { hasHeader, columnMapping };
  return {
    hasHeader,
    columnMapping: hasHeader ? mapHeaderColumns(firstRow).mapping : guessColumnLayout(rows),
  };
}

export const csvImporter: TextImporter = {
  id: 'generic-csv',
  label: 'CSV / TXT genérico',
  extensions: ['.csv', '.txt', '.dat', '.asc'],

  canParse(text, fileName) {
    // Text that opens with `<` is markup and refused whatever its extension. Other text gets a low
    // score even under an unknown extension, and empty text none.
    if (/^\uFEFF?\s*</.test(text)) return 0;
    if (textExtensions.test(fileName)) return 0.4;
    return text ? 0.2 : 0;
  },

  parse(fileText, _fileName, options): ImportResult {
    const text = fileText.replace(/^\uFEFF/, '');
    const lines = text
      .replaceAll('\r\n', '\n')
      .replaceAll('\r', '\n')
      .split('\n')
      .filter((line) => !isCommentLine(line));
    if (lines.length === 0) {
      throw new ImportParseError('EMPTY_FILE', 'O arquivo está vazio ou só contém comentários.');
    }
    const detectedSeparator =
      options.separator && options.separator !== 'auto' ? options.separator : detectSeparator(text);
    const splitLine = (line: string) => splitDelimitedLine(line, detectedSeparator);
    // Six rows are one header and the five rows of data that the layout guess and the manual
    // choice of columns use.
    const firstRows = lines.slice(0, 6).map(splitLine);
    const { hasHeader, columnMapping } = findColumns(firstRows, options);
    // Both results below share this, so the separator and headings are also reported when the
    // columns couldn't be told.
    const found = {
      detectedFormat: 'generic-csv',
      detectedSeparator,
      columnMapping,
      rawHeaders: hasHeader ? firstRows[0] : undefined,
    } as const;

    // This returns instead of throwing, because the caller can go on: `rawRows` shows up to five
    // rows of data to choose from, and a further call can pass the choice as `columnMapping`.
    if (!hasCoordinates(columnMapping)) {
      return {
        ...found,
        points: [],
        skipped: [],
        warnings: [],
        errors: [
          {
            code: 'COLUMN_MAPPING_REQUIRED',
            message:
              'Não foi possível identificar as colunas de coordenadas. Selecione manualmente o significado de cada coluna.',
          },
        ],
        needsColumnMapping: true,
        rawRows: firstRows.slice(hasHeader ? 1 : 0).slice(0, 5),
      };
    }

    const columns = mappedColumns(columnMapping);
    const rawPoints: RawPoint[] = [];
    // The cells of a large file are not kept: holding them all costs more time than splitting them.
    for (let i = hasHeader ? 1 : 0; i < lines.length; i++) {
      const cells = splitLine(lines[i]!);
      // Rows with only empty cells, such as ";;;", are left out. The indices in `invalidIndices`
      // therefore count within `rawPoints`, not within the lines of the file.
      if (cells.some(Boolean)) rawPoints.push(rawPointOf(cells, columns));
    }
    const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rawPoints, {
      utmZone: options.utmZone,
      parserId: 'csv',
    });
    // Rows that gave no point are handed back in `skipped` as they were read. Without a single
    // point there is an error, and the check for a cut last line is left out. A coordinate system
    // from the options goes before the one of the zone used.
    return {
      ...found,
      points,
      skipped: invalidIndices.map((i) => rawPoints[i]!),
      warnings: [
        ...warnings,
        ...(points.length > 0 ? findCutLine(text, lines.slice(-2).map(splitLine), columns) : []),
        ...checkPointRanges(points).warnings,
      ],
      errors:
        points.length > 0
          ? []
          : [{ code: 'NO_POINTS_FOUND', message: 'Nenhum ponto válido foi encontrado no arquivo.' }],
      coordSystem: options.coordSystem ?? (usedZone && `WGS84 / UTM zone ${usedZone}`),
    };
  },
};

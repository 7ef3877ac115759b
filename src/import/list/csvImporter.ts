/*
 * Turns a delimited list of points into points, warnings and errors. The text is first reduced to
 * candidate lines and its separator settled; the line splitter built from both is shared by the
 * steps after it. A table with a SIGEF header takes its own route and returns early. Otherwise the
 * layout of the first rows decides whether the points are read or the user is asked for the
 * columns. Reading turns lines into raw rows, cuts the end of the list, normalizes the rest and
 * only then looks for a coordinate system, because that search needs the points and the zone.
 */
import { hasExtension } from '../../core/format/fileNames';
import { findNamedSystem, findUnreadDatum } from '../../core/systems/namedSystem';
import { importFormatRows } from '../formats';
import { normalizeRawPoints } from '../normalize';
import {
  areMost,
  mappedColumns,
  type PointColumns,
  type RawPoint,
  rawPointOf,
  ungroupThousands,
} from '../rawPoints';
import {
  askUser,
  type FileReading,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  noticeNoPoints,
  type TextImporter,
} from '../results';
import { buildSheetResult } from '../sheets/pointSheets';
import { isSigefHeader, readSigefPerimeterSheet } from '../sheets/sigefPointSheet';
import { checkPointRanges } from '../surveyNotices';
import { findSignSetter, mayBePacked, readAngles } from '../writtenAngles';
import {
  areHeightsAboveSea,
  areHeightsEllipsoidal,
  arePrecisionsAt95,
  areSolutionsNmea,
  hasCoordinates,
} from './columnHeadings';
import { detectSeparator, listLines, listRemarks, remarkReach } from './csvLines';
import { mayBeCodes, mayBeExchanged } from './guessColumns';
import { createLineSplitter } from './lineSplitter';
import { isSummaryLine, trimListEnd } from './listEnd';
import {
  dropLostStretches,
  findCommentedPoints,
  findCutLine,
  refuseMisreadPoints,
  refuseTornDecimals,
  refuseUnnamedCoordinates,
} from './listFaults';
import { findListLayout, type ListLayout } from './listLayout';
import { findListSystem } from './listSystem';

const detectedFormat = 'generic-csv' as const;

export const csvImporter: TextImporter = {
  id: detectedFormat,
  label: 'CSV / TXT genérico',
  extensions: importFormatRows[detectedFormat].extensions,

  canParse(text, fileName) {
    // Markup scores 0 even under a matching extension, so this test has to come before the one for
    // the extension.
    if (/^\uFEFF?\s*</.test(text)) return 0;
    // An empty text with a matching extension still scores 0.4; it is parse that rejects it, with
    // EMPTY_FILE.
    if (hasExtension(fileName, csvImporter.extensions)) return 0.4;
    return text ? 0.2 : 0;
  },

  parse(fileText, fileName, options): ImportResult {
    // A byte order mark left before a quote would keep endsInQuotes from seeing that the first
    // cell opens, and a heading broken over two lines would not be joined.
    const text = dropLostStretches(fileText.replace(/^\uFEFF/, ''));
    const lines = listLines(text);
    if (lines.length === 0) {
      throw new ImportParseError('EMPTY_FILE', 'O arquivo está vazio ou só contém comentários.');
    }
    const detectedSeparator =
      options.separator && options.separator !== 'auto' ? options.separator : detectSeparator(text);
    const splitLine = createLineSplitter(lines, detectedSeparator);
    const firstRows = lines.slice(0, remarkReach).map(splitLine);
    const rawHeaders = firstRows.find(isSigefHeader);
    // Splits the whole file only once a SIGEF header stands among the first rows. When no vertex
    // can be read the result is undefined, and the file goes on as an ordinary list.
    const table = rawHeaders && readSigefTable(lines.map(splitLine), fileName, options);
    if (table) return { ...table, detectedFormat, detectedSeparator, rawHeaders };

    const layout = findListLayout(firstRows, options);
    // Halves of numbers would pass for coordinates.
    if (detectedSeparator === ',') refuseTornDecimals(lines.slice(layout.firstPoint));
    const result = readPointsOrAsk({ text, lines, splitLine, layout }, options);
    // "Fazenda_SIRGAS2000_UTM_21S.csv"
    const suggestedSystem = findNamedSystem(fileName.replaceAll('_', ' '), result.points[0]?.n ?? Number.NaN);
    // The file name only suggests a system: it gets a field of its own and leaves a coordSystem in
    // the result untouched.
    return { ...result, detectedSeparator, ...(suggestedSystem && { suggestedSystem }) };
  },
};

/** The points of a list, or the question which columns hold their coordinates. */
function readPointsOrAsk(list: PointList, options: ImportOptions): ImportResult {
  const { header: rawHeaders, columnMapping, isOpen, firstPoint } = list.layout;
  const found = { detectedFormat, columnMapping, rawHeaders };
  // An open layout goes to the user even when both coordinates are mapped.
  if (hasCoordinates(columnMapping) && !isOpen) return { ...found, ...readPointList(list, options) };
  const pointLines = list.lines.slice(firstPoint);
  if (!isOpen) refuseUnnamedCoordinates(pointLines, rawHeaders);
  const rawRows = pointLines.slice(0, shownRows).map(list.splitLine);
  // A single cell per row leaves no two columns to choose from. The test also holds for no rows at
  // all, so a file with nothing but headings ends here too.
  if (rawRows.every(({ length }) => length < 2)) {
    throw new ImportParseError('NO_POINTS_FOUND', 'Nenhum ponto válido foi encontrado no arquivo.');
  }
  return askUser(
    detectedFormat,
    { needsColumnMapping: true, rawRows },
    { ...found, columnMapping: nameAxes(columnMapping), errors: [columnsRequired] },
  );
}

/** The user chooses the columns of degrees as those of E and N, too. */
const nameAxes = ({ lat, lon, ...others }: PointColumns): PointColumns =>
  lat === undefined || lon === undefined ? others : { ...others, e: lon, n: lat };

/** As many lines as the user sees while choosing the columns. */
const shownRows = 5;

const columnsRequired: ImportIssue = {
  code: 'COLUMN_MAPPING_REQUIRED',
  message:
    'Não foi possível identificar as colunas de coordenadas. Selecione manualmente o significado de cada coluna.',
};

/** A list of points as text whose columns are known. */
export interface PointList {
  /**
   * Still has the comments, which listRemarks and findCommentedPoints search and which are gone
   * from the lines.
   */
  text: string;
  /** Without comments and blank lines. */
  lines: readonly string[];
  splitLine: (line: string) => string[];
  /**
   * Its firstPoint is an index into the lines above, so both must come from the same listing.
   */
  layout: ListLayout;
}

export function readPointList(list: PointList, options: ImportOptions): Omit<FileReading, 'detectedFormat'> {
  const { text, lines, splitLine } = list;
  const { header, columnMapping, angles, firstPoint } = list.layout;
  const columns = mappedColumns(columnMapping);
  const read = readRows(list);
  const { rowCount, notices } = trimListEnd(read.rows);
  // Only the end is cut, so an index into these rows is also valid in read.rows and read.lines.
  // The lookup of invalidIndices below relies on that.
  const rows = read.rows.slice(0, rowCount);
  const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rows, {
    utmZone: options.utmZone,
    parserId: 'csv',
    ...(header && {
      arePrecisionsAt95: arePrecisionsAt95(header, columnMapping),
      areHeightsAboveSea: areHeightsAboveSea(header, columnMapping),
      areHeightsEllipsoidal: areHeightsEllipsoidal(header, columnMapping),
      areSolutionsNmea: areSolutionsNmea(header, columnMapping),
    }),
  });
  const commentedPoints = findCommentedPoints(text, splitLine, columns);
  const pointLines = lines.slice(firstPoint);
  refuseMisreadPoints({ rows: read.rows, points, pointLines, header, commentedPoints });

  const unread = invalidIndices.map((i) => ({ row: read.rows[i]!, line: read.lines[i]! }));
  // Lines at the end that gave no point may be remarks naming the system, so the last 20 of them
  // are searched along with the opening ones.
  const lastLines = unread.slice(-remarkReach).map(({ line }) => line);
  const named = findListSystem({
    remarks: [...listRemarks(text), ...lines.slice(0, firstPoint), ...lastLines],
    columnTexts: read.systemTexts,
    rows,
    points,
    usedZone,
  });
  // A system chosen by the user replaces the one found in the list, but the warnings of that
  // search are still reported.
  const system = options.coordSystem ? { coordSystem: options.coordSystem } : named.system;
  // Column order counts as guessed only without a header, a mapping from the user and a zone;
  // otherwise the question about exchanged axes is never raised.
  const isGuessed = !header && !options.columnMapping && !usedZone;
  return {
    points,
    skipped: unread.filter(({ line }) => !isSummaryLine(line)).map(({ row }) => row),
    warnings: [
      ...notices,
      ...warnings,
      ...named.warnings,
      ...(usedZone && !angles ? noticePackedDegrees(rows) : []),
      ...(!header && !options.columnMapping && mayBeCodes(rows, columnMapping) ? [heightsMayBeCodes] : []),
      ...commentedPoints,
      ...(points.length > 0 ? findCutLine(text, lines, splitLine, columns) : []),
      ...checkPointRanges(points).warnings,
    ],
    errors: noticeNoPoints(points, 'Nenhum ponto válido foi encontrado no arquivo.'),
    ...system,
    needsCoordinateSystem: findUnreadDatum(system.coordSystem) ? true : undefined,
    needsAxisOrder: isGuessed && areMost(points, mayBeExchanged) ? true : undefined,
  };
}

/**
 * Rows and lines are filled in step: the same index means the same point in both. The texts are a
 * set because lists tend to repeat one datum and zone on every line.
 */
interface ListRows {
  rows: RawPoint[];
  /** The line of each row. An object for both would slow down the reading of long lists by a tenth. */
  lines: string[];
  /** What the columns for datum and zone hold, each text with its heading. */
  systemTexts: Set<string>;
}

function readRows({ lines, splitLine, layout }: PointList): ListRows {
  const { header = [], columnMapping, systemColumns, angles, firstPoint } = layout;
  const columns = mappedColumns(columnMapping);
  const sample = lines.slice(firstPoint, remarkReach).map(splitLine);
  const setSigns = findSignSetter(columnMapping, header, sample);
  const read: ListRows = { rows: [], lines: [], systemTexts: new Set() };
  // The cells of a large file are not kept: holding them all costs more time than splitting them.
  for (const line of lines.slice(firstPoint)) {
    const cells = splitLine(line);
    // A line of bare separators such as ";;;" gives neither a row nor a skipped entry.
    if (!cells.some(Boolean)) continue;
    const row = readAngles(ungroupThousands(rawPointOf(cells, columns)), angles);
    read.rows.push(setSigns ? setSigns(row, cells) : row);
    read.lines.push(line);
    if (systemColumns.length > 0) {
      // Headings "Datum" and "Fuso" over "SIRGAS2000" and "21S" give "Datum SIRGAS2000 Fuso 21S".
      const texts = systemColumns.map((column) => `${header[column]} ${cells[column] ?? ''}`);
      read.systemTexts.add(texts.join(' '));
    }
  }
  return read;
}

const heightsMayBeCodes: ImportIssue = {
  code: 'MISSING_ALTITUDE',
  message:
    'Os números inteiros depois das coordenadas foram lidos como altitudes. Se forem códigos, exporte a lista com o nome das colunas na primeira linha e importe de novo.',
};

/**
 * The two readings differ widely: -18.3038 taken as 18°30'38" is -18.5106 in decimal degrees,
 * about 0.207° or 23 km away. Hence a warning, while the points stay as read.
 */
function noticePackedDegrees(rows: readonly RawPoint[]): ImportIssue[] {
  if (!mayBePacked(rows)) return [];
  return [
    {
      code: 'DEGREES_MAY_BE_PACKED',
      message:
        'Todos os graus deste arquivo também podem ser graus, minutos e segundos juntos (-18.3038 por 18°30\'38"). Se forem, os pontos estão a quilômetros do lugar: exporte a lista em UTM ou em graus decimais e importe de novo.',
    },
  ];
}

/** SIGEF's spreadsheet saved as text, which has the sides and codes, too; nothing where no vertex can be read. */
export function readSigefTable(
  rows: readonly string[][],
  fileName: string,
  options: ImportOptions,
): Omit<FileReading, 'detectedFormat'> | undefined {
  const name = fileName.replace(/\.\w+$/, '');
  // Gives the text rows the shape of a spreadsheet: empty cells become undefined, and the index
  // counts from 0 over the lines kept by listLines, not over those of the file.
  const sheet = {
    name,
    rows: rows.map((cells, index) => ({ index, cells: cells.map((text) => (text ? { text } : undefined)) })),
  };
  const read = readSigefPerimeterSheet(sheet, options);
  return read?.rows.length ? buildSheetResult(read, name, { importedSigef: {} }) : undefined;
}

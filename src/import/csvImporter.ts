/*
 * Turns delimited text into imported points. The text is cleaned, cut into lines and split into
 * cells, which are first tried as a SIGEF sheet; only if that gives no rows is a plain list's
 * layout worked out from the first lines. A layout with coordinate columns leads to points, one
 * without them to a question for the user, with a few raw rows to choose from.
 */
import { hasExtension } from '../core/fileNames';
import { hasCoordinates } from './columnHeadings';
import { detectSeparator, listLines, remarkReach } from './csvLines';
import { importFormatRows } from './formats';
import { createLineSplitter } from './lineSplitter';
import { dropLostStretches } from './listDamage';
import { findListLayout } from './listLayout';
import { refuseTornDecimals, refuseUnnamedCoordinates } from './listRefusals';
import { type PointList, readPointList } from './pointList';
import { buildSheetResult } from './pointSheets';
import {
  askUser,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type TextImporter,
} from './results';
import { isSigefHeader, readSigefPerimeterSheet } from './sigefPointSheet';

export const csvImporter: TextImporter = {
  id: 'generic-csv',
  label: 'CSV / TXT genérico',
  extensions: importFormatRows['generic-csv'].extensions,

  canParse(text, fileName) {
    // Markup scores 0 even under a fitting extension, also when a byte order mark or blanks stand
    // before the "<".
    if (/^\uFEFF?\s*</.test(text)) return 0;
    // An empty text with a fitting extension still scores 0.4, so parse can answer it with
    // EMPTY_FILE.
    if (hasExtension(fileName, csvImporter.extensions)) return 0.4;
    return text ? 0.2 : 0;
  },

  parse(fileText, fileName, options): ImportResult {
    // A byte order mark left in place would become part of the first cell.
    const text = dropLostStretches(fileText.replace(/^\uFEFF/, ''));
    const lines = listLines(text);
    if (lines.length === 0) {
      throw new ImportParseError('EMPTY_FILE', 'O arquivo está vazio ou só contém comentários.');
    }
    const detectedSeparator =
      options.separator && options.separator !== 'auto' ? options.separator : detectSeparator(text);
    const splitLine = createLineSplitter(lines, detectedSeparator);
    // The SIGEF header and the layout are sought in these rows only; a header further down goes
    // unnoticed.
    const firstRows = lines.slice(0, remarkReach).map(splitLine);
    const sigefHeader = firstRows.find(isSigefHeader);
    const sheet = sigefHeader && readSigefSheet(lines.map(splitLine), fileName, options);
    // Without a sheet, parsing goes on with the plain list, even though a SIGEF header was found.
    if (sheet) return { ...sheet, detectedSeparator, rawHeaders: sigefHeader };

    const layout = findListLayout(firstRows, options);
    // Halves of numbers would pass for coordinates.
    if (detectedSeparator === ',') refuseTornDecimals(lines.slice(layout.firstPoint));
    return { ...readList({ text, lines, splitLine, layout }, options), detectedSeparator };
  },
};

/** The points of a list, or the question which columns hold their coordinates. */
function readList(list: PointList, options: ImportOptions): ImportResult {
  const { header: rawHeaders, columnMapping, firstPoint } = list.layout;
  const found = { detectedFormat: 'generic-csv', columnMapping, rawHeaders } as const;
  if (hasCoordinates(columnMapping)) return { ...found, ...readPointList(list, options) };
  const pointLines = list.lines.slice(firstPoint);
  refuseUnnamedCoordinates(pointLines, rawHeaders);
  // These rows start at the first point, so the headings reach the user only through rawHeaders.
  const rawRows = pointLines.slice(0, shownRows).map(list.splitLine);
  return askUser(
    found.detectedFormat,
    { needsColumnMapping: true, rawRows },
    { ...found, errors: [columnsRequired] },
  );
}

/** As many lines as the user sees while choosing the columns. */
const shownRows = 5;

/** SIGEF's spreadsheet saved as text: its sheet has the sides and codes, too. */
function readSigefSheet(
  rows: readonly string[][],
  fileName: string,
  options: ImportOptions,
): ImportResult | undefined {
  // Only the last extension goes: "lote.v2.csv" becomes "lote.v2".
  const name = fileName.replace(/\.\w+$/, '');
  const sheet = {
    name,
    rows: rows.map((cells, index) => ({
      index,
      cells: cells.map((text) => (text ? { text } : undefined)),
    })),
  };
  const read = readSigefPerimeterSheet(sheet, options);
  if (!read || read.rows.length === 0) return undefined;
  // The fields after the spread win over those that buildSheetResult sets.
  return {
    ...buildSheetResult(read, name, { importedSigef: {} }),
    detectedFormat: 'generic-csv',
    sourceSheet: undefined,
  };
}

const columnsRequired: ImportIssue = {
  code: 'COLUMN_MAPPING_REQUIRED',
  message:
    'Não foi possível identificar as colunas de coordenadas. Selecione manualmente o significado de cada coluna.',
};

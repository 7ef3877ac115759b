import { escapeCsvCell } from '../../core/escapeText';
import { csvImporter } from '../list/csvImporter';
import { type ImportOptions, ImportParseError, type ImportResult } from '../results';
import { type OdsCell, type OdsSheet, odsCellText } from './odsSheets';

/** "001" and "M-01" can be the number 1 in a format of its own: then it is a name. */
const formattedName = /^(?:0\d+$|\p{L})/u;

/**
 * The number behind the text, which has all its decimals, with a comma that can't be taken for a mark of thousands.
 */
const writeCell = (cell: OdsCell | undefined) =>
  cell?.number === undefined || formattedName.test(cell.text)
    ? escapeCsvCell(odsCellText(cell))
    : String(cell.number).replace('.', ',');

const writeSheet = ({ rows }: OdsSheet) =>
  rows.map(({ cells }) => `${Array.from(cells, writeCell).join(';')}\n`).join('');

/** A sheet of notes says nothing about the others. */
const hasColumns = ({ rows }: OdsSheet) => rows.some(({ cells }) => cells.filter(Boolean).length >= 2);

/**
 * The tables of points under the names that lists have ("Ponto; Este; Norte; Cota"), each read as the same list in a
 * CSV. Where there are none, throws what keeps the first list from being read, if there is one.
 */
export function readPlainTables(
  sheets: readonly OdsSheet[],
  fileName: string,
  options: ImportOptions,
): ImportResult[] {
  let refusal: ImportParseError | undefined;
  const tables = sheets.filter(hasColumns).flatMap((sheet) => {
    try {
      const result = csvImporter.parse(writeSheet(sheet), fileName, { ...options, separator: ';' });
      const isTable = result.points.length > 0 && result.rawHeaders;
      return isTable ? [{ ...result, detectedFormat: 'ods' as const, sourceSheet: sheet.name }] : [];
    } catch (error) {
      if (!(error instanceof ImportParseError)) throw error;
      refusal ??= error;
      return [];
    }
  });
  if (refusal && tables.length === 0) throw refusal;
  return tables;
}

import { escapeCsvCell } from '../core/escapeText';
import { csvImporter } from './csvImporter';
import { type OdsCell, type OdsSheet, odsCellText } from './odsSheets';
import { type ImportOptions, ImportParseError, type ImportResult } from './results';

/**
 * The number behind the text, which has all its decimals, with a comma that can't be taken for a mark of thousands.
 */
const writeCell = (cell: OdsCell | undefined) =>
  cell?.number === undefined ? escapeCsvCell(odsCellText(cell)) : String(cell.number).replace('.', ',');

const writeSheet = ({ rows }: OdsSheet) =>
  rows.map(({ cells }) => `${Array.from(cells, writeCell).join(';')}\n`).join('');

/** A table of points under the names that lists have ("Ponto; Este; Norte; Cota"), read as the same list in a CSV. */
export function readPlainTable(
  sheets: readonly OdsSheet[],
  fileName: string,
  options: ImportOptions,
): ImportResult | undefined {
  let refusal: ImportParseError | undefined;
  for (const sheet of sheets) {
    try {
      const result = csvImporter.parse(writeSheet(sheet), fileName, { ...options, separator: ';' });
      if (result.points.length > 0 && result.rawHeaders) {
        return { ...result, detectedFormat: 'ods', sourceSheet: sheet.name };
      }
    } catch (error) {
      // Another sheet may be a list that can be read. An empty one says nothing about the others.
      if (error instanceof ImportParseError && error.code === 'NO_POINTS_FOUND') refusal ??= error;
    }
  }
  if (refusal) throw refusal;
  return undefined;
}

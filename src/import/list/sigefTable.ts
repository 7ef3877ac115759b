import type { FileReading, ImportOptions } from '../results';
import { buildSheetResult } from '../sheets/pointSheets';
import { readSigefPerimeterSheet } from '../sheets/sigefPointSheet';

/** SIGEF's spreadsheet saved as text, which has the sides and codes, too; nothing where no vertex can be read. */
export function readSigefTable(
  rows: readonly string[][],
  fileName: string,
  options: ImportOptions,
): Omit<FileReading, 'detectedFormat'> | undefined {
  const name = fileName.replace(/\.\w+$/, '');
  const sheet = {
    name,
    rows: rows.map((cells, index) => ({ index, cells: cells.map((text) => (text ? { text } : undefined)) })),
  };
  const read = readSigefPerimeterSheet(sheet, options);
  return read?.rows.length ? buildSheetResult(read, name, { importedSigef: {} }) : undefined;
}

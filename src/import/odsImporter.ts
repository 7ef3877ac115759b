/*
 * Turns the bytes of an ODS file into points, or into a question about which sheet to import.
 * Sheets with SIGEF names are tried as perimeters first, then all sheets as flat point tables, and
 * last the other sheets as plain lists read like a CSV. The first kind with a filled sheet
 * decides: one sheet becomes the result, several become a selection without points. If nothing
 * yields points, an error advises saving the table as CSV.
 */
import { extractOdsContent } from './odsArchive';
import { readIdentificationSheet } from './odsIdentification';
import { readPlainTable } from './odsPlainTable';
import {
  isIdentificationSheetName,
  isPerimeterSheetName,
  listOdsSheets,
  type OdsSheet,
  parseOdsContentXml,
  prefilterSigefTables,
} from './odsSheets';
import { buildSheetResult, type PointSheet, readFlatPointSheet } from './pointSheets';
import { type ImportOptions, ImportParseError, type ImportResult } from './results';
import { readSigefPerimeterSheet } from './sigefPointSheet';

/** Sheets that are read in one way. */
interface SheetKind {
  /**
   * A function, so that the remaining sheets are listed only once no perimeter was found.
   */
  list: () => readonly OdsSheet[];
  read: (sheet: OdsSheet, options: ImportOptions) => PointSheet | undefined;
  /** What the sheet that the user named lacks, if it is none of them. */
  contents: string;
  /** Where there are several. */
  question: string;
}

export function importOds(bytes: Uint8Array, fileName: string, options: ImportOptions = {}): ImportResult {
  const document = parseOdsContentXml(prefilterSigefTables(extractOdsContent(bytes)));
  const isSigefName = (name: string) => isPerimeterSheetName(name) || isIdentificationSheetName(name);
  const sigefSheets = listOdsSheets(document, isSigefName);
  const listOthers = () => listOdsSheets(document, (name) => !isSigefName(name));
  const identification = readIdentificationSheet(sigefSheets);

  const kinds: SheetKind[] = [
    {
      list: () => sigefSheets.filter(({ name }) => isPerimeterSheetName(name)),
      read: readSigefPerimeterSheet,
      contents: 'um perímetro preenchido',
      question: 'A planilha possui mais de um perímetro preenchido. Escolha qual deseja importar.',
    },
    {
      // SIGEF sheets get a second chance here, since one that gave no perimeter rows may still
      // hold a flat table.
      list: () => [...sigefSheets, ...listOthers()],
      read: readFlatPointSheet,
      contents: 'pontos compatíveis',
      question: 'A planilha possui mais de uma aba de pontos preenchida. Escolha qual deseja importar.',
    },
  ];
  for (const kind of kinds) {
    const [sheet, ...others] = readSheets(kind, options);
    // Also reached when the user named a sheet: `readSheets` refuses an unknown name only if this
    // kind has filled sheets, so the name can still match in the next kind.
    if (!sheet) continue;
    if (others.length === 0) return buildSheetResult(sheet, fileName, identification);
    return { ...askForSheet([sheet, ...others], kind.question), ...identification };
  }
  const list = readPlainTable(listOthers(), fileName, options);
  if (list) return list;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    'Nenhum ponto foi encontrado em uma aba de pontos ou SIGEF compatível. Se a tabela tem outros nomes de colunas, salve-a como CSV e importe o CSV: ali você escolhe as colunas.',
  );
}

/** The filled sheets of a kind; only the one that the user named, if there are any. */
function readSheets({ list, read, contents }: SheetKind, options: ImportOptions): PointSheet[] {
  const filled = list().flatMap((sheet) => {
    const points = read(sheet, options);
    // `flatMap` drops the empty array, so sheets without a table and tables without rows don't
    // count as candidates.
    return points && points.rows.length > 0 ? points : [];
  });
  const { odsSheet } = options;
  if (!odsSheet || filled.length === 0) return filled;
  // Case and outer blanks of the given name don't matter: " perimetro_1 " finds "PERIMETRO_1".
  const wanted = filled.find(({ name }) => name.toLowerCase() === odsSheet.trim().toLowerCase());
  if (wanted) return [wanted];
  throw new ImportParseError('ODS_SHEET_REQUIRED', `A aba "${odsSheet}" não contém ${contents}.`);
}

/**
 * The selection is reported as an error beside empty points, so nothing can be imported before the
 * choice. `pointCount` counts the rows as read, including a closing row that `buildSheetResult`
 * would drop.
 */
const askForSheet = (sheets: readonly PointSheet[], question: string): ImportResult => ({
  points: [],
  skipped: [],
  warnings: [],
  errors: [{ code: 'ODS_SHEET_REQUIRED', message: question }],
  detectedFormat: 'ods',
  preserveVertexNames: true,
  needsOdsSheetSelection: true,
  odsSheetOptions: sheets.map(({ name, rows, layout }) => ({ name, pointCount: rows.length, layout })),
});

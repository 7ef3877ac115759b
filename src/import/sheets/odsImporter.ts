import { escapeCsvCell } from '../../core/format/escapeText';
import { csvImporter } from '../list/csvImporter';
import {
  askUser,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type OdsSheetOption,
} from '../results';
import { extractOdsContent } from './odsArchive';
import { readIdentificationSheet } from './odsIdentification';
import {
  isIdentificationSheetName,
  isPerimeterSheetName,
  listOdsSheets,
  type OdsCell,
  type OdsSheet,
  odsCellText,
  parseOdsContentXml,
  prefilterSigefTables,
} from './odsSheets';
import { buildSheetResult } from './pointSheets';
import { type PointSheet, readFlatPointSheet } from './sheetVertices';
import { readSigefPerimeterSheet } from './sigefPointSheet';

/** A sheet that holds points. */
interface FilledSheet extends OdsSheetOption {
  build: () => ImportResult;
}

/** What is said of sheets of one kind. */
interface SheetWords {
  /** What the sheet that the user named lacks, if it is none of them. */
  contents: string;
  /** Where there are several. */
  question: string;
}

const perimeterWords: SheetWords = {
  contents: 'um perímetro preenchido',
  question: 'A planilha possui mais de um perímetro preenchido. Escolha qual deseja importar.',
};

const pointWords: SheetWords = {
  contents: 'pontos compatíveis',
  question: 'A planilha possui mais de uma aba de pontos preenchida. Escolha qual deseja importar.',
};

export function importOds(bytes: Uint8Array, fileName: string, options: ImportOptions = {}): ImportResult {
  const content = extractOdsContent(bytes);
  const sigefContent = prefilterSigefTables(content);
  const sigefDocument = parseOdsContentXml(sigefContent);
  const isSigefName = (name: string) => isPerimeterSheetName(name) || isIdentificationSheetName(name);
  const sigefSheets = listOdsSheets(sigefDocument, isSigefName);
  const identification = readIdentificationSheet(sigefSheets);

  const listFilled = (sheets: readonly (PointSheet | undefined)[]): FilledSheet[] =>
    sheets.flatMap((sheet) => {
      if (!sheet?.rows.length) return [];
      const { name, rows, layout } = sheet;
      const build = (): ImportResult => ({
        ...buildSheetResult(sheet, fileName.replace(/\.ods$/i, ''), identification),
        detectedFormat: 'ods',
        sourceSheet: name,
      });
      return [{ name, pointCount: rows.length, layout, build }];
    });
  const readOneOf = (filled: readonly FilledSheet[], words: SheetWords): ImportResult | undefined => {
    const [sheet, ...others] = chooseSheets(filled, words, options.odsSheet);
    if (others.length > 0) return { ...askForSheet(filled, words), ...identification };
    return sheet?.build();
  };

  const perimeters = sigefSheets.filter(({ name }) => isPerimeterSheetName(name));
  const ofSigef = perimeters.map((sheet) => readSigefPerimeterSheet(sheet, options));
  const result = readOneOf(listFilled(ofSigef), perimeterWords);
  if (result) return result;

  // Who leaves the perimeters blank may have the points in a sheet of another name.
  const document = sigefContent === content ? sigefDocument : parseOdsContentXml(content);
  const others = listOdsSheets(document, (name) => !isSigefName(name));
  const flat = [...sigefSheets, ...others].map((sheet) => readFlatPointSheet(sheet, options));
  const points =
    readOneOf(listFilled(flat), pointWords) ??
    readOneOf(readPlainTables(others, fileName, options).map(fillPlainSheet), pointWords);
  if (points) return points;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    'Nenhum ponto foi encontrado em uma aba de pontos ou SIGEF compatível. Se a tabela tem outros nomes de colunas, salve-a como CSV e importe o CSV: ali você escolhe as colunas.',
  );
}

const fillPlainSheet = (table: ImportResult): FilledSheet => ({
  name: table.sourceSheet ?? '',
  pointCount: table.points.length,
  layout: 'topocad-flat',
  build: () => table,
});

/** Only the sheet that the user named, if there are any. */
function chooseSheets(
  filled: readonly FilledSheet[],
  { contents }: SheetWords,
  named: string | undefined,
): readonly FilledSheet[] {
  if (!named || filled.length === 0) return filled;
  const wanted = filled.find(({ name }) => name.toLowerCase() === named.trim().toLowerCase());
  if (wanted) return [wanted];
  throw new ImportParseError('ODS_SHEET_REQUIRED', `A aba "${named}" não contém ${contents}.`);
}

function askForSheet(sheets: readonly FilledSheet[], { question }: SheetWords): ImportResult {
  const odsSheetOptions = sheets.map(({ name, pointCount, layout }) => ({ name, pointCount, layout }));
  return askUser(
    'ods',
    { needsOdsSheetSelection: true, odsSheetOptions },
    { preserveVertexNames: true, errors: [{ code: 'ODS_SHEET_REQUIRED', message: question }] },
  );
}

const writeSheet = ({ rows }: OdsSheet) =>
  rows.map(({ cells }) => `${Array.from(cells, writeCell).join(';')}\n`).join('');

/** "001" and "M-01" can be the number 1 in a format of its own: then it is a name. */
const formattedName = /^(?:0\d+$|\p{L})/u;

/**
 * The number behind the text, which has all its decimals, with a comma that can't be taken for a mark of thousands.
 */
const writeCell = (cell: OdsCell | undefined) =>
  cell?.number === undefined || formattedName.test(cell.text)
    ? escapeCsvCell(odsCellText(cell))
    : String(cell.number).replace('.', ',');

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

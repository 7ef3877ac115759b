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

type ReadSheet = (sheet: OdsSheet, options: ImportOptions) => PointSheet | undefined;

function readFilledSheets(
  sheets: readonly OdsSheet[],
  readSheet: ReadSheet,
  options: ImportOptions,
): PointSheet[] {
  return sheets
    .map((sheet) => readSheet(sheet, options))
    .filter((read) => read && read.rows.length > 0) as PointSheet[];
}

/** The sheet asked for, the only one there is, or every one when the user has to choose. */
function chooseSheets(reads: PointSheet[], wantedName: string | undefined, contents: string): PointSheet[] {
  if (!wantedName || reads.length === 0) return reads;
  const wanted = reads.find((read) => read.name.toLowerCase() === wantedName.trim().toLowerCase());
  if (wanted) return [wanted];
  throw new ImportParseError('ODS_SHEET_REQUIRED', `A aba "${wantedName}" não contém ${contents}.`);
}

export function importOds(bytes: Uint8Array, fileName: string, options: ImportOptions = {}): ImportResult {
  const document = parseOdsContentXml(prefilterSigefTables(extractOdsContent(bytes)));
  const isSigefName = (name: string) => isPerimeterSheetName(name) || isIdentificationSheetName(name);
  const sigefSheets = listOdsSheets(document, isSigefName);
  const identification = readIdentificationSheet(sigefSheets);

  let question = 'A planilha possui mais de um perímetro preenchido. Escolha qual deseja importar.';
  let candidates = chooseSheets(
    readFilledSheets(
      sigefSheets.filter(({ name }) => isPerimeterSheetName(name)),
      readSigefPerimeterSheet,
      options,
    ),
    options.odsSheet,
    'um perímetro preenchido',
  );
  if (candidates.length === 0) {
    question = 'A planilha possui mais de uma aba de pontos preenchida. Escolha qual deseja importar.';
    const otherSheets = listOdsSheets(document, (name) => !isSigefName(name));
    candidates = chooseSheets(
      readFilledSheets([...sigefSheets, ...otherSheets], readFlatPointSheet, options),
      options.odsSheet,
      'pontos compatíveis',
    );
  }
  const [chosen] = candidates;
  if (!chosen) {
    const list = readPlainTable(
      listOdsSheets(document, (name) => !isSigefName(name)),
      fileName,
      options,
    );
    if (list) return list;
    throw new ImportParseError(
      'NO_POINTS_FOUND',
      'Nenhum ponto foi encontrado em uma aba de pontos ou SIGEF compatível. Se a tabela tem outros nomes de colunas, salve-a como CSV e importe o CSV: ali você escolhe as colunas.',
    );
  }
  if (candidates.length > 1) {
    return {
      points: [],
      skipped: [],
      warnings: [],
      errors: [{ code: 'ODS_SHEET_REQUIRED', message: question }],
      detectedFormat: 'ods',
      ...identification,
      preserveVertexNames: true,
      needsOdsSheetSelection: true,
      odsSheetOptions: candidates.map(({ name, rows, layout }) => ({
        name,
        pointCount: rows.length,
        layout,
      })),
    };
  }
  return buildSheetResult(chosen, fileName, identification);
}

import { hasExtension } from '../../core/fileNames';
import { importFormatRows } from '../formats';
import { findNamedSystem } from '../namedSystem';
import type { PointColumns } from '../rawPoints';
import {
  askUser,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type TextImporter,
} from '../results';
import { isSigefHeader } from '../sheets/sigefPointSheet';
import { hasCoordinates } from './columnHeadings';
import { listLines, remarkReach } from './csvLines';
import { createLineSplitter } from './lineSplitter';
import { dropLostStretches } from './listDamage';
import { findListLayout } from './listLayout';
import { refuseTornDecimals, refuseUnnamedCoordinates } from './listRefusals';
import { detectSeparator } from './listSeparator';
import { type PointList, readPointList } from './pointList';
import { readSigefTable } from './sigefTable';

const detectedFormat = 'generic-csv' as const;

export const csvImporter: TextImporter = {
  id: detectedFormat,
  label: 'CSV / TXT genérico',
  extensions: importFormatRows[detectedFormat].extensions,

  canParse(text, fileName) {
    if (/^\uFEFF?\s*</.test(text)) return 0;
    if (hasExtension(fileName, csvImporter.extensions)) return 0.4;
    return text ? 0.2 : 0;
  },

  parse(fileText, fileName, options): ImportResult {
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
    const table = rawHeaders && readSigefTable(lines.map(splitLine), fileName, options);
    if (table) return { ...table, detectedFormat, detectedSeparator, rawHeaders };

    const layout = findListLayout(firstRows, options);
    // Halves of numbers would pass for coordinates.
    if (detectedSeparator === ',') refuseTornDecimals(lines.slice(layout.firstPoint));
    const result = readPointsOrAsk({ text, lines, splitLine, layout }, options);
    // "Fazenda_SIRGAS2000_UTM_21S.csv"
    const suggestedSystem = findNamedSystem(fileName.replaceAll('_', ' '), result.points[0]?.n ?? Number.NaN);
    return { ...result, detectedSeparator, ...(suggestedSystem && { suggestedSystem }) };
  },
};

/** The points of a list, or the question which columns hold their coordinates. */
function readPointsOrAsk(list: PointList, options: ImportOptions): ImportResult {
  const { header: rawHeaders, columnMapping, isOpen, firstPoint } = list.layout;
  const found = { detectedFormat, columnMapping, rawHeaders };
  if (hasCoordinates(columnMapping) && !isOpen) return { ...found, ...readPointList(list, options) };
  const pointLines = list.lines.slice(firstPoint);
  if (!isOpen) refuseUnnamedCoordinates(pointLines, rawHeaders);
  const rawRows = pointLines.slice(0, shownRows).map(list.splitLine);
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

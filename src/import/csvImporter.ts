import { hasExtension } from '../core/fileNames';
import type { SurveyPoint } from '../core/records';
import { checkPointRanges } from './checkPointRanges';
import { areHeightsAboveSea, arePrecisionsAt95, hasCoordinates } from './columnHeadings';
import { createLineSplitter, detectSeparator, listLines, listRemarks, remarkReach } from './csvLines';
import { importFormatRows } from './formats';
import { mayBeExchanged } from './guessColumns';
import { dropLostStretches, findCutLine } from './listDamage';
import { findListLayout, type ListLayout } from './listLayout';
import {
  refuseLostDecimals,
  refuseRoundedMetres,
  refuseShapes,
  refuseTornDecimals,
  refuseWrittenAngles,
} from './listRefusals';
import { findListSystem } from './listSystem';
import { findUnreadDatum } from './namedSystem';
import { normalizeRawPoints } from './normalize';
import { buildSheetResult } from './pointSheets';
import { mappedColumns, rawPointOf, ungroupThousands } from './rawPoints';
import {
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type PointColumns,
  type RawPoint,
  type TextImporter,
} from './results';
import { isSigefHeader, readSigefPerimeterSheet } from './sigefPointSheet';
import { trimListEnd } from './trimListEnd';
import { findSignSetter, mayBePacked, readAngles } from './writtenAngles';

export const csvImporter: TextImporter = {
  id: 'generic-csv',
  label: 'CSV / TXT genérico',
  extensions: importFormatRows['generic-csv'].extensions,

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
    const sigefHeader = firstRows.find(isSigefHeader);
    if (sigefHeader) {
      const result = readSigefSheet(lines.map(splitLine), fileName, options);
      if (result) return { ...result, detectedSeparator, rawHeaders: sigefHeader };
    }

    const layout = findListLayout(firstRows, options);
    const { header, columnMapping } = layout;
    const firstPoint = layout.titleLines + (header ? 1 : 0);
    const pointLines = lines.slice(firstPoint);
    if (detectedSeparator === ',') refuseTornDecimals(pointLines);
    const found = {
      detectedFormat: 'generic-csv',
      detectedSeparator,
      columnMapping,
      rawHeaders: header,
    } as const;
    if (!hasCoordinates(columnMapping)) {
      refuseWrittenAngles(pointLines, header);
      refuseShapes(pointLines);
      return { ...found, ...askForColumns(firstRows.slice(firstPoint, firstPoint + 5)) };
    }
    return { ...found, ...readPoints({ text, lines, splitLine, firstRows, firstPoint, layout }, options) };
  },
};

/** A list whose columns are known. */
interface PointList {
  text: string;
  lines: readonly string[];
  splitLine: (line: string) => string[];
  /** The cells of its first lines. */
  firstRows: readonly string[][];
  /** The first line below titles and header. */
  firstPoint: number;
  layout: ListLayout;
}

function readPoints(list: PointList, options: ImportOptions): Omit<ImportResult, 'detectedFormat'> {
  const { text, lines, splitLine, firstPoint } = list;
  const { header, columnMapping, angles } = list.layout;
  const read = readRows(list);
  refuseRoundedMetres(read.rows);
  const { rowCount, notices } = trimListEnd(read.rows);
  const rows = read.rows.slice(0, rowCount);
  const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rows, {
    utmZone: options.utmZone,
    parserId: 'csv',
  });
  if (points.length === 0) refuseWrittenAngles(lines.slice(firstPoint), header);
  refuseLostDecimals(points);
  if (header) applyHeadings(points, header, columnMapping);

  const unread = invalidIndices.map((i) => ({ row: read.rows[i]!, line: read.lines[i]! }));
  const lastLines = unread.slice(-remarkReach).map(({ line }) => line);
  const named = findListSystem({
    remarks: [...listRemarks(text), ...lines.slice(0, firstPoint), ...lastLines],
    columnTexts: read.systemTexts,
    rows,
    points,
    usedZone,
  });
  const system = options.coordSystem ? { coordSystem: options.coordSystem } : named.system;
  const isGuessed = !header && !options.columnMapping && !usedZone;
  return {
    points,
    skipped: unread.filter(({ line }) => !summaryLine.test(line)).map(({ row }) => row),
    warnings: [
      ...notices,
      ...warnings,
      ...named.warnings,
      ...(usedZone && !angles ? noticePackedDegrees(rows) : []),
      ...(points.length > 0 ? findCutLine(text, lines, splitLine, mappedColumns(columnMapping)) : []),
      ...checkPointRanges(points).warnings,
    ],
    errors:
      points.length > 0
        ? []
        : [{ code: 'NO_POINTS_FOUND', message: 'Nenhum ponto válido foi encontrado no arquivo.' }],
    ...system,
    needsCoordinateSystem: findUnreadDatum(system.coordSystem) ? true : undefined,
    needsAxisOrder: isGuessed && points.length > 0 && points.every(mayBeExchanged) ? true : undefined,
  };
}

/** SIGEF's spreadsheet saved as text: its sheet has the sides and codes, too. */
function readSigefSheet(
  rows: readonly string[][],
  fileName: string,
  options: ImportOptions,
): ImportResult | undefined {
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
  return {
    ...buildSheetResult(read, name, { importedSigef: {} }),
    detectedFormat: 'generic-csv',
    sourceSheet: undefined,
  };
}

const askForColumns = (rawRows: string[][]) => ({
  points: [],
  skipped: [],
  warnings: [],
  errors: [
    {
      code: 'COLUMN_MAPPING_REQUIRED' as const,
      message:
        'Não foi possível identificar as colunas de coordenadas. Selecione manualmente o significado de cada coluna.',
    },
  ],
  needsColumnMapping: true,
  rawRows,
});

interface ListRows {
  rows: RawPoint[];
  /** The line of each row. An object for both would slow down the reading of long lists by a tenth. */
  lines: string[];
  /** What the columns for datum and zone hold, each text with its heading. */
  systemTexts: Set<string>;
}

function readRows({ lines, splitLine, firstRows, firstPoint, layout }: PointList): ListRows {
  const { header = [], columnMapping, systemColumns, angles } = layout;
  const columns = mappedColumns(columnMapping);
  const setSigns = findSignSetter(columnMapping, header, firstRows.slice(firstPoint));
  const read: ListRows = { rows: [], lines: [], systemTexts: new Set() };
  // The cells of a large file are not kept: holding them all costs more time than splitting them.
  for (const line of lines.slice(firstPoint)) {
    const cells = splitLine(line);
    if (!cells.some(Boolean)) continue;
    const row = readAngles(ungroupThousands(rawPointOf(cells, columns)), angles);
    read.rows.push(setSigns ? setSigns(row, cells) : row);
    read.lines.push(line);
    if (systemColumns.length > 0) {
      const texts = systemColumns.map((column) => `${header[column]} ${cells[column] ?? ''}`);
      read.systemTexts.add(texts.join(' '));
    }
  }
  return read;
}

/** What the header says of all precisions and heights. */
function applyHeadings(
  points: readonly SurveyPoint[],
  header: readonly string[],
  mapping: PointColumns,
): void {
  if (arePrecisionsAt95(header, mapping)) {
    const horizontal = mapping.hrms === undefined ? rmsAt95.ofOneAxis : rmsAt95.ofPlace;
    for (const point of points) reducePrecisions(point, horizontal);
  }
  if (areHeightsAboveSea(header, mapping)) for (const point of points) point.isOrthometric = true;
}

/** How many times the root mean square error 95 of 100 measurements lie within: along a line, and around a place. */
const rmsAt95 = { ofOneAxis: 1.96, ofPlace: 1.7308 };

function reducePrecisions(point: SurveyPoint, horizontal: number): void {
  point.hrms /= horizontal;
  for (const field of ['vrms', 'sigmaE', 'sigmaN'] as const) {
    if (point[field]) point[field] = point[field] / rmsAt95.ofOneAxis;
  }
}

/** Area and length below the vertices of a perimeter: no points that got lost. */
const summaryLine = /^"?(?:Sistema de Coordenadas|Área Total|Perímetro)/;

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

/*
 * Turns a list whose columns are known into survey points, their coordinate system and what the
 * user has to be told. readRows makes raw rows of the lines, the end of the list is trimmed, and
 * normalizeRawPoints converts the rest. Misread coordinates are then refused by throwing, before
 * any system is looked for. What gave no point still serves: its lines may name the system, and
 * its rows are reported as skipped.
 */
import { checkPointRanges } from '../checkPointRanges';
import { findUnreadDatum } from '../namedSystem';
import { normalizeRawPoints } from '../normalize';
import { mappedColumns, type RawPoint, rawPointOf } from '../rawPoints';
import { type FileReading, type ImportIssue, type ImportOptions, noticeNoPoints } from '../results';
import { areMost } from '../typicalValues';
import { areSolutionsNmea } from './columnHeadings';
import { listRemarks, remarkReach } from './csvLines';
import { ungroupThousands } from './groupedThousands';
import { mayBeCodes, mayBeExchanged } from './guessColumns';
import { areHeightsAboveSea } from './heightHeadings';
import { findSignSetter, mayBePacked, readAngles } from './listAngles';
import { findCommentedPoints, findCutLine } from './listDamage';
import type { ListLayout } from './listLayout';
import { refuseMisreadPoints } from './listRefusals';
import { findListSystem } from './listSystem';
import { arePrecisionsAt95 } from './precisionHeadings';
import { isSummaryLine, trimListEnd } from './trimListEnd';

/** A list of points as text whose columns are known. */
export interface PointList {
  /**
   * The whole text, comments included: remarks and commented-out points can be found only here.
   */
  text: string;
  /** Without comments and blank lines. */
  lines: readonly string[];
  /**
   * Has to part lines as it did when the layout was found, since cells are picked by column
   * number.
   */
  splitLine: (line: string) => string[];
  layout: ListLayout;
}

export function readPointList(list: PointList, options: ImportOptions): Omit<FileReading, 'detectedFormat'> {
  const { text, lines, splitLine } = list;
  const { header, columnMapping, angles, firstPoint } = list.layout;
  const columns = mappedColumns(columnMapping);
  const read = readRows(list);
  const { rowCount, notices } = trimListEnd(read.rows);
  const rows = read.rows.slice(0, rowCount);
  const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rows, {
    utmZone: options.utmZone,
    parserId: 'csv',
    ...(header && {
      arePrecisionsAt95: arePrecisionsAt95(header, columnMapping),
      areHeightsAboveSea: areHeightsAboveSea(header, columnMapping),
      areSolutionsNmea: areSolutionsNmea(header, columnMapping),
    }),
  });
  // Used twice: the first message is thrown if the list has no points, otherwise all of them join
  // the warnings.
  const commentedPoints = findCommentedPoints(text, splitLine, columns);
  const pointLines = lines.slice(firstPoint);
  // Gets the rows from before the trimming, so a rounded number in the cut end also refuses the
  // list.
  refuseMisreadPoints({ rows: read.rows, points, pointLines, header, commentedPoints });

  // The indices count within the trimmed rows. As only the end was cut, they fit read.rows and
  // read.lines as well.
  const unread = invalidIndices.map((i) => ({ row: read.rows[i]!, line: read.lines[i]! }));
  const lastLines = unread.slice(-remarkReach).map(({ line }) => line);
  const named = findListSystem({
    remarks: [...listRemarks(text), ...lines.slice(0, firstPoint), ...lastLines],
    columnTexts: read.systemTexts,
    rows,
    points,
    usedZone,
  });
  // The user's choice replaces the found system together with its isDatumAssumed, but the warnings
  // about the named systems stay.
  const system = options.coordSystem ? { coordSystem: options.coordSystem } : named.system;
  // Neither headings nor the user said which column is which, and no degrees were converted, so
  // easting and northing may have been exchanged.
  const isGuessed = !header && !options.columnMapping && !usedZone;
  return {
    points,
    skipped: unread.filter(({ line }) => !isSummaryLine(line)).map(({ row }) => row),
    warnings: [
      ...notices,
      ...warnings,
      ...named.warnings,
      ...(usedZone && !angles ? noticePackedDegrees(rows) : []),
      ...(!header && !options.columnMapping && mayBeCodes(rows) ? [heightsMayBeCodes] : []),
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
 * Rows and lines run in parallel: index i means the same line of the list in both, so they have to
 * be filled together.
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
  // Settled once from the sample, then applied to each row. It gets the cells too, because the row
  // keeps only the mapped columns.
  const setSigns = findSignSetter(columnMapping, header, sample);
  const read: ListRows = { rows: [], lines: [], systemTexts: new Set() };
  // The cells of a large file are not kept: holding them all costs more time than splitting them.
  for (const line of lines.slice(firstPoint)) {
    const cells = splitLine(line);
    // A line such as ";;;" has nothing in it and leaves no row, so it isn't counted as skipped
    // either.
    if (!cells.some(Boolean)) continue;
    // The same steps in the same order as in findNamedColumns, which tried the columns on rows
    // read this way.
    const row = readAngles(ungroupThousands(rawPointOf(cells, columns)), angles);
    read.rows.push(setSigns ? setSigns(row, cells) : row);
    read.lines.push(line);
    if (systemColumns.length > 0) {
      const texts = systemColumns.map((column) => `${header[column]} ${cells[column] ?? ''}`);
      // One text per row keeps a datum beside its zone, as in "Datum SIRGAS 2000 Fuso 23S". The
      // set holds it once, however many rows repeat it.
      read.systemTexts.add(texts.join(' '));
    }
  }
  return read;
}

/**
 * Given only where neither a header nor the user's own mapping tells what these numbers are.
 */
const heightsMayBeCodes: ImportIssue = {
  code: 'MISSING_ALTITUDE',
  message:
    'Os números inteiros depois das coordenadas foram lidos como altitudes. Se forem códigos, exporte a lista com o nome das colunas na primeira linha e importe de novo.',
};

/**
 * Only a warning, as the digits fit both readings: -18.3038 is taken as decimal degrees, but
 * packed it would be 18 + 30/60 + 38/3600 = 18.5106, about 23 km further south.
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

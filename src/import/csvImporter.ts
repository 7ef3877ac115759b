import { isShiftedDatum, readCoordinateSystem } from '../core/coordinateSystem';
import { hasExtension } from '../core/fileNames';
import type { SurveyPoint } from '../core/records';
import { isEasting, isNorthing, latLonToUtm } from '../core/utmCoordinates';
import { areHeightsAboveSea, arePrecisionsAt95, hasCoordinates, normalizeHeader } from './columnHeadings';
import { findListLayout, mappedColumns, mayBeExchanged, rawPointOf, ungroupThousands } from './csvColumns';
import { importFormatRows } from './formats';
import { dropLostStretches, findCutLine } from './listDamage';
import {
  describeUnreadDatum,
  findNamedDatum,
  findNamedSystem,
  findUnreadDatum,
  southernNorthing,
} from './namedSystem';
import { checkPointRanges, normalizeRawPoints } from './normalize';
import { parseLocaleNumber } from './parseLocaleNumber';
import { buildSheetResult, isSigefHeader, readSigefPerimeterSheet } from './pointSheets';
import {
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type RawPoint,
  type RawValue,
  type TextImporter,
} from './results';
import { trimListEnd } from './trimListEnd';
import { findSignSetter, mayBePacked, readAngles } from './writtenAngles';

/** Tried in this order; an earlier one keeps a tie. */
const separators = [';', '\t', '|', ',', ' '];

/** Comments, empty lines, and the rows of dashes with which reports frame their tables. */
export function isCommentLine(line: string): boolean {
  return /^\s*($|#|\/\/|[!*$]|[-=_+|\s]+$)/.test(line);
}

/** Counts the commas that part columns: "P1 512345,678 7456123,456" has only decimal ones. */
function countCommas(line: string): number {
  const cells = line.split(/[;\s]+/).filter((cell) => !/^[+-]?[\d.]+,\d+$/.test(cell));
  return cells.join(';').split(',').length - 1;
}

function countSeparators(line: string, separator: string): number {
  if (separator === ' ') return line.trim().match(/\s+/g)?.length ?? 0;
  return separator === ',' ? countCommas(line) : line.split(separator).length - 1;
}

const twoNumbers = /\d[.,]\d.*[^\d.,][+-]?\d+[.,]\d|\d{4}.*\D\d{4}/;

/**
 * Characters. No point needs more: a longer line holds a whole geometry or is damaged, and the rest of it would keep
 * the patterns busy for minutes.
 */
const longestLine = 5000;
const cutLongLine = (line: string) => (line.length > longestLine ? line.slice(0, longestLine) : line);

/** Ten lines, beginning with the one above the first point: some reports have ten titles before it. */
function sampleLines(text: string): string[] {
  const lines: string[] = [];
  let hasPoint = false;
  for (const [whole] of text.matchAll(/[^\r\n]+/g)) {
    const line = cutLongLine(whole);
    if (isCommentLine(line)) continue;
    if (!hasPoint && twoNumbers.test(line)) {
      hasPoint = true;
      lines.splice(0, lines.length - 1);
    }
    lines.push(line);
    if (hasPoint && lines.length >= 10) break;
  }
  return lines.slice(0, 10);
}

export function detectSeparator(text: string): string {
  const lines = sampleLines(text);
  let best = { separator: ',', score: Number.NEGATIVE_INFINITY, mean: 0 };
  for (const separator of separators) {
    const counts = lines.map((line) => countSeparators(line, separator));
    const mean = counts.reduce((sum, count) => sum + count, 0) / counts.length;
    if (!(mean >= 1)) continue;
    // Blanks in lines that already have three columns belong to names and remarks.
    if (separator === ' ' && best.mean >= 2) continue;
    const variance = counts.reduce((sum, count) => sum + (count - mean) ** 2, 0) / counts.length;
    const score = mean - variance - (separator === ' ' ? 0.5 : 0);
    if (score > best.score) best = { separator, score, mean };
  }
  return best.separator;
}

/** Joins lines that a line break inside a quoted cell keeps apart: "Altitude" over "(m)" in a spreadsheet's header. */
function joinQuotedLines(lines: readonly string[]): string[] {
  const joined: string[] = [];
  for (let i = 0; i < lines.length; i++) {
    let line = lines[i]!;
    if (endsInQuotes(line)) {
      for (let last = i + 1; last < Math.min(lines.length, i + longestCellLines); last++) {
        const whole = lines.slice(i, last + 1).join(' ');
        if (endsInQuotes(whole)) continue;
        line = whole;
        i = last;
        break;
      }
    }
    joined.push(line);
  }
  return joined;
}

const longestCellLines = 10;

/** Whether a quoted cell goes on below: a quote opens one only where the cell begins. */
function endsInQuotes(line: string): boolean {
  if (!line.includes('"')) return false;
  let isQuoted = false;
  let mayOpen = true;
  for (const character of line) {
    if (character === '"' && (isQuoted || mayOpen)) {
      isQuoted = !isQuoted;
      // Two in a row stand for one inside the cell.
      mayOpen = true;
    } else mayOpen = /[;,|\t]/.test(character) || (mayOpen && character === ' ');
  }
  return isQuoted;
}

/** A spreadsheet's protection against formulas is no part of a name. */
const protectedText = /^'(?=[=+\-@])/;

export function splitDelimitedLine(line: string, separator: string): string[] {
  const cells = splitLineAsWritten(line, separator);
  return line.includes("'") ? cells.map((cell) => cell.replace(protectedText, '')) : cells;
}

function splitLineAsWritten(line: string, separator: string): string[] {
  if (!separator.trim() && separator !== '\t') return line.trim().split(/\s+/);
  if (!line.includes('"')) return line.split(separator).map((cell) => cell.trim());
  const cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  for (let i = 0; i < line.length; i++) {
    const character = line.charAt(i);
    // In the middle of a cell a quote stands for seconds or inches.
    if (character === '"' && (isQuoted || !cell.trim())) {
      if (isQuoted && line[i + 1] === '"') {
        cell += '"';
        i++;
      } else isQuoted = !isQuoted;
    } else if (character === separator && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else cell += character;
  }
  cells.push(cell.trim());
  return cells;
}

/** Whether a cell holds two numbers, or a number and a code, because the gap between these columns is narrow. */
const holdsTwoColumns = (cell: string) =>
  /^-?\d+[.,]\d+\s+(?!m\b)/.test(cell) || (/\d\s+-?\d+[.,]?\d*$/.test(cell) && !/[a-z]/i.test(cell));

/**
 * Splits lines whose columns are set out with blanks, although cells such as "Coord. E (m)" and "Marco 1" have some of
 * their own: a line with more words than most have columns is split at its wide gaps. A header that still doesn't fit
 * the columns is taken for a title.
 */
function buildColumnSplitter(sample: readonly string[]): (line: string) => string[] {
  const splitAtGaps = (line: string) => line.trim().split(/\s{2,}|\t/);
  const gapped = sample.map(splitAtGaps).filter((cells) => cells.length > 1);
  const [first = []] = gapped;
  const isTable =
    gapped.length > 1 &&
    first.length > 2 &&
    gapped.every((cells) => cells.length === first.length && !cells.some(holdsTwoColumns));
  if (isTable) return splitAtGaps;

  const countWords = (line: string) => splitDelimitedLine(line, ' ').length;
  const counts = sample.map(countWords);
  const timesOf = (count: number) => counts.filter((other) => other === count).length;
  const columnCount = counts.reduce((best, count) => (timesOf(count) > timesOf(best) ? count : best), 0);
  /** Of a point with all its remarks. */
  const mostWords = Math.max(...sample.filter((line) => /\d[.,]\d|\d{5}/.test(line)).map(countWords));
  return (line) => {
    const words = splitDelimitedLine(line, ' ');
    if (words.length > columnCount) {
      const columns = splitAtGaps(line);
      if (columns.length === columnCount) return columns;
    }
    const isTitle = words.length > mostWords && !words.some((word) => /^-?\d/.test(word));
    return isTitle ? [line.trim()] : words;
  };
}

const anglesMessage =
  'As coordenadas deste arquivo estão em graus, minutos e segundos ou com letras de hemisfério. Exporte a lista em UTM ou em graus decimais com sinal (por exemplo -23,002812) e importe de novo.';

/** "23°00'10,1"S", "-23:00:10.1" or "23.0001 S", none of which reads as a number. */
const writtenAngle = /\d\s*°|-?\d{1,3}:\d{1,2}:\d{1,2}[.,]\d|\d[.,]\d+\s?[NSEWLO]\b/i;

/** "M-01,512345,678,7456123,456": every number is torn in two, and the easting's decimals pass for a northing. */
const tornDecimals = /(?<!\d)\d{6,7},\d{1,4},\d{6,7}(?!\d)/;

function refuseTornDecimals(lines: readonly string[]): void {
  const sample = lines.slice(0, 5);
  if (sample.length === 0 || !sample.every((line) => tornDecimals.test(line))) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    'Este arquivo usa vírgula entre as colunas e também nas casas decimais. Exporte a lista com ponto e vírgula entre as colunas e importe de novo.',
  );
}

/** Area and length below the vertices of a perimeter: no points that got lost. */
const summaryLine = /^"?(?:Sistema de Coordenadas|Área Total|Perímetro)/;

/** Whether a spreadsheet has rounded the metres away, as in "7,46E+06". */
const isRounded = (value: RawValue) => {
  const [, decimals = '', exponent] = /^\d(?:[.,](\d*))?E\+?(\d+)$/i.exec(String(value)) ?? [];
  return decimals.length < Number(exponent);
};

function refuseRoundedMetres(points: readonly RawPoint[]): void {
  const rounded = points.find(({ e, n }) => isRounded(e) || isRounded(n));
  if (!rounded) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `A planilha arredondou as coordenadas ("${isRounded(rounded.e) ? rounded.e : rounded.n}"). Formate as colunas como número com três casas decimais, exporte a lista e importe de novo.`,
  );
}

/** Refuses coordinates without their decimal mark, as 381234567 for 381234,567 m, and those in millimetres. */
function refuseLostDecimals(points: readonly SurveyPoint[]): void {
  const isThousandfold = ({ e, n }: SurveyPoint) =>
    [10, 100, 1000, 10_000].some(
      (times) => isEasting(e / times) && n / times > southernNorthing && isNorthing(n / times),
    );
  const [first] = points;
  if (!first || !points.slice(0, 5).every((point) => !isEasting(point.e) && isThousandfold(point))) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `As coordenadas deste arquivo não estão em metros: falta a vírgula dos decimais em "${first.e}". Exporte a lista em metros com três casas decimais e importe de novo.`,
  );
}

/** How many lines at either end of a list may be a title or name its system. */
const remarkReach = 20;

/** Titles, columns and lines below the points that name datum and zone. */
function findListSystem(
  remarks: readonly string[],
  columnTexts: ReadonlySet<string>,
  northing: number,
): { coordinateSystem?: string; warnings: ImportIssue[] } {
  // One line may name the datum, another one the zone.
  const datums = remarks.map(findNamedDatum).filter((each) => each !== undefined);
  const datum = datums.includes('SIRGAS 2000') ? undefined : datums[0];
  const named = [...columnTexts].flatMap((text) => findNamedSystem(text, northing, datum) ?? []);
  const systems = [...new Set(named)];
  if (systems.length > 1) {
    return {
      coordinateSystem: systems[0],
      warnings: [
        {
          code: 'ZONE_METADATA_IGNORED',
          message: `O arquivo tem pontos em sistemas diferentes (${systems.slice(0, 3).join('; ')}). Todos foram lidos como se estivessem no primeiro, e parte deles pode estar fora do lugar. Importe os pontos de cada sistema em separado.`,
        },
      ],
    };
  }
  const remarked = remarks.map((text) => findNamedSystem(text, northing, datum)).filter(Boolean);
  const coordinateSystem = systems[0] ?? remarked.find((text) => text?.includes('zone')) ?? remarked[0];
  return { coordinateSystem, warnings: [] };
}

/** Metres within which a point's degrees and its easting and northing are the same place. */
const samePlaceM = 1;

/** Collectors write longitudes beside the metres: they tell the zone that the list doesn't name. */
function findZoneOfDegrees(rows: readonly RawPoint[], namedSystem: string | undefined): string | undefined {
  for (const row of rows) {
    const [e, n] = [parseLocaleNumber(row.e), parseLocaleNumber(row.n)];
    const [lat, lon] = [parseLocaleNumber(row.lat), parseLocaleNumber(row.lon)];
    if (![e, n, lat, lon].every(Number.isFinite)) continue;
    const place = latLonToUtm(lat, lon);
    if (Math.hypot(place.e - e, place.n - n) > samePlaceM) return undefined;
    return `${namedSystem ?? 'SIRGAS 2000'} / UTM zone ${place.zone}`;
  }
  return undefined;
}

/** Degrees are taken for those of SIRGAS 2000, whatever datum the list names. */
function noticeShiftedDegrees(namedSystem: string | undefined): ImportIssue[] {
  const unreadDatum = findUnreadDatum(namedSystem);
  if (unreadDatum) return [{ code: 'ZONE_METADATA_IGNORED', message: describeUnreadDatum(unreadDatum) }];
  const { datum } = readCoordinateSystem(namedSystem);
  if (!isShiftedDatum(datum)) return [];
  return [
    {
      code: 'ZONE_METADATA_IGNORED',
      message: `O arquivo indica ${datum}, mas os graus foram lidos como SIRGAS 2000. Se estiverem em ${datum}, os pontos ficam dezenas de metros fora do lugar: exporte a lista em UTM e importe de novo.`,
    },
  ];
}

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

/** Memorials print it: a registry office refuses a survey in SIRGAS 2000 that calls itself WGS 84. */
function nameConvertedSystem(
  zone: string,
  namedSystem: string | undefined,
): Pick<ImportResult, 'coordSystem' | 'isDatumAssumed'> {
  const { datum } = readCoordinateSystem(namedSystem);
  const isNamed = datum === 'SIRGAS 2000' || datum === 'WGS 84';
  return {
    coordSystem: `${datum === 'SIRGAS 2000' ? datum : 'WGS84'} / UTM zone ${zone}`,
    ...(!isNamed && { isDatumAssumed: true }),
  };
}

/** Standard deviations within which 95 of 100 measurements lie. */
const sigmasAt95 = 1.96;

function toOneSigma(point: SurveyPoint): void {
  for (const field of ['hrms', 'vrms', 'sigmaE', 'sigmaN'] as const) {
    if (point[field]) point[field] = point[field] / sigmasAt95;
  }
}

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
    const lines = joinQuotedLines(
      text
        .replaceAll('\r\n', '\n')
        .replaceAll('\r', '\n')
        .split('\n')
        .filter((line) => !isCommentLine(line)),
    ).map(cutLongLine);
    if (lines.length === 0) {
      throw new ImportParseError('EMPTY_FILE', 'O arquivo está vazio ou só contém comentários.');
    }
    const detectedSeparator =
      options.separator && options.separator !== 'auto' ? options.separator : detectSeparator(text);
    const splitLine =
      detectedSeparator === ' '
        ? buildColumnSplitter(lines.slice(0, remarkReach))
        : (line: string) => splitDelimitedLine(line, detectedSeparator);
    const firstRows = lines.slice(0, remarkReach).map(splitLine);
    const sigefHeader = firstRows.find(isSigefHeader);
    if (sigefHeader) {
      const result = readSigefSheet(lines.map(splitLine), fileName, options);
      if (result) return { ...result, detectedSeparator, rawHeaders: sigefHeader };
    }
    const { titleLines, header, columnMapping, systemColumns, angles } = findListLayout(firstRows, options);
    const firstPoint = titleLines + (header ? 1 : 0);
    const found = {
      detectedFormat: 'generic-csv',
      detectedSeparator,
      columnMapping,
      rawHeaders: header,
    } as const;

    if (detectedSeparator === ',') refuseTornDecimals(lines.slice(firstPoint));
    if (!hasCoordinates(columnMapping)) {
      refuseWrittenAngles(lines.slice(firstPoint), header);
      refuseShapes(lines.slice(firstPoint));
      return {
        ...found,
        points: [],
        skipped: [],
        warnings: [],
        errors: [
          {
            code: 'COLUMN_MAPPING_REQUIRED',
            message:
              'Não foi possível identificar as colunas de coordenadas. Selecione manualmente o significado de cada coluna.',
          },
        ],
        needsColumnMapping: true,
        rawRows: firstRows.slice(firstPoint, firstPoint + 5),
      };
    }

    const columns = mappedColumns(columnMapping);
    const rawPoints: RawPoint[] = [];
    /** The line of each raw point. */
    const pointLines: string[] = [];
    const setSigns = findSignSetter(columnMapping, header ?? [], firstRows.slice(firstPoint));
    const systemTexts = new Set<string>();
    // The cells of a large file are not kept: holding them all costs more time than splitting them.
    for (const line of lines.slice(firstPoint)) {
      const cells = splitLine(line);
      if (!cells.some(Boolean)) continue;
      const row = readAngles(ungroupThousands(rawPointOf(cells, columns)), angles);
      rawPoints.push(setSigns ? setSigns(row, cells) : row);
      pointLines.push(line);
      if (systemColumns.length > 0) {
        systemTexts.add(
          systemColumns.map((column) => `${header?.[column]} ${cells[column] ?? ''}`).join(' '),
        );
      }
    }
    refuseRoundedMetres(rawPoints);
    const endNotices = trimListEnd(rawPoints);
    const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rawPoints, {
      utmZone: options.utmZone,
      parserId: 'csv',
    });
    if (header && arePrecisionsAt95(header, columnMapping)) points.forEach(toOneSigma);
    if (header && areHeightsAboveSea(header, columnMapping)) {
      for (const point of points) point.isOrthometric = true;
    }
    if (points.length === 0) refuseWrittenAngles(lines.slice(firstPoint), header);
    refuseLostDecimals(points);
    const unread = invalidIndices.map((i) => ({ row: rawPoints[i]!, line: pointLines[i]! }));
    const lastLines = unread.slice(-remarkReach).map(({ line }) => line);
    const remarks = [
      ...text
        .split(/[\r\n]+/, remarkReach)
        .filter(isCommentLine)
        .map(cutLongLine),
      ...lines.slice(0, firstPoint),
    ];
    const named = findListSystem([...remarks, ...lastLines], systemTexts, points[0]?.n ?? Number.NaN);
    const namesZone = named.coordinateSystem?.includes('zone');
    const planeSystem =
      (namesZone ? undefined : findZoneOfDegrees(rawPoints.slice(0, 5), named.coordinateSystem)) ??
      named.coordinateSystem;
    const system = options.coordSystem
      ? { coordSystem: options.coordSystem }
      : usedZone
        ? nameConvertedSystem(usedZone, named.coordinateSystem)
        : { coordSystem: planeSystem };
    return {
      ...found,
      points,
      skipped: unread.filter(({ line }) => !summaryLine.test(line)).map(({ row }) => row),
      warnings: [
        ...endNotices,
        ...warnings,
        ...(usedZone ? noticeShiftedDegrees(named.coordinateSystem) : named.warnings),
        ...(usedZone && !angles ? noticePackedDegrees(rawPoints) : []),
        ...(points.length > 0 ? findCutLine(text, lines, splitLine, columns) : []),
        ...checkPointRanges(points).warnings,
      ],
      errors:
        points.length > 0
          ? []
          : [{ code: 'NO_POINTS_FOUND', message: 'Nenhum ponto válido foi encontrado no arquivo.' }],
      ...system,
      needsCoordinateSystem: findUnreadDatum(system.coordSystem) ? true : undefined,
      needsAxisOrder:
        !header && !options.columnMapping && !usedZone && points.length > 0 && points.every(mayBeExchanged)
          ? true
          : undefined,
    };
  },
};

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

/** How GIS programs write a geometry into one column. */
const shape = /(?:point|linestring|polygon)\s*(?:z|m|zm)?\s*\(/i;

function refuseShapes(lines: readonly string[]): void {
  const sample = lines.slice(0, 5);
  if (sample.length === 0 || !sample.every((line) => shape.test(line))) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    'As coordenadas deste arquivo estão juntas numa só coluna, como geometria. No seu programa de mapas, salve a camada como KML, ou como CSV com uma coluna para X e outra para Y, e importe de novo.',
  );
}

/** Two numbers of UTM size: the angles beside them are azimuths. */
const planeCoordinates =
  /(?<![\d.,])(?:\d{6,7}|\d{3}\.\d{3})(?!\d).*(?<![\d.,])(?:\d{6,7}|\d\.\d{3}\.\d{3})(?!\d)/;

/** What a total station observes, and the sides of a perimeter. */
const observations = /azimut|angul|dist/;

const observationsMessage =
  'Este arquivo traz ângulos e distâncias, não as coordenadas dos pontos. Calcule-as no programa da estação total, exporte a lista com E e N e importe de novo.';

function refuseWrittenAngles(lines: readonly string[], header: readonly string[] = []): void {
  const sample = lines.slice(0, 5);
  // Degrees, minutes and seconds in a column each.
  const isSpread = [/^lat/, /^lon/].every(
    (start) => header.filter((name) => start.test(normalizeHeader(name))).length === 3,
  );
  if (isSpread) throw new ImportParseError('NO_POINTS_FOUND', anglesMessage);
  const isAngles = (line: string) => writtenAngle.test(line) && !planeCoordinates.test(line);
  if (sample.length > 0 && sample.every(isAngles)) {
    const names = header.map(normalizeHeader);
    const areObserved =
      names.some((name) => observations.test(name)) && !names.some((name) => /^lat|^lon/.test(name));
    throw new ImportParseError('NO_POINTS_FOUND', areObserved ? observationsMessage : anglesMessage);
  }
}

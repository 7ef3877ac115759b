import type { SurveyPoint } from '../../core/records';
import { isEasting, isNorthing, southernNorthing } from '../../core/systems/utmZones';
import { nameFirst } from '../../core/texts';
import {
  hasPosition,
  type PointField,
  parseLocaleNumber,
  type RawPoint,
  type RawValue,
  rawPointOf,
} from '../rawPoints';
import { type ImportIssue, ImportParseError } from '../results';
import { normalizeHeader } from './columnHeadings';
import { isCommentLine } from './csvLines';

/**
 * What is wrong with a list, and what its user can do: its numbers look like coordinates but would be wrong ones, they have a
 * form that can't be read, or only a part of it arrived.
 */

/** For lists in which no column is known to hold coordinates. */
export function refuseUnnamedCoordinates(lines: readonly string[], header?: readonly string[]): void {
  refuseWrittenAngles(lines, header);
  refuseShapes(lines);
}

/** For what was read as points. */
export function refuseMisreadPoints(list: {
  rows: readonly RawPoint[];
  points: readonly SurveyPoint[];
  pointLines: readonly string[];
  header?: readonly string[];
  /** What is to be said of points among the comments. */
  commentedPoints: readonly ImportIssue[];
}): void {
  const [commented] = list.commentedPoints;
  if (list.points.length === 0 && commented) throw new ImportParseError('NO_POINTS_FOUND', commented.message);
  refuseRoundedMetres(list.rows);
  if (list.points.length === 0) refuseWrittenAngles(list.pointLines, list.header);
  refuseLostDecimals(list.points);
}

/** Judged by the first ones, of which there has to be one at least. */
const areAll = <Item>(items: readonly Item[], test: (item: Item) => boolean) =>
  items.length > 0 && items.slice(0, 5).every(test);

export function refuseTornDecimals(lines: readonly string[]): void {
  if (!areAll(lines, (line) => tornDecimals.test(line))) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    'Este arquivo usa vírgula entre as colunas e também nas casas decimais. Exporte a lista com ponto e vírgula entre as colunas e importe de novo.',
  );
}

/** "M-01,512345,678,7456123,456": every number is torn in two, and the easting's decimals pass for a northing. */
const tornDecimals = /(?<!\d)\d{6,7},\d{1,4},\d{6,7}(?!\d)|-\d{1,2},\d{4,},-\d{1,2},\d{4,}/;

function refuseShapes(lines: readonly string[]): void {
  if (!areAll(lines, (line) => shape.test(line))) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    'As coordenadas deste arquivo estão juntas numa só coluna, como geometria. No seu programa de mapas, salve a camada como KML, ou como CSV com uma coluna para X e outra para Y, e importe de novo.',
  );
}

/** How GIS programs write a geometry into one column. */
const shape = /(?:point|linestring|polygon)\s*(?:z|m|zm)?\s*\(/i;

function refuseWrittenAngles(lines: readonly string[], header: readonly string[] = []): void {
  const names = header.map(normalizeHeader);
  const isAngles = (line: string) => writtenAngle.test(line) && !planeCoordinates.test(line);
  if (!areSpreadDegrees(names) && !areAll(lines, isAngles)) return;
  throw new ImportParseError('NO_POINTS_FOUND', areObserved(names) ? observationsMessage : anglesMessage);
}

/** Degrees, minutes and seconds in a column each. */
const areSpreadDegrees = (names: readonly string[]) =>
  [/^lat/, /^lon/].every((start) => names.filter((name) => start.test(name)).length === 3);

/** What a total station observes, and the sides of a perimeter. */
const areObserved = (names: readonly string[]) =>
  names.some((name) => /azimut|angul|dist/.test(name)) && !names.some((name) => /^lat|^lon/.test(name));

/** "23°00'10,1"S", "-23:00:10.1" or "23.0001 S", none of which reads as a number, or "-23 00 10.1 -44 52 46.3"; not "5,12E+05". */
const writtenAngle =
  /\d\s*°|-?\d{1,3}:\d{1,2}:\d{1,2}[.,]\d|\d[.,]\d+\s?[NSEWLO]\b(?![+-]\d)|(?:\s-?\d{1,3}\s+\d{1,2}\s+\d{1,2}[.,]\d+){2}/i;

/** Two numbers of UTM size: the angles beside them are azimuths. */
const planeCoordinates =
  /(?<![\d.,])(?:\d{6,7}|\d{3}\.\d{3})(?!\d).*(?<![\d.,])(?:\d{6,7}|\d\.\d{3}\.\d{3})(?!\d)/;

const anglesMessage =
  'As coordenadas deste arquivo estão em graus, minutos e segundos ou com letras de hemisfério. Exporte a lista em UTM ou em graus decimais com sinal (por exemplo -23,002812) e importe de novo.';

const observationsMessage =
  'Este arquivo traz ângulos e distâncias, não as coordenadas dos pontos. Calcule-as no programa da estação total, exporte a lista com E e N e importe de novo.';

function refuseRoundedMetres(points: readonly RawPoint[]): void {
  const rounded = points.find(({ e, n }) => isRounded(e) || isRounded(n));
  if (!rounded) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `A planilha arredondou as coordenadas ("${isRounded(rounded.e) ? rounded.e : rounded.n}"). Formate as colunas como número com três casas decimais, exporte a lista e importe de novo.`,
  );
}

/** Whether a spreadsheet has rounded the metres away, as in "7,46E+06". */
const isRounded = (value: RawValue) => {
  const [, decimals = '', exponent] = /^\d(?:[.,](\d*))?E\+?(\d+)$/i.exec(String(value)) ?? [];
  return decimals.length < Number(exponent);
};

/** Refuses coordinates without their decimal mark, as 381234567 for 381234,567 m, and those in millimetres. */
function refuseLostDecimals(points: readonly SurveyPoint[]): void {
  const isThousandfold = ({ e, n }: SurveyPoint) =>
    [10, 100, 1000, 10_000].some(
      (times) => isEasting(e / times) && n / times > southernNorthing && isNorthing(n / times),
    );
  if (!areAll(points, (point) => !isEasting(point.e) && isThousandfold(point))) return;
  throw new ImportParseError(
    'NO_POINTS_FOUND',
    `As coordenadas deste arquivo não estão em metros: falta a vírgula dos decimais em "${points[0]!.e}". Exporte a lista em metros com três casas decimais e importe de novo.`,
  );
}

// --- Lists of which only a part arrived ---

/**
 * Programs fill up fields with fewer of these characters: so many in a row are a block that never reached the card.
 */
export const leastLostCharacters = 256;
const lostStretch = `\0`.repeat(leastLostCharacters);

export const noticeLostStretch = (text: string): ImportIssue[] =>
  text.includes(lostStretch)
    ? [
        {
          code: 'INCOMPLETE_FILE',
          message:
            'Um trecho do arquivo está apagado e faltam pontos. Exporte-o de novo na coletora e importe-o outra vez.',
        },
      ]
    : [];

/** Takes out every such block with the two lines that it tore: what is left of them would pass for points. */
export function dropLostStretches(text: string): string {
  const kept: string[] = [];
  let from = 0;
  for (let at = text.indexOf(lostStretch); at >= 0; at = text.indexOf(lostStretch, from)) {
    kept.push(text.slice(from, Math.max(from, lineStart(text, at))));
    let end = at;
    while (text[end] === '\0') end++;
    from = lineEnd(text, end);
  }
  return kept.length > 0 ? kept.join('') + text.slice(from) : text;
}

const isLineBreak = (character: string | undefined) => character === '\n' || character === '\r';

function lineStart(text: string, at: number): number {
  let start = at;
  while (start > 0 && !isLineBreak(text[start - 1])) start--;
  return start;
}

function lineEnd(text: string, at: number): number {
  let end = at;
  while (end < text.length && !isLineBreak(text[end])) end++;
  return end;
}

/** Warns of points whose names begin as comments do: without a word a perimeter would lack their corners. */
export function findCommentedPoints(
  text: string,
  splitLine: (line: string) => string[],
  columns: readonly [PointField, number][],
): ImportIssue[] {
  const points = text
    .split(/[\r\n]+/)
    .filter((line) => /\d/.test(line) && isCommentLine(line))
    .map((line) => rawPointOf(splitLine(line), columns))
    .filter(hasPosition);
  if (points.length === 0) return [];
  const names = points.map(({ name }) => `"${name ?? ''}"`);
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `Linhas que começam com #, *, ! ou $ são comentários e ficaram de fora: ${nameFirst(names)}. Se forem pontos, mude os nomes no arquivo e importe de novo.`,
    },
  ];
}

/** Lines above the last one that show what a whole one is like. */
const sampleSize = 20;

const decimalsOf = (cell: string) => /^[+-]?\d+[.,](\d+)$/.exec(cell)?.[1]?.length ?? 0;

/**
 * Warns when the file ends in the middle of a line, which then has fewer columns than any other point, or half a last
 * cell. Most collectors write ten to forty columns behind the coordinates.
 */
export function findCutLine(
  text: string,
  lines: readonly string[],
  splitLine: (line: string) => string[],
  columns: readonly [PointField, number][],
): ImportIssue[] {
  if (/[\r\n]\s*$/.test(text.slice(-200))) return [];
  const [last, ...others] = lines
    .slice(-1 - sampleSize)
    .map(splitLine)
    .reverse();
  if (!last || others.length === 0 || !isCutLine(last, others, columns)) return [];
  const name = rawPointOf(last, columns).name;
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `A última linha do arquivo parece cortada${name ? ` (ponto "${name}")` : ''}. Confira as coordenadas e se faltam pontos.`,
      pointName: name === undefined ? undefined : String(name),
    },
  ];
}

function isCutLine(
  last: readonly string[],
  others: readonly string[][],
  columns: readonly [PointField, number][],
): boolean {
  const positions = columns.filter(([field]) => ['e', 'n', 'lat', 'lon', 'h'].includes(field));
  const lacksPosition = positions.some(([, column]) => column >= last.length && others[0]?.[column]);
  if (lacksPosition) return true;
  const places = positions.filter(([field]) => field !== 'h');
  const isPoint = (cells: readonly string[]) =>
    places.filter(([, column]) => Number.isFinite(parseLocaleNumber(cells[column]))).length >= 2;
  const points = others.filter(isPoint);
  // A list that breaks off in its first point is compared with its header.
  const whole = points.length > 0 ? points : others;
  return isPoint(last) && (whole.every(({ length }) => length > last.length) || endsInCutCell(last, points));
}

const endsInCutCell = (line: readonly string[], points: readonly string[][]) =>
  points.length > 1 &&
  points.every(({ length }) => length === line.length) &&
  isCutCell(
    line.at(-1) ?? '',
    points.map((cells) => cells.at(-1) ?? ''),
  );

/**
 * Whether a cell was cut off: it is empty where all others are filled, half a word of theirs, a number with fewer
 * decimals, or half a clock time.
 */
function isCutCell(cell: string, others: readonly string[]): boolean {
  const [first = ''] = others;
  if (!cell) return others.every(Boolean);
  const isHalfOf = (other: string) =>
    other.startsWith(cell) && /^\p{L}{2}/u.test(other.slice(cell.length - 1));
  const isConstant = others.every((other) => other === first);
  if (!others.includes(cell) && (others.some(isHalfOf) || (isConstant && first.startsWith(cell))))
    return true;
  const decimals = decimalsOf(first);
  if (decimals > 0 && others.every((other) => decimalsOf(other) === decimals)) {
    return Number.isFinite(parseLocaleNumber(cell)) && decimalsOf(cell) < decimals;
  }
  const isClock = /\d[:/-]\d\d/.test(first) && others.every(({ length }) => length === first.length);
  return isClock && cell.length < first.length;
}

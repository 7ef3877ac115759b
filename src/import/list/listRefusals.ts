import type { SurveyPoint } from '../../core/records';
import { isEasting, isNorthing, southernNorthing } from '../../core/utmRanges';
import type { RawPoint, RawValue } from '../rawPoints';
import { type ImportIssue, ImportParseError } from '../results';
import { normalizeHeader } from './columnHeadings';

/**
 * Lists whose numbers look like coordinates but would be wrong ones, or that have them in a form that can't be read, and
 * what to do instead.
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

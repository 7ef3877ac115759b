import { numberRepeats } from '../core/lists';
import type { LatLon, PlaneVertex, SurveyPoint } from '../core/records';
import {
  autonomousSolution,
  isFixedSolution,
  isFloatSolution,
  readNmeaQuality,
  readSolutionWord,
  untoldSolution,
} from '../core/survey/gnssSolution';
import { vertexSourceOf } from '../core/survey/vertexSources';
import { inferUtmZone, latLonToUtm } from '../core/systems/utmCoordinates';
import { largestSurveyDeg } from '../core/systems/utmZones';
import { parseLocaleNumber, type RawPoint, type RawValue } from './rawPoints';
import type { ImportIssue } from './results';
import { isOnEarth } from './writtenAngles';

interface NormalizeOptions extends PointConventions {
  /** Zone label for every geographic coordinate. */
  utmZone?: string;
  /** Prefix of generated point ids. */
  parserId?: string;
}

interface NormalizedPoints {
  points: SurveyPoint[];
  warnings: ImportIssue[];
  /** 0-based positions of the rows without usable coordinates. */
  invalidIndices: number[];
  /** Absent when no coordinate was geographic. */
  usedZone?: string;
}

/** Rows of any reader as points of a survey in one UTM zone, each with a name of its own. */
export function normalizeRawPoints(
  rows: readonly RawPoint[],
  options: NormalizeOptions = {},
): NormalizedPoints {
  const { utmZone, parserId = 'pt' } = options;
  const { located, invalidIndices, usedZone } = locateRows(rows, utmZone);
  const ownNames = nameRows(located);
  const names = numberRepeats(ownNames, (name, occurrence) => `${name}_${occurrence}`);
  const points = located.map(({ row, index, position: { e, n }, h }, i) => {
    const id = row.id ?? `${parserId}_${index}`;
    return buildSurveyPoint(row, { id, name: names[i]!, e, n, h }, options);
  });
  const firstConverted = located.find(({ isConverted }) => isConverted);
  const warnings: ImportIssue[] = [];
  for (const [i, each] of located.entries()) {
    if (each === firstConverted) warnings.push(...noticeConversion(usedZone!, utmZone !== undefined));
    if (!Number.isFinite(each.h)) warnings.push(noticeHeightOfRow(each));
    if (names[i] !== ownNames[i]) warnings.push(noticeRenamed(ownNames[i]!, names[i]!, each.index + 1));
  }
  return { points, warnings, invalidIndices, usedZone };
}

/** Each row's own name; one without gets a number that no other row is called by. */
function nameRows(located: readonly LocatedRow[]): string[] {
  const written = located.map(({ row }) => cleanName(row));
  const taken = new Set(written);
  let next = (located.at(-1)?.index ?? 0) + 1;
  return located.map(({ index }, i) => {
    if (written[i]) return written[i];
    let name = `P${index + 1}`;
    while (taken.has(name)) name = `P${++next}`;
    taken.add(name);
    return name;
  });
}

const cleanName = ({ name }: RawPoint) => textOrNone(name)?.trim().replace(/:$/, '').trim();

// --- Where the points lie ---

interface LocatedRow {
  row: RawPoint;
  /** Among all rows. */
  index: number;
  position: PlaneVertex;
  isConverted: boolean;
  /** NaN when it cannot be read. */
  h: number;
}

/** Degrees all go into one zone, that of the first. */
function locateRows(rows: readonly RawPoint[], givenZone: string | undefined) {
  const places = rows.map(readPlace);
  const degrees = places.filter((place) => place !== undefined && 'lat' in place);
  const usedZone = degrees[0] && (givenZone ?? findSurveyZone(degrees[0], degrees));
  const located: LocatedRow[] = [];
  const invalidIndices: number[] = [];
  for (const [index, row] of rows.entries()) {
    const place = places[index];
    const isConverted = place !== undefined && 'lat' in place;
    const position = isConverted ? latLonToUtm(place.lat, place.lon, usedZone) : place;
    if (position && Number.isFinite(position.e) && Number.isFinite(position.n)) {
      located.push({ row, index, position, isConverted, h: readHeight(row) });
    } else invalidIndices.push(index);
  }
  return { located, invalidIndices, usedZone };
}

/** Metres. Maps and collectors write -9999 where they have no height. */
const noHeight = -9999;

function readHeight(row: RawPoint): number {
  const h = parseLocaleNumber(row.h);
  return h > noHeight ? h : Number.NaN;
}

type Place = PlaneVertex | LatLon;

/** None where the row has neither metres nor degrees that lie on the earth. */
function readPlace(row: RawPoint): Place | undefined {
  const e = parseLocaleNumber(row.e);
  const n = parseLocaleNumber(row.n);
  if (!Number.isNaN(e) && !Number.isNaN(n)) return { e, n };
  const lat = parseLocaleNumber(row.lat);
  const lon = parseLocaleNumber(row.lon);
  // Receivers without a position write zeros.
  return isOnEarth(lat, lon) && (lat !== 0 || lon !== 0) ? { lat, lon } : undefined;
}

/** The zone of a place. Where its survey crosses the equator, northings are southern: they don't fall below zero. */
export function findSurveyZone(place: LatLon, survey: readonly LatLon[]): string {
  const southern = survey.find(({ lat }) => lat < 0 && place.lat - lat <= largestSurveyDeg);
  return inferUtmZone(place.lon, (southern ?? place).lat);
}

/** The same places where what was taken for the easting is the northing. */
export const exchangeAxes = <Place extends PlaneVertex>(places: readonly Place[]): Place[] =>
  places.map((place) => ({ ...place, e: place.n, n: place.e }));

// --- What the user has to know ---

function noticeConversion(zone: string, isZoneGiven: boolean): ImportIssue[] {
  const converted: ImportIssue = {
    code: 'LAT_LON_CONVERTED',
    message: `Coordenadas convertidas de Latitude/Longitude para UTM (zona ${zone}).`,
  };
  const assumed: ImportIssue = {
    code: 'ZONE_ASSUMED',
    message: `Zona UTM ${zone} foi inferida automaticamente. Confira se está correta.`,
  };
  return isZoneGiven ? [converted] : [converted, assumed];
}

function noticeHeightOfRow({ row, index }: LocatedRow): ImportIssue {
  const name = textOrNone(row.name);
  const notice = noticeMissingHeight(name?.trim() ? name : `#${index + 1}`, index + 1);
  return { ...notice, pointName: name };
}

export const noticeMissingHeight = (name: string, row?: number): ImportIssue => ({
  code: 'MISSING_ALTITUDE',
  message: `Ponto "${name}" sem altitude no arquivo: confira antes de gerar os documentos.`,
  pointName: name,
  row,
});

const noticeRenamed = (ownName: string, name: string, row: number): ImportIssue => ({
  code: 'DUPLICATE_NAME',
  message: `Nome "${ownName}" duplicado — renomeado para "${name}".`,
  pointName: ownName,
  row,
});

// --- One point ---

/** What a file says of all its points. */
export interface PointConventions {
  /** Precisions hold for 95 of 100 measurements; surveys have root mean square errors. */
  arePrecisionsAt95?: boolean;
  areHeightsAboveSea?: boolean;
  areHeightsEllipsoidal?: boolean;
  /** Solutions have the numbers of receivers' own messages. */
  areSolutionsNmea?: boolean;
}

/** How many times the root mean square error 95 of 100 measurements lie within: along a line, and around a place. */
const rmsAt95 = { alongLine: 1.96, aroundPlace: 1.7308 };
const asWritten = { alongLine: 1, aroundPlace: 1 };

export function buildSurveyPoint(
  row: RawPoint,
  { id, name, e, n, h }: PlaneVertex & { id: string; name: string; h: number },
  { arePrecisionsAt95, areHeightsAboveSea, areHeightsEllipsoidal, areSolutionsNmea }: PointConventions,
): SurveyPoint {
  const { alongLine, aroundPlace } = arePrecisionsAt95 ? rmsAt95 : asWritten;
  const sigmaE = readFigure(row.sigmaE, alongLine);
  const sigmaN = readFigure(row.sigmaN, alongLine);
  const pdop = readFigure(row.pdop) ?? 0;
  const hrms = readFigure(row.hrms, aroundPlace) ?? pickWorseSigma(sigmaE, sigmaN);
  const vrms = readFigure(row.vrms, alongLine) ?? 0;
  const methodWord = textOrNone(row.positioningMethod)?.trim();
  const positioningMethod = methodWord && methodCode.exec(methodWord)?.[0].toUpperCase();
  // A receiver that gives a precision did solve the position, the file only doesn't say how.
  const isMeasured = pdop > 0 || hrms > 0 || vrms > 0 || Boolean(positioningMethod);
  // "RTK Float" can also stand under "Método".
  const ofMethod = { solution: readSolutionWord(methodWord ?? '') };
  const isSolvedByMethod = isFixedSolution(ofMethod) || isFloatSolution(ofMethod);
  const written = textOrNone(row.solution)?.trim() || (isSolvedByMethod ? methodWord : undefined);
  const solution =
    isMeasured && !written
      ? untoldSolution
      : normalizeSolution(written, areSolutionsNmea ? readNmeaQuality : readSolutionWord);
  const { date, time } = readMoment(row);
  const point: SurveyPoint = { id, name, e, n, h: 0, solution, pdop, hrms, vrms, date, time };

  // Set one by one: most files have none of these, and copying each of 20,000 points would be slow.
  if (sigmaE !== undefined) point.sigmaE = sigmaE;
  if (sigmaN !== undefined) point.sigmaN = sigmaN;
  if (row.ellipsoidalH !== undefined) point.ellipsoidalH = readFigure(row.ellipsoidalH);
  if (positioningMethod) point.positioningMethod = positioningMethod;
  else if (methodWord) point.methodWord = methodWord;
  if (areHeightsAboveSea) point.isOrthometric = true;
  if (areHeightsEllipsoidal) point.isEllipsoidal = true;
  const base = nameBase(row);
  if (base) point.base = base;
  setHeight(point, h);
  return point;
}

/** Where a file tells the precision of each axis only, the worse one stands for the place. */
export const pickWorseSigma = (sigmaE = 0, sigmaN = 0) => Math.max(Math.abs(sigmaE), Math.abs(sigmaN));

export const textOrNone = (value: RawValue) => (value === undefined ? undefined : String(value));

function readFigure(value: RawValue, divisor = 1): number | undefined {
  if (value === undefined) return undefined;
  const figure = parseLocaleNumber(value);
  return Number.isFinite(figure) ? figure / divisor : undefined;
}

export function normalizeSolution(text: RawValue, readSolution = readSolutionWord): string {
  const written = text === undefined ? '' : String(text).trim();
  return written ? readSolution(written) : autonomousSolution;
}

/** One of SIGEF's own ("PG1"). Any other word may also mean that the vertex was copied from a map. */
const methodCode = /^P[GTABS]\d$/i;

/** Some collectors write both into one column: "2027-01-01 10:00:00.0 UTC-03:00". */
const dayAndClock = /^(\S*\d)[ T](\d{1,2}:\d{2}(?::\d{2})?)/;

function readMoment(row: RawPoint): Pick<SurveyPoint, 'date' | 'time'> {
  const date = textOrNone(row.date);
  const time = textOrNone(row.time);
  const both = date && time === undefined ? dayAndClock.exec(date) : null;
  return both ? { date: both[1], time: both[2] } : { date, time };
}

function nameBase({ base, baseE, baseN }: RawPoint): string | undefined {
  const name = textOrNone(base)?.trim();
  if (name) return name;
  return baseE && baseN ? `E ${baseE} N ${baseN}`.replaceAll('.', ',') : undefined;
}

/** Records have 0 for a missing height (NaN), so a vertex that was measured gets a mark that its height is missing. */
export function setHeight(point: SurveyPoint, h: number): void {
  if (Number.isFinite(h)) point.h = h;
  else if (vertexSourceOf(point) === 'measured') point.lacksHeight = true;
}

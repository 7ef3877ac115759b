import { autonomousSolution, readSolutionWord } from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { inferUtmZone, latLonToUtm } from '../core/utmCoordinates';
import { vertexSourceOf } from '../core/vertexSources';
import { parseLocaleNumber } from './parseLocaleNumber';
import type { ImportIssue, RawPoint, RawValue } from './results';

export function normalizeSolution(text: RawValue): string {
  const written = text === undefined ? '' : String(text).trim();
  return written ? readSolutionWord(written) : autonomousSolution;
}

interface NormalizeOptions {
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

const textOrNone = (value: RawValue) => (value === undefined ? undefined : String(value));

const cleanName = (name: RawValue) => textOrNone(name)?.trim().replace(/:$/, '').trim() ?? '';

function readFigure(value: RawValue): number | undefined {
  if (value === undefined) return undefined;
  const figure = parseLocaleNumber(value);
  return Number.isFinite(figure) ? figure : undefined;
}

/** Some collectors write both into one column: "2027-01-01 10:00:00.0 UTC-03:00". */
const dayAndClock = /^(\S*\d)[ T](\d{1,2}:\d{2}(?::\d{2})?)/;

/** Only SIGEF's own codes ("PG1") say there how a vertex was measured. */
const methodCode = /^\s*(P[GTABS]\d)\s*$/i;

/** Sets details one by one, because most files have none of them and copying each of 20,000 points would be slow. */
function addDetails(point: SurveyPoint, row: RawPoint): void {
  const both = point.date && point.time === undefined ? dayAndClock.exec(point.date) : null;
  if (both) {
    point.date = both[1];
    point.time = both[2];
  }
  if (row.ellipsoidalH !== undefined) point.ellipsoidalH = readFigure(row.ellipsoidalH);
  if (row.positioningMethod !== undefined) {
    point.positioningMethod = methodCode.exec(String(row.positioningMethod))?.[1]?.toUpperCase();
  }
  const base = textOrNone(row.base)?.trim();
  if (base) point.base = base;
  else if (row.baseE && row.baseN) {
    point.base = `E ${row.baseE} N ${row.baseN}`.replaceAll('.', ',');
  }
}

/** Records have 0 for a missing height (NaN), so a vertex that was measured gets a mark that its height is missing. */
export function setHeight(point: SurveyPoint, h: number): void {
  if (Number.isFinite(h)) point.h = h;
  else if (vertexSourceOf(point) === 'measured') point.lacksHeight = true;
}

interface Position {
  e: number;
  n: number;
  /** The zone in which it was computed from degrees. */
  zone?: string;
}

/** None where the row has neither metres nor degrees that lie on the earth. */
function readPosition(row: RawPoint, knownZone: string | undefined): Position | undefined {
  const e = parseLocaleNumber(row.e);
  const n = parseLocaleNumber(row.n);
  if (!Number.isNaN(e) && !Number.isNaN(n)) return ifFinite({ e, n });
  const lat = parseLocaleNumber(row.lat);
  const lon = parseLocaleNumber(row.lon);
  // Degrees that lost their decimal mark would give the whole survey an impossible zone.
  const isOnEarth = Math.abs(lat) <= 90 && Math.abs(lon) <= 180;
  if (!isOnEarth) return undefined;
  const zone = knownZone ?? inferUtmZone(lon, lat);
  return ifFinite({ ...latLonToUtm(lat, lon, zone), zone });
}

const ifFinite = (position: Position) =>
  Number.isFinite(position.e) && Number.isFinite(position.n) ? position : undefined;

export function normalizeRawPoints(
  rows: readonly RawPoint[],
  options: NormalizeOptions = {},
): NormalizedPoints {
  const points: SurveyPoint[] = [];
  const warnings: ImportIssue[] = [];
  const invalidIndices: number[] = [];
  const makeUnique = createNameGiver(rows);
  let usedZone: string | undefined;

  for (const [i, row] of rows.entries()) {
    const rowNumber = i + 1;
    const position = readPosition(row, options.utmZone ?? usedZone);
    if (!position) {
      invalidIndices.push(i);
      continue;
    }
    if (position.zone && !usedZone) {
      usedZone = position.zone;
      warnings.push(...conversionWarnings(usedZone, options.utmZone !== undefined));
    }

    const givenName = textOrNone(row.name);
    const h = parseLocaleNumber(row.h);
    if (!Number.isFinite(h)) {
      warnings.push({
        ...noticeMissingHeight(givenName?.trim() ? givenName : `#${rowNumber}`, rowNumber),
        pointName: givenName,
      });
    }

    const ownName = cleanName(row.name) || `P${rowNumber}`;
    const name = makeUnique(ownName);
    if (name !== ownName) {
      warnings.push({
        code: 'DUPLICATE_NAME',
        message: `Nome "${ownName}" duplicado — renomeado para "${name}".`,
        pointName: ownName,
        row: rowNumber,
      });
    }
    const point = buildPoint(row, row.id ?? `${options.parserId ?? 'pt'}_${i}`, name, position);
    setHeight(point, h);
    points.push(point);
  }
  return { points, warnings, invalidIndices, usedZone };
}

/** Numbers a name that comes again. */
function createNameGiver(rows: readonly RawPoint[]): (name: string) => string {
  const timesNamed = new Map<string, number>();
  /** Filled when a name comes for the second time. */
  let givenNames: Set<string> | undefined;
  return (name) => {
    let occurrence = (timesNamed.get(name) ?? 0) + 1;
    if (occurrence > 1) {
      givenNames ??= new Set(rows.map((each) => cleanName(each.name)));
      // A name that another point has in the file is taken.
      while (givenNames.has(`${name}_${occurrence}`)) occurrence++;
    }
    timesNamed.set(name, occurrence);
    return occurrence === 1 ? name : `${name}_${occurrence}`;
  };
}

/** The point without its height. */
function buildPoint(row: RawPoint, id: string, name: string, { e, n }: Position): SurveyPoint {
  const sigmaE = readFigure(row.sigmaE);
  const sigmaN = readFigure(row.sigmaN);
  const point: SurveyPoint = {
    id,
    name,
    e,
    n,
    h: 0,
    solution: '',
    pdop: readFigure(row.pdop) ?? 0,
    hrms: readFigure(row.hrms) ?? Math.max(Math.abs(sigmaE ?? 0), Math.abs(sigmaN ?? 0)),
    vrms: readFigure(row.vrms) ?? 0,
    date: textOrNone(row.date),
    time: textOrNone(row.time),
  };
  if (sigmaE !== undefined) point.sigmaE = sigmaE;
  if (sigmaN !== undefined) point.sigmaN = sigmaN;
  addDetails(point, row);
  // A receiver that gives a precision did solve the position, the file only doesn't say how.
  const isMeasured = point.pdop > 0 || point.hrms > 0 || point.vrms > 0 || point.positioningMethod;
  const isUnnamed = isMeasured && !textOrNone(row.solution)?.trim();
  point.solution = isUnnamed ? 'Desconhecido' : normalizeSolution(row.solution);
  return point;
}

function conversionWarnings(zone: string, zoneGiven: boolean): ImportIssue[] {
  const converted: ImportIssue = {
    code: 'LAT_LON_CONVERTED',
    message: `Coordenadas convertidas de Latitude/Longitude para UTM (zona ${zone}).`,
  };
  if (zoneGiven) return [converted];
  return [
    converted,
    {
      code: 'ZONE_ASSUMED',
      message: `Zona UTM ${zone} foi inferida automaticamente. Confira se está correta.`,
    },
  ];
}

export const noticeMissingHeight = (name: string, row?: number): ImportIssue => ({
  code: 'MISSING_ALTITUDE',
  message: `Ponto "${name}" sem altitude no arquivo: confira antes de gerar os documentos.`,
  pointName: name,
  row,
});

import { numberRepeats } from '../core/numberRepeats';
import type { LatLon, SurveyPoint } from '../core/records';
import type { PlaneVertex } from '../core/ringGeometry';
import { latLonToUtm } from '../core/utmCoordinates';
import { buildSurveyPoint, type PointConventions, textOrNone } from './buildSurveyPoint';
import { parseLocaleNumber } from './parseLocaleNumber';
import type { RawPoint } from './rawPoints';
import type { ImportIssue } from './results';
import { findSurveyZone } from './surveyZone';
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

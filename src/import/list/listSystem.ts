import type { SurveyPoint } from '../../core/records';
import { readCoordinateSystem } from '../../core/systems/coordinateSystem';
import { findNamedSystem, findRemarkedSystem, findUnreadDatum } from '../../core/systems/namedSystem';
import { isShiftedDatum, nameUtmSystem, parseCoordinateSystem } from '../../core/systems/systemText';
import { inferUtmZone, latLonToUtm } from '../../core/systems/utmCoordinates';
import { parseLocaleNumber, type RawPoint } from '../rawPoints';
import type { ImportIssue, ImportResult } from '../results';
import { describeShiftedDegrees, describeUnreadDatum } from '../surveyNotices';

interface ListFacts {
  /** Titles, comments and the lines below the points. */
  remarks: readonly string[];
  /** What the columns for datum and zone hold, each text with its heading. */
  columnTexts: ReadonlySet<string>;
  rows: readonly RawPoint[];
  points: readonly SurveyPoint[];
  /** The zone into which degrees were converted. */
  usedZone: string | undefined;
}

/** The system of a list's points, and what the user has to know about it. */
export function findListSystem({ remarks, columnTexts, rows, points, usedZone }: ListFacts): {
  system: Pick<ImportResult, 'coordSystem' | 'isDatumAssumed'>;
  warnings: ImportIssue[];
} {
  const namedSystems = listNamedSystems(remarks, columnTexts, points[0]?.n ?? Number.NaN);
  const [namedSystem] = namedSystems;
  if (usedZone) {
    return {
      system: nameConvertedSystem(usedZone, namedSystem),
      warnings: noticeShiftedDegrees(namedSystems),
    };
  }
  const systemOfDegrees = hasZone(namedSystem) ? undefined : findZoneOfDegrees(rows.slice(0, 5), namedSystem);
  return {
    system: { coordSystem: systemOfDegrees ?? namedSystem },
    warnings: noticeSeveralSystems(namedSystems),
  };
}

/** The systems of the points by their own columns, else the one that titles and lines below the points name. */
function listNamedSystems(
  remarks: readonly string[],
  columnTexts: ReadonlySet<string>,
  northing: number,
): string[] {
  const { system: ofList, datum } = findRemarkedSystem(remarks, northing);
  const ofPoints = new Set([...columnTexts].flatMap((text) => findNamedSystem(text, northing, datum) ?? []));
  if (ofPoints.size === 0) return ofList === undefined ? [] : [ofList];
  // A column may name the datum, and a title the zone.
  const { zoneLabel } = parseCoordinateSystem(ofList);
  return [...ofPoints].map((system) =>
    hasZone(system) || !zoneLabel ? system : nameUtmSystem(system, zoneLabel),
  );
}

const hasZone = (system: string | undefined) => system?.includes('zone') ?? false;

function noticeSeveralSystems(systems: readonly string[]): ImportIssue[] {
  if (systems.length < 2) return [];
  return [
    {
      code: 'ZONE_METADATA_IGNORED',
      message: `O arquivo tem pontos em sistemas diferentes (${systems.slice(0, 3).join('; ')}). Todos foram lidos como se estivessem no primeiro, e parte deles pode estar fora do lugar. Importe os pontos de cada sistema em separado.`,
    },
  ];
}

/** Collectors write longitudes beside the metres: they tell the zone that the list doesn't name. */
function findZoneOfDegrees(rows: readonly RawPoint[], namedSystem: string | undefined): string | undefined {
  for (const row of rows) {
    const [e, n] = [parseLocaleNumber(row.e), parseLocaleNumber(row.n)];
    const [lat, lon] = [parseLocaleNumber(row.lat), parseLocaleNumber(row.lon)];
    if (![e, n, lat, lon].every(Number.isFinite)) continue;
    const zone = listZonesAround(lat, lon).find((each) => {
      const place = latLonToUtm(lat, lon, each);
      return Math.hypot(place.e - e, place.n - n) <= samePlaceM;
    });
    return zone && nameUtmSystem(namedSystem ?? 'SIRGAS 2000', zone);
  }
  return undefined;
}

/** The zone of a place and both beside it: a farm across their border is surveyed in one of them, and so on the equator. */
function listZonesAround(lat: number, lon: number): string[] {
  const own = inferUtmZone(lon, lat);
  const number = Number.parseInt(own, 10);
  return [own, ...[number, number - 1, number + 1].flatMap((each) => [`${each}S`, `${each}N`])];
}

/** Metres within which a point's degrees and its easting and northing are the same place. */
const samePlaceM = 1;

/** Memorials print it: a registry office refuses a survey in SIRGAS 2000 that calls itself WGS 84. */
function nameConvertedSystem(
  zone: string,
  namedSystem: string | undefined,
): Pick<ImportResult, 'coordSystem' | 'isDatumAssumed'> {
  const { datum } = readCoordinateSystem(namedSystem);
  const isNamed = datum === 'SIRGAS 2000' || datum === 'WGS 84';
  return {
    coordSystem: nameUtmSystem(datum === 'SIRGAS 2000' ? datum : 'WGS84', zone),
    ...(!isNamed && { isDatumAssumed: true }),
  };
}

/** Degrees are taken for those of SIRGAS 2000, whatever datums the list names. */
function noticeShiftedDegrees(namedSystems: readonly string[]): ImportIssue[] {
  const [unreadDatum] = namedSystems.flatMap((system) => findUnreadDatum(system) ?? []);
  if (unreadDatum) return [{ code: 'ZONE_METADATA_IGNORED', message: describeUnreadDatum(unreadDatum) }];
  const datum = namedSystems.map((system) => readCoordinateSystem(system).datum).find(isShiftedDatum);
  if (!datum) return [];
  return [{ code: 'ZONE_METADATA_IGNORED', message: describeShiftedDegrees(datum) }];
}

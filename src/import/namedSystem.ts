import type { PlaneVertex, SurveyPoint } from '../core/records';
import { readCoordinateSystem, type SurveySystem } from '../core/systems/coordinateSystem';
import {
  isShiftedDatum,
  nameEpsgSystem,
  nameUtmSystem,
  parseCoordinateSystem,
} from '../core/systems/systemText';
import { inferUtmZone, latLonToUtm } from '../core/systems/utmCoordinates';
import { isEasting, southernNorthing, zoneOfMeridian } from '../core/systems/utmZones';
import { removeAccents } from '../core/texts';
import { parseLocaleNumber, type RawPoint } from './rawPoints';
import type { ImportIssue, ImportResult } from './results';

export const brazilianZones = { first: 18, last: 25 };

/** Any other number may be a lot's, a quarter's ("Zona 7") or a time zone's. */
const isBrazilianZone = (zone: number | undefined) =>
  zone !== undefined && zone >= brazilianZones.first && zone <= brazilianZones.last;

/** "WGS84 23K": zone and latitude band, as receivers and map programs write them. */
const bandedZone = /\b(1[89]|2[0-5])\s?[hjklmn]\b/;

/** Datums of old surveys, by name or EPSG code, that lie far from SIRGAS 2000 and have no one official way to it. */
const unreadDatums: [RegExp, string][] = [
  [/(?<![a-z])aratu(?![a-z])|epsg\D{0,3}(?:2082[2-4]|5337|4208)(?!\d)/, 'Aratu'],
  [/(?<![a-z])chua(?![a-z])|epsg\D{0,3}(?:4071|4224)(?!\d)/, 'Chuá'],
];

/** The datum in the name of a coordinate system when it is one of these. */
export function findUnreadDatum(systemName: string | undefined): string | undefined {
  if (!systemName || parseCoordinateSystem(systemName).datum) return undefined;
  const plain = removeAccents(systemName).toLowerCase();
  return unreadDatums.find(([pattern]) => pattern.test(plain))?.[1];
}

/**
 * The datum that a remark names. Farms and streams have such names, too: old datums count only beside a word for
 * systems.
 */
export function findNamedDatum(text: string): string | undefined {
  const isOfSystem = /datum|utm|fuso|zon[ae]|epsg|sistema/i.test(text);
  return parseCoordinateSystem(text).datum || (isOfSystem ? findUnreadDatum(text) : undefined);
}

export const describeUnreadDatum = (datum: string) =>
  `O arquivo indica o datum ${datum}, que não é convertido aqui: lidos como SIRGAS 2000, os pontos ficam dezenas ou centenas de metros fora do lugar. Converta as coordenadas para SIRGAS 2000 no programa de origem e importe de novo.`;

/**
 * The system that a list's title or columns name ("Fuso 23S Datum SIRGAS2000"), in the words that documents use;
 * only the datum when no zone is named, nothing when neither is. The northing tells the hemisphere of "fuso 23".
 */
export function findNamedSystem(
  text: string,
  northing: number,
  usualDatum = 'SIRGAS 2000',
): string | undefined {
  const registered = findRegisteredSystem(text);
  if (registered) return registered;
  const datum = findNamedDatum(text);
  const zone = findNamedZone(text, datum !== undefined, northing);
  return zone ? nameUtmSystem(datum ?? usualDatum, zone) : datum;
}

/** The system that a list's title or a drawing's title block names: one line the datum, perhaps another one the zone. */
export function findRemarkedSystem(
  remarks: readonly string[],
  northing: number,
): { system?: string; datum?: string } {
  const datums = remarks.flatMap((text) => findNamedDatum(text) ?? []);
  const datum = datums.includes('SIRGAS 2000') ? 'SIRGAS 2000' : datums[0];
  const systems = remarks.flatMap((text) => findNamedSystem(text, northing, datum) ?? []);
  return { system: systems.find((system) => system.includes('zone')) ?? systems[0], datum };
}

/** "EPSG:31983" */
function findRegisteredSystem(text: string): string | undefined {
  const plain = removeAccents(text).toLowerCase();
  return nameEpsgSystem(Number(/(?:epsg|srid|crs|srs)\D{0,3}(\d{4,5})(?!\d)/.exec(plain)?.[1]));
}

/** "23S", also where the text has only the zone's number, its latitude band or its meridian. */
function findNamedZone(text: string, hasDatum: boolean, northing: number): string | undefined {
  const plain = removeAccents(text).toLowerCase();
  const [, number] = /(?:fuso|zona|zone|utm)(?:\W+utm)?\W{0,3}(\d{1,2})(?!\d)/.exec(plain) ?? [];
  const { zone, zoneLabel } = parseCoordinateSystem(text);
  // "Lote 23S" is no zone: a text that speaks of no system has to call it one, and it has to be Brazil's.
  const isNumbered = Number(number) === zone;
  const isOfSystem = hasDatum || /utm|fuso/.test(plain);
  const isSure = isOfSystem ? isNumbered || isBrazilianZone(zone) : isNumbered && isBrazilianZone(zone);
  if (zoneLabel && isSure) return zoneLabel;

  const banded = hasDatum ? bandedZone.exec(plain)?.[1] : undefined;
  const named = Number(number ?? banded) || findZoneOfMeridian(plain);
  return isBrazilianZone(named) ? `${named}${northing < southernNorthing ? 'N' : 'S'}` : undefined;
}

/** "MC 45", "M.C. 45º W" or "meridiano central -45°": as many surveyors name a zone. */
function findZoneOfMeridian(plain: string): number | undefined {
  const degrees = Number(/(?:\bm\.?c|meridiano central)\W{0,3}(\d{2})(?!\d)/.exec(plain)?.[1]);
  // All of Brazil lies west of Greenwich, so the sign is often left out.
  const zone = zoneOfMeridian(-degrees);
  return Number.isInteger(zone) ? zone : undefined;
}

/** The likeliest system of a survey whose text names no zone, to be suggested to the user. */
export function guessSystem(ownText: string, { e, n }: PlaneVertex): SurveySystem {
  const system = readCoordinateSystem(findNamedSystem(ownText, n) ?? ownText);
  // The usual zone is a southern one, in which such a northing lies in Antarctica.
  const isNorthern = system.projection !== 'UTM' && isEasting(e) && n < southernNorthing;
  return isNorthern ? { ...system, zone: system.zone.replace('S', 'N'), hemisphere: 'N' } : system;
}

// --- The system of a list ---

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
  return [
    {
      code: 'ZONE_METADATA_IGNORED',
      message: `O arquivo indica ${datum}, mas os graus foram lidos como SIRGAS 2000. Se estiverem em ${datum}, os pontos ficam dezenas de metros fora do lugar: exporte a lista em UTM e importe de novo.`,
    },
  ];
}

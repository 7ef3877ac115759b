import type { PlaneVertex } from '../records';
import { removeAccents } from '../texts';
import { readCoordinateSystem, type SurveySystem } from './coordinateSystem';
import { nameEpsgSystem, nameUtmSystem, parseCoordinateSystem } from './systemText';
import { isEasting, southernNorthing, zoneOfMeridian } from './utmZones';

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

/** Plans have thousands of texts: only these are searched for a coordinate system. */
export const mayNameSystem = (text: string) =>
  /datum|sirgas|wgs|sad\W?69|alegre|aratu|chu[áa]|utm|fuso|zon[ae]|epsg|meridiano|m\.?c\.?\W/i.test(text);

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

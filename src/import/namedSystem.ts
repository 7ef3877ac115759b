import { parseCoordinateSystem } from '../core/coordinates';
import { removeAccents } from '../core/format';

/** Codes of the EPSG register: the zone is what is left of them. */
const registeredSystems = [
  { base: 31_960, first: 17, last: 25, datum: 'SIRGAS 2000', hemisphere: 'S' },
  { base: 31_954, first: 11, last: 22, datum: 'SIRGAS 2000', hemisphere: 'N' },
  { base: 29_170, first: 18, last: 25, datum: 'SAD 69', hemisphere: 'S' },
  { base: 32_700, first: 1, last: 60, datum: 'WGS 84', hemisphere: 'S' },
  { base: 32_600, first: 1, last: 60, datum: 'WGS 84', hemisphere: 'N' },
];

/** The zones of Brazil: a number and a letter anywhere else in a title can be a lot or a street. */
const brazilianZones = { first: 18, last: 25 };

/** "MC 45" or "meridiano central -45°": as many surveyors name a zone. */
function findZoneOfMeridian(plain: string): number | undefined {
  const degrees = Number(/(?:\bmc|meridiano central)\W{0,3}(\d{2})(?!\d)/.exec(plain)?.[1]);
  const zone = (183 - degrees) / 6;
  return Number.isInteger(zone) ? zone : undefined;
}

/** Brazil reaches 580 km north of the equator; south of it northings begin above 6,000 km. */
const southernNorthing = 1_000_000;

/**
 * The system that a list's title or columns name ("Fuso 23S Datum SIRGAS2000"), in the words that documents use;
 * only the datum when no zone is named, nothing when neither is. The northing tells the hemisphere of "fuso 23".
 */
export function findNamedSystem(text: string, northing: number): string | undefined {
  const plain = removeAccents(text).toLowerCase();
  const code = Number(/epsg\D{0,3}(\d{4,5})(?!\d)/.exec(plain)?.[1]);
  const registered = registeredSystems.find(
    ({ base, first, last }) => code >= base + first && code <= base + last,
  );
  if (registered) return `${registered.datum} / UTM zone ${code - registered.base}${registered.hemisphere}`;

  const { datum, zone, zoneLabel } = parseCoordinateSystem(text);
  const [, number] = /(?:fuso|zona|zone|utm)(?:\W+utm)?\W{0,3}(\d{1,2})(?!\d)/.exec(plain) ?? [];
  const namedZone = Number(number) || findZoneOfMeridian(plain);
  const isNamed = namedZone !== undefined && namedZone >= 1 && namedZone <= 60;
  const isBrazilian =
    (datum || /utm|fuso/.test(plain)) && zone && zone >= brazilianZones.first && zone <= brazilianZones.last;
  const label =
    zoneLabel && (Number(number) === zone || isBrazilian)
      ? zoneLabel
      : isNamed && `${namedZone}${northing < southernNorthing ? 'N' : 'S'}`;
  if (label) return `${datum || 'SIRGAS 2000'} / UTM zone ${label}`;
  return datum || undefined;
}

import { joinDms } from '../../core/format/formatAngle';
import type { LatLon } from '../../core/records';
import { isOnEarth } from '../../core/systems/utmZones';
import { locateUtmEntry, parseUtmPair } from '../../field/stakeout/utmEntry';

const coordinateZoom = 17;

const number = String.raw`\d{1,3}(?:[.,]\d+)?`;
/** Degrees, with minutes and seconds where they are written: 15°47'38,5" or 15 47.64 or 15.7939°. */
const angle = String.raw`[-+]?\s*${number}(?:[°\s]+${number}(?:['\s]+${number})?)?[\s°'"]*`;
const wholeAngle = String.raw`\d{1,3}[°\s]\s*\d{1,2}['\s]\s*\d{1,2}(?:[.,]\d+)?"?\s*`;
const between = String.raw`[\s,;/]*`;

/**
 * The "e" that joins two named angles: "latitude -15,79 e longitude -47,88". After a longitude without sign or letter
 * it means east.
 */
const joiningWord = /\be\s+(?=lon|lng)|(?<=[-wo][^a-z]*)\be\s+(?=lat)/g;

const readNumber = (text = '') => Number(text.replace(',', '.'));

/**
 * The usual ways to write a coordinate, in the order in which they are tried, for texts that `simplify` has cleaned.
 */
const coordinateForms: readonly RegExp[] = [
  // These two are also found in the middle of a sentence: "lat -15,79 lon -47,88" and "15°47'38"S 47°52'58"W".
  new RegExp(String.raw`lat(?:itude)?[:\s]\s*(-?${number})\s*[°,;\s]\s*lon(?:gitude)?[:\s]\s*(-?${number})`),
  new RegExp(String.raw`(${wholeAngle}[ns])[,\s]+(${wholeAngle}[ewlo])`),
  // "-15.79, -47.88". But "-15,79" is one number with a decimal comma, not a place in the Indian Ocean.
  /^(?!-?\d+,\d+$)(-?\d{1,3}(?:\.\d+)?)\s*[,;]\s*(-?\d{1,3}(?:\.\d+)?)$/,
  // "-15.7939 -47.8828": without a comma only numbers with many decimals are two degrees.
  /^(-?\d{1,3}\.\d{3,})\s+(-?\d{1,3}\.\d{3,})$/,
  // "S 15°47' W 47°52'" and "15°47'S 47°52'W".
  new RegExp(String.raw`^([nslowe]\s*${angle})${between}([nslowe]\s*${angle})$`),
  new RegExp(`^(${angle}[nslowe])${between}(${angle}[nslowe])$`),
  // The sign tells the second angle from the decimals or minutes of the first; "68.180-000" is a postal code.
  new RegExp(String.raw`^(?!\d\d\.\d{3}-\d{3}$)(${angle})${between}(-${angle})$`),
  // A link from a map program: the place that it marks, else the middle of its map.
  /^https?:.*!3d(-?\d{1,3}\.\d+)!4d(-?\d{1,3}\.\d+)/,
  /^(?:https?:.*?[@=/:]|geo:)(-?\d{1,3}\.\d+),\+?(-?\d{1,3}\.\d+)/,
];

const isOfLatitude = (letter: string) => 'ns'.includes(letter);

const isNearBrazil = ({ lat, lon }: LatLon) => lat > -35 && lat < 7 && lon > -75 && lon < -28;

/** The position that a text names, in degrees or in UTM, with a zoom to show it at. */
export function parseCoordinateQuery(text: string): (LatLon & { zoom: number }) | undefined {
  const simple = simplify(text);
  const unnamed = simple.replace(/\b(?:lat(?:itude)?|long?(?:itude)?|lng)\b[\s.:=]*/g, '');
  for (const form of coordinateForms) {
    const match = form.exec(simple) ?? form.exec(unnamed);
    const position = match && readAngles(match);
    if (position && isOnEarth(position)) return { ...position, zoom: coordinateZoom };
  }
  // UTM coordinates count only with their zone: without it they could be anywhere.
  const utm = parseUtmPair(text, { zone: '', hemisphere: 'S', e: '', n: '' });
  const position = utm && locateUtmEntry(utm);
  return position && { ...position, zoom: coordinateZoom };
}

function simplify(text: string): string {
  return text
    .toLowerCase()
    .replace(/[−–]/g, '-')
    .replace(/''|[″”“]/g, '"')
    .replace(/[′’‘´]/g, "'")
    .replaceAll('º', '°')
    .replaceAll('%2c', ',')
    .replace(joiningWord, ', ')
    .replace(/^[\s(]+|[\s).,;]+$/g, '');
}

/** Reads the two angles of a match, which may be latitude and longitude in either order. */
function readAngles([, first = '', second = '']: RegExpExecArray): LatLon | undefined {
  const [a, b] = [readAngle(first), readAngle(second)];
  const [letterA, letterB] = [first, second].map((text) => /[a-z]/.exec(text)?.[0]);
  if (letterA && letterB) {
    if (isOfLatitude(letterA) === isOfLatitude(letterB)) return undefined;
    return isOfLatitude(letterA) ? { lat: a, lon: b } : { lat: b, lon: a };
  }
  const written = { lat: a, lon: b };
  const exchanged = { lat: b, lon: a };
  // SIGEF's memorials and many files name the longitude first.
  return !isNearBrazil(written) && isNearBrazil(exchanged) ? exchanged : written;
}

function readAngle(text: string): number {
  const written = text.match(/\d+(?:[.,]\d+)?/g) ?? [];
  const [degrees = Number.NaN, minutes, seconds] = written.map(readNumber);
  const size = joinDms(degrees, minutes, seconds);
  return /[-swo]/.test(text) ? -size : size;
}

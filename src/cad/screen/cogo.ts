import { pointAtDistanceAzimuth } from '../../core/drawing/drawingConstructions';
import { joinDms } from '../../core/format/formatAngle';
import { zoneOfRing } from '../../core/geometry/ringMeasures';
import type { LatLon } from '../../core/records';
import { locateVertex } from '../../core/survey/manualSurvey';
import type { RingVertex } from '../../core/survey/ringVertex';
import { readTypedVertex } from '../../core/survey/typedVertices';
import { isOnEarth, isUtmLatitude, isUtmZoneLabel } from '../../core/systems/utmZones';
import { parseTypedNumber } from '../../core/typedNumber';

export type CogoMode = 'polar' | 'geographic' | 'utm';

/** The texts of the two fields, and of the zone with UTM. */
export interface CogoEntry {
  mode: CogoMode;
  first: string;
  second: string;
  zone: string;
}

/** The letters of a bearing stand before and behind its angle, or together on one side. */
const bearingPattern = /^([ns])?\s*([elow])?\s*(\d.*?)\s*([ns])?\s*([elow])?$/i;

/** An azimuth, or a bearing from north or south towards east or west, as in S 10°30' E or 10°30' SE. */
export function parseAzimuth(text: string): number {
  const [, northBefore = '', eastBefore = '', angle = '', northAfter = '', eastAfter = ''] =
    bearingPattern.exec(text.trim()) ?? [];
  const quadrant = [northBefore, eastBefore, northAfter, eastAfter].join('').toUpperCase();
  if (quadrant === '') return parseAngle(text);
  const bearing = parseAngle(angle);
  if (!/^[NS][ELOW]$/.test(quadrant) || !(bearing <= 90)) return Number.NaN;
  const fromNorth = quadrant.startsWith('N') ? bearing : 180 - bearing;
  return /[EL]$/.test(quadrant) ? fromNorth : (360 - fromNorth) % 360;
}

const dmsPattern = /^(\d+)\s*[°º\s-]\s*(\d+(?:[.,]\d+)?)(?:\s*['′’´\s-]\s*(\d+(?:[.,]\d+)?))?\s*["″”'′’´]*$/;

/** Decimal degrees, or degrees, minutes and seconds as in 45°30'15" or 45-30-15. NaN for anything else. */
function parseAngle(text: string): number {
  const [, degrees, minutes, seconds = '0'] = dmsPattern.exec(text.trim()) ?? [];
  if (degrees === undefined || minutes === undefined) {
    return /^[+-]?[\d.,]+\s*[°º]?$/.test(text.trim()) ? parseTypedNumber(text) : Number.NaN;
  }
  const [m, s] = [minutes, seconds].map((part) => Number(part.replace(',', '.')));
  return joinDms(Number(degrees), m, s);
}

/** The letters that may stand with a latitude or longitude, in Portuguese or English. */
const latitudeLetters = { positive: 'N', negative: 'S' };
const longitudeLetters = { positive: 'LE', negative: 'OW' };

/** NaN where a letter stands among the digits. */
const parseDistance = (text: string) =>
  /^[+-]?[\d.,\s]+m?$/i.test(text.trim()) ? parseTypedNumber(text) : Number.NaN;

export function suggestCogoZone(last: RingVertex | undefined, lookedAt: LatLon): string {
  return zoneOfRing([last ?? lookedAt])!;
}

/** The position that was typed, or why it is none. */
export function readCogoEntry(
  { mode, first, second, zone }: CogoEntry,
  last: RingVertex | undefined,
): RingVertex | string {
  if (mode === 'polar') {
    if (!last) return 'Coloque o 1º ponto (toque no mapa) antes de usar rumo+distância.';
    const distanceM = parseDistance(first);
    const azimuth = parseAzimuth(second);
    // A side without length would go into the memorial.
    if (!distanceM || !Number.isFinite(azimuth)) return 'Distância e azimute inválidos.';
    return keepPlace(pointAtDistanceAzimuth(last, distanceM, azimuth));
  }
  if (mode === 'geographic') {
    const lat = parseCoordinate(first, latitudeLetters);
    const lon = parseCoordinate(second, longitudeLetters);
    return isOnEarth({ lat, lon }) ? { lat, lon, source: 'typed' } : 'Latitude/longitude inválidas.';
  }
  const vertex = readTypedVertex(first, second);
  if (typeof vertex !== 'object') return 'E/N inválidos.';
  const label = zone.trim().toUpperCase();
  if (!label) return 'Informe a zona UTM (ex.: 23S).';
  const place = isUtmZoneLabel(label) ? locateVertex(vertex, label) : undefined;
  // Of the other hemisphere, a northing lies beside a pole.
  return keepPlace(place && isUtmLatitude(place.lat) ? { ...place, zone: label } : undefined);
}

function keepPlace(place: RingVertex | undefined): RingVertex | string {
  const isPlace = place && Number.isFinite(place.lat) && Number.isFinite(place.lon);
  return isPlace ? { ...place, source: 'typed' } : 'Não foi possível converter as coordenadas.';
}

/** Signed degrees of a latitude or longitude, however it is written: -15,5 or 15°30'S. NaN when it is none. */
function parseCoordinate(text: string, { positive, negative }: typeof latitudeLetters): number {
  const parts = /^([a-z]?)\s*([-−+]?)\s*(\d.*?)\s*([a-z]?)$/i.exec(text.trim());
  if (!parts) return Number.NaN;
  const [, before = '', sign = '', size = '', after = ''] = parts;
  const letter = (before + after).toUpperCase();
  if (!`${positive}${negative}`.includes(letter)) return Number.NaN;
  const isNegative = /[-−]/.test(sign) || (letter !== '' && negative.includes(letter));
  return isNegative ? -parseAngle(size) : parseAngle(size);
}

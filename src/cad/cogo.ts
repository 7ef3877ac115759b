/*
 * Turns typed coordinate fields into a ring vertex marked as typed: by distance and azimuth from
 * the last vertex, by latitude and longitude, or by UTM easting and northing. readCogoEntry
 * branches on the mode and answers with a vertex, or with a Portuguese message when the input
 * gives no position, so callers tell the two apart by type.
 */
import { pointAtDistanceAzimuth } from '../core/drawingGeometry';
import { locateVertex } from '../core/manualSurvey';
import type { LatLon } from '../core/records';
import { type RingVertex, zoneOfRing } from '../core/surveyFromRing';
import { parseTypedNumber } from '../core/typedVertices';
import { isEasting, isNorthing } from '../core/utmRanges';
import { isUtmZoneLabel } from './readDxf';

export type CogoMode = 'polar' | 'geographic' | 'utm';

/** The texts of the two fields, and of the zone with UTM. */
export interface CogoEntry {
  mode: CogoMode;
  /**
   * Distance, latitude or easting, depending on the mode; second is then azimuth, longitude or
   * northing.
   */
  first: string;
  second: string;
  zone: string;
}

const dmsPattern = /^(\d+)\s*[°º\s]\s*(\d+)(?:\s*['′’\s]\s*(\d+(?:[.,]\d+)?))?\s*["″”']*$/;

/** Decimal degrees, or degrees, minutes and seconds as in 45°30'15". NaN for anything else. */
export function parseAzimuth(text: string): number {
  const [, degrees, minutes, seconds = '0'] = dmsPattern.exec(text.trim()) ?? [];
  if (degrees === undefined || minutes === undefined) {
    // Text without minutes must look like a plain number with an optional degree sign before it is
    // parsed.
    return /^[+-]?[\d.,]+\s*[°º]?$/.test(text.trim()) ? parseTypedNumber(text) : Number.NaN;
  }
  const [m, s] = [Number(minutes), Number(seconds.replace(',', '.'))];
  // 45°30'15" gives 45 + 30/60 + 15/3600, about 45.5042; 60 minutes or more is NaN.
  return m < 60 && s < 60 ? Number(degrees) + m / 60 + s / 3600 : Number.NaN;
}

export function suggestCogoZone(last: RingVertex | undefined, lookedAt: LatLon): string {
  return zoneOfRing([last ?? lookedAt])!;
}

/** The position that was typed, or why it is none. */
export function readCogoEntry(
  { mode, first, second, zone }: CogoEntry,
  last: RingVertex | undefined,
): RingVertex | string {
  const a = parseTypedNumber(first);
  if (mode === 'polar') {
    if (!last) return 'Coloque o 1º ponto (toque no mapa) antes de usar rumo+distância.';
    const azimuth = parseAzimuth(second);
    // A side without length would go into the memorial.
    if (!a || !Number.isFinite(azimuth)) return 'Distância e azimute inválidos.';
    return keepPlace(pointAtDistanceAzimuth(last, a, azimuth));
  }
  const b = parseTypedNumber(second);
  if (mode === 'geographic') {
    // NaN fails both comparisons, so unreadable text is refused here too.
    const isPlace = Math.abs(a) <= 90 && Math.abs(b) <= 180;
    return isPlace ? { lat: a, lon: b, source: 'typed' } : 'Latitude/longitude inválidas.';
  }
  if (!isEasting(a) || !isNorthing(b)) return 'E/N inválidos.';
  const label = zone.trim().toUpperCase();
  // An unknown zone label leaves place undefined, which keepPlace turns into the conversion
  // message.
  const place = isUtmZoneLabel(label) ? locateVertex({ e: a, n: b }, label) : undefined;
  return keepPlace(place && { ...place, zone: label });
}

function keepPlace(place: RingVertex | undefined): RingVertex | string {
  const isPlace = place && Number.isFinite(place.lat) && Number.isFinite(place.lon);
  return isPlace ? { ...place, source: 'typed' } : 'Não foi possível converter as coordenadas.';
}

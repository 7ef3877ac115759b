/*
 * Computes where the sun stands and when it rises, transits and sets, from an instant and a place
 * in degrees. Both exported functions count days from 2000 and share one chain from mean anomaly
 * through ecliptic longitude to declination. Angles are radians inside and degrees at the edges.
 */
import { dayMs } from '../../core/dates';
import { normalizeDegrees } from '../../core/numbers';

interface SunPosition {
  /** Degrees clockwise from true north. */
  azimuth: number;
  /** Degrees above the horizon; refraction is left out. */
  altitude: number;
}

interface SunTimes {
  /** Null on days on which the sun doesn't cross the horizon there. */
  sunrise: Date | null;
  sunset: Date | null;
  solarNoon: Date;
}

const rad = Math.PI / 180;
/**
 * Julian days begin at noon, so 1970 began half a day before this number; daysSince2000 and toDate
 * both allow for that half day.
 */
const julian1970 = 2_440_588;
const julian2000 = 2_451_545;
const obliquity = 23.4397 * rad;
const transitOffset = 0.0009;
/** The upper edge of the sun on the horizon, lifted by refraction. */
const sunriseAltitude = -0.833 * rad;

export function computeSunPosition(date: Date, lat: number, lon: number): SunPosition {
  const days = daysSince2000(date);
  const phi = rad * lat;
  const longitude = eclipticLongitude(meanAnomaly(days));
  const declination = declinationAt(longitude);
  const ascension = Math.atan2(Math.sin(longitude) * Math.cos(obliquity), Math.cos(longitude));
  const hourAngle = rad * (280.16 + 360.9856235 * days) + rad * lon - ascension;
  // Counted from south, positive towards west; the 180° added on return turns it into degrees
  // clockwise from north.
  const fromSouth = Math.atan2(
    Math.sin(hourAngle),
    Math.cos(hourAngle) * Math.sin(phi) - Math.tan(declination) * Math.cos(phi),
  );
  const altitude = Math.asin(
    Math.sin(phi) * Math.sin(declination) + Math.cos(phi) * Math.cos(declination) * Math.cos(hourAngle),
  );
  return { azimuth: normalizeDegrees(fromSouth / rad + 180), altitude: altitude / rad };
}

function daysSince2000(date: Date): number {
  return date.getTime() / dayMs - 0.5 + julian1970 - julian2000;
}

function eclipticLongitude(anomaly: number): number {
  const center =
    rad * (1.9148 * Math.sin(anomaly) + 0.02 * Math.sin(2 * anomaly) + 0.0003 * Math.sin(3 * anomaly));
  return anomaly + center + rad * 102.9372 + Math.PI;
}

function meanAnomaly(days: number): number {
  return rad * (357.5291 + 0.98560028 * days);
}

function declinationAt(longitude: number): number {
  return Math.asin(Math.sin(obliquity) * Math.sin(longitude));
}

export function computeSunTimes(date: Date, lat: number, lon: number): SunTimes {
  const west = rad * -lon;
  const phi = rad * lat;
  // Picks the transit nearest to the instant. For Brasília at 15:00 UTC the day fraction 0.125
  // less 0.133 for 47.93° west rounds to the same day.
  const cycle = Math.round(daysSince2000(date) - transitOffset - west / (2 * Math.PI));
  const approximateTransit = (hourAngle: number) =>
    transitOffset + (hourAngle + west) / (2 * Math.PI) + cycle;
  const noonDays = approximateTransit(0);
  const anomaly = meanAnomaly(noonDays);
  const longitude = eclipticLongitude(anomaly);
  const transit = (days: number) =>
    julian2000 + days + 0.0053 * Math.sin(anomaly) - 0.0069 * Math.sin(2 * longitude);
  const noon = transit(noonDays);
  const declination = declinationAt(longitude);
  // Where the sun stays above or below the horizon all day, the quotient leaves −1 to 1 and acos
  // gives NaN, which the check below turns into null times.
  const hourAngle = Math.acos(
    (Math.sin(sunriseAltitude) - Math.sin(phi) * Math.sin(declination)) /
      (Math.cos(phi) * Math.cos(declination)),
  );
  const solarNoon = toDate(noon);
  if (Number.isNaN(hourAngle)) return { sunrise: null, sunset: null, solarNoon };
  const set = transit(approximateTransit(hourAngle));
  // Sunrise mirrors sunset about the transit: six hours after it means six hours before.
  return { sunrise: toDate(2 * noon - set), sunset: toDate(set), solarNoon };
}

function toDate(julian: number): Date {
  return new Date((julian + 0.5 - julian1970) * dayMs);
}

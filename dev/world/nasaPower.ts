/*
 * Answers requests for daily weather at a point with made-up values that depend on the day alone;
 * the place asked for isn't read. Days travel as whole numbers counted from 1970: `readDay` makes
 * them from the query, `describeWeather` works out each one's values, and `dateText` turns them
 * back into keys.
 */
import { dayMs } from '../../src/core/dates.ts';
import { chance } from './chance.ts';
import { dateText, today } from './days.ts';
import type { Ask } from './service.ts';

/** The weather of each day: highest and lowest temperature in °C, and millimetres of rain. */
interface Weather {
  T2M_MAX: number;
  T2M_MIN: number;
  PRECTOTCORR: number;
}

/** How the service writes what it doesn't have yet. */
const missing = -999;
const notInYet: Weather = { T2M_MAX: missing, T2M_MIN: missing, PRECTOTCORR: missing };
const reportDelayDays = 2;
const longestPeriodDays = 4000;

const toHundredths = (value: number) => Math.round(value * 100) / 100;

function describeWeather(day: number): Weather {
  // Today and the two days before it have no values yet: if today is day 100, day 97 is the last
  // with weather.
  if (day >= today() - reportDelayDays) return notInYet;
  // Squaring makes light rain commoner than heavy: a chance of 0.5 gives 0.25 × 60 = 15 mm, which
  // then takes 15 / 8, about 1.9 °C, off the day's highest temperature.
  const rain = chance(day, 1) < 0.55 ? Math.round(chance(day, 2) ** 2 * 6000) / 100 : 0;
  return {
    // Rain cools the day.
    T2M_MAX: toHundredths(33.5 - Math.min(rain, 20) / 8 + chance(day, 3) * 2),
    T2M_MIN: toHundredths(22 + chance(day, 4) * 1.8),
    PRECTOTCORR: rain,
  };
}

/** From a date without hyphens. */
const readDay = (text: string | null) =>
  Date.parse((text ?? '').replace(/(....)(..)(..)/, '$1-$2-$3')) / dayMs;

export function nasaPower({ path, query }: Ask) {
  if (path !== '/api/temporal/daily/point') return undefined;
  const [from, to] = [readDay(query.get('start')), readDay(query.get('end'))];
  // Written as a negation so that a missing or unreadable date, which becomes NaN and fails every
  // comparison, is refused too.
  if (!(to >= from && to - from < longestPeriodDays)) {
    return { status: 422, body: '{"messages":["start or end is invalid"]}' };
  }
  const days = Array.from({ length: to - from + 1 }, (_, index) => from + index);
  // Works out the weather anew for each of the three lists, so rain and temperature agree only as
  // long as `chance` repeats itself.
  const list = (name: keyof Weather) =>
    Object.fromEntries(days.map((day) => [dateText(day).replaceAll('-', ''), describeWeather(day)[name]]));
  const parameter = {
    T2M_MAX: list('T2M_MAX'),
    T2M_MIN: list('T2M_MIN'),
    PRECTOTCORR: list('PRECTOTCORR'),
  };
  return { body: JSON.stringify({ type: 'Feature', properties: { parameter } }) };
}

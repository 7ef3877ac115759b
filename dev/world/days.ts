import { dayMs } from '../../src/core/dates.ts';

/** Today as a number of days since 1970. */
export const today = () => Math.floor(Date.now() / dayMs);

/** The day as YYYY-MM-DD. */
export const dateText = (day: number) => new Date(day * dayMs).toISOString().slice(0, 10);

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** The same from its parts, the month counted from 1. */
export const writeDate = (year: number, month: number, day: number) =>
  `${year}-${twoDigits(month)}-${twoDigits(day)}`;

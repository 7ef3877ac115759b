import { type ClimateDay, rainyDayMm } from '../sources/climate';

export const findPeakRainMm = (days: readonly ClimateDay[]) =>
  Math.max(0, ...days.map(({ chuvaMm }) => chuvaMm ?? 0));

/** What the tallest bar of a chart stands for: the drizzle of a dry month must not look like rain. */
export const findRainScaleMm = (days: readonly ClimateDay[]) => Math.max(rainyDayMm, findPeakRainMm(days));

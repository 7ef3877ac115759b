import { missingMark } from '../core/formatText';
import type { ElevationSample, ElevationStats } from './elevationProfile';

/** Pixels of the drawing, which is stretched to the width of the sheet. */
export const chart = { width: 320, height: 110, side: 4, top: 8, bottom: 4 };

export interface ChartPoint {
  x: number;
  y: number;
}

/** Where on the chart a place of the profile stands; a profile without length stands at its left edge. */
export function findChartX(distM: number, totalM: number): number {
  const innerWidth = chart.width - 2 * chart.side;
  return chart.side + (totalM && (distM / totalM) * innerWidth);
}

/** The known heights. */
export function placeOnChart(
  profile: readonly ElevationSample[],
  { minM, maxM }: ElevationStats,
): ChartPoint[] {
  if (minM === null || maxM === null) return [];
  const totalM = profile.at(-1)?.distM ?? 0;
  const pxPerM = (chart.height - chart.top - chart.bottom) / Math.max(1, maxM - minM);
  return profile.flatMap(({ distM, elevM }) =>
    elevM === null ? [] : { x: findChartX(distM, totalM), y: chart.top + (maxM - elevM) * pxPerM },
  );
}

export function buildProfilePaths(points: readonly ChartPoint[]): { line: string; area: string } {
  const [first] = points;
  const last = points.at(-1);
  if (!first || !last) return { line: '', area: '' };
  const ground = (chart.height - chart.bottom).toFixed(1);
  const line = `M${points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' L')}`;
  return { line, area: `${line} L${last.x.toFixed(1)},${ground} L${first.x.toFixed(1)},${ground} Z` };
}

/** Where along the profile a corner of the outline lies. */
export interface ProfileCorner {
  name: string;
  distM: number;
}

/** The share of the profile that has to lie between two names, or they would overlap. */
const leastNameGap = 0.08;

/** The corners whose names find room under the chart. */
export function pickNamedCorners(corners: readonly ProfileCorner[], totalM: number): ProfileCorner[] {
  const named: ProfileCorner[] = [];
  for (const corner of corners) {
    const gapM = corner.distM - (named.at(-1)?.distM ?? Number.NEGATIVE_INFINITY);
    if (gapM >= leastNameGap * totalM) named.push(corner);
  }
  return named;
}

/** A dash where the ground's height is not known. */
export function formatMetres(metres: number | null): string {
  return metres === null ? missingMark : `${metres.toLocaleString('pt-BR')} m`;
}

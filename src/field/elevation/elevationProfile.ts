import { missingMark } from '../../core/format/formatText';
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { sidesOf } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import { readElevations, roundTenth } from './elevation';

export interface ElevationSample extends LatLon {
  /** Along the path from its start. */
  distM: number;
  /** Null where the ground's height is not known. */
  elevM: number | null;
}

export interface ElevationStats {
  minM: number | null;
  maxM: number | null;
  gainM: number;
  lossM: number;
  avgSlopePct: number;
  maxSlopePct: number;
  lengthM: number;
}

interface ProfileOptions {
  stepM?: number;
  /** Widens the step of a long path; a path of many short sides still gets a sample on each. */
  maxSamples?: number;
  /** Goes on from the last point to the first. */
  closed?: boolean;
}

/** The ground along a path. */
export async function sampleElevationProfile(
  points: readonly LatLon[],
  options: ProfileOptions = {},
): Promise<ElevationSample[]> {
  const places = spreadAlong(points, options);
  const heights = await readElevations(places);
  return places.map((place, index) => ({ ...place, elevM: heights[index]! }));
}

export function spreadAlong(
  points: readonly LatLon[],
  { stepM = 15, maxSamples = 240, closed = false }: ProfileOptions = {},
): (LatLon & { distM: number })[] {
  const sides = sidesOf(points).map(([from, to]) => ({
    from,
    to,
    lengthM: computeHaversineDistance(from, to),
  }));
  if (!closed) sides.pop();
  const end = sides.at(-1)?.to;
  const totalM = sides.reduce((sum, { lengthM }) => sum + lengthM, 0);
  if (!end || !(totalM > 0)) return [];
  const spacingM = Math.max(stepM, totalM / maxSamples);
  const places: (LatLon & { distM: number })[] = [];
  let walkedM = 0;
  for (const { from, to, lengthM } of sides) {
    const parts = lengthM > 0 ? Math.max(1, Math.round(lengthM / spacingM)) : 0;
    for (let part = 0; part < parts; part += 1) {
      const share = part / parts;
      places.push({
        lat: from.lat + (to.lat - from.lat) * share,
        lon: from.lon + (to.lon - from.lon) * share,
        distM: walkedM + lengthM * share,
      });
    }
    walkedM += lengthM;
  }
  return [...places, { lat: end.lat, lon: end.lon, distM: totalM }];
}

type KnownSample = ElevationSample & { elevM: number };

export function summarizeElevationProfile(profile: readonly ElevationSample[]): ElevationStats {
  const known = profile.filter((sample): sample is KnownSample => sample.elevM !== null);
  const heights = known.map(({ elevM }) => elevM);
  const isUnknown = heights.length === 0;
  let gainM = 0;
  let lossM = 0;
  for (const [from, to] of sidesOf(known).slice(0, -1)) {
    const riseM = to.elevM - from.elevM;
    if (riseM > 0) gainM += riseM;
    else lossM -= riseM;
  }
  const slopes = listSlopes(known);
  return {
    minM: isUnknown ? null : Math.min(...heights),
    maxM: isUnknown ? null : Math.max(...heights),
    gainM: Math.round(gainM),
    lossM: Math.round(lossM),
    avgSlopePct: roundTenth(slopes.reduce((sum, slope) => sum + slope, 0) / (slopes.length || 1)),
    maxSlopePct: roundTenth(slopes.reduce((steepest, slope) => Math.max(steepest, slope), 0)),
    lengthM: Math.round(profile.at(-1)?.distM ?? 0),
  };
}

/** Samples stand closer only on short sides. There the steps between the cells of the terrain model would be cliffs. */
const leastSlopeRunM = 10;

/** In percent, each over at least so many metres. */
function listSlopes([first, ...others]: readonly KnownSample[]): number[] {
  let from = first;
  return others.flatMap((to) => {
    if (!from || to.distM - from.distM < leastSlopeRunM) return [];
    const slope = Math.abs((to.elevM - from.elevM) / (to.distM - from.distM)) * 100;
    from = to;
    return slope;
  });
}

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

/** Shares of the chart on the narrowest phone: of a letter, and of the room between two names. */
const letterShare = 0.026;
const nameGapShare = 0.02;

/** The corners whose names find room under the chart. */
export function pickNamedCorners(corners: readonly ProfileCorner[], totalM: number): ProfileCorner[] {
  const named: ProfileCorner[] = [];
  let takenShare = Number.NEGATIVE_INFINITY;
  for (const corner of corners) {
    const width = letterShare * corner.name.length;
    // The first name begins at its corner, the others stand in the middle below theirs.
    const from = corner.distM / totalM - (named.length > 0 ? width / 2 : 0);
    if (from < takenShare + nameGapShare || from + width > 1) continue;
    named.push(corner);
    takenShare = from + width;
  }
  return named;
}

/** A dash where the ground's height is not known. */
export function formatMetres(metres: number | null): string {
  return metres === null ? missingMark : `${metres.toLocaleString('pt-BR')} m`;
}

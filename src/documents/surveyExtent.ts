import type { PlaneVertex } from '../core/ringGeometry';
import type { PagePoint } from './planGeometry';

/** The rectangle around a survey, in metres. */
export interface SurveyExtent {
  minE: number;
  maxE: number;
  minN: number;
  maxN: number;
  /** Never 0: drawings divide by them. */
  spanE: number;
  spanN: number;
  middleE: number;
  middleN: number;
}

export function measureExtent(positions: readonly PlaneVertex[]): SurveyExtent {
  const eastings = positions.map(({ e }) => e);
  const northings = positions.map(({ n }) => n);
  const [minE, maxE] = [Math.min(...eastings), Math.max(...eastings)];
  const [minN, maxN] = [Math.min(...northings), Math.max(...northings)];
  return {
    minE,
    maxE,
    minN,
    maxN,
    spanE: maxE - minE || 1,
    spanN: maxN - minN || 1,
    middleE: (minE + maxE) / 2,
    middleN: (minN + maxN) / 2,
  };
}

/** Positions on a sheet, north up, with the extent's middle at a place of the sheet. */
export function placeOnSheet(
  positions: readonly PlaneVertex[],
  { middleE, middleN }: SurveyExtent,
  scale: number,
  middle: PagePoint,
): PagePoint[] {
  return positions.map(({ e, n }) => ({
    x: middle.x + (e - middleE) * scale,
    y: middle.y - (n - middleN) * scale,
  }));
}

import { findBox } from '../../core/geometry/ring';
import type { PlaneVertex } from '../../core/ringGeometry';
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

/** Of one position at least. */
export function measureExtent(positions: readonly PlaneVertex[]): SurveyExtent {
  const box = findBox(positions.map(({ e, n }) => ({ x: e, y: n })));
  const { minX: minE, maxX: maxE, minY: minN, maxY: maxN } = box;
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

/** The largest scale, in units a metre, at which the extent fits into a place. */
export function fitScale({ spanE, spanN }: SurveyExtent, width: number, height: number): number {
  return Math.min(width / spanE, height / spanN);
}

/** How ground and paper belong together. */
export interface SheetProjection {
  toSheet: (position: PlaneVertex) => PagePoint;
  toGround: (point: PagePoint) => PlaneVertex;
}

/** North up, the extent's middle at a place of the sheet; `scale` in units a metre. */
export function projectExtent(
  { middleE, middleN }: SurveyExtent,
  scale: number,
  middle: PagePoint,
): SheetProjection {
  return {
    toSheet: ({ e, n }) => ({
      x: middle.x + (e - middleE) * scale,
      y: middle.y - (n - middleN) * scale,
    }),
    toGround: ({ x, y }) => ({
      e: middleE + (x - middle.x) / scale,
      n: middleN - (y - middle.y) / scale,
    }),
  };
}

import type { PlanePoint } from '../../core/geometry/ring';
import { areaOf } from './ringLevels';

/** By how much the areas of all lots exceed that of their tract, as they are and as they are printed. */
export interface AreaSurplus {
  areaM2: number;
  /** In hundredths of a square metre. */
  printed: number;
}

const printedArea = (areaM2: number) => Math.round(100 * areaM2);

export const addArea = (surplus: AreaSurplus, areaM2: number): AreaSurplus => ({
  areaM2: surplus.areaM2 + areaM2,
  printed: surplus.printed + printedArea(areaM2),
});

export function findSurplus(lots: readonly { ring: readonly PlanePoint[] }[], tractM2: number): AreaSurplus {
  const nothing = { areaM2: -tractM2, printed: -printedArea(tractM2) };
  return lots.reduce((surplus, { ring }) => addArea(surplus, areaOf(ring)), nothing);
}

/** How many square metres of it a reader sees who adds up the areas in all documents, or those in the plan. */
export const seenSurplusM2 = ({ areaM2, printed }: AreaSurplus) =>
  Math.max(0, Math.abs(areaM2) - 0.005) + Math.abs(printed) / 100;

export const addsUp = (lots: readonly { ring: readonly PlanePoint[] }[], tractM2: number) =>
  seenSurplusM2(findSurplus(lots, tractM2)) === 0;

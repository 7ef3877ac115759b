import type { PlanePoint } from '../../../core/geometry/ring';
import { areaOf, type Side } from './ringLevels';

/** Documents print coordinates to the millimetre, and compute areas from what they print. */
const toPrinted = (metres: number) => Math.round(metres * 1000) / 1000;

export const roundPoint = ({ x, y }: PlanePoint): PlanePoint => ({ x: toPrinted(x), y: toPrinted(y) });

const swapAxes = ({ x, y }: PlanePoint): PlanePoint => ({ x: y, y: x });

/** The whole millimetre on a line that is nearest to a place, or so many metres behind that. */
export function findPrintedPlace([from, to]: Side, place: PlanePoint, stepM = 0): PlanePoint {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  // Along the axis beside which it runs, each millimetre of a line has a place of its own.
  if (Math.abs(dy) > Math.abs(dx)) {
    return swapAxes(findPrintedPlace([swapAxes(from), swapAxes(to)], swapAxes(place), stepM));
  }
  const x = toPrinted(place.x + stepM);
  return { x, y: toPrinted(from.y + ((x - from.x) * dy) / dx) };
}

/** The whole millimetres along a line, up to so many before and behind a place. */
export function listPrintedPlaces(line: Side, place: PlanePoint, reachMm: number): PlanePoint[] {
  return Array.from({ length: 2 * reachMm + 1 }, (_, i) =>
    findPrintedPlace(line, place, (i - reachMm) / 1000),
  );
}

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

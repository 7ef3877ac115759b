import type { SubdivisionResult } from '../cutting/divideTract';
import type { DivisionSettings, SubdivisionLayer, SubdivisionLot } from '../divisionRecords';
import { lotColorPalette, numberedLotName } from '../lots';
import { createNeighbourFinder } from '../projects/lotNeighbours';
import { toLots } from './appliedLots';
import { shareCorners } from './sharedCorners';

/**
 * The layer with one lot replaced by the lots it was divided into, and all of them numbered anew. Their neighbours get the
 * new corners, too.
 */
export function replaceLot(
  layer: SubdivisionLayer,
  index: number,
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  const lots = toLots(preview, settings);
  const divided = shareCorners(layer.parcels.toSpliced(index, 1, ...lots), layer.parentVertices);
  const painted = setOffFromNeighbours(divided, index, lots.length, settings);
  return { ...layer, parcels: numberLots(painted), createdAt: Date.now() };
}

function numberLots(lots: readonly SubdivisionLot[]): SubdivisionLot[] {
  const numbered = lots.filter(({ remanescente }) => !remanescente);
  return lots.map((lot) =>
    lot.remanescente ? lot : { ...lot, label: numberedLotName(numbered.indexOf(lot)) },
  );
}

/** The new lots keep the colours that were chosen for them; the others take none that a neighbour has. */
function setOffFromNeighbours(
  lots: readonly SubdivisionLot[],
  first: number,
  count: number,
  { colors }: DivisionSettings,
): SubdivisionLot[] {
  const findNeighbours = createNeighbourFinder(lots.map(({ ring }) => ring));
  const painted = [...lots];
  const toPaint = new Set(
    Array.from({ length: count }, (_, i) => first + i).filter((index) => !colors[index - first]),
  );
  for (const index of toPaint) {
    const lot = lots[index]!;
    const beside = lot.ring.flatMap((_, side) => findNeighbours(index, side));
    const taken = new Set(beside.flatMap((other) => (toPaint.has(other) ? [] : painted[other]?.color)));
    const color = [lot.color, ...lotColorPalette].find((wanted) => !taken.has(wanted)) ?? lot.color;
    painted[index] = { ...lot, color };
    // From now on its colour counts for those beside it.
    toPaint.delete(index);
  }
  return painted;
}

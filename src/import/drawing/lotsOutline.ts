import { isLargerOutline } from './cadBoundary';
import type { CadLotReconstruction } from './cadLots';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { choosePropertyOutline, isWithin, listClosedOutlines } from './closedOutlines';
import { isUprightRectangle } from './uprightRings';

export interface LotsOutline {
  vertices?: readonly BoundaryVertex[];
  /** Says so where it leaves out lots, as beyond a street. */
  name: string;
  /**
   * The drawing's own closed line may be the property, and the lots something within it. A rectangle may as well be a
   * frame or one of the lots.
   */
  isDrawn: boolean;
}

/** The boundary around a drawing's lots: its own closed line where it has one, else what the lots make up together. */
export function findLotsOutline(drawing: CadDrawing, lots: CadLotReconstruction): LotsOutline {
  const { parcels, whole, enclosedCount, totalFound = parcels.length } = lots;
  const property = choosePropertyOutline(listClosedOutlines(drawing.polylines));
  const isDrawn =
    property !== undefined &&
    !isUprightRectangle(property.vertices) &&
    !parcels.some((lot) => isLargerOutline(lot, property));
  const isAround = isDrawn && parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  const isWhole = isAround || enclosedCount === totalFound;
  return {
    vertices: isAround ? property.vertices : whole,
    name: isWhole ? 'Perímetro completo' : `Perímetro de ${enclosedCount} dos ${totalFound} lotes`,
    isDrawn,
  };
}

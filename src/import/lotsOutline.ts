import { isLargerOutline } from './cadBoundary';
import type { CadLotReconstruction } from './cadLots';
import { nameCorners } from './cadMarkers';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { choosePropertyOutline, isWithin, listClosedOutlines } from './closedOutlines';
import { isUprightRectangle } from './uprightRings';

interface LotsOutline {
  vertices?: readonly BoundaryVertex[];
  /**
   * The drawing's own closed line may be the property, and the lots something within it. A rectangle may as well be a
   * frame or one of the lots.
   */
  isDrawn: boolean;
}

/** The boundary around a drawing's lots: its own closed line where it has one, else what the lots make up together. */
export function findLotsOutline(drawing: CadDrawing, { parcels, whole }: CadLotReconstruction): LotsOutline {
  const property = choosePropertyOutline(listClosedOutlines(drawing.polylines));
  const isDrawn =
    property !== undefined &&
    !isUprightRectangle(property.vertices) &&
    !parcels.some((lot) => isLargerOutline(lot, property));
  const isAround = isDrawn && parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  return { vertices: isAround ? nameCorners(property.vertices, drawing) : whole, isDrawn };
}

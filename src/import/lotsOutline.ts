import { isLargerOutline } from './cadBoundary';
import type { CadLotReconstruction } from './cadLots';
import { nameCorners } from './cadMarkers';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { choosePropertyOutline, isUprightRectangle, isWithin, listClosedOutlines } from './closedOutlines';

interface LotsOutline {
  vertices?: readonly BoundaryVertex[];
  /** The drawing has a closed line that is no mere frame: it may be the property, and the lots something within it. */
  isDrawn: boolean;
}

/** The boundary around a drawing's lots: its own closed line where it has one, else what the lots make up together. */
export function findLotsOutline(drawing: CadDrawing, { parcels, whole }: CadLotReconstruction): LotsOutline {
  const closed = listClosedOutlines(drawing.polylines);
  const property = choosePropertyOutline(closed);
  if (!property || parcels.some((lot) => isLargerOutline(lot, property))) {
    return { vertices: whole, isDrawn: false };
  }
  const isAround =
    !isUprightRectangle(property.vertices) &&
    parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  return {
    vertices: isAround ? nameCorners(property.vertices, drawing) : whole,
    isDrawn: closed.some(({ vertices }) => !isUprightRectangle(vertices)),
  };
}

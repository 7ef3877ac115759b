import { isLargerOutline } from './cadBoundary';
import type { CadLotReconstruction } from './cadLots';
import { nameCorners } from './cadMarkers';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { choosePropertyOutline, isSurelyLand, isWithin, listClosedOutlines } from './closedOutlines';
import { isUprightRectangle } from './uprightRings';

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
  const mayBeFrame = isUprightRectangle(property.vertices);
  const isAround = !mayBeFrame && parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  return {
    vertices: isAround ? nameCorners(property.vertices, drawing) : whole,
    isDrawn: !mayBeFrame || closed.some((outline) => isSurelyLand(outline, property)),
  };
}

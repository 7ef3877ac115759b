/*
 * Draws the CAD editor's entities as SVG on the subdivision plan and reports the room its texts
 * take. Survey coordinates pass through the sheet's fit first, so sizes, line widths and
 * tolerances here are in sheet units. Rendering and box listing share one text size and skip the
 * same empty texts, which keeps the reserved boxes true to what is drawn.
 */
import simplify from 'simplify-js';
import type { PlaneVertex } from '../../../core/records';
import { measureText } from '../../../print/measureText';
import { renderOutlinedText } from '../../../print/sheetText';
import type { LabelBox } from '../../labels/labelBoxes';
import { planSheetPalette as palette } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { renderCircle, renderPath } from '../sheetShapes';
import type { SheetFit } from '../upright/sheetFit';

/** A drawing entity of the CAD editor shown on the subdivision plan. */
export interface CadSheetEntity {
  kind: 'text' | 'point' | 'polygon' | 'polyline';
  /**
   * Texts and points use the first place only; lines and polygons use them all.
   */
  ptsUtm: readonly PlaneVertex[];
  color: string;
  /**
   * Read for polygons only.
   */
  filled?: boolean;
  text?: string;
}

const textSize = 8;

export function renderCadEntity(
  { kind, ptsUtm, color, filled, text }: CadSheetEntity,
  fit: SheetFit,
): string {
  const points = ptsUtm.map(fit.toSheet);
  const [first] = points;
  // An entity without places draws nothing.
  if (!first) return '';
  switch (kind) {
    case 'text':
      return text ? renderCadText(first, text, color) : '';
    case 'point':
      return renderCircle(first.x, first.y, 2.4, { fill: color, stroke: palette.white, strokeWidth: 0.6 });
    case 'polyline':
      return renderCadLine(points, color, { open: true });
    case 'polygon':
      return renderCadLine(points, color, filled ? { fill: color, fillOpacity: 0.85 } : {});
  }
}

function renderCadText({ x, y }: PagePoint, text: string, color: string): string {
  const style = { size: textSize, bold: true, fill: color };
  return renderOutlinedText(x, y, text, style, { color: palette.white, width: 1.2 });
}

/** A fortieth of a printed millimetre: imported contour lines have ten times as many places as paper can show. */
const smallestDetail = 0.1;

/** On a white halo. */
function renderCadLine(
  places: PagePoint[],
  color: string,
  shape: { open?: true; fill?: string; fillOpacity?: number },
): string {
  if (places.length < 2) return '';
  // Thinned after the move to the sheet, so the tolerance means the same at any scale of the plan.
  const points = simplify(places, smallestDetail);
  const { open } = shape;
  // At 2.2 wide under a line of 1.2, the halo shows 0.5 on either side. It has to be drawn first.
  const halo = { open, stroke: palette.white, strokeWidth: 2.2, opacity: 0.55, roundJoins: true };
  return (
    renderPath(points, halo) +
    renderPath(points, { ...shape, stroke: color, strokeWidth: 1.2, roundJoins: true })
  );
}

/** Where the drawing's texts stand, for the names that keep off them. */
export function listCadTextBoxes(entities: readonly CadSheetEntity[], fit: SheetFit): LabelBox[] {
  return entities.flatMap(({ kind, ptsUtm, text }) => {
    const [place] = ptsUtm;
    if (kind !== 'text' || !text || !place) return [];
    const { x, y } = fit.toSheet(place);
    const width = measureText(text, { size: textSize, bold: true });
    // From the left end of the baseline: a text 30 wide at (100, 50) takes x 99 to 131 and y 42 to
    // 52.
    return [{ x0: x - 1, y0: y - textSize, x1: x + width + 1, y1: y + 2 }];
  });
}

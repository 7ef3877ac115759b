/*
 * Builds the drawing block of the classic plan as one SVG string. Later parts paint over earlier
 * ones, so the order is frame, dividing grid, perimeter, then names and markers. All label
 * positions come from one layout pass in renderNames, and the mark renderers only draw the
 * placements it returns. The points must stand in the same order as the polygon's vertices,
 * because names and placements are matched by index.
 */
import { sidesOf } from '../core/geometry/ring';
import type { MemorialModel } from '../core/records';
import type { LabelBox } from './labelBoxes';
import { layoutPlanLabels } from './labelLayout';
import { renderNeighbourNames } from './neighbourNames';
import {
  northArrowBox,
  orderNoteBox,
  renderOrderNote,
  renderSideLabel,
  renderVertexLeader,
  renderVertexMarker,
  scaleBarBox,
} from './planClassicMarks';
import { classicPlanColors as colors } from './planColors';
import type { PagePoint } from './planGeometry';
import { classicPlanAreas as areas, planPageHeight, planPageWidth } from './planLayout';
import { listVertexLabels } from './planSheetContext';
import { bottomOf, boxOfArea, rightOf } from './sheetArea';
import { renderArea, renderLine, renderPath } from './sheetShapes';
import { pickLedLabels } from './vertexLabels';
import { computeMarkerScale } from './vertexSpacing';

const { drawing, sidePanel } = areas;
/**
 * These bands span the whole page width and go to the label layout as obstacles, covering what
 * lies above and below the drawing. With the drawing's top at 68, the upper band ends at 67.
 */
const aboveDrawing: LabelBox = { x0: 0, y0: 0, x1: planPageWidth, y1: drawing.y - 1 };
const belowDrawing: LabelBox = { x0: 0, y0: bottomOf(drawing) - 2, x1: planPageWidth, y1: planPageHeight };

/** The perimeter, whose vertices stand at these points, with the names of all that is drawn. */
export function renderClassicDrawing(polygon: MemorialModel, points: readonly PagePoint[]): string {
  return [
    renderArea(drawing, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8 }),
    renderSheetGrid(),
    renderOutline(points),
    renderNames(polygon, points),
  ].join('');
}

/** Lines that only divide the sheet: they have no coordinates. */
function renderSheetGrid(): string {
  const { x: left, y: top, width, height } = drawing;
  const paint = { stroke: colors.gridLine, strokeWidth: 0.4, dashes: '2,4' };
  // The drawing is cut into eighths across and sixths down. The outermost positions are left out
  // because the frame already draws them: the first vertical line stands at 12 + 865 / 8 =
  // 120.125.
  const xs = [1, 2, 3, 4, 5, 6, 7].map((k) => left + (k * width) / 8);
  const ys = [1, 2, 3, 4, 5].map((k) => top + (k * height) / 6);
  return [
    ...xs.map((x) => renderLine(x, top, x, bottomOf(drawing), paint)),
    ...ys.map((y) => renderLine(left, y, rightOf(drawing), y, paint)),
  ].join('');
}

/** On a shadow, one unit to the right and below. */
function renderOutline(points: readonly PagePoint[]): string {
  // The shadow goes between fill and stroke: the fill would tint it if painted later, and the
  // outline must stay crisp on top of it.
  const shadow = { stroke: colors.navy, strokeWidth: 2.5, opacity: 0.12 };
  return [
    renderPath(points, { fill: colors.polyFill, fillOpacity: 0.55 }),
    ...sidesOf(points).map(([from, to]) => renderLine(from.x + 1, from.y + 1, to.x + 1, to.y + 1, shadow)),
    renderPath(points, { stroke: colors.polyStroke, strokeWidth: 2, roundJoins: true }),
  ].join('');
}

function renderNames(polygon: MemorialModel, points: readonly PagePoint[]): string {
  const { segments, vertices, preserveNames } = polygon;
  // An unnamed vertex gets an empty text instead of being dropped, so that codes[i] still belongs
  // to vertex i when the markers are drawn.
  const codes = preserveNames ? undefined : vertices.map(({ name }) => (name ? `(${name})` : ''));
  // The order note's box is reserved in any case, since only the finished layout tells whether a
  // label had to be left out and the note is needed.
  const { vertexLabels, segmentLabels, neighbours } = layoutPlanLabels({
    pts: points,
    segments,
    sideX: sidePanel.x,
    labels: listVertexLabels(polygon),
    codes,
    frame: boxOfArea(drawing),
    obstacles: [aboveDrawing, orderNoteBox, northArrowBox, scaleBarBox, belowDrawing],
  });
  const markerScale = computeMarkerScale(points);
  const isEachVertexNamed = vertexLabels.every(({ showLabel }) => showLabel);
  return [
    // All leaders lie below all labels: one that passes a label must not strike it out.
    ...pickLedLabels(vertexLabels).map(renderVertexLeader),
    ...segmentLabels.map(renderSideLabel),
    renderNeighbourNames(neighbours, { fill: colors.textMid, outline: colors.white }),
    ...vertexLabels.map((placement, i) => renderVertexMarker(placement, codes?.[i], markerScale)),
    isEachVertexNamed ? '' : renderOrderNote(),
  ].join('');
}

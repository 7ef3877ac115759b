import type { PlanTheme } from '../../../print/planThemes';
import type { LabelBox } from '../../labels/labelBoxes';
import { layoutPlanLabels, type PlanLabelLayout } from '../../labels/labelLayout';
import { renderNeighbourNames } from '../../labels/placeNeighbourNames';
import type { SegmentLabelPlacement } from '../../labels/sideLabels';
import { estimateVertexLabelSize, pickLedLabels, type VertexLabelPlacement } from '../../labels/vertexLabels';
import { computeMarkerScale } from '../../labels/vertexSpacing';
import { haloText } from '../haloText';
import { white } from '../planColors';
import { premiumPlanAreas as areas } from '../planLayout';
import { listBoxesAround, placeLeader, renderNamePlate } from '../planMarks';
import { listVertexLabels, type PlanSheetContext } from '../planSheetContext';
import { bottomOf, rightOf } from '../sheetArea';
import { renderArea, renderCircle, renderPageLine, renderPath } from '../sheetShapes';
import type { PlanFit } from './planPremiumFit';
import { renderPlanGrid } from './planPremiumGrid';
import { placeInsideTitle } from './planPremiumInsideTitle';
import {
  legendBox,
  northArrowBox,
  renderLegend,
  renderNorthArrow,
  renderScaleBar,
  scaleBarBox,
} from './planPremiumMarks';

const { drawing, sidePanel } = areas;
const [right, bottom] = [rightOf(drawing), bottomOf(drawing)];

/** Neighbours' names keep off the names of the grid lines, at the left and at the foot. */
const neighboursFrame: LabelBox = { x0: drawing.x + 46, y0: drawing.y, x1: right, y1: bottom - 10 };

/** The perimeter over its coordinate grid, with the names of all that is drawn and the marks beside it. */
export function renderPremiumDrawing(context: PlanSheetContext, fit: PlanFit): string {
  const { polygon, t: theme } = context;
  const { points } = fit;
  const title = placeInsideTitle(context, points);
  const marks = [legendBox, northArrowBox, scaleBarBox(fit.scaleBar)];
  const layout = layoutPlanLabels({
    pts: points,
    segments: polygon.segments,
    sideX: sidePanel.x,
    labels: listVertexLabels(polygon),
    obstacles: [...(title ? [title.box] : []), ...marks, ...listBoxesAround(drawing)],
    frame: neighboursFrame,
  });
  const grid = renderPlanGrid(theme, fit, [...marks, ...listNameBoxes(layout)]);
  const markerScale = computeMarkerScale(points);
  return [
    renderArea(drawing, { fill: white, stroke: theme.primary, strokeWidth: 0.8 }),
    grid.lines,
    renderPath(points, { fill: theme.soft, fillOpacity: 0.62 }),
    renderPath(points, { stroke: theme.primary, strokeWidth: 2.1, roundJoins: true }),
    title?.svg ?? '',
    grid.names,
    // All leaders lie below all labels: one that passes a label must not strike it out.
    ...pickLedLabels(layout.vertexLabels).map((placement) => renderLeader(theme, placement)),
    ...layout.segmentLabels.map((placement) => renderSideLabel(theme, placement)),
    renderNeighbourNames(layout.neighbours, { fill: theme.ink, outline: white }),
    ...layout.vertexLabels.map((placement) => renderVertex(theme, placement, markerScale)),
    renderNorthArrow(theme),
    renderScaleBar(theme, fit.scaleBar, fit.denominator),
    renderLegend(
      theme,
      layout.vertexLabels.every(({ showLabel }) => showLabel),
    ),
  ].join('');
}

/** What the grid's names leave free around the middle of a vertex's name: more than its plate, most of it above. */
const roomOfName = { above: 11, below: 8 };

/** What the names of vertices and neighbours cover; the grid's own names keep off them. */
function listNameBoxes({ vertexLabels, neighbours }: PlanLabelLayout): LabelBox[] {
  const vertexNames = vertexLabels
    .filter(({ showLabel }) => showLabel)
    .map(({ text, lx, ly, labelFs }) => {
      const { width } = estimateVertexLabelSize(text, labelFs);
      const { above, below } = roomOfName;
      return { x0: lx - width / 2, y0: ly - above, x1: lx + width / 2, y1: ly + below };
    });
  return [...vertexNames, ...neighbours.map(({ box }) => box)];
}

function renderLeader({ primary }: PlanTheme, placement: VertexLabelPlacement): string {
  const paint = { stroke: primary, strokeWidth: 0.6, dashes: '2,2', opacity: 0.55 };
  return renderPageLine(placeLeader(placement, { marker: 6, name: 12 }), paint);
}

function renderSideLabel({ primary, muted }: PlanTheme, placement: SegmentLabelPlacement): string {
  if (placement.hidden) return '';
  const { dmx, dmy, amx, amy, rot, distFs, showAz, dist, az } = placement;
  const distance = haloText(dmx, dmy, distFs, primary, `${dist} m`, { anchor: 'middle', bold: true, rot });
  return showAz ? distance + haloText(amx, amy, 6.4, muted, az, { anchor: 'middle', rot }) : distance;
}

/** A dot in smaller markers would be too small to see. */
const smallestDottedMarker = 0.5;

function renderVertex(
  { primary, accent }: PlanTheme,
  placement: VertexLabelPlacement,
  markerScale: number,
): string {
  const { cx, cy, showLabel } = placement;
  const outline = { stroke: primary, strokeWidth: 1.6 * markerScale };
  return [
    renderCircle(cx, cy, 4.6 * markerScale, { fill: white, ...outline }),
    markerScale < smallestDottedMarker ? '' : renderCircle(cx, cy, 2.2 * markerScale, { fill: accent }),
    showLabel ? renderNamePlate(placement, { fill: primary, radius: 2.5 }) : '',
  ].join('');
}

import { sidesOf } from '../../../core/geometry/ring';
import type { MemorialModel } from '../../../core/records';
import { layoutPlanLabels } from '../../labels/labelLayout';
import { renderNeighbourNames } from '../../labels/placeNeighbourNames';
import { pickLedLabels } from '../../labels/vertexLabels';
import { computeMarkerScale } from '../../labels/vertexSpacing';
import { classicPlanColors as colors } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { classicPlanAreas as areas } from '../planLayout';
import { listBoxesAround } from '../planMarks';
import { listVertexLabels } from '../planSheetContext';
import { boxOfArea } from '../sheetArea';
import { renderArea, renderDivisions, renderLine, renderPath } from '../sheetShapes';
import {
  northArrowBox,
  orderNoteBox,
  renderOrderNote,
  renderSideLabel,
  renderVertexLeader,
  renderVertexMarker,
  scaleBarBox,
} from './planClassicMarks';

const { drawing, sidePanel } = areas;

/** The perimeter, whose vertices stand at these points, with the names of all that is drawn. */
export function renderClassicDrawing(polygon: MemorialModel, points: readonly PagePoint[]): string {
  return [
    renderArea(drawing, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8 }),
    // It only divides the sheet: its lines have no coordinates.
    renderDivisions(drawing, 8, 6, { stroke: colors.gridLine, strokeWidth: 0.4, dashes: '2,4' }),
    renderOutline(points),
    renderNames(polygon, points),
  ].join('');
}

/** On a shadow, one unit to the right and below. */
function renderOutline(points: readonly PagePoint[]): string {
  const shadow = { stroke: colors.navy, strokeWidth: 2.5, opacity: 0.12 };
  return [
    renderPath(points, { fill: colors.polyFill, fillOpacity: 0.55 }),
    ...sidesOf(points).map(([from, to]) => renderLine(from.x + 1, from.y + 1, to.x + 1, to.y + 1, shadow)),
    renderPath(points, { stroke: colors.polyStroke, strokeWidth: 2, roundJoins: true }),
  ].join('');
}

function renderNames(polygon: MemorialModel, points: readonly PagePoint[]): string {
  const { segments, vertices, preserveNames } = polygon;
  const codes = preserveNames ? undefined : vertices.map(({ name }) => (name ? `(${name})` : ''));
  const { vertexLabels, segmentLabels, neighbours } = layoutPlanLabels({
    pts: points,
    segments,
    sideX: sidePanel.x,
    labels: listVertexLabels(polygon),
    codes,
    frame: boxOfArea(drawing),
    obstacles: [...listBoxesAround(drawing), orderNoteBox, northArrowBox, scaleBarBox],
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

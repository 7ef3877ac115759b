/*
 * Draws the contents of the drawing area: perimeter, labels, north arrow, scale bar and order
 * note. Projected points arrive in vertex order; the label layout decides once where names go and
 * which are shown, and the small renderers merely paint its placements. The fixed marks have boxes
 * that are handed to that layout as obstacles. Mark and box are derived from the same anchor, so a
 * mark that grows needs a larger box, or names will run into it.
 */
import { sidesOf } from '../../../core/geometry/ring';
import type { MemorialModel } from '../../../core/records';
import { renderOutlinedText, renderText } from '../../../print/sheetText';
import { boxOfArea, type LabelBox } from '../../labels/labelBoxes';
import { layoutPlanLabels } from '../../labels/labelLayout';
import { renderNeighbourNames } from '../../labels/placeNeighbourNames';
import type { SegmentLabelPlacement } from '../../labels/sideLabels';
import { codeLine, pickLedLabels, type VertexLabelPlacement } from '../../labels/vertexLabels';
import { unnamedVertexNote } from '../../labels/vertexSpacing';
import { classicPlanColors as colors } from '../planColors';
import { bottomOf, computeMarkerScale, type PagePoint, planScaleBar, rightOf } from '../planGeometry';
import { classicPlanAreas as areas } from '../planLayout';
import {
  listBoxesAround,
  listVertexLabels,
  placeLeader,
  renderNamePlate,
  renderScaleNumbers,
} from '../planParts';
import {
  renderArea,
  renderBox,
  renderCircle,
  renderDivisions,
  renderLine,
  renderPageLine,
  renderPath,
  type ShapePaint,
} from '../sheetShapes';

const { drawing, sidePanel } = areas;

/** The perimeter, whose vertices stand at these points, with the names of all that is drawn. */
export function renderClassicDrawing(polygon: MemorialModel, points: readonly PagePoint[]): string {
  // Painted from back to front: the white ground would cover anything placed before it, and the
  // names must lie above the outline.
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
  // The shadow comes after the fill, which would otherwise tint its inner half, and before the
  // outline, which covers most of it.
  const shadow = { stroke: colors.navy, strokeWidth: 2.5, opacity: 0.12 };
  return [
    renderPath(points, { fill: colors.polyFill, fillOpacity: 0.55 }),
    ...sidesOf(points).map(([from, to]) => renderLine(from.x + 1, from.y + 1, to.x + 1, to.y + 1, shadow)),
    renderPath(points, { stroke: colors.polyStroke, strokeWidth: 2, roundJoins: true }),
  ].join('');
}

function renderNames(polygon: MemorialModel, points: readonly PagePoint[]): string {
  const { segments, vertices, preserveNames } = polygon;
  // Undefined when the labels already are the survey's names, so nothing is printed twice.
  // Otherwise an unnamed vertex still gets an empty entry, because codes are looked up by vertex
  // index: PT001 becomes (PT001) below the label P1.
  const codes = preserveNames ? undefined : vertices.map(({ name }) => (name ? `(${name})` : ''));
  // The note's room is kept free even if the note is not printed: whether it is needed is known
  // only from the result of this layout.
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
  // One vertex without a label is enough to bring in the note that explains the order.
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

/** Each mark's place, with the room around it that no name may take. */
const northArrow = { x: rightOf(drawing) - 48, y: drawing.y + 52 };
/**
 * With the drawing's right edge at 877 and its top at 68 the centre is (829, 120), and the box
 * spans 804 to 854 by 86 to 145. It reaches further up than down because the N stands above the
 * circle.
 */
export const northArrowBox: LabelBox = {
  x0: northArrow.x - 25,
  y0: northArrow.y - 34,
  x1: northArrow.x + 25,
  y1: northArrow.y + 25,
};

export function renderNorthArrow(): string {
  // Half of a needle: tip, outer corner, centre. Coordinates are relative to the arrow's centre,
  // which the group below moves into place; y grows downwards, so a tip at -18 points up the
  // sheet.
  const triangle = (tipY: number, x: number, y: number, paint: ShapePaint) =>
    renderPath(
      [
        { x: 0, y: tipY },
        { x, y },
        { x: 0, y: 0 },
      ],
      paint,
    );
  const outlined = { fill: colors.white, stroke: colors.navy, strokeWidth: 0.5 };
  return [
    `<g transform="translate(${northArrow.x} ${northArrow.y})">`,
    renderCircle(0, 0, 22, { fill: colors.white, stroke: colors.navy, strokeWidth: 1.5, opacity: 0.9 }),
    triangle(-18, -7, 4, { fill: colors.navy }),
    triangle(-18, 7, 4, outlined),
    triangle(18, -7, -4, outlined),
    triangle(18, 7, -4, { fill: colors.border }),
    renderText(0, -26, 'N', { size: 11, bold: true, anchor: 'middle', fill: colors.navy }),
    '</g>',
  ].join('');
}

const scaleBarPlace = { x: drawing.x + 20, y: bottomOf(drawing) - 22, height: 6 };
/**
 * The bar's length depends on the survey but its box is a constant, so the box is sized for this
 * limit: 865 × 0.3 = 259.5 units.
 */
const longestScaleBar = drawing.width * 0.3;
export const scaleBarBox: LabelBox = {
  x0: scaleBarPlace.x - 12,
  y0: scaleBarPlace.y - 14,
  x1: scaleBarPlace.x + longestScaleBar + 20,
  y1: bottomOf(drawing),
};

export function renderScaleBar(extentM: number, unitsPerMetre: number): string {
  // The length is in sheet units and follows from the scale of the projected points. The limit
  // passed here must be the one the box was made with.
  const scaleBar = planScaleBar(extentM, drawing.width, unitsPerMetre, longestScaleBar);
  const { x, y, height } = scaleBarPlace;
  const half = scaleBar.length / 2;
  const outline = { stroke: colors.navy };
  // A dark and a light half, then an outline around both. The numbers' baseline, 15 below the
  // bar's top, is still 7 above the drawing's lower edge.
  return [
    renderText(x, y - 6, 'ESCALA APROXIMADA', { size: 7, bold: true, fill: colors.textMid }),
    renderBox(x, y, half, height, { fill: colors.navy }),
    renderBox(x + half, y, half, height, { ...outline, fill: colors.white, strokeWidth: 0.8 }),
    renderBox(x, y, scaleBar.length, height, outline),
    renderScaleNumbers(x, y + 15, scaleBar, { size: 7, fill: colors.textMid }),
  ].join('');
}

const orderNote = { x: drawing.x + 8, y: drawing.y + 12 };
/**
 * Room for one line of small type, 180 units to the right of its start. A longer note would need a
 * wider box.
 */
export const orderNoteBox: LabelBox = {
  x0: orderNote.x - 6,
  y0: orderNote.y - 11,
  x1: orderNote.x + 180,
  y1: orderNote.y + 6,
};

/** Says which vertices those without a name are. */
export function renderOrderNote(): string {
  const style = { size: 6.6, fill: colors.textMid };
  return renderText(orderNote.x, orderNote.y, `Vértice ${unnamedVertexNote}`, style);
}

export function renderVertexLeader(placement: VertexLabelPlacement): string {
  const { dy, showCode } = placement;
  // When the label stands above its vertex, the survey's own name is written between the two: the leader ends below
  // that.
  const name = showCode && dy < -0.3 ? 17 / -dy : 13;
  const paint = { stroke: colors.navy, strokeWidth: 0.5, dashes: '2,2', opacity: 0.5 };
  return renderPageLine(placeLeader(placement, { marker: 7, name }), paint);
}

export function renderSideLabel(placement: SegmentLabelPlacement): string {
  // The layout found no room for this side; its distance can still be read in the table.
  if (placement.hidden) return '';
  // Distance and azimuth have separate places but share one rotation. The layout may drop the
  // azimuth and keep the distance, never the reverse.
  const { dmx, dmy, amx, amy, rot, distFs, showAz, dist, az } = placement;
  const halo = { color: colors.white, width: 3 };
  const style = { rotate: rot, anchor: 'middle', central: true } as const;
  const distanceStyle = { ...style, size: distFs, bold: true, fill: colors.blue };
  const distance = renderOutlinedText(dmx, dmy, `${dist} m`, distanceStyle, halo);
  if (!showAz) return distance;
  return distance + renderOutlinedText(amx, amy, az, { ...style, size: 6.5, fill: colors.navyMid }, halo);
}

/** The marker of one vertex with its label and the survey's own name for it. */
export function renderVertexMarker(placement: VertexLabelPlacement, code?: string, markerScale = 1): string {
  // The marker stands on the vertex (cx, cy), while plate and code hang on the label's place (lx,
  // ly). The scale shrinks the marker alone: at 0.5 the ring has radius 2.5 and the dot 1.25, but
  // the type keeps its size. A code needs a shown label above it, and the empty code of an unnamed
  // vertex prints nothing.
  const { cx, cy, lx, ly, showLabel, showCode } = placement;
  const outline = { stroke: colors.blue, strokeWidth: 1.8 * markerScale };
  return [
    renderCircle(cx, cy, 5 * markerScale, { fill: colors.white, ...outline }),
    renderCircle(cx, cy, 2.5 * markerScale, { fill: colors.blue }),
    showLabel ? renderNamePlate(placement, { fill: colors.navy, fillOpacity: 0.9, radius: 2 }) : '',
    showLabel && showCode && code ? renderCode(code, lx, ly + codeLine.below) : '',
  ].join('');
}

function renderCode(code: string, x: number, y: number): string {
  // Size and distance come from the label module's codeLine, not from numbers of their own.
  const style = { size: codeLine.fontSize, anchor: 'middle', central: true, fill: colors.textLight } as const;
  return renderText(x, y, code, style);
}

/*
 * Draws the box at the foot of the classic plan's side panel as one string of SVG. The caller sets
 * the top edge, while the sides and the bottom come from the panel's area, so the box takes the
 * height that is left. An image data URL leads to the picture, with the vertices laid on it if its
 * extent is known; anything else leads to a scaled sketch of the polygon. Both ways return pieces
 * in painting order, and the north arrow and the strip of coordinates are painted over them.
 */
import { formatDecimal } from '../../../core/format/format';
import type { LonLatBox, MemorialModel } from '../../../core/records';
import { isImageDataUrl } from '../../../print/reportFacts';
import { renderOutlinedText, renderText } from '../../../print/sheetText';
import { fitGroundPicture, renderPictureCredit } from '../groundPicture';
import { classicPlanColors as colors } from '../planColors';
import {
  bottomOf,
  computeMarkerScale,
  fitScale,
  measureExtent,
  middleOf,
  type PagePoint,
  projectExtent,
  rightOf,
  type SheetArea,
  type SurveyExtent,
} from '../planGeometry';
import { classicPlanAreas } from '../planLayout';
import {
  renderArea,
  renderBox,
  renderCircle,
  renderDivisions,
  renderImage,
  renderLine,
  renderPath,
  type ShapePaint,
} from '../sheetShapes';

const { sidePanel: panel } = classicPlanAreas;
const titleHeight = 16;
const footerHeight = 14;
/**
 * Counted from the panel's lower edge, not from the box's top, so the strip stays in place when
 * the table above grows. The ground's height and `renderExtent` both rely on it.
 */
const footerTop = bottomOf(panel) - footerHeight;

/** The place of the property at the panel's foot: on a picture of the ground where there is one, else as a sketch. */
export function renderClassicLocation(
  polygon: MemorialModel,
  coordinateSystem: string,
  top: number,
  picture: string | undefined,
  pictureExtent: LonLatBox | undefined,
): string {
  // In the survey's own coordinates: the strip shows it even under a picture. `pictureExtent` is
  // in degrees and can't replace it.
  const extent = measureExtent(polygon.vertices);
  const groundTop = top + titleHeight;
  // The height is what remains between title and strip, so `top` must lie more than 16 units above
  // `footerTop`.
  const ground = {
    x: panel.x + 10,
    y: groundTop,
    width: panel.width - 20,
    height: footerTop - groundTop,
  };
  return [
    renderBox(panel.x, top, panel.width, bottomOf(panel) - top, {
      fill: colors.white,
      stroke: colors.navy,
      strokeWidth: 0.6,
    }),
    renderBox(panel.x, top, panel.width, titleHeight, { fill: colors.tableHead }),
    renderText(middleOf(panel).x, top + 10, 'QUADRO DE LOCALIZAÇÃO', {
      size: 8,
      bold: true,
      letterSpacing: 1,
      anchor: 'middle',
      fill: colors.white,
    }),
    ...(isImageDataUrl(picture)
      ? renderPicture(polygon, coordinateSystem, picture, pictureExtent, ground)
      : renderSketch(polygon, extent, ground)),
    renderSmallNorthArrow(rightOf(panel) - 18, top + 29),
    renderExtent(extent),
  ].join('');
}

function renderPicture(
  polygon: MemorialModel,
  coordinateSystem: string,
  dataUrl: string,
  extent: LonLatBox | undefined,
  area: SheetArea,
): string[] {
  const credit = renderPictureCredit(rightOf(area), bottomOf(area));
  // Without an extent nothing tells where a vertex lies on the picture, so it fills the area and
  // no outline is drawn.
  if (!extent) return [renderImage(dataUrl, area, 'cover'), credit];
  const { picture, points } = fitGroundPicture(extent, polygon, coordinateSystem, area);
  const line = '#60a5fa';
  // The fitted picture keeps its proportions and may leave bars at two sides, which the first fill
  // colours. It is stretched to exactly the rectangle that the points were counted from; cropping
  // it instead would shift the ground under the outline.
  return [
    renderArea(area, { fill: colors.navyMid }),
    renderImage(dataUrl, picture, 'stretch'),
    renderPath(points, { fill: 'rgba(30, 64, 175, 0.12)', stroke: line, strokeWidth: 2, roundJoins: true }),
    ...renderDots(points, 2.5, { fill: line, stroke: colors.white, strokeWidth: 0.8 }),
    credit,
  ];
}

/** What the perimeter takes of the room that it could fill. */
const sketchShare = 0.82;

function renderSketch({ vertices }: MemorialModel, extent: SurveyExtent, area: SheetArea): string[] {
  // Room of 10 units at each side is taken off first, then the share shrinks the result further.
  const scale = sketchShare * fitScale(extent, area.width - 20, area.height - 20);
  const points = vertices.map(projectExtent(extent, scale, middleOf(area)).toSheet);
  return [
    renderArea(area, { fill: '#e4eaf5', radius: 2 }),
    renderDivisions(area, 4, 3, { stroke: '#c8d4e8', strokeWidth: 0.4 }),
    renderPath(points, { fill: 'rgba(30, 64, 175, 0.15)', stroke: colors.blue, strokeWidth: 1.5 }),
    ...renderDots(points, 2, { fill: colors.blue }),
  ];
}

/**
 * One factor serves all dots of an outline, so they stay equal in size; `radius` is the size at a
 * factor of 1.
 */
function renderDots(points: readonly PagePoint[], radius: number, paint: ShapePaint): string[] {
  const scale = computeMarkerScale(points, 6);
  return points.map(({ x, y }) => renderCircle(x, y, radius * scale, paint));
}

function renderSmallNorthArrow(x: number, y: number): string {
  // `side` is -1 or 1 and mirrors the outer corner to x = -2.5 or 2.5. Both halves share the edge
  // from the tip at y = -6 to the notch at 0, so they meet without a gap.
  const half = (side: number) => [
    { x: 0, y: -6 },
    { x: 2.5 * side, y: 2 },
    { x: 0, y: 0 },
  ];
  return [
    `<g transform="translate(${x} ${y})">`,
    renderCircle(0, 0, 8, { fill: colors.white, stroke: colors.navy, strokeWidth: 0.8, opacity: 0.9 }),
    renderPath(half(-1), { fill: colors.navy }),
    renderPath(half(1), { fill: colors.white, stroke: colors.navy, strokeWidth: 0.3 }),
    renderOutlinedText(
      0,
      -9.2,
      'N',
      { size: 5, bold: true, anchor: 'middle', fill: colors.navy },
      { color: colors.white, width: 1.2 },
    ),
    '</g>',
  ].join('');
}

/** From where to where the property reaches, below the picture. */
function renderExtent({ minE, maxE, minN, maxN }: SurveyExtent): string {
  const baseline = footerTop + 10;
  const small = { size: 5.5, fill: colors.textLight };
  const tell = (axis: string, from: number, to: number) =>
    `${axis}: ${formatDecimal(from, 0)}–${formatDecimal(to, 0)} m`;
  return [
    renderBox(panel.x, footerTop, panel.width, footerHeight, { fill: colors.bg }),
    renderLine(panel.x, footerTop, rightOf(panel), footerTop, { stroke: colors.border, strokeWidth: 0.5 }),
    renderText(panel.x + 4, baseline, tell('E', minE, maxE), small),
    renderText(rightOf(panel) - 4, baseline, tell('N', minN, maxN), { ...small, anchor: 'end' }),
  ].join('');
}

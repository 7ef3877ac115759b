import { formatArea } from '../../../core/format/format';
import { clampValue } from '../../../core/numbers';
import { fitText } from '../../../print/measureText';
import type { PlanTheme } from '../../../print/planThemes';
import { boxAround, joinBoxes, type LabelBox } from '../../labels/labelBoxes';
import { layoutPlanLabels, type PlanLabelLayout } from '../../labels/labelLayout';
import { renderNeighbourNames } from '../../labels/placeNeighbourNames';
import type { SegmentLabelPlacement } from '../../labels/sideLabels';
import { estimateVertexLabelSize, pickLedLabels, type VertexLabelPlacement } from '../../labels/vertexLabels';
import { white } from '../planColors';
import { bottomOf, computeMarkerScale, type PagePoint, rightOf } from '../planGeometry';
import { premiumPlanAreas as areas } from '../planLayout';
import {
  listBoxesAround,
  listVertexLabels,
  type PlanSheetContext,
  placeLeader,
  renderNamePlate,
} from '../planParts';
import { poleOfInaccessibility } from '../poleOfInaccessibility';
import {
  haloHeight,
  haloText,
  measureHalo,
  renderArea,
  renderCircle,
  renderPageLine,
  renderPath,
} from '../sheetShapes';
import type { PlanFit } from './planPremiumFit';
import { renderPlanGrid } from './planPremiumGrid';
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

interface InsideTitle {
  svg: string;
  box: LabelBox;
}

/** Shares of the radius of the largest circle in the polygon: the name's usual size, and how wide both lines may get. */
const shares = { nameSize: 1 / 3.4, nameWidth: 1.9, areaWidth: 1.8 };
/** Of the area's letters to the name's. */
const areaSizeShare = 0.62;
/** Narrower places and smaller letters would make the name hard to read. */
const narrowestRadius = 24;
const smallestName = 6.5;
/** Between the name and the area. */
const gap = 3;

/** Property name and area inside the polygon, where it is wide enough for them. */
export function placeInsideTitle(
  { info, polygon, t: theme }: PlanSheetContext,
  points: readonly PagePoint[],
): InsideTitle | undefined {
  const { x, y, r: radius } = poleOfInaccessibility(points);
  const usualSize = clampValue(radius * shares.nameSize, 8, 18);
  const name = fitText(info.nomeImovel.trim(), radius * shares.nameWidth, { size: usualSize, bold: true }, 3);
  const { lines, size } = name;
  if (!lines[0] || radius <= narrowestRadius || size < smallestName) return undefined;
  const area = formatArea(polygon.area);
  const areaSize = fitText(area, radius * shares.areaWidth, {
    size: clampValue(size * areaSizeShare, 6.5, 10),
  }).size;
  const lineHeight = haloHeight * size;
  const firstY = y - gap - ((lines.length - 1) * lineHeight) / 2;
  const areaY = firstY + (lines.length - 1) * lineHeight + gap + 0.95 * size;
  const titleLines = [
    ...lines.map((text, i) => ({ text, y: firstY + i * lineHeight, size, bold: true, color: theme.primary })),
    { text: area, y: areaY, size: areaSize, bold: false, color: theme.ink },
  ];
  return {
    svg: titleLines
      .map((line) =>
        haloText(x, line.y, line.size, line.color, line.text, { anchor: 'middle', op: 0.5, bold: line.bold }),
      )
      .join(''),
    box: joinBoxes(
      titleLines.map((line) => {
        const { width } = measureHalo(x, line.text, line, 'middle');
        return boxAround({ x, y: line.y }, width / 2, (haloHeight * line.size) / 2);
      }),
    ),
  };
}

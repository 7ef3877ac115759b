/*
 * Turns finished label placements into SVG for the classic plan, and draws its north arrow.
 * Positions, rotation, font sizes and visibility come from the placement, so a collision has to be
 * solved in the layout and not here. Leaders are rendered apart from markers, which lets the
 * caller paint them at another depth.
 */
import { renderOutlinedText, renderText, renderTextWithin } from '../print/sheetText';
import type { PageLine } from './labelBoxes';
import { classicPlanColors as colors, type PagePoint } from './planGeometry';
import { renderBox, renderCircle, renderLine, renderPath, type ShapePaint } from './sheetShapes';
import type { SegmentLabelPlacement } from './sideLabels';
import { estimateVertexLabelSize, type VertexLabelPlacement } from './vertexLabels';

function renderLeader({ x1, y1, x2, y2 }: PageLine): string {
  return renderLine(x1, y1, x2, y2, { stroke: colors.navy, strokeWidth: 0.5, dashes: '2,2', opacity: 0.5 });
}

export function renderVertexLeader({ cx, cy, lx, ly, dx, dy, showCode }: VertexLabelPlacement): string {
  // When the label stands above its vertex, the survey's own name is written between the two: the leader ends below
  // that.
  const gap = showCode && dy < -0.3 ? 17 / -dy : 13;
  // The start lies 7 units out along dx, dy; the full-size ring reaches 5.9 with half its stroke.
  // Dividing 17 by -dy puts the end 17 units below the label's middle whatever the slant: dy =
  // -0.5 gives a gap of 34, and 34 × 0.5 = 17. Nearly level leaders keep 13, because the quotient
  // would grow without bound as dy nears 0.
  return renderLeader({ x1: cx + dx * 7, y1: cy + dy * 7, x2: lx - dx * gap, y2: ly - dy * gap });
}

export function renderSideLabel(placement: SegmentLabelPlacement): string {
  // A hidden placement yields an empty text, so callers can map over all placements and join the
  // results without filtering.
  if (placement.hidden) return '';
  const { dmx, dmy, amx, amy, rot, distFs, showAz, dist, az } = placement;
  const halo = { color: colors.white, width: 3 };
  const style = { rotate: rot, anchor: 'middle', central: true } as const;
  return [
    renderOutlinedText(
      dmx,
      dmy,
      `${dist} m`,
      { ...style, size: distFs, bold: true, fill: colors.blue },
      halo,
    ),
    showAz ? renderOutlinedText(amx, amy, az, { ...style, size: 6.5, fill: colors.navyMid }, halo) : '',
  ].join('');
}

/** The marker of one vertex with its label and the survey's own name for it. */
export function renderVertexMarker(placement: VertexLabelPlacement, code?: string, markerScale = 1): string {
  const { text, cx, cy, lx, ly, showLabel, showCode, labelFs } = placement;
  // The scale shrinks the marker but not its label: at 0.5 the ring has radius 2.5 and stroke 0.9,
  // while the text keeps labelFs.
  const ring = { fill: colors.white, stroke: colors.blue, strokeWidth: 1.8 * markerScale };
  const marker = [
    renderCircle(cx, cy, 5 * markerScale, ring),
    renderCircle(cx, cy, 2.5 * markerScale, { fill: colors.blue }),
  ];
  if (!showLabel) return marker.join('');
  // The text may take 3 units less than the box, which leaves 1.5 on either side. The code, 11
  // units lower, belongs to the labelled case: a vertex without a label shows no code either.
  const { width, height } = estimateVertexLabelSize(text, labelFs);
  const centered = { anchor: 'middle', central: true } as const;
  return [
    ...marker,
    renderBox(lx - width / 2, ly - 0.5 - height / 2, width, height, {
      fill: colors.navy,
      fillOpacity: 0.9,
      radius: 2,
    }),
    renderTextWithin(lx, ly - 0.5, text, width - 3, {
      ...centered,
      size: labelFs,
      bold: true,
      fill: colors.white,
    }),
    showCode && code ? renderText(lx, ly + 11, code, { ...centered, size: 6, fill: colors.textLight }) : '',
  ].join('');
}

export function renderNorthArrow(place: PagePoint): string {
  // Draws half of a needle, from its tip on the axis over one side corner to the centre. Page y
  // grows downwards, so a tip at -18 points north; four halves with differing fills make the
  // arrow.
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
    `<g transform="translate(${place.x} ${place.y})">`,
    renderCircle(0, 0, 22, { fill: colors.white, stroke: colors.navy, strokeWidth: 1.5, opacity: 0.9 }),
    triangle(-18, -7, 4, { fill: colors.navy }),
    triangle(-18, 7, 4, outlined),
    triangle(18, -7, -4, outlined),
    triangle(18, 7, -4, { fill: colors.border }),
    renderText(0, -26, 'N', { size: 11, bold: true, anchor: 'middle', fill: colors.navy }),
    '</g>',
  ].join('');
}

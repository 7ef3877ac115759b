import { renderTextWithin } from '../print/sheetText';
import type { PageLine } from './labelBoxes';
import { renderBox, type ShapePaint } from './sheetShapes';
import { estimateVertexLabelSize, type VertexLabelPlacement } from './vertexLabels';

/** What the landscape plans draw in one way between a vertex and its name. */

/** The placements whose name stands at the end of a line. */
export function pickLedLabels(placements: readonly VertexLabelPlacement[]): VertexLabelPlacement[] {
  return placements.filter(({ useLeader, showLabel }) => useLeader && showLabel);
}

/** From the edge of a vertex's marker to the edge of its name, each so far from its own middle. */
export function placeLeader(
  { cx, cy, lx, ly, dx, dy }: VertexLabelPlacement,
  gaps: { marker: number; name: number },
): PageLine {
  return {
    x1: cx + dx * gaps.marker,
    y1: cy + dy * gaps.marker,
    x2: lx - dx * gaps.name,
    y2: ly - dy * gaps.name,
  };
}

/** A vertex's name in white on its plate. */
export function renderNamePlate(
  { text, lx: x, ly, labelFs: size }: VertexLabelPlacement,
  plate: ShapePaint & { radius: number },
): string {
  const { width, height } = estimateVertexLabelSize(text, size);
  const y = ly - 0.5;
  const style = { size, bold: true, anchor: 'middle', central: true, fill: '#ffffff' } as const;
  return (
    renderBox(x - width / 2, y - height / 2, width, height, plate) +
    renderTextWithin(x, y, text, width - 3, style)
  );
}

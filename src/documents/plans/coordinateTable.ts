import { formatCoordinate, formatDecimal } from '../../core/format/format';
import { clampValue } from '../../core/numbers';
import type { MemorialModel, MemorialSegment, SurveyPoint } from '../../core/records';
import { formatHeight } from '../../core/survey/vertexHeights';
import { capHeight } from '../../print/measureText';
import { renderText, renderTextWithin } from '../../print/sheetText';
import { white } from './planColors';
import { renderBox } from './sheetShapes';

/** A column of the coordinate table beside a landscape plan. */
interface CoordinateColumn {
  title: string;
  /** Page units. */
  width: number;
  textOf: (vertex: SurveyPoint, side: MemorialSegment) => string;
}

/**
 * The columns after the vertex's name. Azimuth and distance are listed here too, because the drawing doesn't have
 * room for them on every side.
 */
const coordinateColumns: readonly CoordinateColumn[] = [
  { title: 'E (m)', width: 52, textOf: ({ e }) => formatCoordinate(e) },
  { title: 'N (m)', width: 60, textOf: ({ n }) => formatCoordinate(n) },
  { title: 'Alt', width: 33, textOf: (vertex) => formatHeight(vertex, 1) },
  { title: 'Azimute', width: 69, textOf: (_, { azimuthDMS }) => azimuthDMS },
  { title: 'Dist. (m)', width: 40, textOf: (_, { distance }) => formatDecimal(distance, 2) },
];

export const coordinateColumnsWidth = coordinateColumns.reduce((sum, { width }) => sum + width, 0);

/** Of the letters; those of the rows are as large where the rows are high enough. */
const headSize = 7;

interface CoordinateTable {
  left: number;
  top: number;
  nameWidth: number;
  headHeight: number;
  rowHeight: number;
  /** Vertices listed. */
  count: number;
  colors: { head: string; stripe: string; name: string; number: string };
}

/** The first vertices of the perimeter with their sides, row by row as a reader goes. */
export function renderCoordinateTable(
  { vertices, segments }: MemorialModel,
  { left, top, nameWidth, headHeight, rowHeight, count, colors }: CoordinateTable,
): string {
  const size = clampValue(rowHeight - 2, 5.5, headSize);
  const width = nameWidth + coordinateColumnsWidth;
  let right = left + nameWidth;
  const columns = coordinateColumns.map((column) => {
    right += column.width;
    return { ...column, right };
  });
  const head = { size: headSize, bold: true, anchor: 'middle', fill: white } as const;
  const headBaseline = top + (headHeight + capHeight * headSize) / 2;
  const name = { size, bold: true, anchor: 'middle', fill: colors.name } as const;
  const number = { size, mono: true, anchor: 'end', fill: colors.number } as const;
  const rows = vertices.slice(0, count).map((vertex, k) => {
    const side = segments[k]!;
    const rowTop = top + headHeight + k * rowHeight;
    const baseline = rowTop + (rowHeight + capHeight * size) / 2;
    return [
      k % 2 ? renderBox(left, rowTop, width, rowHeight, { fill: colors.stripe }) : '',
      renderTextWithin(left + nameWidth / 2, baseline, side.fromLabel, nameWidth - 4, name),
      ...columns.map((column) =>
        renderTextWithin(column.right - 3, baseline, column.textOf(vertex, side), column.width - 5, number),
      ),
    ].join('');
  });
  return [
    renderBox(left, top, width, headHeight, { fill: colors.head }),
    renderText(left + nameWidth / 2, headBaseline, 'V', head),
    ...columns.map((column) => renderText(column.right - column.width / 2, headBaseline, column.title, head)),
    ...rows,
    renderBox(left, top, width, headHeight + count * rowHeight, { stroke: colors.head, strokeWidth: 0.5 }),
  ].join('');
}

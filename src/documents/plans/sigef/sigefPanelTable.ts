/*
 * Sets vertices as a table in a given area and returns it as one string. The widths are worked out
 * first, from the measured texts, and the resulting scale and spare width then steer each cell.
 * The caller picks the columns and the lines, and a note may stand among the vertices. The area's
 * height is not read, so the caller must pass no more lines than fit.
 */
import { measureText } from '../../../print/measureText';
import { renderText, type SheetTextStyle } from '../../../print/sheetText';
import { planSheetPalette as palette, sheetTableColors } from '../planColors';
import type { SheetArea } from '../sheetArea';
import { renderBox, renderLine } from '../sheetShapes';
import { panelMeasures } from './sigefPanelPlace';
import { isNumberColumn, type PlanSheetVertexRow } from './sigefVertexRows';

/** A vertex, or the note that stands for those left out in the middle. */
export type TableLine = { kind: 'vertex'; row: PlanSheetVertexRow } | { kind: 'gap'; note: string };

/**
 * Wraps the row without copying it. It takes a single parameter, so it can be handed straight to
 * map.
 */
export const toLine = (row: PlanSheetVertexRow): TableLine => ({ kind: 'vertex', row });

interface PanelColumn {
  title: string;
  key: keyof PlanSheetVertexRow;
}

/**
 * The order here is the order on the sheet, from left to right.
 */
export const fullColumns: readonly PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'Azimute', key: 'azi' },
  { title: 'Dist', key: 'dist' },
  { title: 'Lat', key: 'lat' },
  { title: 'Lon', key: 'lon' },
  { title: 'E', key: 'e' },
  { title: 'N', key: 'nn' },
  { title: 'Z', key: 'z' },
];
export const compactColumns: readonly PanelColumn[] = [
  { title: 'Vért', key: 'label' },
  { title: 'E (m)', key: 'e' },
  { title: 'N (m)', key: 'nn' },
  { title: 'Dist', key: 'dist' },
];

const headSize = 6;
const cellSize = 6.2;
const cellMargin = 3;

/**
 * The edges include the column's share of the spare width, which renderCell takes off again by
 * halves.
 */
interface PlacedColumn extends PanelColumn {
  left: number;
  right: number;
}

/** Each column gets what its texts need and a share of the rest; a table too wide for the panel is set smaller. */
function fitColumnsToPanel(
  columns: readonly PanelColumn[],
  lines: readonly TableLine[],
  left: number,
  available: number,
): { placed: PlacedColumn[]; scale: number; spare: number } {
  const rows = lines.flatMap((line) => (line.kind === 'vertex' ? [line.row] : []));
  const needed = columns.map(({ title, key }) => {
    const texts = rows.map((row) => measureText(row[key], { size: cellSize, bold: key === 'label' }));
    // The title counts as well, so a column keeps room for its head when its values are short or
    // there are no vertices.
    return Math.max(measureText(title, { size: headSize, bold: true }), ...texts) + cellMargin;
  });
  const neededWidth = needed.reduce((sum, width) => sum + width, 0);
  // Never above 1, so a small table is spread out and not enlarged. Columns that need 400 where
  // 320 is available are set at 0.8.
  const scale = Math.min(1, available / neededWidth);
  const spare = Math.max(0, available - neededWidth) / columns.length;
  let edge = left;
  const placed = columns.map((column, i) => {
    const columnLeft = edge;
    edge += needed[i]! * scale + spare;
    return { ...column, left: columnLeft, right: edge };
  });
  return { placed, scale, spare };
}

/** The panel's table, with columns as wide as their texts. */
export function renderPanelTable(
  columns: readonly PanelColumn[],
  lines: readonly TableLine[],
  { x, y: top, width }: SheetArea,
): string {
  const { placed, scale, spare } = fitColumnsToPanel(columns, lines, x + 5, width - 10);
  const renderCell = (column: PlacedColumn, baseline: number, text: string, style: SheetTextStyle) =>
    isNumberColumn(column.key)
      ? renderText(column.right - 2 - spare / 2, baseline, text, { ...style, anchor: 'end' })
      : renderText(column.left + 1 + spare / 2, baseline, text, style);
  // The head shrinks by the same factor as the cells, because both were measured into the same
  // column widths.
  const headStyle = { size: headSize * scale, bold: true, fill: palette.soft };
  const firstRow = top + panelMeasures.tableHead;
  const headBottom = firstRow - 1;
  return [
    renderBox(x, top + 1, width, headBottom - top - 1, { fill: palette.fill }),
    ...placed.map((column) => renderCell(column, top + 9, column.title, headStyle)),
    renderLine(x, headBottom, x + width, headBottom, { stroke: palette.ink, strokeWidth: 0.8 }),
    ...lines.map((line, i) => {
      // With the top at 0, the third line (i = 2) starts at 13 + 2 × 9.5 = 32 and its baseline is
      // at 38.6.
      const lineTop = firstRow + i * panelMeasures.row;
      const baseline = lineTop + 6.6;
      const stripe =
        i % 2 ? renderBox(x, lineTop, width, panelMeasures.row, { fill: sheetTableColors.stripe }) : '';
      // Returning here leaves only vertices for the code below, which is what lets it read
      // line.row. The note keeps its own size, whatever the scale.
      if (line.kind === 'gap') {
        const style = { size: 6, italic: true, anchor: 'middle', fill: palette.ink } as const;
        return stripe + renderText(x + width / 2, baseline, line.note, style);
      }
      const cells = placed.map((column) =>
        renderCell(column, baseline, line.row[column.key], {
          size: cellSize * scale,
          bold: column.key === 'label',
          fill: palette.ink,
        }),
      );
      return stripe + cells.join('');
    }),
  ].join('');
}

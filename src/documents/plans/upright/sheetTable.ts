import {
  countOf,
  formatArea,
  formatDecimal,
  formatDistance,
  squareMetresPerHectare,
} from '../../../core/format/format';
import { splitEvery } from '../../../core/lists';
import { nameProperty } from '../../../core/memorial/propertyInfo';
import type { MemorialModel, PropertyInfo } from '../../../core/records';
import { nameSigefHeights } from '../../../core/survey/vertexHeights';
import { fitText } from '../../../print/measureText';
import { createPaperPen, mmToPoints, type PaperPage, type PaperPen, paperColors } from '../../../print/paper';
import {
  drawTableHead,
  drawTableRow,
  type PaperColumn,
  type PaperTableStyle,
} from '../../../print/paperTable';
import { technicalSupportNotice } from '../../../print/reportFacts';
import { planSheetPalette, sheetTableColors } from '../planColors';
import { numberSheet } from '../planLayout';
import { listVertexColumns, type PlanSheetVertexRow } from '../sigef/sigefVertexRows';
import { formatTotalArea, type SubdivisionSheetLot } from '../subdivision/lotTable';

const rowsPerSheet = 34;

/** The rows of each sheet after the first, which is the plan itself. */
export const splitIntoSheets = <Row>(rows: readonly Row[]) => splitEvery(rows, rowsPerSheet);

/** Sheets of the whole set, the plan itself included. */
export const countSheets = (rowCount: number) => 1 + Math.ceil(rowCount / rowsPerSheet);

/** In millimetres, as all measures here. The columns of each table fill the width between them. */
const left = 12;
const right = 192;
const tableWidth = right - left;
const tableTop = 22;
const { navy, grey } = paperColors;

const tableStyle: PaperTableStyle = {
  x: left,
  headHeight: 7,
  headFill: planSheetPalette.band,
  headSize: 7.5,
  rowHeight: 6,
  size: 7,
  stripe: sheetTableColors.stripe,
  outline: '#d2d6dc',
  color: navy,
  indent: 1.5,
  slack: 2,
};

const columnWidths: Record<keyof PlanSheetVertexRow, number> = {
  label: 18,
  azi: 24,
  dist: 20,
  lat: 30,
  lon: 30,
  e: 22,
  nn: 24,
  z: 12,
};
/** Where a column is too narrow for its whole title. */
const shortTitles: Partial<Record<keyof PlanSheetVertexRow, string>> = { label: 'Vért.', dist: 'Dist.(m)' };

/** What stands under the last coordinates of a SIGEF plan. */
export function listTotals({ area, perimeter, vertices }: MemorialModel): string[] {
  const heights = nameSigefHeights(vertices);
  return [
    `Área total: ${formatArea(area)}`,
    `Perímetro: ${formatDistance(perimeter)}`,
    ...(heights ? [`Altitudes ${heights}`] : []),
  ];
}

/** The coordinates of a SIGEF plan sheet. */
export function layoutCoordinateTable(
  rows: readonly PlanSheetVertexRow[],
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
): PaperPage[] {
  return layoutSheetTable({
    title: `TABELA DE COORDENADAS — ${nameProperty(info)}`,
    columns: listVertexColumns(coordinateSystem).map(({ title, key }) => ({
      title: shortTitles[key] ?? title,
      width: columnWidths[key],
      print: (row: PlanSheetVertexRow) => row[key],
    })),
    rows,
    closing: listTotals(model).join('  ·  '),
  });
}

/** Tables that follow an upright plan sheet with no room for them. */
interface SheetTable<Row> {
  title: string;
  columns: PaperColumn<Row>[];
  rows: readonly Row[];
  /** Under the last row. */
  closing: string;
}

function layoutSheetTable<Row>({ title, columns, rows, closing }: SheetTable<Row>): PaperPage[] {
  const pen = createPaperPen(tableTop, 282);
  const table = { ...tableStyle, columns };
  splitIntoSheets(rows).forEach((shown, i) => {
    if (i > 0) pen.newPage();
    drawSheetFrame(pen, title, `Fl. ${numberSheet(i + 2, countSheets(rows.length))}`);
    drawTableHead(pen, table);
    for (const [onSheet, row] of shown.entries()) drawTableRow(pen, table, row, onSheet);
  });
  pen.draw({ kind: 'text', text: closing, x: left, y: pen.y + 5, size: 9, bold: true, color: navy });
  return pen.pages;
}

const titleBaseline = 16;
const sheetNumberRoom = 22;

/** What stands around the table: its title, the sheet's number and the notice at the foot. */
function drawSheetFrame(pen: PaperPen, title: string, sheetNumber: string): void {
  const { lines, size } = fitText(
    title,
    mmToPoints(tableWidth - sheetNumberRoom),
    { size: 11, bold: true },
    2,
  );
  lines.forEach((text, line) => {
    const y = titleBaseline + (line - lines.length + 1) * 4.5;
    pen.draw({ kind: 'text', text, x: left, y, size, bold: true, color: navy });
  });
  pen.draw(
    { kind: 'text', text: sheetNumber, x: right, y: titleBaseline, size: 8, color: navy, anchor: 'end' },
    { kind: 'text', text: technicalSupportNotice, x: left, y: 289, size: 7, italic: true, color: grey },
  );
}

/** Every lot of a subdivision plan. */
export function layoutLotTable(lots: readonly SubdivisionSheetLot[], info: PropertyInfo): PaperPage[] {
  return layoutSheetTable({
    title: `QUADRO DE LOTES — ${nameProperty(info, 'Loteamento')}`,
    columns: [
      { title: 'Nº', width: 14, print: ({ number }) => String(number) },
      { title: 'Lote', width: 94, print: ({ name }) => name },
      {
        title: 'Área (ha)',
        width: 34,
        print: ({ areaM2 }) => formatDecimal(areaM2 / squareMetresPerHectare, 4),
      },
      { title: 'Área (m²)', width: 38, print: ({ areaM2 }) => formatDecimal(areaM2, 2) },
    ],
    rows: lots.map((lot, i) => ({ ...lot, number: i + 1 })),
    closing: `${countOf(lots.length, 'lote')}  ·  Área total: ${formatTotalArea(lots)}`,
  });
}

/*
 * Lays out the coordinate table of a SIGEF plan on paper pages, in millimetres. Rows are drawn one
 * after another with a single pen, and each 34th row first opens a page with its title, sheet
 * number, notice and table head. The totals follow the last row, so they stand on the last page
 * only.
 */
import { formatArea, formatDistance } from '../core/format';
import type { MemorialModel, PropertyInfo } from '../core/records';
import { technicalSupportNotice } from '../print/companyIdentity';
import { createPaperPen, mmToPoints, type PaperPage, pointsToMm } from '../print/paper';
import { drawTableHead, drawTableRow, type PaperColumn, type PaperTableStyle } from '../print/paperTable';
import { fitText, measureText } from '../print/sheetText';
import type { PlanSheetVertexRow } from './planSigef';

/** As many as the sheet's own count of pages takes for each. */
const rowsPerPage = 34;

/**
 * The widths add up to 180, so the table runs from x = 12 to 192, the edge to which the sheet
 * number is aligned. The order must match the cells of each row.
 */
const columns: PaperColumn[] = [
  { title: 'Vért.', width: 18 },
  { title: 'Azimute', width: 24 },
  { title: 'Dist.(m)', width: 20 },
  { title: 'Latitude', width: 30 },
  { title: 'Longitude', width: 30 },
  { title: 'E (m)', width: 22 },
  { title: 'N (m)', width: 24 },
  { title: 'Z (m)', width: 12 },
];

const tableTop = 22;
const navy = '#0f2040';

const tableStyle: PaperTableStyle = {
  x: 12,
  headHeight: 7,
  headFill: '#1a1a1a',
  headSize: 7.5,
  rowHeight: 6,
  size: 7,
  stripe: '#f4f6f8',
  outline: '#d2d6dc',
  color: navy,
  indent: 1.5,
  slack: 2,
};

/** The coordinate table that follows a SIGEF plan sheet with no room for it. */
export function layoutCoordinateTable(
  rows: PlanSheetVertexRow[],
  model: MemorialModel,
  info: PropertyInfo,
): PaperPage[] {
  const pen = createPaperPen(tableTop, 282);
  // The plan itself is sheet 1, hence the added one: 35 rows take two table pages and make 3
  // sheets, numbered from 02/03.
  const pageCount = 1 + Math.ceil(rows.length / rowsPerPage);
  const title = `TABELA DE COORDENADAS — ${info.nomeImovel || 'Imóvel'}`;
  rows.forEach((row, i) => {
    if (i % rowsPerPage === 0) {
      if (i > 0) pen.newPage();
      const { lines, size } = fitText(title, mmToPoints(158), { size: 11, bold: true }, 2);
      lines.forEach((text, line) => {
        // The last line stays at 16 and earlier ones move up, so a title of two lines stands at
        // 11.5 and 16 and never reaches the table.
        const y = 16 + (line - lines.length + 1) * 4.5;
        pen.draw({ kind: 'text', text, x: tableStyle.x, y, size, bold: true, color: navy });
      });
      const sheetNumber = `Fl. ${twoDigits(pen.pages.length + 1)}/${twoDigits(pageCount)}`;
      const numberX = 192 - pointsToMm(measureText(sheetNumber, { size: 8 }));
      pen.draw(
        { kind: 'text', text: sheetNumber, x: numberX, y: 16, size: 8, color: navy },
        {
          kind: 'text',
          text: technicalSupportNotice,
          x: tableStyle.x,
          y: 289,
          size: 7,
          italic: true,
          color: '#64748b',
        },
      );
      drawTableHead(pen, columns, tableStyle);
    }
    const cells = [row.label, row.azi, row.dist, row.lat, row.lon, row.e, row.nn, row.z];
    // The row's number starts again at 0 on each page, in step with the head drawn above it.
    drawTableRow(pen, cells, i % rowsPerPage, columns, tableStyle);
  });
  pen.draw({
    kind: 'text',
    text: `Área total: ${formatArea(model.area)}  ·  Perímetro: ${formatDistance(model.perimeter)}`,
    x: tableStyle.x,
    y: pen.y + 5,
    size: 9,
    bold: true,
    color: navy,
  });
  return pen.pages;
}

/**
 * Longer numbers stay whole: 7 gives "07" and 120 gives "120".
 */
const twoDigits = (count: number) => String(count).padStart(2, '0');

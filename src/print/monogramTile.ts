/*
 * Builds a one-cell table whose column width and row height are both `side`, so the initials stand
 * on a square.
 */
import type { ContentTable, TableCell } from 'pdfmake/interfaces';
import { buildCompanyMonogram } from './companyIdentity';
import { gridLines, tableLook } from './tableLook';

interface MonogramLook {
  side: number;
  fontSize: number;
  /**
   * Pushes the initials down from the cell's top, so it has to suit both `side` and `fontSize`.
   */
  above: number;
  color: string;
  fillColor: string;
  outline?: { width: number; color: string };
}

/** The company's initials on a square, where there is no logo. */
export function buildMonogramTile(company: string, look: MonogramLook): ContentTable {
  const { side, fontSize, above, color, fillColor, outline } = look;
  const initials: TableCell = {
    text: buildCompanyMonogram(company),
    bold: true,
    alignment: 'center',
    margin: [0, above, 0, 0],
    fontSize,
    color,
  };
  // Without an outline no grid lines are spread into the look; the fill is set either way.
  return {
    table: { widths: [side], heights: side, body: [[initials]] },
    layout: tableLook([0, 0, 0, 0], { ...(outline && gridLines(outline.width, outline.color)), fillColor }),
  };
}

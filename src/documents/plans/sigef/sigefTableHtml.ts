/*
 * Builds the coordinate table as HTML, one section per sheet, each with its own heading and column
 * heads. Heads and cells both run through the one list from listVertexColumns, so a column added
 * there appears in both, in the same place. The model is read only for the totals.
 */
import type { MemorialModel } from '../../../core/records';
import { escapeSheetText } from '../../../print/sheetText';
import { numberSheet } from '../sheetNumber';
import { countSheets, listTotals, splitIntoSheets } from '../upright/sheetTable';
import { isNumberColumn, listVertexColumns, type PlanSheetVertexRow } from './sigefVertexRows';

/** The whole table of coordinates on sheets of its own, the totals under its last row. */
export function renderTableSheets(
  rows: readonly PlanSheetVertexRow[],
  model: MemorialModel,
  propertyName: string,
  coordinateSystem: string,
): string[] {
  const columns = listVertexColumns(coordinateSystem);
  const classOf = (key: keyof PlanSheetVertexRow) => (isNumberColumn(key) ? ' class="number"' : '');
  const head = columns.map(({ title, key }) => `<th${classOf(key)}>${title}</th>`).join('');
  const renderRow = (row: PlanSheetVertexRow) => {
    const cells = columns.map(({ key }) => {
      // The name column alone is set in bold, and the tags go around text that is already escaped.
      const text = escapeSheetText(row[key]);
      return `<td${classOf(key)}>${key === 'label' ? `<b>${text}</b>` : text}</td>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  };
  return splitIntoSheets(rows).map((shown, i, sheets) => {
    // Table sheets count from 2: the first, with i = 0, prints as sheet 2. The totals wait for the
    // last one.
    const isLast = i === sheets.length - 1;
    return `<section class="sheet">
<h2><span>TABELA DE COORDENADAS — ${escapeSheetText(propertyName)}</span><span>Fl. ${numberSheet(i + 2, countSheets(rows.length))}</span></h2>
<table><thead><tr>${head}</tr></thead><tbody>
${shown.map(renderRow).join('\n')}
</tbody></table>
${isLast ? `<p>${listTotals(model).join(' · ')}</p>` : ''}</section>`;
  });
}

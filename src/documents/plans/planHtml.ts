/*
 * Builds one HTML string that holds a plan's drawings, any further A4 sheets, their styles and a
 * print button. On screen the drawings shrink to the window's width; in print the millimetre sizes
 * take over and the button disappears. The sheets' styles are added only when there are sheets.
 */
import { escapeSheetText } from '../../print/sheetText';
import { planPageHeight, planPageWidth, planPaperMm } from './planLayout';

/**
 * The drawings and sheets must be finished markup, because they are inserted as they stand; only
 * the title is escaped.
 */
interface PlanPage {
  title: string;
  orientation: 'landscape' | 'portrait';
  /** Each fills a page. */
  svgs: readonly string[];
  /** Further A4 pages as markup, each an element of class "sheet". */
  sheets?: readonly string[];
}

/** A self-contained page that shows a plan sheet and prints it to the edges of an A4 page. */
export function renderPlanPage({ title, orientation, svgs, sheets = [] }: PlanPage): string {
  const { longSide, shortSide } = planPaperMm;
  // These millimetres apply to print alone. On screen the limit is in pixels, and an upright plan
  // takes the page height, 842, as its width, since the page constants describe the landscape
  // sheet.
  const [width, height] = orientation === 'landscape' ? [longSide, shortSide] : [shortSide, longSide];
  return `<!DOCTYPE html>
<html lang="pt-BR">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeSheetText(title)}</title>
<style>
@page { size: A4 ${orientation}; margin: 0; }
* { box-sizing: border-box; }
body { margin: 0; padding: 16px; background: #e2e8f0; font-family: Arial, Helvetica, sans-serif; }
.print { display: block; margin: 0 auto 16px; padding: 12px 22px; border: 0; border-radius: 10px; background: #1e40af; color: #fff; font: 600 15px Arial, Helvetica, sans-serif; cursor: pointer; }
.plan { max-width: ${orientation === 'landscape' ? planPageWidth : planPageHeight}px; margin: 0 auto; background: #fff; box-shadow: 0 4px 24px rgba(15, 32, 64, 0.18); }
.plan + .plan { margin-top: 16px; }
.plan svg { display: block; width: 100%; height: auto; }
${sheets.length > 0 ? sheetStyles : ''}@media print {
  body { padding: 0; background: #fff; }
  .print { display: none; }
  .plan { max-width: none; width: ${width}mm; height: ${height}mm; box-shadow: none; }
  .plan + .plan { break-before: page; margin-top: 0; }
  .plan svg { width: ${width}mm; height: ${height}mm; }
  .sheet { break-before: page; margin: 0; box-shadow: none; }
}
</style>
</head>
<body>
<button class="print" type="button" onclick="window.print()">🖨️ Imprimir / Salvar como PDF</button>
${svgs.map((svg) => `<div class="plan">${svg}</div>`).join('\n')}
${sheets.join('\n')}
</body>
</html>`;
}

/**
 * Stands below the function that reads it, which works because it is read when a page is rendered,
 * after the module has loaded. The rules must come before the print block: its .sheet rule has
 * equal weight and removes margin and shadow only by coming later.
 */
const sheetStyles = `.sheet { width: 210mm; min-height: 297mm; margin: 16px auto 0; padding: 14mm; background: #fff; box-shadow: 0 4px 24px rgba(15, 32, 64, 0.18); }
.sheet h2 { display: flex; justify-content: space-between; gap: 12px; margin: 0 0 10px; font-size: 13px; }
.sheet h2 span:last-child { white-space: nowrap; }
.sheet table { width: 100%; border-collapse: collapse; font-size: 10px; }
.sheet th, .sheet td { padding: 3px 4px; border: 0.5px solid #cbd5e1; text-align: left; white-space: nowrap; }
.sheet .number { text-align: right; }
`;

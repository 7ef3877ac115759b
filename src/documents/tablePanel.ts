import { planSheetPalette as palette } from './planColors';
import { rightOf, type SheetArea } from './sheetArea';
import { renderArea, renderLine } from './sheetShapes';

interface TablePanel {
  area: SheetArea;
  /** Each panel has its own, since several can stand in one page. */
  clipId: string;
  groundOpacity: number;
  shadowOpacity: number;
}

const radius = 6;

/** A table over the drawing of an upright sheet, on a white ground with round corners and a shadow. */
export function renderTablePanel(
  { area, clipId, groundOpacity, shadowOpacity }: TablePanel,
  content: readonly string[],
): string {
  const { x, y, width, height } = area;
  const shadow = { ...area, x: x + 2, y: y + 2 };
  return [
    renderArea(shadow, { fill: '#000000', opacity: shadowOpacity, radius }),
    renderArea(area, { fill: palette.white, opacity: groundOpacity, radius }),
    `<clipPath id="${clipId}"><rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}"/></clipPath>`,
    `<g clip-path="url(#${clipId})">`,
    ...content,
    '</g>',
    renderArea(area, { stroke: palette.white, strokeWidth: 1.6, radius }),
    renderArea(area, { stroke: palette.ink, strokeWidth: 0.8, radius }),
  ].join('');
}

/** The yellow rule below a panel's title. */
export function renderPanelRule(area: SheetArea, y: number): string {
  return renderLine(area.x, y, rightOf(area), y, { stroke: '#ffd400', strokeWidth: 2 });
}

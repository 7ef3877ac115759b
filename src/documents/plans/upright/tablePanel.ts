import { planSheetPalette as palette } from '../planColors';
import { rightOf, type SheetArea } from '../sheetArea';
import { renderArea, renderClipped, renderLine } from '../sheetShapes';

interface TablePanel {
  area: SheetArea;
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
  const shadow = { ...area, x: area.x + 2, y: area.y + 2 };
  return [
    renderArea(shadow, { fill: '#000000', opacity: shadowOpacity, radius }),
    renderArea(area, { fill: palette.white, opacity: groundOpacity, radius }),
    renderClipped(clipId, { ...area, radius }, content),
    renderArea(area, { stroke: palette.white, strokeWidth: 1.6, radius }),
    renderArea(area, { stroke: palette.ink, strokeWidth: 0.8, radius }),
  ].join('');
}

/** The yellow rule below a panel's title. */
export function renderPanelRule(area: SheetArea, y: number): string {
  return renderLine(area.x, y, rightOf(area), y, { stroke: '#ffd400', strokeWidth: 2 });
}

import type { SheetArea } from './planGeometry';

/** Page units of every plan sheet: an SVG of 1190 × 842 units is an A4 page, landscape or upright. */
export const planPageWidth = 1190;
export const planPageHeight = 842;
export const planPage = { x: 0, y: 0, width: planPageWidth, height: planPageHeight } as const;
/** A4 as well. */
export const planPaperMm = { longSide: 297, shortSide: 210 } as const;

interface LandscapeParts {
  margin: number;
  /** Above and below the drawing. */
  gap: number;
  /** Between the drawing and the side panel. */
  panelGap: number;
  headerHeight: number;
  titleBlockHeight: number;
  sidePanelWidth: number;
}

/** Header and title block across the page, between them the drawing and the side panel. */
function dividePage(parts: LandscapeParts) {
  const { margin: x, gap, panelGap, sidePanelWidth } = parts;
  const width = planPageWidth - 2 * x;
  const header: SheetArea = { x, y: x, width, height: parts.headerHeight };
  const titleBlockY = planPageHeight - x - parts.titleBlockHeight;
  const titleBlock: SheetArea = { x, y: titleBlockY, width, height: parts.titleBlockHeight };
  const y = header.y + header.height + gap;
  const height = titleBlockY - gap - y;
  const drawing: SheetArea = { x, y, width: width - panelGap - sidePanelWidth, height };
  const sidePanel: SheetArea = { x: x + drawing.width + panelGap, y, width: sidePanelWidth, height };
  return { header, drawing, sidePanel, titleBlock };
}

export const classicDrawingMargin = 0.13;

export const classicPlanAreas = dividePage({
  margin: 12,
  gap: 4,
  panelGap: 6,
  headerHeight: 52,
  titleBlockHeight: 120,
  sidePanelWidth: 295,
});

/** The themed plan's page. */
const premium = { margin: 14, gap: 9, headerHeight: 64, titleBlockHeight: 142, sidePanelWidth: 314 };

export const premiumPlanAreas = dividePage({ ...premium, panelGap: premium.gap });

/** The same as single numbers. */
export const premiumPlanLayout = {
  ...premium,
  drawingX: premiumPlanAreas.drawing.x,
  drawingY: premiumPlanAreas.drawing.y,
  drawingWidth: premiumPlanAreas.drawing.width,
  drawingHeight: premiumPlanAreas.drawing.height,
  sidePanelX: premiumPlanAreas.sidePanel.x,
  titleBlockY: premiumPlanAreas.titleBlock.y,
  innerWidth: premiumPlanAreas.header.width,
} as const;

const upright = {
  width: planPageHeight,
  height: planPageWidth,
  margin: 14,
  headerHeight: 40,
  legendHeight: 16,
  titleBlockHeight: 250,
};
const drawingTop = upright.margin + upright.headerHeight + 4;
const titleBlockTop = upright.height - upright.margin - upright.titleBlockHeight;
const legendTop = titleBlockTop - 3 - upright.legendHeight;

/** The upright sheets, SIGEF plan and subdivision plan: header, drawing, legend and title block, one below the other. */
export const planSheetGeometry = {
  ...upright,
  drawingTop,
  drawingWidth: upright.width - 2 * upright.margin,
  drawingHeight: legendTop - 3 - drawingTop,
  drawingMargin: 0.13,
  legendTop,
  titleBlockTop,
} as const;

/** "02/06": one of a plan's sheets, and how many there are. */
export function numberSheet(number: number, count: number): string {
  return [number, count].map((part) => String(part).padStart(2, '0')).join('/');
}

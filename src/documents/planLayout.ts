/** Page units of every plan sheet: an SVG of 1190 × 842 units is an A4 page, landscape or upright. */
export const planPageWidth = 1190;
export const planPageHeight = 842;
export const planPage = { x: 0, y: 0, width: planPageWidth, height: planPageHeight } as const;

export const classicDrawingMargin = 0.13;

/** The classic plan's blocks on the landscape page. */
export const classicPlanAreas = {
  header: { x: 12, y: 12, width: 1166, height: 52 },
  drawing: { x: 12, y: 68, width: 865, height: 638 },
  sidePanel: { x: 883, y: 68, width: 295, height: 638 },
  titleBlock: { x: 12, y: 710, width: 1166, height: 120 },
} as const;

/** The themed plan's page: header and title block across it, between them the drawing and the side panel. */
const premium = { margin: 14, gap: 9, headerHeight: 64, titleBlockHeight: 142, sidePanelWidth: 314 };
const innerWidth = planPageWidth - 2 * premium.margin;
const drawingY = premium.margin + premium.headerHeight + premium.gap;
const drawingWidth = innerWidth - premium.gap - premium.sidePanelWidth;
const titleBlockY = planPageHeight - premium.margin - premium.titleBlockHeight;
const drawingHeight = titleBlockY - premium.gap - drawingY;
const sidePanelX = premium.margin + drawingWidth + premium.gap;

export const premiumPlanAreas = {
  header: { x: premium.margin, y: premium.margin, width: innerWidth, height: premium.headerHeight },
  drawing: { x: premium.margin, y: drawingY, width: drawingWidth, height: drawingHeight },
  sidePanel: { x: sidePanelX, y: drawingY, width: premium.sidePanelWidth, height: drawingHeight },
  titleBlock: { x: premium.margin, y: titleBlockY, width: innerWidth, height: premium.titleBlockHeight },
} as const;

/** The same as single numbers. */
export const premiumPlanLayout = {
  ...premium,
  drawingX: premium.margin,
  drawingY,
  drawingWidth,
  drawingHeight,
  sidePanelX,
  titleBlockY,
  innerWidth,
} as const;

/** The upright sheets: SIGEF plan and subdivision plan. */
export const planSheetGeometry = {
  width: 842,
  height: 1190,
  margin: 14,
  headerHeight: 40,
  drawingTop: 58,
  drawingWidth: 814,
  drawingHeight: 846,
  titleBlockHeight: 250,
  titleBlockTop: 926,
  legendTop: 907,
  legendHeight: 16,
  drawingMargin: 0.13,
} as const;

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

/** The themed plan's blocks on the landscape page. */
export const premiumPlanLayout = {
  margin: 14,
  headerHeight: 64,
  titleBlockHeight: 142,
  sidePanelWidth: 314,
  gap: 9,
  drawingX: 14,
  drawingY: 87,
  drawingWidth: 839,
  drawingHeight: 590,
  sidePanelX: 862,
  titleBlockY: 686,
  innerWidth: 1162,
} as const;

const { margin, innerWidth, drawingY, drawingHeight } = premiumPlanLayout;

/** The same blocks as areas. */
export const premiumPlanAreas = {
  header: { x: margin, y: margin, width: innerWidth, height: premiumPlanLayout.headerHeight },
  drawing: {
    x: premiumPlanLayout.drawingX,
    y: drawingY,
    width: premiumPlanLayout.drawingWidth,
    height: drawingHeight,
  },
  sidePanel: {
    x: premiumPlanLayout.sidePanelX,
    y: drawingY,
    width: premiumPlanLayout.sidePanelWidth,
    height: drawingHeight,
  },
  titleBlock: {
    x: margin,
    y: premiumPlanLayout.titleBlockY,
    width: innerWidth,
    height: premiumPlanLayout.titleBlockHeight,
  },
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

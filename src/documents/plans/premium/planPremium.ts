import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../../core/records';
import type { LonLatBox } from '../../../core/webMercator';
import { type PlanThemeKey, resolvePlanTheme } from '../../../print/planThemes';
import {
  describeSheetProjection,
  nameCompany,
  pickReportImages,
  unnamedCompany,
} from '../../../print/reportFacts';
import { numberMainSheet, renderCoordinateAppendix } from '../coordinateAppendix';
import { white } from '../planColors';
import { planPage, planPageHeight, planPageWidth } from '../planLayout';
import { type PlanSheetContext, resolveDocumentNumber } from '../planSheetContext';
import { insetArea } from '../sheetArea';
import { renderArea, renderSheetSvg } from '../sheetShapes';
import { renderPremiumDrawing } from './planPremiumDrawing';
import { fitPremiumPlan } from './planPremiumFit';
import { renderPremiumHeader } from './planPremiumHeader';
import { hasAppendix, renderSidePanel } from './planPremiumPanel';
import { renderPlanTitleBlock } from './planPremiumTitleBlock';

export interface PlanSvgOptions {
  numeroDocumento?: string;
  /** Sheet number, by default the first of plan and appendix. */
  folha?: string;
  /** Signature and stamp default to the company's; an empty text leaves the plan without one. */
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  localizacaoDataUrl?: string;
  localizacaoBbox?: LonLatBox;
}

/** The themed plan, followed by the coordinate appendix when the perimeter has many vertices. */
export function renderPremiumPlanPages(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: PlanSvgOptions = {},
): string[] {
  const sheet = renderPremiumPlanSvg(polygon, info, coordinateSystem, companyInfo, themeKey, options);
  if (!hasAppendix(polygon)) return [sheet];
  const { numeroDocumento } = options;
  return [
    sheet,
    ...renderCoordinateAppendix(polygon, info, coordinateSystem, companyInfo, themeKey, { numeroDocumento }),
  ];
}

/** The themed plan sheet; the empty text for fewer than 3 vertices. */
export function renderPremiumPlanSvg(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: PlanSvgOptions = {},
): string {
  if (polygon.vertices.length < 3) return '';
  const theme = resolvePlanTheme(themeKey, companyInfo?.primaryColor, companyInfo?.secondaryColor);
  const context: PlanSheetContext = {
    polygon,
    info,
    coordSystem: coordinateSystem,
    company: companyInfo,
    t: theme,
    projection: describeSheetProjection(coordinateSystem, polygon.centroid),
    empresa: nameCompany(companyInfo, unnamedCompany),
    docNum: resolveDocumentNumber(info, options.numeroDocumento),
  };
  const fit = fitPremiumPlan(polygon.vertices);
  const sheetNumber = options.folha ?? numberMainSheet(polygon, hasAppendix(polygon));
  const { assinaturaDataUrl, carimboDataUrl } = pickReportImages(companyInfo, options);
  return renderSheetSvg(planPageWidth, planPageHeight, [
    renderArea(planPage, { fill: white }),
    renderArea(insetArea(planPage, 5), { stroke: theme.primary, strokeWidth: 1.6 }),
    renderArea(insetArea(planPage, 9), { stroke: theme.primary, strokeWidth: 0.5 }),
    renderPremiumHeader(context, fit.denominator, sheetNumber),
    renderPremiumDrawing(context, fit),
    renderSidePanel(context, options.localizacaoDataUrl, options.localizacaoBbox),
    renderPlanTitleBlock(context, info, assinaturaDataUrl, carimboDataUrl, sheetNumber),
  ]);
}

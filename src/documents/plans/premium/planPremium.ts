/*
 * Puts together the themed plan as SVG text: one main sheet and, for long perimeters, the appendix
 * pages after it. The survey, company, colours and projection are gathered once in a context that
 * the header, drawing, side panel and title block all read. The fit is worked out before any of
 * them, because the header prints the scale at which the drawing is made. The header is drawn
 * here, from positions computed once when the module loads; the other parts come from their own
 * modules and are only put in order.
 */
import { formatDecimal } from '../../../core/format/format';
import { formatCoordinateSystemLabel } from '../../../core/format/formatText';
import type { CompanyInfo, LonLatBox, MemorialModel, PropertyInfo } from '../../../core/records';
import { type PlanThemeKey, resolvePlanTheme } from '../../../print/planThemes';
import {
  buildCompanyMonogram,
  describeSheetProjection,
  findCompanyLogo,
  listCompanyNumbers,
  nameCompany,
  pickReportImages,
  unnamedCompany,
} from '../../../print/reportFacts';
import { renderFieldValue, renderText, renderTextWithin } from '../../../print/sheetText';
import { numberMainSheet, renderCoordinateAppendix } from '../coordinateAppendix';
import { white } from '../planColors';
import { bottomOf, insetArea, middleOf, rightOf } from '../planGeometry';
import { planPage, planPageHeight, planPageWidth, premiumPlanAreas } from '../planLayout';
import { headerNoteColor, type PlanSheetContext, resolveDocumentNumber, titlePlan } from '../planParts';
import { renderArea, renderBox, renderImage, renderSheetSvg } from '../sheetShapes';
import { renderPremiumDrawing } from './planPremiumDrawing';
import { fitPremiumPlan } from './planPremiumFit';
import { hasAppendix, renderSidePanel } from './planPremiumPanel';
import { renderPlanTitleBlock } from './planPremiumTitleBlock';

export interface PlanSvgOptions {
  numeroDocumento?: string;
  /** Sheet number, by default the first of plan and appendix. */
  folha?: string;
  /** Signature and stamp default to the company's; an empty text leaves the plan without one. */
  assinaturaDataUrl?: string;
  carimboDataUrl?: string;
  /**
   * Picture and box belong together: the box gives the longitudes and latitudes the picture
   * covers, by which the perimeter is placed on it.
   */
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
  // Also the way out for fewer than 3 vertices, where the result is one empty text.
  if (!hasAppendix(polygon)) return [sheet];
  // Of the options only the document number goes on to the appendix; a given sheet number, the
  // images and the location concern the main sheet alone.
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
  // Must come before the theme, context and fit, which are made for a real polygon.
  if (polygon.vertices.length < 3) return '';
  // Without a company both colours are undefined and the theme key alone decides.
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
  // Header and drawing must share this one fit. If either worked out its own, a length measured on
  // paper could differ from the printed scale.
  const fit = fitPremiumPlan(polygon.vertices);
  // Only a missing number is replaced; an empty text is kept. The result goes to both header and
  // title block, so the two can't disagree.
  const sheetNumber = options.folha ?? numberMainSheet(polygon, hasAppendix(polygon));
  const { assinaturaDataUrl, carimboDataUrl } = pickReportImages(companyInfo, options);
  // SVG paints in this order, later parts over earlier ones: the white page and its two border
  // lines have to come first.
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

const { header } = premiumPlanAreas;
/**
 * Seven units from the band's left and top edge; a band 64 high leaves the same 7 below the
 * plate's 50.
 */
const logoPlate = { x: header.x + 7, y: header.y + 7, width: 66, height: 50 };
/**
 * The right-hand texts end at this x and grow to the left. The width limits the line of notes; the
 * title above it is drawn without a limit.
 */
const plan = { end: rightOf(header) - 10, width: 480, baseline: header.y + 24 };
const companyX = rightOf(logoPlate) + 11;
/**
 * The company gets what the logo and the notes leave, less a gap of 28. With a band from x 14 to
 * 1176, as in the tests' frames, its texts start at 98 and may be 1166 - 480 - 28 - 98 = 560 wide,
 * ending at 658 where the notes may begin at 686.
 */
const company = { x: companyX, width: plan.end - plan.width - 28 - companyX, baseline: header.y + 25 };
/**
 * Shared by both sides, so the company's numbers and the plan's notes stand on one line.
 */
const notesBaseline = header.y + 42;
const separator = '    ·    ';

/** The band across the top: the company on the left; on the right the plan's title, system, scale and sheet. */
export function renderPremiumHeader(
  { t: theme, company: companyInfo, empresa, coordSystem, polygon }: PlanSheetContext,
  denominator: number,
  sheetNumber: string,
): string {
  // An empty system label is filtered out before joining, so the line doesn't begin with a
  // separator. The denominator is written without decimals and with grouped thousands, 6450 as
  // 6.450.
  const notes = [
    formatCoordinateSystemLabel(coordSystem),
    `Escala 1:${formatDecimal(denominator, 0)}`,
    `Folha ${sheetNumber}`,
  ];
  // Without a usable logo the plate shows a monogram made from the same company name that is
  // written beside it.
  const logo = findCompanyLogo(companyInfo);
  return [
    renderArea(header, { fill: theme.primary }),
    renderBox(header.x, bottomOf(header), header.width, 3.2, { fill: theme.accent }),
    renderArea(logoPlate, { fill: white, radius: 7 }),
    logo
      ? renderImage(logo, insetArea(logoPlate, 4), 'inside')
      : renderText(middleOf(logoPlate).x, header.y + 38, buildCompanyMonogram(empresa), {
          size: 23,
          bold: true,
          anchor: 'middle',
          fill: theme.primary,
        }),
    renderFieldValue(company.x, company.baseline, empresa, company.width, {
      size: 13.5,
      bold: true,
      fill: white,
    }),
    renderTextWithin(
      company.x,
      notesBaseline,
      listCompanyNumbers(companyInfo).join(separator),
      company.width,
      {
        size: 8.5,
        fill: headerNoteColor,
      },
    ),
    renderText(plan.end, plan.baseline, titlePlan(polygon, coordSystem), {
      size: 16,
      bold: true,
      letterSpacing: 0.6,
      anchor: 'end',
      fill: white,
    }),
    renderTextWithin(plan.end, notesBaseline, notes.filter(Boolean).join(separator), plan.width, {
      size: 9,
      anchor: 'end',
      fill: headerNoteColor,
    }),
  ].join('');
}

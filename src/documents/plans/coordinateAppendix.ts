import { formatTextOrDash } from '../../core/formatText';
import { nameProperty } from '../../core/propertyInfo';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { formatArtNumber, formatCreaNumber } from '../../core/registrationLabels';
import { measureText } from '../../print/measureText';
import { type PlanTheme, type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import { nameCompany, unnamedCompany } from '../../print/reportFacts';
import { renderText, renderTextBlock, renderTextWithin } from '../../print/sheetText';
import { renderAppendixTables, rowsPerPage } from './appendixTable';
import { white } from './planColors';
import { premiumPlanLayout as page, planPage, planPageHeight, planPageWidth } from './planLayout';
import { headerNoteColor, listVertexLabels, resolveDocumentNumber } from './planSheetContext';
import { insetArea, middleOf, rightOf } from './sheetArea';
import { numberSheet } from './sheetNumber';
import { renderArea, renderSheetSvg } from './sheetShapes';

const titleBand = { x: page.margin, y: page.margin, width: page.innerWidth, height: 40 };
const textLeft = titleBand.x + 12;
const textRight = rightOf(titleBand) - 12;
const footerBaseline = 820;

/** The number of a plan's own sheet, which comes before its appendix. */
export function numberMainSheet({ vertices }: MemorialModel, hasAppendix: boolean): string {
  return numberSheet(1, hasAppendix ? 1 + Math.ceil(vertices.length / rowsPerPage) : 1);
}

/** Says where the vertices stand that a plan's own table has no room for. */
export function referToAppendix(polygon: MemorialModel, listedCount: number): string {
  const [first, ...others] = listVertexLabels(polygon).slice(listedCount);
  const last = others.at(-1);
  return `${last ? `${first} a ${last}` : first}: ver apêndice de coordenadas`;
}

/** Every vertex with plane and geographic coordinates, one SVG for every 30 vertices. */
export function renderCoordinateAppendix(
  polygon: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  companyInfo: CompanyInfo | undefined,
  themeKey: PlanThemeKey,
  options: { numeroDocumento?: string } = {},
): string[] {
  const theme = resolvePlanTheme(themeKey, companyInfo?.primaryColor, companyInfo?.secondaryColor);
  const frame = [
    renderArea(planPage, { fill: white }),
    renderArea(insetArea(planPage, 5), { stroke: theme.primary, strokeWidth: 1.4 }),
    ...renderTitle(
      theme,
      `${nameCompany(companyInfo, unnamedCompany)} — APÊNDICE: QUADRO DE COORDENADAS`,
      `${nameProperty(info)} · Doc. ${resolveDocumentNumber(info, options.numeroDocumento)}`,
    ),
  ];
  return renderAppendixTables(polygon, coordinateSystem, theme).map((table, i, tables) =>
    renderSheetSvg(planPageWidth, planPageHeight, [
      ...frame,
      ...table,
      ...renderFooter(theme, info, numberSheet(i + 2, tables.length + 1)),
    ]),
  );
}

function renderFooter({ muted }: PlanTheme, info: PropertyInfo, sheetNumber: string): string[] {
  const dash = formatTextOrDash;
  const technician = `RT: ${dash(info.tecnico)} · ${formatCreaNumber(dash(info.crea))} · ${formatArtNumber(dash(info.art))}`;
  const notice = `Folha ${sheetNumber} · Apêndice · documento técnico, sujeito à conferência`;
  const style = { size: 8, fill: muted };
  const technicianWidth = textRight - textLeft - measureText(notice, style) - 20;
  return [
    renderTextWithin(textLeft, footerBaseline, technician, technicianWidth, style),
    renderText(textRight, footerBaseline, notice, { ...style, anchor: 'end' }),
  ];
}

/** The rest of the line is for the property. */
const widestTitle = 700;

function renderTitle(theme: PlanTheme, text: string, subject: string): string[] {
  const style = { size: 13, bold: true, fill: white };
  const width = Math.min(measureText(text, style), widestTitle);
  const subjectWidth = textRight - textLeft - width - 30;
  return [
    renderArea(titleBand, { fill: theme.primary }),
    renderTextWithin(textLeft, titleBand.y + 25, text, width, style),
    renderTextBlock(textRight, middleOf(titleBand).y, subject, subjectWidth, 3, {
      size: 9,
      anchor: 'end',
      fill: headerNoteColor,
    }),
  ];
}

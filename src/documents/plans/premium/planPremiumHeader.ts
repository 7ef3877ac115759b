/*
 * Builds the sheet's top band as one SVG string. Positions are fixed from the header area when the
 * module loads; a call then adds texts and colours from the plan's context. The pieces are joined
 * in painting order, so the band comes first: later in the list it would hide the plate and the
 * texts. The company's texts run right from the logo plate, the plan's run left from near the
 * band's right edge, and the second lines of both share one baseline.
 */
import { formatDecimal } from '../../../core/format';
import { formatCoordinateSystemLabel } from '../../../core/formatText';
import { buildCompanyMonogram, findCompanyLogo, listCompanyNumbers } from '../../../print/reportFacts';
import { renderFieldValue, renderText, renderTextWithin } from '../../../print/sheetText';
import { white } from '../planColors';
import { premiumPlanAreas } from '../planLayout';
import { headerNoteColor, type PlanSheetContext } from '../planSheetContext';
import { titlePlan } from '../planTitle';
import { bottomOf, insetArea, middleOf, rightOf } from '../sheetArea';
import { renderArea, renderBox, renderImage } from '../sheetShapes';

const { header } = premiumPlanAreas;
const logoPlate = { x: header.x + 7, y: header.y + 7, width: 66, height: 50 };
const plan = { end: rightOf(header) - 10, width: 480, baseline: header.y + 24 };
const companyX = rightOf(logoPlate) + 11;
/**
 * The width is what remains between the plate and the plan's texts, which take 480 with 28 of free
 * space before them. Widening the plan's side narrows the company's.
 */
const company = { x: companyX, width: plan.end - plan.width - 28 - companyX, baseline: header.y + 25 };
const notesBaseline = header.y + 42;
const separator = '    ·    ';

/** The band across the top: the company on the left; on the right the plan's title, system, scale and sheet. */
export function renderPremiumHeader(
  { t: theme, company: companyInfo, empresa, coordSystem, polygon }: PlanSheetContext,
  denominator: number,
  sheetNumber: string,
): string {
  // The scale is written without decimals. Empty entries are dropped before joining, so no
  // separator is left standing alone.
  const notes = [
    formatCoordinateSystemLabel(coordSystem),
    `Escala 1:${formatDecimal(denominator, 0)}`,
    `Folha ${sheetNumber}`,
  ];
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

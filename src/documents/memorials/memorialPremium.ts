import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { readCoordinateSystem } from '../../core/coordinateSystem';
import { formatTextOrDash } from '../../core/formatText';
import { declareVertexSources } from '../../core/memorialSentences';
import { nameProperty } from '../../core/propertyInfo';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { leaveLetterheadRoom } from '../../print/pageFurniture';
import { type PlanThemeKey, resolvePlanTheme } from '../../print/planThemes';
import {
  type DocumentRenderOptions,
  nameCompany,
  pickReportImages,
  unnamedCompany,
} from '../../print/reportFacts';
import { describeSigner } from '../../print/signatureColumns';
import { buildClosing } from './memorialClosing';
import { buildMemorialCover } from './memorialCover';
import { buildStyles, memorialPdfPage } from './memorialLook';
import { buildPageFrame } from './memorialPageFrame';
import { buildCoordinateBlocks, buildPerimeterText, buildSidesTable } from './memorialPerimeter';
import { buildIdentification, buildSummary } from './memorialSummary';

export interface MemorialPdfOptions extends DocumentRenderOptions {
  /** A ready picture for the location sketch. */
  croquiDataUrl?: string;
}

/** The themed memorial descritivo: a cover and six sections. */
export function buildMemorialDocDefinition(
  model: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
  company: CompanyInfo | null | undefined,
  themeKey: PlanThemeKey,
  options: MemorialPdfOptions = {},
): TDocumentDefinitions {
  const theme = resolvePlanTheme(themeKey, company?.primaryColor, company?.secondaryColor);
  const companyName = nameCompany(company, unnamedCompany);
  const documentNumber = formatTextOrDash(info.numeroDocumento);
  const images = pickReportImages(company, options);
  const { letterhead } = images;
  const system = readCoordinateSystem(coordinateSystem);
  const { margin, marginTop, marginBottom } = memorialPdfPage;
  return {
    pageSize: 'A4',
    pageMargins: leaveLetterheadRoom([margin, marginTop, margin, marginBottom], letterhead),
    language: 'pt-BR',
    info: { title: `Memorial Descritivo — ${nameProperty(info)}`, author: companyName },
    defaultStyle: { font: 'Arial', fontSize: 9.5, color: theme.ink, lineHeight: 1.15 },
    styles: buildStyles(theme),
    ...buildPageFrame({ companyName, documentNumber }, letterhead, theme),
    content: [
      {
        section: buildMemorialCover({ company, companyName, documentNumber, info }, theme),
        pageMargins: [0, 0, 0, 0],
        // None of what the other pages have: the engine takes null for that, which its types don't know.
        background: null as never,
        header: null as never,
        footer: null as never,
      },
      {
        section: [
          buildSummary(model, system, theme, options.croquiDataUrl),
          buildIdentification(info, theme),
          buildPerimeterText(model, info, theme),
          ...buildCoordinateBlocks(model, system, theme),
          buildSidesTable(model, theme),
          buildClosing(info, declareVertexSources(model), describeSigner(info, companyName, images), theme),
        ],
      },
    ],
  };
}

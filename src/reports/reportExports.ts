import { buildDocumentContext } from '../core/documentContext';
import type { CompanyInfo, MemorialModel, ParsedData, PropertyInfo } from '../core/records';
import { exportThemeKey } from '../documents/documentExports';
import type { PlanThemeKey } from '../documents/planThemes';
import { makeReportPdf } from './makeReportPdf';
import type { DocumentRenderOptions } from './reportFacts';

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** The landscape table of vertices and sides. */
export function renderAnalyticTablePdf(
  polygon: MemorialModel,
  info: PropertyInfo,
  parsedData: ParsedData,
  companyInfo: CompanyInfo,
  themeKey: PlanThemeKey = exportThemeKey,
  options: DocumentRenderOptions = {},
): Bytes {
  const context = buildDocumentContext({ polygon, info, parsedData, companyInfo });
  return makeReportPdf('analyticTable', context, themeKey, options);
}

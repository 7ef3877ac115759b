/*
 * Holds the data passed between the parts of a themed sheet, with small helpers for its texts.
 */
import { formatTextOrDash } from '../../core/formatText';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { getVertexLabel } from '../../core/vertexNames';
import type { PlanTheme } from '../../print/planThemes';
import type { ProjectionFacts } from '../../print/reportFacts';

/** What the parts of one themed sheet share. */
export interface PlanSheetContext {
  polygon: MemorialModel;
  info: PropertyInfo;
  coordSystem: string;
  company: CompanyInfo | undefined;
  t: PlanTheme;
  projection: ProjectionFacts;
  empresa: string;
  docNum: string;
}

export const headerNoteColor = '#cfe3ea';

export function resolveDocumentNumber(info: PropertyInfo, numeroDocumento: string | undefined): string {
  // An empty number counts as not given, so the property's own takes its place.
  return formatTextOrDash(numeroDocumento || info.numeroDocumento);
}

export function listVertexLabels(polygon: MemorialModel): string[] {
  // One label for each vertex, in the same order, so an index fits both lists.
  return polygon.vertices.map((_, i) => getVertexLabel(polygon, i));
}

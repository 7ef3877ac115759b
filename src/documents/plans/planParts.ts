import { formatTextOrDash } from '../../core/format/formatText';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../../core/records';
import { getVertexLabel } from '../../core/survey/vertexNames';
import { maySpeakOfSurvey } from '../../core/survey/vertexSources';
import { isOnGlobe } from '../../core/systems/coordinateSystem';
import type { PlanTheme } from '../../print/planThemes';
import type { ProjectionFacts } from '../../print/reportFacts';
import { renderText, renderTextWithin, type SheetTextStyle } from '../../print/sheetText';
import { boxOfArea, growBox, type LabelBox, type PageLine } from '../labels/labelBoxes';
import { estimateVertexLabelSize, type VertexLabelPlacement } from '../labels/vertexLabels';
import { white } from './planColors';
import { formatStep, type ScaleBar, type SheetArea } from './planGeometry';
import { planPage } from './planLayout';
import { renderBox, type ShapePaint } from './sheetShapes';

/** What the landscape plans and their appendix have in common. */

/** The page above, below and to the right of a drawing, where its names must not reach. */
export function listBoxesAround(drawing: SheetArea): LabelBox[] {
  const page = boxOfArea(planPage);
  const { y0, x1, y1 } = growBox(boxOfArea(drawing), -1);
  return [
    { ...page, y1: y0 },
    { ...page, y0: y1 },
    { ...page, x0: x1 },
  ];
}

/** From a vertex to its name, each end so far from the middle of what stands there. */
export function placeLeader(
  { cx, cy, lx, ly, dx, dy }: VertexLabelPlacement,
  gaps: { marker: number; name: number },
): PageLine {
  return {
    x1: cx + dx * gaps.marker,
    y1: cy + dy * gaps.marker,
    x2: lx - dx * gaps.name,
    y2: ly - dy * gaps.name,
  };
}

/** A vertex's name in white on its plate. */
export function renderNamePlate(
  { text, lx: x, ly, labelFs: size }: VertexLabelPlacement,
  plate: ShapePaint & { radius: number },
): string {
  const { width, height } = estimateVertexLabelSize(text, size);
  const y = ly - 0.5;
  const style = { size, bold: true, anchor: 'middle', central: true, fill: white } as const;
  return (
    renderBox(x - width / 2, y - height / 2, width, height, plate) +
    renderTextWithin(x, y, text, width - 3, style)
  );
}

/** Nothing, half and the whole length, under a scale bar that begins at `x`. */
export function renderScaleNumbers(
  x: number,
  baseline: number,
  { stepM, length }: ScaleBar,
  font: Pick<SheetTextStyle, 'size' | 'fill'>,
): string {
  const style = { ...font, anchor: 'middle' } as const;
  return [
    renderText(x, baseline, '0', style),
    renderText(x + length / 2, baseline, formatStep(stepM / 2), style),
    renderText(x + length, baseline, `${formatStep(stepM)} m`, style),
  ].join('');
}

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
  return formatTextOrDash(numeroDocumento || info.numeroDocumento);
}

export function listVertexLabels(polygon: MemorialModel): string[] {
  return polygon.vertices.map((_, i) => getVertexLabel(polygon, i));
}

/** Over a plan: ground that nobody measured for it is not a topographic survey's. */
export function titlePlan(
  { vertices, centroid }: Pick<MemorialModel, 'vertices' | 'centroid'>,
  coordinateSystem: string,
): string {
  if (!maySpeakOfSurvey(vertices)) return 'PLANTA DO IMÓVEL';
  return isOnGlobe({ centroid }, coordinateSystem)
    ? 'PLANTA TOPOGRÁFICA GEORREFERENCIADA'
    : 'PLANTA TOPOGRÁFICA';
}

import type { MemorialModel } from '../../../core/records';
import { isSigefVertexCode } from '../../../core/vertexNames';
import { computeMarkerScale } from '../../labels/vertexSpacing';
import { planSheetPalette as palette } from '../planColors';
import type { PagePoint } from '../planGeometry';
import { renderCircle, renderPath } from '../sheetShapes';
import type { LegendEntry } from '../upright/sheetLegend';
import type { PlanSheetVertexRow } from './sigefVertexRows';

/** At every vertex of a SIGEF plan: a triangle for a monument, a circle for any other. */
export function renderVertexMarks(
  { vertices }: MemorialModel,
  rows: readonly PlanSheetVertexRow[],
  points: readonly PagePoint[],
): string[] {
  const scale = computeMarkerScale(points, 6);
  return points.map((point, i) =>
    // Where the sheet numbers the vertices itself, the survey's own name tells what stands there.
    isMonument(`${rows[i]!.label} ${vertices[i]!.name}`)
      ? renderMonument(point, { halfWidth: 3 * scale, rise: 3 * scale, drop: 2.5 * scale })
      : renderPointMark(point, scale),
  );
}

/** Whether SIGEF's letter for a monument stands by itself in a name: "ABCD-M-0102", "M 12", but not "MARCO1". */
const isMonument = (names: string) => /(^|[-\s])m(?=$|[-\s])/i.test(names);

/** A surveyor's own "V-12" is the twelfth vertex; in SIGEF's codes the letter tells that nothing stands there. */
const isVirtual = (name: string) => isSigefVertexCode(name) && /-v-/i.test(name);

/** What the legend says of the marks. */
export function explainVertexMarks({ vertices }: MemorialModel): LegendEntry[] {
  const hasVirtual = vertices.some(({ name }) => isVirtual(name));
  return [
    {
      text: 'Vértice tipo M (marco)',
      mark: { width: 6, render: (middle) => renderMonument(middle, { halfWidth: 3, rise: 4, drop: 2 }) },
    },
    {
      text: `Vértice tipo P (ponto)${hasVirtual ? ' ou V (virtual)' : ''}`,
      mark: { width: 6, render: (middle) => renderPointMark(middle) },
    },
  ];
}

interface Triangle {
  halfWidth: number;
  /** Above and below its place. */
  rise: number;
  drop: number;
}

function renderMonument({ x, y }: PagePoint, { halfWidth, rise, drop }: Triangle): string {
  const corners = [
    { x, y: y - rise },
    { x: x - halfWidth, y: y + drop },
    { x: x + halfWidth, y: y + drop },
  ];
  return renderPath(corners, { fill: palette.ink });
}

function renderPointMark({ x, y }: PagePoint, scale = 1): string {
  return renderCircle(x, y, 2.1 * scale, { fill: palette.white, stroke: palette.ink, strokeWidth: scale });
}

import { extentDiagonal, type PlanePoint } from '../../core/geometry/ring';
import type { SurveyPoint } from '../../core/records';
import { nameUtmSystem } from '../../core/systems/systemText';
import { nameFirst } from '../../core/texts';
import { normalizeRawPoints } from '../normalize';
import type { RawPoint } from '../rawPoints';
import { type ImportIssue, type ImportOptions, type ImportResult, noticeNoPoints } from '../results';
import { checkPointRanges } from '../surveyNotices';
import type { CadBoundary } from './cadBoundary';
import { createCornerFinder } from './cadMarkers';
import { findDrawingSystem, isGeographicVertexSet } from './cadPlacement';
import type { BoundaryVertex, CadDrawing, CadLot, CadPolyline } from './cadRecords';
import { type CornerHeights, findCornerHeights, takeOutlineHeight } from './cornerHeights';
import { type CornerNames, findCornerNames, isOfficialCode } from './cornerNames';

export type CadFormat = 'dxf' | 'dwg';

/** A drawing with all that its reading depends on. */
export interface CadSource {
  drawing: CadDrawing;
  /** What lies on layers that are frozen or off: it only tells what the drawing doesn't show. */
  hidden: CadDrawing;
  format: CadFormat;
  options: ImportOptions;
}

export function buildCadPoints(boundary: CadBoundary, source: CadSource, lot?: CadLot): ImportResult {
  const { drawing, format, options } = source;
  const { vertices } = boundary;
  const { names, doubtful, others, heights, warnings } = describeVertices(vertices, source);
  const isGeographic = isGeographicVertexSet(vertices);
  // Drawings seldom have heights: a 0 spares a warning for each vertex, and documents print no height for it.
  const unknownHeight = heights.every((height) => height === undefined) ? 0 : undefined;
  const rows = vertices.map(({ x, y }, i): RawPoint => {
    const name = names[i];
    const h = heights[i] ?? unknownHeight;
    return isGeographic ? { name, lat: y, lon: x, h } : { name, e: x, n: y, h };
  });
  const normalized = normalizeRawPoints(rows, { utmZone: options.utmZone, parserId: format });
  const { points, usedZone } = normalized;
  return {
    points,
    skipped: normalized.invalidIndices.flatMap((i) => rows[i] ?? []),
    warnings: [
      ...boundary.warnings,
      ...findCurvedSides(vertices, drawing),
      ...noticeUnnamed(points, { names, doubtful }, drawing),
      ...noticeOtherNames(others),
      ...warnings,
      ...normalized.warnings,
      ...checkPointRanges(points).warnings,
    ],
    errors: noticeNoPoints(points, 'Nenhum ponto válido foi encontrado no desenho.'),
    info: lot?.name ? { name: lot.name } : undefined,
    detectedFormat: format,
    // Drawings in degrees come from map programs, whose datum this is.
    coordSystem: options.coordSystem ?? (usedZone && nameUtmSystem('WGS84', usedZone)),
    needsCoordinateSystem: !isGeographic && options.coordSystem === undefined,
    isDatumAssumed: (isGeographic && options.coordSystem === undefined) || undefined,
    suggestedSystem: findDrawingSystem(drawing, points[0]?.n ?? Number.NaN),
    preserveVertexNames: names.some(Boolean) ? true : undefined,
    sourceParcel: lot?.name,
  };
}

/** Names and heights of the vertices: what the drawing shows, else what its hidden layers have. */
function describeVertices(vertices: readonly BoundaryVertex[], { drawing, hidden }: CadSource) {
  const find = <Facts>(read: (drawing: CadDrawing) => Facts, areAny: (facts: Facts) => boolean) => {
    const shown = read(drawing);
    const isShown = areAny(shown);
    const facts = isShown ? shown : read(hidden);
    return { facts, isHidden: !isShown && areAny(facts) };
  };
  const naming = find(
    (source) => findCornerNames(vertices, source),
    ({ names }) => names.some(Boolean),
  );
  const areAnyHeights = ({ heights }: CornerHeights) => heights.some((height) => height !== undefined);
  const found = find((source) => findCornerHeights(vertices, source), areAnyHeights);
  const { heights, warnings } = areAnyHeights(found.facts) ? found.facts : takeOutlineHeight(vertices);
  const ofHidden = [...(naming.isHidden ? ['os nomes'] : []), ...(found.isHidden ? ['as altitudes'] : [])];
  return { ...naming.facts, heights, warnings: [...noticeHiddenLayers(ofHidden), ...warnings] };
}

/** Of vertices without a name in a drawing that names others: they are called by their number. */
function noticeUnnamed(
  points: readonly SurveyPoint[],
  { names, doubtful }: Pick<CornerNames, 'names' | 'doubtful'>,
  { texts }: CadDrawing,
): ImportIssue[] {
  const unnamed = points.length === names.length ? points.filter((_, i) => !names[i]) : [];
  const hasNames =
    unnamed.length < points.length || texts.some(({ content }) => isOfficialCode(content.trim()));
  if (unnamed.length === 0 || !hasNames) return [];
  const stayed = unnamed.length === 1 ? '1 vértice ficou' : `${unnamed.length} vértices ficaram`;
  const doubt = doubtful.length > 0 ? ` Podem ser do vértice ao lado: ${nameFirst(doubtful)}.` : '';
  return [
    {
      code: 'MISSING_NAME',
      message: `${stayed} sem o nome do desenho: ${nameFirst(unnamed.map(({ name }) => name))}.${doubt} Confira na prévia.`,
    },
  ];
}

function noticeOtherNames(others: CornerNames['others']): ImportIssue[] {
  if (others.length === 0) return [];
  return [
    {
      code: 'CAD_OTHER_NAMES',
      message: `O desenho tem também outros nomes ao lado dos vértices: ${nameFirst(others)}. Confira na prévia se os vértices ficaram com os nomes certos.`,
    },
  ];
}

// --- Curved sides ---

/** How near the end of a curve lies to the corner where it ends, as a share of the boundary's diagonal. */
const sameCornerShare = 0.0001;

/** Warns of curved sides: an imported boundary runs straight from vertex to vertex. */
export function findCurvedSides(
  vertices: readonly PlanePoint[],
  { polylines, arcs = [], splines = [] }: CadDrawing,
): ImportIssue[] {
  const findCorners = createCornerFinder(vertices, extentDiagonal(vertices) * sameCornerShare);
  const areNeighbours = (i: number, j: number) => [1, vertices.length - 1].includes(Math.abs(i - j));
  const isSide = (from: PlanePoint, to: PlanePoint) => {
    const starts = findCorners(from);
    return starts.length > 0 && findCorners(to).some((end) => starts.some((i) => areNeighbours(i, end)));
  };
  const isCurved = [...polylines, ...arcs].some(({ vertices: outline, closed }) =>
    outline.some((from, i) => {
      const to = outline[i + 1] ?? (closed ? outline[0] : undefined);
      return from.bulge && to && isSide(from, to);
    }),
  );
  const runsAlong = ({ vertices: places }: CadPolyline) => {
    const passed = new Set(places.flatMap(findCorners));
    return [...passed].some((i) => passed.has((i + 1) % vertices.length));
  };
  if (!isCurved && !splines.some(runsAlong)) return [];
  return [
    {
      code: 'CAD_CURVES_STRAIGHTENED',
      message:
        'Há lados curvos no desenho, importados como retas: a área e o perímetro mudam. Divida as curvas em vértices no CAD e importe de novo.',
    },
  ];
}

/** Of what only layers have that are frozen or off. */
export function noticeHiddenLayers(facts: readonly string[]): ImportIssue[] {
  if (facts.length === 0) return [];
  return [
    {
      code: 'CAD_HIDDEN_LAYERS',
      message: `Vieram de camadas congeladas ou desligadas do desenho: ${facts.join(' e ')}. Confira na prévia.`,
    },
  ];
}

import type { DrawingUnit } from '../core/drawingUnits';
import { formatDecimal, squareMetresPerHectare } from '../core/format';
import { extentDiagonal, type PlanePoint, sidesOf, signedRingArea } from '../core/geometry/ring';
import { isPlausibleVertexName } from './cadAttributes';
import type { CadLot, CadLotReconstruction } from './cadLots';
import {
  type CadDrawing,
  type CadPoint,
  type CadPolyline,
  convertToMetres,
  dropWhatLiesAtOrigin,
  keepFinitePositions,
} from './cadRecords';
import {
  type ClosedOutline,
  choosePropertyOutline,
  isUprightRectangle,
  isWithin,
  listClosedOutlines,
  repeatedVertexShare,
  representativeShare,
  sameAreaShare,
} from './closedOutlines';
import { nameCornersByTexts } from './cornerNames';
import type { CadLotSkipReason } from './lineNetwork';
import { describeUnreadDatum, findNamedDatum, findUnreadDatum } from './namedSystem';
import { matchNearest } from './nearestMatches';
import { checkPointRanges, normalizeRawPoints } from './normalize';
import { rebuildLots } from './rebuildLots';
import {
  type CadParcelOption,
  cadMarkersParcelId,
  cadOutlineParcelId,
  type ImportIssue,
  type ImportOptions,
  ImportParseError,
  type ImportResult,
  type RawPoint,
} from './results';

type CadFormat = 'dxf' | 'dwg';

interface BoundaryVertex extends CadPoint {
  name?: string;
}

interface CadBoundary {
  vertices: readonly BoundaryVertex[];
  warnings: ImportIssue[];
}

/** Shares of an extent diagonal. */
const textReachShare = 0.02;
const markerReachShare = 0.0005;

/** Degrees: no property spans more, and few drawings in metres span less. */
const largestGeographicExtent = 2;

const reconstructionMessages: Record<CadLotSkipReason, string> = {
  too_many_segments:
    'O desenho tem muitas linhas para separar os lotes automaticamente — foi usada a poligonal principal. Confira o resultado.',
  degenerate_mesh:
    'As linhas do desenho não formam uma malha fechada válida para separar os lotes automaticamente — foi usada a poligonal principal. Confira o resultado.',
  no_faces:
    'Não foi possível separar lotes fechados no desenho — foi usada a poligonal principal. Confira o resultado.',
};

const damagedMessage =
  'O desenho está danificado e nenhum vértice pôde ser lido. Copie o arquivo de novo ou salve-o como DXF no seu CAD.';

/** The points of one boundary, or the lots to choose from. Throws an ImportParseError when there is neither. */
export function convertCadDrawing(
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions = {},
): ImportResult {
  const { drawing: metric, unit, isConverted = false } = convertToMetres(keepFinitePositions(drawing));
  const placed = dropWhatLiesAtOrigin(metric);
  const notices = [...(unit ? [describeUnit(unit, isConverted)] : []), ...noticeUnreadDatum(drawing)];
  const convert = () => {
    const result = convertFiniteDrawing(placed, format, options);
    return { ...result, warnings: [...notices, ...result.warnings] };
  };
  if (!drawing.incomplete && !hasLostCorners(drawing)) return convert();
  let result: ImportResult;
  try {
    result = convert();
  } catch (error) {
    if (options.cadParcel !== undefined) throw error;
    throw new ImportParseError('CORRUPT_FILE', damagedMessage);
  }
  const warning: ImportIssue = {
    code: 'INCOMPLETE_FILE',
    message:
      'O desenho tem partes danificadas que não puderam ser lidas. Confira se não falta nenhum vértice.',
  };
  return { ...result, warnings: [warning, ...result.warnings] };
}

const hasLostCorners = ({ polylines }: CadDrawing) =>
  polylines.some(({ vertices }) => vertices.some(({ x, y }) => !Number.isFinite(x) || !Number.isFinite(y)));

const describeUnit = ({ name, metres }: DrawingUnit, isConverted: boolean): ImportIssue => ({
  code: 'CAD_OTHER_UNIT',
  message: isConverted
    ? `O desenho está em ${name}: as coordenadas foram convertidas para metros. Confira a área na prévia.`
    : `O arquivo diz que o desenho está em ${name}, mas as medidas foram lidas como metros. Se ele estiver mesmo em ${name}, aplique no CAD a escala ${String(metres).replace('.', ',')} e importe de novo.`,
});

/**
 * Warns of a datum in the drawing's legend that can't be converted: where the user is asked for the system, it isn't
 * offered.
 */
function noticeUnreadDatum({ texts }: CadDrawing): ImportIssue[] {
  const datums = texts.map(({ content }) => findNamedDatum(content)).filter((each) => each !== undefined);
  const unread = datums.every((datum) => findUnreadDatum(datum)) ? datums[0] : undefined;
  return unread ? [{ code: 'ZONE_METADATA_IGNORED', message: describeUnreadDatum(unread) }] : [];
}

function convertFiniteDrawing(drawing: CadDrawing, format: CadFormat, options: ImportOptions): ImportResult {
  const markersOnly = { ...drawing, polylines: [] };
  if (options.cadParcel === cadMarkersParcelId) return convertCadBoundary(markersOnly, format, options, []);

  const lots = rebuildLots(drawing);
  const { parcels, skipReason } = lots;
  const outline = parcels.length >= 2 ? findOutline(drawing, lots) : undefined;
  if (options.cadParcel === cadOutlineParcelId && outline?.vertices) {
    return buildCadPoints({ vertices: outline.vertices, warnings: [] }, drawing, format, options);
  }
  if (options.cadParcel !== undefined) {
    const lot = parcels.find(({ id }) => id === options.cadParcel);
    if (!lot) {
      throw new ImportParseError('NO_POINTS_FOUND', 'O lote selecionado não foi encontrado no desenho.');
    }
    return buildCadPoints({ vertices: lot.vertices, warnings: [] }, drawing, format, options, lot);
  }

  const labelled = parcels.filter((lot) => lot.name);
  if (outline && (labelled.length >= 2 || !outline.isDrawn)) {
    return buildLotList(lots, outline.vertices, drawing, format, options);
  }
  const warnings: ImportIssue[] = skipReason
    ? [{ code: 'CAD_PARCEL_RECONSTRUCTION_FAILED', message: reconstructionMessages[skipReason] }]
    : [];
  return convertCadBoundary(
    drawing,
    format,
    options,
    warnings,
    parcels.length === 1 ? parcels[0] : undefined,
  );
}

/** The boundary around the lots, and whether the drawing has it as a closed line that is no mere frame. */
function findOutline(
  drawing: CadDrawing,
  { parcels, whole }: CadLotReconstruction,
): { vertices?: readonly BoundaryVertex[]; isDrawn: boolean } {
  const closed = listClosedOutlines(drawing.polylines);
  const property = choosePropertyOutline(closed);
  if (!property || parcels.some((lot) => isLargerOutline(lot, property))) {
    return { vertices: whole, isDrawn: false };
  }
  const isAround =
    !isUprightRectangle(property.vertices) &&
    parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  return {
    vertices: isAround ? nameCorners(property.vertices, drawing) : whole,
    isDrawn: closed.some(({ vertices }) => !isUprightRectangle(vertices)),
  };
}

/** Whether a lot found between the drawing's lines is larger than this closed polyline; a sheet's frame is no lot. */
const isLargerOutline = (lot: CadLot, { area }: ClosedOutline) =>
  lot.area > area * (1 + sameAreaShare) && !isUprightRectangle(lot.vertices);

/** With the names and heights of the markers that stand there. */
function nameCorners(corners: readonly CadPoint[], { inserts }: CadDrawing): BoundaryVertex[] {
  const markers = matchNearest(corners, inserts, extentDiagonal(corners) * markerReachShare);
  return corners.map((corner, i) => ({ ...corner, z: markers[i]?.z ?? corner.z, name: markers[i]?.name }));
}

function buildLotList(
  { parcels, totalFound }: CadLotReconstruction,
  outline: readonly BoundaryVertex[] | undefined,
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions,
): ImportResult {
  const cadParcelOptions = numberDuplicateLotNames(parcels.map(buildCadLotOption));
  const outlineArea = outline ? Math.abs(signedRingArea(outline)) : 0;
  const isSameArea = ({ area }: CadLot) => Math.abs(area - outlineArea) <= outlineArea * sameAreaShare;
  if (outline && !parcels.some(isSameArea)) {
    cadParcelOptions.unshift({
      id: cadOutlineParcelId,
      name: 'Perímetro completo',
      pointCount: outline.length,
      areaLabel: describeLotArea(outline, outlineArea),
    });
  }
  if (areNamedMarkers(drawing.inserts)) {
    cadParcelOptions.push({
      id: cadMarkersParcelId,
      name: 'Todos os marcos do desenho',
      pointCount: drawing.inserts.length,
    });
  }
  const warnings: ImportIssue[] = [];
  if (totalFound !== undefined) {
    warnings.push({
      code: 'CAD_PARCEL_LIST_TRUNCATED',
      message: `O desenho tem ${totalFound} áreas fechadas; a lista mostra as ${parcels.length} primeiras. Se o lote que você procura não aparecer, separe-o num arquivo à parte no CAD.`,
    });
  }
  const isGeographic = parcels.some((lot) => isGeographicVertexSet(lot.vertices));
  return {
    points: [],
    skipped: [],
    warnings,
    errors: [],
    detectedFormat: format,
    needsCoordinateSystem: !isGeographic && options.coordSystem === undefined,
    needsCadParcelSelection: true,
    cadParcelOptions,
  };
}

const describeLotArea = (vertices: readonly PlanePoint[], area: number) =>
  isGeographicVertexSet(vertices) ? undefined : `${formatDecimal(area / squareMetresPerHectare, 2)} ha`;

function buildCadLotOption({ id, name, vertices, area }: CadLot, position: number): CadParcelOption {
  return {
    id,
    name: name ?? `Lote ${position + 1}`,
    pointCount: vertices.length,
    areaLabel: describeLotArea(vertices, area),
    vertices: vertices.map((vertex) => ({ e: vertex.x, n: vertex.y, name: vertex.name })),
  };
}

function numberDuplicateLotNames(options: readonly CadParcelOption[]): CadParcelOption[] {
  const timesNamed = new Map<string, number>();
  return options.map((option) => {
    const occurrence = (timesNamed.get(option.name) ?? 0) + 1;
    timesNamed.set(option.name, occurrence);
    return occurrence === 1 ? option : { ...option, name: `${option.name} (${occurrence})` };
  });
}

function convertCadBoundary(
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions,
  leadingWarnings: ImportIssue[],
  onlyLot?: CadLot,
): ImportResult {
  const boundary = chooseCadBoundary(drawing, onlyLot);
  if (!boundary) {
    const advice = drawing.hasHatches
      ? ' As áreas estão desenhadas como hachuras: salve o contorno delas como linhas e importe de novo.'
      : describeUnreadBlocks(drawing);
    throw new ImportParseError(
      'NO_POINTS_FOUND',
      `Nenhuma geometria aproveitável (polilinha, ponto ou bloco) foi encontrada no desenho.${advice}`,
    );
  }
  const warnings = [...leadingWarnings, ...boundary.warnings];
  return buildCadPoints({ vertices: boundary.vertices, warnings }, drawing, format, options);
}

/** Many plans are one single block, of which only the place is read and not what is drawn in it. */
const describeUnreadBlocks = ({ inserts }: CadDrawing) =>
  inserts.length > 0 ? ' O que está dentro de blocos não é lido: exploda-os no CAD e importe de novo.' : '';

/** A nameless block at the drawing's origin: a title block or a leftover, far from every survey. */
const isStrayBlock = ({ x, y, name }: BoundaryVertex) => x === 0 && y === 0 && !name;

/**
 * What most likely is the property's perimeter; none when the drawing has no usable geometry. All positions have to be
 * finite. `onlyLot` is the lot that loose lines close, where they close exactly one: it serves in place of a closed
 * polyline.
 */
export function chooseCadBoundary(drawing: CadDrawing, onlyLot?: CadLot): CadBoundary | undefined {
  const { polylines, points, inserts: markers } = drawing;
  const everything = [...polylines.flatMap(({ vertices }) => vertices), ...points, ...markers];
  if (everything.length === 0) return undefined;
  const extent = extentDiagonal(everything.filter((place) => !isStrayBlock(place)));

  const closed = listClosedOutlines(polylines);
  const chosen = choosePropertyOutline(closed);
  const chosenExtent = chosen ? extentDiagonal(chosen.vertices) : 0;
  const representsAll = chosen !== undefined && chosenExtent >= representativeShare * extent;
  const chosenBoundary = chosen && {
    vertices: chosen.vertices,
    warnings: closed.length > 1 ? [multipleBoundariesWarning(closed.length, chosen.vertices.length)] : [],
  };
  const rebuilt =
    onlyLot && (!chosen || isLargerOutline(onlyLot, chosen))
      ? fallBackTo(
          onlyLot.vertices,
          `${chosen ? 'A poligonal não é uma polilinha fechada' : 'Nenhuma polilinha fechada no desenho'} — a poligonal foi montada com as linhas soltas que se fecham. Confira na prévia.`,
        )
      : undefined;
  if (rebuilt && extentDiagonal(rebuilt.vertices) >= representativeShare * extent) return rebuilt;

  if (areNamedMarkers(markers) && (!representsAll || extentDiagonal(markers) >= chosenExtent)) {
    const { corners, others } = representsAll
      ? orderAlongRing(markers, chosen.vertices)
      : { corners: markers, others: [] };
    return fallBackTo(
      corners,
      `Foram importados ${markers.length - others.length} marcos nomeados do desenho (blocos com atributos). Confira a sequência dos vértices.${describeInnerMarkers(others)}`,
    );
  }
  if (chosenBoundary && representsAll) return chosenBoundary;
  if (points.length >= 3) {
    return fallBackTo(
      points,
      `Nenhuma polilinha fechada representa a poligonal — foram importados ${points.length} pontos avulsos na ordem em que aparecem. Confira a sequência dos vértices.`,
    );
  }
  if (markers.length >= 3) {
    return fallBackTo(
      markers,
      `Nenhuma polilinha fechada representa a poligonal — foram importadas as posições de ${markers.length} blocos (marcos) do desenho. Confira a sequência dos vértices.`,
    );
  }
  if (chosenBoundary && markers.length > 0) {
    const { vertices, warnings } = fallBackTo(
      chosenBoundary.vertices,
      `A polilinha fechada importada é pequena diante do desenho. Confira na prévia se ela é a poligonal.${describeUnreadBlocks(drawing)}`,
    );
    return { vertices, warnings: [...warnings, ...chosenBoundary.warnings] };
  }
  if (chosenBoundary ?? rebuilt) return chosenBoundary ?? rebuilt;
  const longest = polylines.reduce<CadPoint[]>(
    (best, { vertices }) => (vertices.length > best.length ? vertices : best),
    [],
  );
  if (longest.length < 2) return undefined;
  return fallBackTo(
    longest,
    'Nenhuma polilinha fechada no desenho — foi importada a polilinha aberta com mais vértices.',
  );
}

/**
 * Drawings list markers in the order in which they were inserted. Where each corner of the outline has a marker, the
 * outline gives their order, and markers elsewhere, as at a base station or a post, are left out.
 */
function orderAlongRing(
  markers: BoundaryVertex[],
  ring: readonly CadPoint[],
): { corners: BoundaryVertex[]; others: BoundaryVertex[] } {
  const nearest = matchNearest(ring, markers, extentDiagonal(ring) * markerReachShare);
  const corners = new Set(nearest.filter((marker) => marker !== undefined));
  const others = markers.filter((marker) => !corners.has(marker));
  if (corners.size < ring.length) {
    const isMarkedRing = others.length > 0 && isAtLeastHalf(corners.size, ring.length);
    return isMarkedRing
      ? { corners: ring.map((corner, i) => nearest[i] ?? corner), others }
      : { corners: markers, others: [] };
  }
  const drawn = markers.filter((marker) => corners.has(marker));
  const places = new Map([...corners].map((marker, place) => [marker, place]));
  const steps = sidesOf(drawn).map(
    ([marker, next]) => (places.get(next)! - places.get(marker)! + drawn.length) % drawn.length,
  );
  // Drawn one after the other, they begin where the surveyor does, which the outline need not.
  const isInOrder = [1, drawn.length - 1].some((step) => steps.every((each) => each === step));
  return { corners: isInOrder ? drawn : [...corners], others };
}

const mostNamedMarkers = 5;

function describeInnerMarkers(markers: readonly BoundaryVertex[]): string {
  if (markers.length === 0) return '';
  const names = markers.slice(0, mostNamedMarkers).map(({ name }) => name ?? 'sem nome');
  const more = markers.length - names.length;
  return ` Ficaram de fora os que não estão nos vértices da polilinha: ${names.join(', ')}${more > 0 ? ` e mais ${more}` : ''}.`;
}

const fallBackTo = (vertices: BoundaryVertex[], message: string): CadBoundary => ({
  vertices,
  warnings: [{ code: 'CAD_BOUNDARY_FALLBACK', message }],
});

const multipleBoundariesWarning = (count: number, vertexCount: number): ImportIssue => ({
  code: 'CAD_MULTIPLE_BOUNDARIES',
  message: `O desenho tem ${count} polilinhas fechadas — foi importada a de maior área (${vertexCount} vértices). Confira na prévia.`,
});

const isAtLeastHalf = (part: number, whole: number) => part >= Math.ceil(whole / 2);

const countNamed = (vertices: readonly BoundaryVertex[]) => vertices.filter(({ name }) => name).length;

const areNamedMarkers = (markers: readonly BoundaryVertex[]) =>
  markers.length >= 3 && isAtLeastHalf(countNamed(markers), markers.length);

/** Longitude and latitude in degrees, not metres. */
function isGeographicVertexSet(vertices: readonly PlanePoint[]): boolean {
  return (
    vertices.length > 0 &&
    vertices.every(({ x, y }) => Math.abs(x) <= 180 && Math.abs(y) <= 90) &&
    extentDiagonal(vertices) <= largestGeographicExtent
  );
}

function buildCadPoints(
  boundary: CadBoundary,
  drawing: CadDrawing,
  format: CadFormat,
  options: ImportOptions,
  lot?: CadLot,
): ImportResult {
  const { vertices } = boundary;
  const names = nameVertices(vertices, drawing);
  const isGeographic = isGeographicVertexSet(vertices);
  const rows = vertices.map(({ x, y, z = 0 }, i): RawPoint => {
    const name = names?.[i];
    return isGeographic ? { name, lat: y, lon: x, h: z } : { name, e: x, n: y, h: z };
  });
  const normalized = normalizeRawPoints(rows, { utmZone: options.utmZone, parserId: format });
  const { points, usedZone } = normalized;
  return {
    points,
    skipped: normalized.invalidIndices.flatMap((i) => rows[i] ?? []),
    warnings: [
      ...boundary.warnings,
      ...findCurvedSides(vertices, drawing),
      ...normalized.warnings,
      ...checkPointRanges(points).warnings,
    ],
    errors:
      points.length > 0
        ? []
        : [{ code: 'NO_POINTS_FOUND', message: 'Nenhum ponto válido foi encontrado no desenho.' }],
    info: lot?.name ? { name: lot.name } : undefined,
    detectedFormat: format,
    coordSystem: options.coordSystem ?? (usedZone && `WGS84 / UTM zone ${usedZone}`),
    needsCoordinateSystem: !isGeographic && options.coordSystem === undefined,
    preserveVertexNames: names ? true : undefined,
    sourceParcel: lot?.name,
  };
}

/** Warns of curved sides: an imported boundary runs straight from vertex to vertex. */
function findCurvedSides(
  vertices: readonly PlanePoint[],
  { polylines, arcs = [], splines = [] }: CadDrawing,
): ImportIssue[] {
  const reach = extentDiagonal(vertices) * repeatedVertexShare * 100;
  const isNear = (a: PlanePoint, b: PlanePoint) =>
    Math.abs(a.x - b.x) <= reach && Math.abs(a.y - b.y) <= reach;
  const sides = sidesOf(vertices);
  const isSide = (from: PlanePoint, to: PlanePoint) =>
    sides.some(([a, b]) => (isNear(a, from) && isNear(b, to)) || (isNear(a, to) && isNear(b, from)));
  const isCurved = [...polylines, ...arcs].some(({ vertices: outline, closed }) =>
    outline.some((from, i) => {
      const to = outline[i + 1] ?? (closed ? outline[0] : undefined);
      return from.bulge && to && isSide(from, to);
    }),
  );
  const runsAlong = ({ vertices: places }: CadPolyline) => {
    const areOnSpline = vertices.map((vertex) => places.some((place) => isNear(place, vertex)));
    return sidesOf(areOnSpline).some(([from, to]) => from && to);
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

/** The names of the markers, or of the texts beside the vertices; none when they name less than half. */
function nameVertices(
  vertices: readonly BoundaryVertex[],
  drawing: CadDrawing,
): (string | undefined)[] | undefined {
  if (isAtLeastHalf(countNamed(vertices), vertices.length)) return vertices.map(({ name }) => name);
  const names = nameVerticesFromTexts(vertices, drawing);
  return isAtLeastHalf(names.filter(Boolean).length, names.length) ? names : undefined;
}

function nameVerticesFromTexts(vertices: readonly PlanePoint[], drawing: CadDrawing): (string | undefined)[] {
  const texts = drawing.texts
    .map((text) => ({ ...text, content: text.content.trim() }))
    .filter(({ content }) => isPlausibleVertexName(content));
  return nameCornersByTexts(vertices, texts, extentDiagonal(vertices) * textReachShare);
}

import { extentDiagonal, sidesOf } from '../core/geometry/ring';
import type { CadLot } from './cadLots';
import type { BoundaryVertex, CadDrawing, CadPoint } from './cadRecords';
import {
  type ClosedOutline,
  choosePropertyOutline,
  isUprightRectangle,
  listClosedOutlines,
  markerShare,
  representativeShare,
  sameAreaShare,
} from './closedOutlines';
import { matchNearest } from './nearestMatches';
import type { ImportIssue } from './results';

export interface CadBoundary {
  vertices: readonly BoundaryVertex[];
  warnings: ImportIssue[];
}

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
  const isWholeLot = onlyLot && (!chosen || isLargerOutline(onlyLot, chosen));
  const rebuilt = isWholeLot ? describeRebuiltOutline(onlyLot, chosen !== undefined) : undefined;
  if (rebuilt && extentDiagonal(rebuilt.vertices) >= representativeShare * extent) return rebuilt;

  if (areNamedMarkers(markers) && (!representsAll || extentDiagonal(markers) >= chosenExtent)) {
    return describeNamedMarkers(markers, representsAll ? chosen.vertices : undefined);
  }
  if (chosenBoundary && representsAll) return chosenBoundary;
  return (
    fallBackToPlaces(drawing) ??
    (chosenBoundary && doubtSmallOutline(chosenBoundary, drawing)) ??
    rebuilt ??
    fallBackToOpenLine(drawing)
  );
}

/** Loose points, or blocks that stand for markers, in the order of the drawing. */
function fallBackToPlaces({ points, inserts: markers }: CadDrawing): CadBoundary | undefined {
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
  return undefined;
}

/** A closed line that is small beside the drawing's blocks may be something else than the boundary. */
function doubtSmallOutline(outline: CadBoundary, drawing: CadDrawing): CadBoundary {
  if (drawing.inserts.length === 0) return outline;
  const { vertices, warnings } = fallBackTo(
    outline.vertices,
    `A polilinha fechada importada é pequena diante do desenho. Confira na prévia se ela é a poligonal.${describeUnreadBlocks(drawing)}`,
  );
  return { vertices, warnings: [...warnings, ...outline.warnings] };
}

function fallBackToOpenLine({ polylines }: CadDrawing): CadBoundary | undefined {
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

function describeRebuiltOutline({ vertices }: CadLot, hasClosedLine: boolean): CadBoundary {
  const reason = hasClosedLine
    ? 'A poligonal não é uma polilinha fechada'
    : 'Nenhuma polilinha fechada no desenho';
  return fallBackTo(
    vertices,
    `${reason} — a poligonal foi montada com as linhas soltas que se fecham. Confira na prévia.`,
  );
}

/** The markers in the order of the outline, if there is one. */
function describeNamedMarkers(
  markers: BoundaryVertex[],
  outline: readonly CadPoint[] | undefined,
): CadBoundary {
  const { corners, others } = outline ? orderAlongRing(markers, outline) : { corners: markers, others: [] };
  return fallBackTo(
    corners,
    `Foram importados ${markers.length - others.length} marcos nomeados do desenho (blocos com atributos). Confira a sequência dos vértices.${describeInnerMarkers(others)}`,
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
  const nearest = matchNearest(ring, markers, extentDiagonal(ring) * markerShare);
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

/** Whether a lot found between the drawing's lines is larger than this closed polyline; a sheet's frame is no lot. */
export const isLargerOutline = (lot: CadLot, { area }: ClosedOutline) =>
  lot.area > area * (1 + sameAreaShare) && !isUprightRectangle(lot.vertices);

/** Corners with the names and heights of the markers that stand there. */
export function nameCorners(corners: readonly CadPoint[], { inserts }: CadDrawing): BoundaryVertex[] {
  const markers = matchNearest(corners, inserts, extentDiagonal(corners) * markerShare);
  return corners.map((corner, i) => ({ ...corner, z: markers[i]?.z ?? corner.z, name: markers[i]?.name }));
}

const mostNamedMarkers = 5;

function describeInnerMarkers(markers: readonly BoundaryVertex[]): string {
  if (markers.length === 0) return '';
  const names = markers.slice(0, mostNamedMarkers).map(({ name }) => name ?? 'sem nome');
  const more = markers.length - names.length;
  return ` Ficaram de fora os que não estão nos vértices da polilinha: ${names.join(', ')}${more > 0 ? ` e mais ${more}` : ''}.`;
}

const fallBackTo = (vertices: readonly BoundaryVertex[], message: string): CadBoundary => ({
  vertices,
  warnings: [{ code: 'CAD_BOUNDARY_FALLBACK', message }],
});

const multipleBoundariesWarning = (count: number, vertexCount: number): ImportIssue => ({
  code: 'CAD_MULTIPLE_BOUNDARIES',
  message: `O desenho tem ${count} polilinhas fechadas — foi importada a de maior área (${vertexCount} vértices). Confira na prévia.`,
});

export const isAtLeastHalf = (part: number, whole: number) => part >= Math.ceil(whole / 2);

export const countNamed = (vertices: readonly BoundaryVertex[]) => vertices.filter(({ name }) => name).length;

export const areNamedMarkers = (markers: readonly BoundaryVertex[]) =>
  markers.length >= 3 && isAtLeastHalf(countNamed(markers), markers.length);

/** Many plans are one single block, of which only the place is read and not what is drawn in it. */
export const describeUnreadBlocks = ({ inserts }: CadDrawing) =>
  inserts.length > 0 ? ' O que está dentro de blocos não é lido: exploda-os no CAD e importe de novo.' : '';

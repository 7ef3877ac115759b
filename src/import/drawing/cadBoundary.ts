import { extentDiagonal, type PlanePoint } from '../../core/geometry/ring';
import { nameFirst } from '../../core/texts';
import type { ImportIssue } from '../results';
import { areNamedMarkers, orderAlongRing } from './cadMarkers';
import type { BoundaryVertex, CadDrawing, CadLot, CadPoint } from './cadRecords';
import {
  type ClosedOutline,
  choosePropertyOutline,
  isFrameAround,
  isLargerArea,
  isUprightRectangle,
  listClosedOutlines,
  representativeShare,
} from './outlines';

export interface CadBoundary {
  vertices: readonly BoundaryVertex[];
  warnings: ImportIssue[];
}

/** What a drawing offers for the perimeter. */
interface BoundaryTraces {
  drawing: CadDrawing;
  /** The closed polyline that most likely is the property. */
  outline?: ClosedOutline;
  /** How many closed polylines there are. */
  outlineCount: number;
  /** The lot that loose lines close, where they close exactly one and the outline is a smaller one or its frame. */
  lot?: CadLot;
  /** Whether something reaches far enough in the drawing to be all of the property. */
  isLarge: (vertices: readonly PlanePoint[]) => boolean;
}

/**
 * What most likely is the property's perimeter; none when the drawing has no usable geometry. All positions have to be
 * finite.
 */
export function chooseCadBoundary(drawing: CadDrawing, onlyLot?: CadLot): CadBoundary | undefined {
  const traces = findTraces(drawing, onlyLot);
  const { outline, lot, isLarge } = traces;
  // The surest first.
  return (
    (lot && isLarge(lot.vertices) ? takeLot(lot, traces) : undefined) ??
    takeNamedMarkers(traces) ??
    (outline && isLarge(outline.vertices) ? takeOutline(outline, traces) : undefined) ??
    takePlaces(drawing) ??
    (outline && doubtSmallOutline(takeOutline(outline, traces), drawing)) ??
    (lot && takeLot(lot, traces)) ??
    takeOpenLine(drawing)
  );
}

/** A nameless block at the drawing's origin: a title block or a leftover, far from every survey. */
const isStrayBlock = ({ x, y, name }: BoundaryVertex) => x === 0 && y === 0 && !name;

function findTraces(drawing: CadDrawing, onlyLot: CadLot | undefined): BoundaryTraces {
  const { polylines, points, inserts } = drawing;
  const everything = [...polylines.flatMap(({ vertices }) => vertices), ...points, ...inserts];
  const leastExtent =
    representativeShare * extentDiagonal(everything.filter((place) => !isStrayBlock(place)));
  const outlines = listClosedOutlines(polylines);
  const property = choosePropertyOutline(outlines);
  const isProperty = (lot: CadLot) =>
    !property || isLargerOutline(lot, property) || isFrameAround(property, lot);
  return {
    drawing,
    outline: property,
    outlineCount: outlines.length,
    lot: onlyLot && isProperty(onlyLot) ? onlyLot : undefined,
    isLarge: (vertices) => extentDiagonal(vertices) >= leastExtent,
  };
}

/** Whether a lot found between the drawing's lines is larger than this closed polyline; a sheet's frame is no lot. */
export const isLargerOutline = (lot: CadLot, { area }: ClosedOutline) =>
  isLargerArea(lot.area, area) && !isUprightRectangle(lot.vertices);

function takeLot({ vertices }: CadLot, { outline }: BoundaryTraces): CadBoundary {
  const reason = outline ? 'A poligonal não é uma polilinha fechada' : 'Nenhuma polilinha fechada no desenho';
  return fallBackTo(
    vertices,
    `${reason} — a poligonal foi montada com as linhas soltas que se fecham. Confira na prévia.`,
  );
}

/** Markers that reach as far as the outline, in its order if it is the property's. */
function takeNamedMarkers({ drawing, outline, isLarge }: BoundaryTraces): CadBoundary | undefined {
  const markers = drawing.inserts.filter((block) => !isStrayBlock(block));
  if (!areNamedMarkers(markers)) return undefined;
  const ring = outline && isLarge(outline.vertices) ? outline.vertices : undefined;
  if (ring && extentDiagonal(markers) < extentDiagonal(ring)) return undefined;
  const { corners, others } = ring ? orderAlongRing(markers, ring) : { corners: markers, others: [] };
  const isElsewhere = ring !== undefined && corners === markers;
  return fallBackTo(
    corners,
    `Foram importados ${markers.length - others.length} marcos nomeados do desenho (blocos com atributos). Confira a sequência dos vértices.${isElsewhere ? elsewhereText : describeInnerMarkers(others)}`,
  );
}

/** Some blocks are only labels, which stand beside the corners. */
const elsewhereText =
  ' Eles não estão sobre os vértices da polilinha fechada, e valeram as posições deles: se forem só rótulos, apague-os no CAD e importe de novo.';

function describeInnerMarkers(markers: readonly BoundaryVertex[]): string {
  if (markers.length === 0) return '';
  const names = markers.map(({ name }) => name ?? 'sem nome');
  return ` Ficaram de fora os que não estão nos vértices da polilinha: ${nameFirst(names)}.`;
}

function takeOutline({ vertices }: ClosedOutline, { outlineCount }: BoundaryTraces): CadBoundary {
  const notice: ImportIssue = {
    code: 'CAD_MULTIPLE_BOUNDARIES',
    message: `O desenho tem ${outlineCount} polilinhas fechadas — foi importada a de maior área (${vertices.length} vértices). Confira na prévia.`,
  };
  return { vertices, warnings: outlineCount > 1 ? [notice] : [] };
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

/** Loose points, or blocks that stand for markers, in the order of the drawing. */
function takePlaces({ points, inserts: markers }: CadDrawing): CadBoundary | undefined {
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

function takeOpenLine({ polylines }: CadDrawing): CadBoundary | undefined {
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

const fallBackTo = (vertices: readonly BoundaryVertex[], message: string): CadBoundary => ({
  vertices,
  warnings: [{ code: 'CAD_BOUNDARY_FALLBACK', message }],
});

/** Many plans are one single block, of which only the place is read and not what is drawn in it. */
export const describeUnreadBlocks = ({ inserts }: CadDrawing) =>
  inserts.length > 0 ? ' O que está dentro de blocos não é lido: exploda-os no CAD e importe de novo.' : '';

import type { DocumentContext, DocumentSegment, DocumentVertex } from '../core/documentContext';
import { countOf, trimOrEmpty } from '../core/format';
import type { SigefData } from '../core/records';
import type { sigefPerimeterColumns } from '../core/sigefSheet';
import { isSigefVertexCode } from '../core/vertexNames';
import {
  findEllipsoidalHeights,
  isHeightKnown,
  type VertexSource,
  vertexSourceOf,
} from '../core/vertexSources';
import { isWatercourse } from './confrontanteGroups';

/** A text, or a number with the decimals it is shown with. */
export type CellValue = string | { value: number; decimals: number };

type SigefRow = Record<keyof typeof sigefPerimeterColumns, CellValue>;

/**
 * INCRA's codes for vertices that nobody measured: read from a satellite picture, or where a division's lines cross. An
 * empty one where no code is known to be true.
 */
export const officeMethods: { [source in VertexSource]?: string } = {
  traced: 'PS4',
  divided: 'PA2',
  computed: '',
  registry: '',
  walked: '',
};

const officeMethodOf = (vertex: DocumentVertex) => officeMethods[vertexSourceOf(vertex)];

/**
 * The vertex's own method, else the one chosen for the whole perimeter. But a GNSS or a total station's method is
 * never declared for a vertex that nobody measured.
 */
function methodOf(vertex: DocumentVertex, givenMethod: string): string {
  const isMeasurement = givenMethod === '' || /^P[GT]/.test(givenMethod);
  const officeMethod = isMeasurement ? officeMethodOf(vertex) : undefined;
  return trimOrEmpty(vertex.positioningMethod) || (officeMethod ?? givenMethod);
}

/** What each vertex and side ends up with: its own code, else the one given for the whole perimeter. */
export function resolveSigefCodes(
  context: DocumentContext | undefined,
  provided: SigefData | undefined,
  typeBySide: readonly string[] = [],
) {
  const givenMethod = trimOrEmpty(provided?.metodoPosicionamento);
  const givenType = trimOrEmpty(provided?.tipoLimite);
  const vertices = context?.vertices ?? [];
  const methods = vertices.map((vertex) => methodOf(vertex, givenMethod));
  const optionTypes = vertices.map((_, i) => trimOrEmpty(typeBySide[i]));
  const sideTypes = vertices.map((_, i) => trimOrEmpty(context?.segments[i]?.boundaryType));
  return {
    givenMethod,
    givenType,
    ownMethods: vertices.map(({ positioningMethod }) => trimOrEmpty(positioningMethod)),
    optionTypes,
    sideTypes,
    methods,
    /** Vertices that still need a method. Those that were not measured have the code of their kind, or none. */
    missingMethods: vertices.flatMap((vertex, i) =>
      methods[i] || officeMethodOf(vertex) !== undefined ? [] : [i],
    ),
    types: optionTypes.map((option, i) => option || sideTypes[i] || givenType),
  };
}

/** The perimeter sheet's rows: each vertex with the side that begins there. */
export function describeSigefRows(
  context: DocumentContext,
  provided: SigefData,
  typeBySide?: readonly string[],
): SigefRow[] {
  const { methods, types } = resolveSigefCodes(context, provided, typeBySide);
  const isGeographic = context.coordSystem.projection === 'GEO';
  const heights = findEllipsoidalHeights(context.vertices);
  return context.vertices.map((vertex, i) => ({
    ...describeVertex(vertex, i, isGeographic, heights[i]),
    metodo: methods[i]!,
    tipoLimite: types[i]!,
    ...describeSide(context.segments[i]),
  }));
}

function describeVertex(
  { label, name, e, n, lon, lat, hrms, vrms, sigmaE, sigmaN, sigmaH }: DocumentVertex,
  index: number,
  isGeographic: boolean,
  height: number | undefined,
) {
  const precision = (value: number) => (value > 0 ? { value, decimals: 4 } : '');
  const decimals = isGeographic ? 9 : 3;
  return {
    vertice: trimOrEmpty(label) || trimOrEmpty(name) || `P${index + 1}`,
    eLong: { value: isGeographic ? (lon ?? e) : e, decimals },
    sigmaLong: precision(sigmaE ?? hrms),
    nLat: { value: isGeographic ? (lat ?? n) : n, decimals },
    sigmaLat: precision(sigmaN ?? hrms),
    h: height === undefined ? '' : { value: height, decimals: 3 },
    sigmaH: height === undefined ? '' : precision(sigmaH ?? vrms),
  } satisfies Partial<SigefRow>;
}

function describeSide(side: DocumentSegment | undefined) {
  return {
    cnsConfrontante: trimOrEmpty(side?.neighborCns),
    matriculaConfrontante: trimOrEmpty(side?.neighborMatricula),
    descritivo: trimOrEmpty(side?.confrontante),
  } satisfies Partial<SigefRow>;
}

/** What SIGEF asks for although the sheet can be made without it, and how many rows lack it. */
export function listSigefGaps(context: DocumentContext, provided: SigefData): string[] {
  const rows = describeSigefRows(context, provided);
  const hasOrthometric = context.vertices.some((vertex, i) => !rows[i]!.h && isHeightKnown(vertex));
  const isFencedRiver = (side: DocumentSegment | undefined, { tipoLimite }: SigefRow) =>
    side !== undefined &&
    !trimOrEmpty(side.boundaryType) &&
    /^LA/.test(String(tipoLimite)) &&
    isWatercourse({ nome: side.confrontante, segmentos: [side] });
  const gaps: [what: string, isGap: (row: SigefRow, index: number) => boolean, of?: string][] = [
    ['Código do INCRA, como ABCD-M-0001', ({ vertice }) => !isSigefVertexCode(String(vertice))],
    ['Precisão horizontal', ({ sigmaLong, sigmaLat }) => !sigmaLong || !sigmaLat],
    [hasOrthometric ? 'Altitude elipsoidal (só há a ortométrica)' : 'Altitude', ({ h }) => !h],
    ['Precisão da altitude', ({ h, sigmaH }) => h !== '' && !sigmaH],
    ['Método de posicionamento', ({ metodo }) => !metodo],
    [
      `Tipo de limite próprio de rio, no lugar de ${provided.tipoLimite}`,
      (row, i) => isFencedRiver(context.segments[i], row),
      'lado',
    ],
    [
      'Confrontante',
      ({ descritivo, matriculaConfrontante }) => !descritivo && !matriculaConfrontante,
      'lado',
    ],
  ];
  return gaps.flatMap(([what, isGap, of = 'vértice']) => {
    const count = rows.filter(isGap).length;
    if (count === 0) return [];
    return `${what}: ${count === rows.length ? `todos os ${of}s` : countOf(count, of)}`;
  });
}

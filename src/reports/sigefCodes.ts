import type { DocumentContext, DocumentVertex } from '../core/documentContext';
import type { SigefData } from '../core/records';
import { sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../core/sigefSheet';
import { trimOrEmpty } from '../core/texts';
import { type VertexSource, vertexSourceOf } from '../core/vertexSources';

/** INCRA's codes for how a vertex was positioned and what kind of boundary begins there. */

/** The codes that most surveyors need, as a hint names them: INCRA's list has no words beside its codes. */
export const rtkMethods = 'PG6 para RTK com base própria, PG7 para RTK em rede';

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

/** Sheets that were filled by hand say "la1" for LA1. What is no code stays as it was written, to be named to the user. */
function readCode(written: string | undefined, codes: readonly string[]): string {
  const text = trimOrEmpty(written);
  const code = text.toUpperCase();
  return codes.includes(code) ? code : text;
}

export const readMethod = (written: string | undefined) => readCode(written, sigefPositioningMethodCodes);
export const readType = (written: string | undefined) => readCode(written, sigefBoundaryTypeCodes);

const officeMethodOf = (vertex: DocumentVertex) => officeMethods[vertexSourceOf(vertex)];

/**
 * The vertex's own method, else the one chosen for the whole perimeter. But a GNSS or a total station's method is
 * never declared for a vertex that nobody measured.
 */
function methodOf(vertex: DocumentVertex, givenMethod: string): string {
  const isMeasurement = givenMethod === '' || /^P[GT]/.test(givenMethod);
  const officeMethod = isMeasurement ? officeMethodOf(vertex) : undefined;
  return readMethod(vertex.positioningMethod) || (officeMethod ?? givenMethod);
}

/** Texts may be empty: then there is no such code. */
export interface VertexCodes {
  /** What the survey itself says of the vertex. */
  ownMethod: string;
  method: string;
  /** Whether the vertex still needs a method. One that nobody measured has the code of its kind, or none. */
  isMethodMissing: boolean;
  /** What the survey says of the side that begins here, unless another type was asked for. */
  ownType: string;
  type: string;
}

export interface SigefCodes {
  /** Chosen for the whole perimeter. */
  givenMethod: string;
  givenType: string;
  vertices: VertexCodes[];
}

/** What each vertex and side ends up with: its own code, else the one given for the whole perimeter. */
export function resolveSigefCodes(
  context: DocumentContext | undefined,
  provided: SigefData | undefined,
  typeBySide: readonly string[] = [],
): SigefCodes {
  const givenMethod = readMethod(provided?.metodoPosicionamento);
  const givenType = readType(provided?.tipoLimite);
  const describeCodes = (vertex: DocumentVertex, side: number): VertexCodes => {
    const method = methodOf(vertex, givenMethod);
    const askedType = readType(typeBySide[side]);
    const ownType = askedType ? '' : readType(context?.segments[side]?.boundaryType);
    return {
      ownMethod: readMethod(vertex.positioningMethod),
      method,
      isMethodMissing: !method && officeMethodOf(vertex) === undefined,
      ownType,
      type: askedType || ownType || givenType,
    };
  };
  return { givenMethod, givenType, vertices: context?.vertices.map(describeCodes) ?? [] };
}

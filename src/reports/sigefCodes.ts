import type { DocumentContext, DocumentVertex } from '../core/documentContext';
import { readPositioning } from '../core/positioningMethods';
import type { SigefData } from '../core/records';
import { sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../core/sigefSheet';
import { trimOrNone } from '../core/texts';
import { mayBeSurveyed, type VertexSource, vertexSourceOf } from '../core/vertexSources';

/** INCRA's codes for how a vertex was positioned and what kind of boundary begins there. */

/** The codes that most surveyors need, as a hint names them: INCRA's list has no words beside its codes. */
export const rtkMethods = 'PG6 para RTK com base própria, PG7 para RTK em rede';

/**
 * For vertices read from a satellite picture, and where a division's lines cross. For others that nobody measured no
 * code is known to be true.
 */
export const officeMethods: { [source in VertexSource]?: string } = { traced: 'PS4', divided: 'PA2' };

/** Sheets that were filled by hand say "la1" for LA1. What is no code stays as it was written, to be named to the user. */
function readCode(written: string | undefined, codes: readonly string[]): string | undefined {
  const text = trimOrNone(written);
  const code = text?.toUpperCase();
  return code && codes.includes(code) ? code : text;
}

export const readMethod = (written: string | undefined) => readCode(written, sigefPositioningMethodCodes);
export const readType = (written: string | undefined) => readCode(written, sigefBoundaryTypeCodes);

/** A code is absent where there is none. */
export interface VertexCodes {
  /** What the survey itself says of the vertex. */
  ownMethod?: string;
  method?: string;
  /** Whether the vertex still needs a method. One that nobody measured has the code of its kind, or none. */
  isMethodMissing: boolean;
  /** Of the side that begins here, where it has a type of its own. */
  ownType?: string;
  type?: string;
}

export interface SigefCodes {
  /** Chosen for the whole perimeter. */
  givenMethod?: string;
  givenType?: string;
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
    const ownMethod = readMethod(vertex.positioningMethod);
    const method = ownMethod ?? declareMethod(vertex, givenMethod);
    const ownType = readType(typeBySide[side]) ?? readType(context?.segments[side]?.boundaryType);
    return {
      ownMethod,
      method,
      isMethodMissing: !method && mayBeSurveyed(vertexSourceOf(vertex)),
      ownType,
      type: ownType ?? givenType,
    };
  };
  return { givenMethod, givenType, vertices: context?.vertices.map(describeCodes) ?? [] };
}

/** A receiver's or a total station's method is never declared for a vertex that nobody measured. */
function declareMethod(vertex: DocumentVertex, givenMethod: string | undefined): string | undefined {
  const source = vertexSourceOf(vertex);
  const isOfOffice = readPositioning(givenMethod) === 'office';
  return mayBeSurveyed(source) || isOfOffice ? givenMethod : officeMethods[source];
}

import type { DocumentContext, DocumentVertex } from '../../core/memorial/documentContext';
import type { SigefData } from '../../core/records';
import { readSigefCode, sigefBoundaryTypeCodes } from '../../core/survey/incraCodes';
import { findMethodCode, isOpenBase, readMethod } from '../../core/survey/positioningMethods';
import { mayBeSurveyed, vertexSourceOf } from '../../core/survey/vertexSources';

/** INCRA's codes for how a vertex was positioned and what kind of boundary begins there. */

/** Of sides along a river. */
export const riverType = 'LN1';

export const readType = (written: string | undefined) => readSigefCode(written, sigefBoundaryTypeCodes);

/** A code is absent where there is none. */
export interface VertexCodes {
  /** What the survey itself says of the vertex. */
  ownMethod?: string;
  method?: string;
  /** Whether a method has to be chosen for the vertex. One that nobody measured has the code of its kind, or none. */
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
    const method = findMethodCode(vertex, givenMethod);
    const ownType = readType(typeBySide[side]) ?? readType(context?.segments[side]?.boundaryType);
    return {
      ownMethod,
      method,
      isMethodMissing:
        !method && !givenMethod && mayBeSurveyed(vertexSourceOf(vertex)) && !isOpenBase(vertex),
      ownType,
      type: ownType ?? givenType,
    };
  };
  return { givenMethod, givenType, vertices: context?.vertices.map(describeCodes) ?? [] };
}

import type { DocumentContext } from '../../core/documentContext';
import {
  analyzeDocumentReadiness,
  findSystemIssues,
  type RequirementIssue,
} from '../../core/documentReadiness';
import { usualMethods } from '../../core/positioningMethods';
import type { SigefData } from '../../core/records';
import { sigefBoundaryTypeCodes, sigefMaxVertices, sigefPositioningMethodCodes } from '../../core/sigefSheet';
import {
  joinRequirements,
  type SigefRequirementsResult,
} from '../../documents/memorials/sigef/memorialSigefReadiness';
import { resolveSigefCodes, type SigefCodes, type VertexCodes } from './sigefCodes';

const documentId = 'planilha-sigef-ods';
const highestLongitude = 180;

export interface SheetIssue extends RequirementIssue {
  /** The vertex or side in question, where the reason doesn't name it. */
  lugar?: string;
}

export interface SideTypes {
  /** Boundary-type codes by side; each wins over what the survey says of its side. */
  tipoLimitePorSegmento?: readonly string[];
}

/** What the SIGEF spreadsheet can't do without, and what of it is missing or wrong. */
export function checkSigefOdsRequirements(
  context?: DocumentContext,
  provided?: SigefData,
  { tipoLimitePorSegmento: typeBySide }: SideTypes = {},
): SigefRequirementsResult {
  const codes = resolveSigefCodes(context, provided, typeBySide);
  // Where every vertex has a code, nothing is left to choose.
  const firstOfAll = (kind: 'method' | 'type') =>
    codes.vertices.every((vertex) => vertex[kind]) ? codes.vertices[0]?.[kind] : undefined;
  const analysis = analyzeDocumentReadiness({
    documentId,
    context,
    provided: {
      ...provided,
      metodoPosicionamento: codes.givenMethod ?? firstOfAll('method'),
      tipoLimite: codes.givenType ?? firstOfAll('type'),
    },
  });
  const nameVertex = (i: number) => context?.vertices[i]?.label ?? `P${i + 1}`;
  const issues = [
    ...findMethodIssues(codes, nameVertex),
    ...findTypeIssues(codes, nameVertex),
    ...findVertexIssues(context),
    ...findSystemIssues(context),
  ];
  return joinRequirements(analysis, issues);
}

function findInvalidCodes(
  values: readonly (string | undefined)[],
  validCodes: readonly string[],
  placeOf: (index: number) => Omit<SheetIssue, 'motivo'>,
): SheetIssue[] {
  return values.flatMap((value, i) =>
    value && !validCodes.includes(value)
      ? [{ ...placeOf(i), motivo: `código SIGEF inválido: "${value}"` }]
      : [],
  );
}

function findMethodIssues(
  { givenMethod, vertices }: SigefCodes,
  nameVertex: (index: number) => string,
): SheetIssue[] {
  const campo = 'metodoPosicionamento';
  const ownMethods = vertices.map(({ ownMethod }) => ownMethod);
  return [
    ...findInvalidCodes([givenMethod], sigefPositioningMethodCodes, () => ({ campo })),
    ...findInvalidCodes(ownMethods, sigefPositioningMethodCodes, (i) => ({
      campo: `${campo}[${i}]`,
      lugar: `vértice ${nameVertex(i)}`,
    })),
    ...(!givenMethod && isMethodToChoose(vertices)
      ? [{ campo, motivo: `obrigatório (código SIGEF, ex.: ${usualMethods})` }]
      : vertices.flatMap(({ isMethodMissing }, i) =>
          isMethodMissing
            ? [{ campo: `${campo}[${i}]`, motivo: `obrigatório para o vértice ${nameVertex(i)}` }]
            : [],
        )),
  ];
}

/** One choice settles all vertices, unless some have methods of their own: then each that lacks one is named. */
function isMethodToChoose(vertices: readonly VertexCodes[]): boolean {
  if (vertices.some(({ ownMethod }) => ownMethod)) return false;
  return vertices.length === 0 || vertices.some(({ isMethodMissing }) => isMethodMissing);
}

function findTypeIssues(
  { givenType, vertices }: SigefCodes,
  nameVertex: (index: number) => string,
): SheetIssue[] {
  const campo = 'tipoLimite';
  const placeOf = (i: number) => ({
    campo: `${campo}[${i}]`,
    lugar: `lado ${nameVertex(i)}–${nameVertex((i + 1) % vertices.length)}`,
  });
  const ownTypes = vertices.map(({ ownType }) => ownType);
  return [
    ...findInvalidCodes([givenType], sigefBoundaryTypeCodes, () => ({ campo })),
    ...findInvalidCodes(ownTypes, sigefBoundaryTypeCodes, placeOf),
  ];
}

function findVertexIssues(context: DocumentContext | undefined): RequirementIssue[] {
  if (!context) return [];
  const { vertices, coordSystem } = context;
  const issues: RequirementIssue[] = [];
  if (vertices.length < 3) {
    issues.push({ campo: 'vertices', motivo: 'mínimo de 3 vértices para fechar o perímetro' });
  }
  if (vertices.length > sigefMaxVertices) {
    issues.push({ campo: 'vertices', motivo: `o modelo comporta até ${sigefMaxVertices} vértices` });
  }
  // Metres declared as degrees would be a spreadsheet of places that don't exist.
  if (
    coordSystem.projection === 'GEO' &&
    vertices.some(({ e, lon }) => Math.abs(lon ?? e) > highestLongitude)
  ) {
    issues.push({
      campo: 'coordSystem',
      motivo: 'o levantamento está em metros, mas o sistema informado é geográfico',
    });
  }
  return issues;
}

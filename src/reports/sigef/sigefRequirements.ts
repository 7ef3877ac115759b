import { sigefMaxVertices } from '../../core/files/sigefSheet';
import type { DocumentContext } from '../../core/memorial/documentContext';
import {
  analyzeDocumentReadiness,
  findSystemIssues,
  type RequirementIssue,
} from '../../core/memorial/documentReadiness';
import type { SigefData } from '../../core/records';
import { sigefBoundaryTypeCodes, sigefPositioningMethodCodes } from '../../core/survey/incraCodes';
import { usualMethod } from '../../core/survey/positioningMethods';
import {
  checkMemorialSigefReadiness,
  joinRequirements,
  pickMemorialSigefData,
  type SigefRequirementsResult,
} from '../../documents/memorials/sigef/memorialSigefReadiness';
import { listPerimeterFaults } from '../../quality/perimeterValidation';
import { resolveSigefCodes, type SigefCodes, type VertexCodes } from './sigefCodes';
import { listSigefGaps } from './sigefRows';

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
      ? [{ campo, motivo: `obrigatório (código SIGEF, ex.: ${usualMethod})` }]
      : vertices.flatMap(({ isMethodMissing }, i) =>
          isMethodMissing
            ? [{ campo: `${campo}[${i}]`, motivo: `obrigatório para o vértice ${nameVertex(i)}` }]
            : [],
        )),
  ];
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

/** What stands in the package for a document that couldn't be made. */
export const pendingFiles = {
  sheet: 'PENDENCIAS-SIGEF.txt',
  memorial: 'PENDENCIAS-MEMORIAL-SIGEF.txt',
};

const sigefFieldLabels: Record<string, string> = {
  metodoPosicionamento: 'Método de posicionamento',
  tipoLimite: 'Tipo de limite',
  vertices: 'Vértices',
  coordSystem: 'Sistema de coordenadas',
};

export function describeSigefIssue({ campo, motivo, lugar }: SheetIssue): string {
  // "tipoLimite[2]" is the field of one side; reason or place say which.
  const field = campo.replace(/\[\d+\]$/, '');
  return `${sigefFieldLabels[field] ?? field}: ${motivo}${lugar ? ` (${lugar})` : ''}`;
}

/** What keeps a SIGEF document from being made, as the user reads it. */
export function listPendingItems(
  { faltando, issues }: SigefRequirementsResult,
  describeIssue: (issue: RequirementIssue) => string,
): string[] {
  // A field with an issue of its own is not listed as missing as well.
  const others = faltando.filter(({ key }) => !issues.some(({ campo }) => campo === key));
  return [...others.map(({ label }) => label), ...issues.map(describeIssue)];
}

/** Something that a document lacks, and the key of the field that it is filled in by, if it has one. */
export interface PendingItem {
  text: string;
  key?: string;
}

/** How far both SIGEF documents are, and what they lack, each thing once. */
export interface SigefState {
  isSheetReady: boolean;
  /** What SIGEF will miss in a sheet that can be made, or refuse in any. */
  gaps: string[];
  isMemorialReady: boolean;
  isPerimeterSound: boolean;
  missing: PendingItem[];
}

export function describeSigefState(context: DocumentContext, sigef: SigefData): SigefState {
  const sheet = checkSigefOdsRequirements(context, sigef);
  const memorial = checkMemorialSigefReadiness(context, pickMemorialSigefData(context, sigef));
  const faults = listPerimeterFaults(context);
  const gaps = sheet.pronto ? listSigefGaps(context, sigef) : faults;
  const missing = [
    ...sheet.issues.map((issue) => ({ key: issue.campo, text: describeSigefIssue(issue) })),
    ...memorial.issues.map(({ campo, motivo }) => ({ key: campo, text: motivo })),
    ...[...sheet.faltando, ...memorial.faltando].map(({ key, label }) => ({ key, text: label })),
  ];
  return {
    isSheetReady: sheet.pronto,
    gaps,
    isMemorialReady: memorial.pronto,
    isPerimeterSound: faults.length === 0,
    missing: [
      ...missing.filter(({ key }, i) => missing.findIndex((other) => other.key === key) === i),
      ...gaps.map((text) => ({ text })),
    ],
  };
}

/** What a package carries instead of the spreadsheet. */
export function buildSigefPendingText(items: readonly string[], error?: string): string {
  return [
    'PLANILHA SIGEF — PENDÊNCIAS',
    ...(error ? ['', `Erro ao gerar: ${error}`] : []),
    ...(items.length > 0
      ? ['', 'Campos faltantes ou inválidos:', ...items.map((item) => `  • ${item}`)]
      : []),
    '',
    'Complete os dados na seção "Planilha SIGEF ODS" na tela de Exportação e gere novamente.',
  ].join('\n');
}

import type { DocumentContext } from '../../core/documentContext';
import type { RequirementIssue } from '../../core/documentReadiness';
import type { SigefData } from '../../core/records';
import {
  checkMemorialSigefReadiness,
  pickMemorialSigefData,
  type SigefRequirementsResult,
} from '../../documents/memorials/sigef/memorialSigefReadiness';
import { listPerimeterFaults } from '../../quality/perimeterValidation';
import { checkSigefOdsRequirements, type SheetIssue } from './sigefRequirements';
import { listSigefGaps } from './sigefRows';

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

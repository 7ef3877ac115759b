import type { RequirementIssue } from '../core/documentReadiness';
import type { SigefRequirementsResult } from '../documents/memorialSigefReadiness';
import type { SheetIssue } from './sigefRequirements';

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

import type { MemorialModel, PropertyInfo } from '../core/records';
import type { RequirementIssue, SigefRequirementsResult } from '../documents/memorialSigefReadiness';
import type { PlanThemeKey } from '../print/planThemes';

/** The designs of the Memorial Premium, the first one chosen at first. */
export const memorialPremiumTemplates: readonly { key: PlanThemeKey; label: string }[] = [
  { key: 'B', label: 'Engenharia' },
  { key: 'A', label: 'Cartório/INCRA' },
  { key: 'C', label: 'Perícia' },
];

const sigefFieldLabels: Record<string, string> = {
  metodoPosicionamento: 'Método de posicionamento',
  tipoLimite: 'Tipo de limite',
  vertices: 'Vértices',
  coordSystem: 'Sistema de coordenadas',
};

export function describeSigefIssue({ campo, motivo }: RequirementIssue): string {
  // "tipoLimite[2]" names one vertex of many, which the reason names too.
  const field = campo.replace(/\[\d+\]$/, '');
  return `${sigefFieldLabels[field] ?? field}: ${motivo}`;
}

/** What keeps a SIGEF document from being made, as the user reads it. */
export function listPendingItems(
  { faltando, issues }: SigefRequirementsResult,
  describeIssue: (issue: RequirementIssue) => string,
): string[] {
  return [...faltando.map(({ label }) => label), ...issues.map(describeIssue)];
}

/** Changes with every fact that a signer vouches for; a signature given for another one no longer holds. */
export function computeSignatureFingerprint(
  { area, perimeter, vertices }: MemorialModel,
  { proprietario, matricula, tecnico, crea, art }: PropertyInfo,
): string {
  const texts = [proprietario, matricula, tecnico, crea, art].map((text) => text ?? '');
  const positions = vertices.map(({ e, n, h }) => [e, n, h].map((metres) => metres.toFixed(3)).join(','));
  return [...texts, area.toFixed(4), perimeter.toFixed(4), vertices.length, positions.join('|')].join('§');
}

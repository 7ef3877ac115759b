import { joinWords, trimOrEmpty } from '../core/format';
import { fixedSolution, isBaseStation, isUnknownSolution, pointHasGnssData } from '../core/gnssSolution';
import type { MemorialModel, PropertyInfo, SurveyPoint } from '../core/records';
import { listVertexSources } from '../core/vertexSources';
import type { RequirementIssue, SigefRequirementsResult } from '../documents/memorialSigefReadiness';
import type { PlanThemeKey } from '../print/planThemes';
import { officeMethods } from './sigefOds';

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

/** As registries write it, with or without its marks. */
const registryCode = /^\d{2}\.?\d{3}-?\d{1,2}$/;

/** Says how a registry's code looks while what stands in its field is none. */
export function describeRegistryCode(cns: string | undefined): string | undefined {
  const code = trimOrEmpty(cns);
  return code && !registryCode.test(code) ? 'O CNS só tem números, como 06.386-4.' : undefined;
}

const officeVertices = [
  { source: 'traced', made: 'traçados sobre imagem', method: 'sensores orbitais' },
  { source: 'divided', made: 'calculados na divisão', method: 'interseção de retas' },
] as const;

/** What whoever chooses one positioning method for all vertices should know of them. */
export function describePositioning(vertices: readonly Omit<SurveyPoint, 'id'>[]): string | undefined {
  const own = new Set(vertices.map((vertex) => trimOrEmpty(vertex.positioningMethod)).filter(Boolean));
  if (own.size > 0) {
    const methods = own.size === 1 ? 'vale o método' : 'valem os métodos';
    return `Na planilha ${methods} que o arquivo traz: ${joinWords([...own])}.`;
  }
  const sources = listVertexSources(vertices);
  const notes = officeVertices
    .filter(({ source }) => sources.includes(source))
    .map(
      ({ source, made, method }) =>
        `Vértices ${made} não foram medidos: no lugar de PG ou PT, levam ${officeMethods[source]} (${method}) na planilha.`,
    );
  if (sources.includes('walked')) {
    notes.push(
      'O SIGEF não tem método para vértices obtidos com o GPS de um celular: meça-os com um receptor GNSS.',
    );
  }
  if (notes.length > 0) return notes.join(' ');
  const solved = vertices.filter(
    (vertex) => pointHasGnssData(vertex) && !isBaseStation(vertex) && !isUnknownSolution(vertex),
  );
  const solutions = new Set(solved.map(({ solution }) => solution.trim()));
  if (solutions.size === 1 && solutions.has(fixedSolution))
    return 'Detectado: RTK/PPK (solução Fixo) — ex.: PG3';
  if (solutions.size === 0) return undefined;
  return `Detectado: ${solutions.size === 1 ? 'solução' : 'soluções'} ${[...solutions].join(', ')}`;
}

/** What keeps a SIGEF document from being made, as the user reads it. */
export function listPendingItems(
  { faltando, issues }: SigefRequirementsResult,
  describeIssue: (issue: RequirementIssue) => string,
): string[] {
  // What an issue tells more closely is not missing twice.
  const others = faltando.filter(({ key }) => !issues.some(({ campo }) => campo === key));
  return [...others.map(({ label }) => label), ...issues.map(describeIssue)];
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

import { formatDecimal } from '../core/format';
import { hasWeakSolution, isFixedSolution, pointHasGnssData } from '../core/gnssSolution';
import type { SurveyPoint } from '../core/records';
import { readPositioning } from '../core/sigefSheet';
import { listFirst } from '../core/texts';
import type { ValidationCheck } from './perimeterValidation';

/** Largest horizontal RMS in metres that INCRA accepts: on a built boundary, a natural one, and one out of reach. */
const artificialLimitPrecision = 0.5;
const naturalLimitPrecision = 3;
const unreachableLimitPrecision = 7.5;
const artificialLimit = `${formatDecimal(artificialLimitPrecision, 2)} m`;
const naturalLimit = `${formatDecimal(naturalLimitPrecision, 2)} m`;
const unreachableLimit = `${formatDecimal(unreachableLimitPrecision, 2)} m`;
const listedVertices = 5;

export type MeasuredVertex = Omit<SurveyPoint, 'id'>;

interface RatedVertex extends MeasuredVertex {
  /** Horizontal, in metres; 0 where the survey doesn't tell it. */
  rms: number;
}

/** Whether the vertices are as precise as INCRA wants them; undefined where the survey tells no precision. */
export function checkPrecision(vertices: readonly MeasuredVertex[]): ValidationCheck | undefined {
  const check = { id: 'gnss', label: 'Precisão posicional (INCRA)' } as const;
  const rated = vertices.map((vertex): RatedVertex => ({ ...vertex, rms: measureHorizontalRms(vertex) }));
  const precise = rated.filter(({ rms }) => rms > 0);
  if (precise.length === 0) return undefined;
  // A float solution is one to review also where the receiver kept its precision to itself.
  const measured = rated.filter((vertex) => vertex.rms > 0 || pointHasGnssData(vertex));
  const flagged = measured.filter(
    (vertex) => vertex.rms > artificialLimitPrecision || hasWeakSolution(vertex),
  );
  if (flagged.length === 0) {
    const areFixed = precise.length === measured.length && measured.every(isFixedSolution);
    return { ...check, status: 'ok', detail: describeGoodVertices(precise.length, areFixed) };
  }
  return {
    ...check,
    status: flagged.some((vertex) => vertex.rms > findLastLimit(vertex)) ? 'error' : 'warn',
    detail: describeFlaggedVertices(flagged),
    reviewCount: flagged.length,
  };
}

/** INCRA's limits are for both axes together, and `hrms` may be that of the worse one alone. */
const measureHorizontalRms = ({ hrms, sigmaE = 0, sigmaN = 0 }: MeasuredVertex) =>
  Math.max(hrms, Math.hypot(sigmaE, sigmaN));

/** Nobody stood at a vertex that was found in the office, so its boundary may be one that can't be reached. */
const mayBeOutOfReach = ({ positioningMethod }: MeasuredVertex) =>
  readPositioning(positioningMethod) === 'office';

/** Beyond it INCRA accepts the vertex on no boundary. */
const findLastLimit = (vertex: MeasuredVertex) =>
  mayBeOutOfReach(vertex) ? unreachableLimitPrecision : naturalLimitPrecision;

/** To the centimetre, or as finely as it takes to show that a limit is exceeded. */
function formatRms(metres: number): string {
  const limits = [artificialLimitPrecision, naturalLimitPrecision, unreachableLimitPrecision];
  const tells = (decimals: number) =>
    limits.every((limit) => metres <= limit || Number(metres.toFixed(decimals)) > limit);
  return `${formatDecimal(metres, [2, 3, 4].find(tells) ?? 5)} m`;
}

function describeFlaggedVertices(vertices: readonly RatedVertex[]): string {
  const texts = vertices.map((vertex) => {
    const facts = [vertex.rms > 0 && formatRms(vertex.rms), hasWeakSolution(vertex) && vertex.solution];
    return `${vertex.name} (${facts.filter(Boolean).join(', ')})`;
  });
  const unreachable = vertices.some(mayBeOutOfReach) ? `, inacessível ≤ ${unreachableLimit}` : '';
  return `${vertices.length} vértice(s) acima de ${artificialLimit} ou sem solução Fixo: ${listFirst(texts, listedVertices)}. Limite artificial ≤ ${artificialLimit} (natural ≤ ${naturalLimit}${unreachable}) — rever antes do SIGEF.`;
}

function describeGoodVertices(count: number, areFixed: boolean): string {
  if (count === 1) {
    return areFixed
      ? `O único vértice medido tem solução Fixo e RMS ≤ ${artificialLimit}.`
      : `O único vértice com precisão informada tem RMS ≤ ${artificialLimit}.`;
  }
  return areFixed
    ? `Todos os ${count} vértices medidos com solução Fixo e RMS ≤ ${artificialLimit}.`
    : `Todos os ${count} vértices com precisão informada têm RMS ≤ ${artificialLimit}.`;
}

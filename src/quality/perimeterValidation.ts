import { countOf, formatCentimetres, formatDecimal } from '../core/format/format';
import { computeSideDistance } from '../core/geometry/ringGeometry';
import type { MemorialModel, SurveyPoint } from '../core/records';
import { hasWeakSolution, isFixedSolution, pointHasGnssData } from '../core/survey/gnssSolution';
import { readPositioning } from '../core/survey/incraCodes';
import { describeVertexSources, isWhollyMeasured } from '../core/survey/vertexSources';
import { listFirst } from '../core/texts';
import { findCrossedSides, findFirstCoincidentPairs } from './ringFaults';

export type ValidationStatus = 'ok' | 'warn' | 'error';

export interface ValidationCheck {
  id: 'min' | 'self' | 'dup' | 'gnss' | 'area' | 'source';
  label: string;
  status: ValidationStatus;
  detail: string;
  /** Of how many vertices it asks for a review, where it looks at each by itself. */
  reviewCount?: number;
}

export interface PerimeterValidation {
  checks: ValidationCheck[];
  /** The worst status of the checks. */
  overall: ValidationStatus;
}

/** The ring of a memorial's model, or of a document's context. */
interface Perimeter extends Pick<MemorialModel, 'area' | 'perimeter'> {
  vertices: readonly MeasuredVertex[];
}

const listedPairs = 4;

/** Looks for what makes SIGEF refuse a perimeter. It advises and blocks nothing. */
export function validatePerimeter(polygon: Perimeter): PerimeterValidation {
  const { length } = polygon.vertices;
  if (length < 3) {
    const detail = `Apenas ${length} vértice(s) — um polígono precisa de ao menos 3.`;
    return { checks: [{ id: 'min', label: 'Vértices', status: 'error', detail }], overall: 'error' };
  }
  const vertices = polygon.vertices.map((vertex, i) => ({
    ...vertex,
    name: formatVertexNameOrIndex(i, vertex),
  }));
  const checks = [
    { id: 'min', label: 'Vértices', status: 'ok', detail: `${length} vértices.` } as const,
    checkCrossings(vertices),
    checkCoincidentVertices(vertices),
    checkPrecision(vertices),
    checkArea(polygon),
    checkSource(vertices),
  ].filter((check) => check !== undefined);
  const worst = (['error', 'warn'] as const).find((wanted) => checks.some(({ status }) => status === wanted));
  return { checks, overall: worst ?? 'ok' };
}

/** What is wrong with the perimeter itself, for whoever is about to hand over a document of it. */
export const listPerimeterFaults = (polygon: Perimeter): string[] =>
  validatePerimeter(polygon)
    .checks.filter(({ id, status }) => status !== 'ok' && id !== 'source')
    .map(({ detail }) => detail.replace(/\.$/, ''));

/** The survey's own name of the vertex: the labels of the documents may differ. */
function formatVertexNameOrIndex(index: number, vertex: MeasuredVertex): string {
  return vertex.name || `P${index + 1}`;
}

function checkCrossings(vertices: readonly MeasuredVertex[]): ValidationCheck {
  const check = { id: 'self', label: 'Auto-interseção' } as const;
  const crossing = findCrossedSides(vertices);
  if (!crossing) return { ...check, status: 'ok', detail: 'Perímetro sem cruzamentos.' };
  const [one, other] = crossing.map((side) => side.map(({ name }) => name).join('–'));
  const detail = `O perímetro se cruza entre os lados ${one} e ${other}. Reordene os vértices.`;
  return { ...check, status: 'error', detail };
}

function checkCoincidentVertices(vertices: readonly MeasuredVertex[]): ValidationCheck {
  const check = { id: 'dup', label: 'Vértices coincidentes' } as const;
  const pairs = findFirstCoincidentPairs(vertices, listedPairs + 1);
  if (pairs.length === 0) return { ...check, status: 'ok', detail: 'Sem vértices duplicados.' };
  const texts = pairs.map(([i, j]) => {
    const [one, other] = [vertices[i]!, vertices[j]!];
    return `${one.name}=${other.name} (${formatCentimetres(computeSideDistance(one, other))})`;
  });
  const detail = `Vértices praticamente no mesmo ponto: ${listFirst(texts, listedPairs)}. Desmarque as duplicatas na etapa "Selecionar".`;
  return { ...check, status: 'error', detail };
}

function checkArea({ area, perimeter }: Perimeter): ValidationCheck | undefined {
  if (area > 0 && perimeter > 0) return undefined;
  const detail = 'Área ou perímetro inválido (geometria degenerada).';
  return { id: 'area', label: 'Área/perímetro', status: 'error', detail };
}

/**
 * SIGEF certifies what was measured, however sound the ring is, and what was computed if its sheet says how and how
 * precisely.
 */
function checkSource(vertices: readonly MeasuredVertex[]): ValidationCheck | undefined {
  const isTold = ({ positioningMethod, hrms }: MeasuredVertex) =>
    readPositioning(positioningMethod) !== undefined && hrms > 0;
  const untold = vertices.filter((vertex) => !isTold(vertex));
  if (untold.length === 0 || isWhollyMeasured(untold)) return undefined;
  const detail = `Coordenadas ${describeVertexSources(vertices)}. O SIGEF pede o método e a precisão da medição de cada vértice.`;
  return { id: 'source', label: 'Medição dos vértices', status: 'warn', detail };
}

/** The verdict on the ring alone, and what it leaves open. */
export function describeValidation({ checks }: PerimeterValidation): string {
  const ofRing = checks.filter(({ id }) => id !== 'source');
  const errors = ofRing.filter(({ status }) => status === 'error').length;
  const warnings = ofRing
    .filter(({ status }) => status === 'warn')
    .reduce((sum, { reviewCount = 1 }) => sum + reviewCount, 0);
  if (errors > 0) {
    const toReview = warnings > 0 ? ` · ${warnings} a revisar` : '';
    return `${countOf(errors, 'problema')} a corrigir${toReview}`;
  }
  if (warnings > 0) return `${countOf(warnings, 'ponto')} a revisar antes do SIGEF`;
  const hasPrecision = checks.some(({ id }) => id === 'gnss');
  const isUnmeasured = checks.some(({ id }) => id === 'source');
  if (isUnmeasured) {
    return `Geometria correta · ${hasPrecision ? 'parte dos vértices sem medição' : 'sem dados da medição'}`;
  }
  return hasPrecision ? 'Geometria correta' : 'Geometria correta · precisão não informada';
}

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

function describeFlaggedVertices(vertices: readonly RatedVertex[]): string {
  const texts = vertices.map((vertex) => {
    const facts = [vertex.rms > 0 && formatRms(vertex.rms), hasWeakSolution(vertex) && vertex.solution];
    return `${vertex.name} (${facts.filter(Boolean).join(', ')})`;
  });
  const unreachable = vertices.some(mayBeOutOfReach) ? `, inacessível ≤ ${unreachableLimit}` : '';
  return `${vertices.length} vértice(s) acima de ${artificialLimit} ou sem solução Fixo: ${listFirst(texts, listedVertices)}. Limite artificial ≤ ${artificialLimit} (natural ≤ ${naturalLimit}${unreachable}) — rever antes do SIGEF.`;
}

/** To the centimetre, or as finely as it takes to show that a limit is exceeded. */
function formatRms(metres: number): string {
  const limits = [artificialLimitPrecision, naturalLimitPrecision, unreachableLimitPrecision];
  const tells = (decimals: number) =>
    limits.every((limit) => metres <= limit || Number(metres.toFixed(decimals)) > limit);
  return `${formatDecimal(metres, [2, 3, 4].find(tells) ?? 5)} m`;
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

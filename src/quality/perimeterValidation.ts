import { describeVertexSources } from '../core/describeVertexSources';
import { countOf, formatCentimetres } from '../core/format';
import type { MemorialModel } from '../core/records';
import { computeSideDistance } from '../core/ringGeometry';
import { readPositioning } from '../core/sigefSheet';
import { listFirst } from '../core/texts';
import { isWhollyMeasured } from '../core/vertexSources';
import { findCrossedSides, findFirstCoincidentPairs } from './ringFaults';
import { checkPrecision, type MeasuredVertex } from './vertexPrecision';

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

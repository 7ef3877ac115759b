import { formatDecimal, isNonBlank, missingMark } from './format';
import { pointHasGnssData } from './gnssSolution';
import type { SurveyPoint } from './records';

/**
 * How a vertex came about. "file" is a point of an imported file that says nothing of how it was measured, "walked" a
 * corner taken with the phone's own receiver, "divided" one that a division of a larger tract computed.
 */
export type VertexSource = 'measured' | 'file' | 'typed' | 'walked' | 'traced' | 'registry' | 'divided';

type Sourced = Pick<SurveyPoint, 'solution' | 'pdop' | 'hrms' | 'vrms' | 'positioningMethod' | 'source'>;

/** Only what a receiver or the surveyor's file says of the measurement makes a vertex a measured one. */
export function vertexSourceOf(point: Sourced): VertexSource {
  if (pointHasGnssData(point) || isNonBlank(point.positioningMethod)) return 'measured';
  return point.source ?? 'file';
}

/** The different ways in which the vertices came about, the commonest first. */
export function listVertexSources(points: readonly Sourced[]): VertexSource[] {
  const counts = new Map<VertexSource, number>();
  for (const point of points) {
    const source = vertexSourceOf(point);
    counts.set(source, (counts.get(source) ?? 0) + 1);
  }
  return [...counts].sort(([, a], [, b]) => b - a).map(([source]) => source);
}

export function isWhollyMeasured(points: readonly Sourced[]): boolean {
  return points.length > 0 && points.every((point) => vertexSourceOf(point) === 'measured');
}

type Heighted = Sourced & Pick<SurveyPoint, 'h'>;

/** Ground at sea level can be measured; a height of 0 that nobody measured is none. */
export function isHeightKnown(point: Heighted): boolean {
  return point.h !== 0 || vertexSourceOf(point) === 'measured';
}

export function formatHeight(point: Heighted): string {
  return isHeightKnown(point) ? formatDecimal(point.h, 3) : missingMark;
}

/** Completes "As coordenadas foram …". */
const howObtained: Record<VertexSource, string> = {
  measured: 'obtidas por levantamento georreferenciado',
  file: 'importadas de arquivo fornecido pelo responsável técnico',
  typed: 'informadas pelo responsável técnico',
  walked: 'obtidas com o GPS de um celular, sem precisão topográfica',
  traced: 'traçadas sobre imagem de satélite, sem medição em campo',
  registry: 'copiadas de uma base pública, sem medição em campo',
  divided: 'calculadas na divisão de uma área maior, sem medição em campo',
};

/** What the technician brings in a file or types may come from a survey; what was traced, copied or computed doesn't. */
export function maySpeakOfSurvey(points: readonly Sourced[]): boolean {
  return points.every((point) => ['measured', 'file', 'typed'].includes(vertexSourceOf(point)));
}

export const isVertexSource = (value: unknown): value is VertexSource =>
  typeof value === 'string' && Object.hasOwn(howObtained, value);

/** "obtidas por levantamento georreferenciado": completes "As coordenadas foram …", each source once. */
export function describeVertexSources(points: readonly Sourced[]): string {
  const phrases = listVertexSources(points).map((source) => howObtained[source]);
  if (phrases.length < 2) return phrases[0] ?? '';
  return `em parte ${phrases.join('; em parte ')}`;
}

/** Over a plan: ground that nobody measured for it is not a topographic survey's. */
export function titlePlan(points: readonly Sourced[]): string {
  return maySpeakOfSurvey(points) ? 'PLANTA TOPOGRÁFICA GEORREFERENCIADA' : 'PLANTA DO IMÓVEL';
}

/** A sentence with a blank after it for ground without a survey, else nothing. */
export function warnOfUnmeasuredGround(points: readonly Sourced[]): string {
  return maySpeakOfSurvey(points) ? '' : `Coordenadas ${describeVertexSources(points)}. `;
}

/** What a memorial declares above the signature. */
export function declareVertexSources(points: readonly Sourced[]): string {
  return isWhollyMeasured(points)
    ? 'Declaro que as informações deste memorial — coordenadas, azimutes, distâncias e confrontações — foram obtidas por levantamento georreferenciado do imóvel acima identificado.'
    : `As coordenadas deste memorial foram ${describeVertexSources(points)}. Azimutes, distâncias, área e perímetro foram calculados a partir delas.`;
}

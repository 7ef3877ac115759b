import { pointHasGnssData } from './gnssSolution';
import { groupBy } from './groupBy';
import type { SurveyPoint } from './records';
import { isNonBlank, joinWords } from './texts';

/**
 * How a vertex came about. "file" is a point of an imported file that says nothing of how it was measured, "walked" a
 * corner taken with the phone's own receiver, "divided" one that a division of a larger tract computed, "computed" one
 * constructed from others in a drawing.
 */
export type VertexSource =
  'measured' | 'file' | 'typed' | 'walked' | 'traced' | 'registry' | 'divided' | 'computed';

export type Sourced = Pick<
  SurveyPoint,
  'solution' | 'pdop' | 'hrms' | 'vrms' | 'positioningMethod' | 'source'
>;

/** SIGEF's codes for what was computed, or read from pictures and maps. */
const officeMethod = /^\s*P[ABS]\d/i;

/** Only what a receiver or the surveyor's file says of the measurement makes a vertex a measured one. */
export function vertexSourceOf(point: Sourced): VertexSource {
  const { positioningMethod: method } = point;
  if (pointHasGnssData(point) || (isNonBlank(method) && !officeMethod.test(method))) return 'measured';
  return point.source ?? 'file';
}

/** The different ways in which the vertices came about, the commonest first. */
export function listVertexSources(points: readonly Sourced[]): VertexSource[] {
  return rankSources(points.map(vertexSourceOf));
}

function rankSources(sources: readonly VertexSource[]): VertexSource[] {
  const counts = new Map<VertexSource, number>();
  for (const source of sources) counts.set(source, (counts.get(source) ?? 0) + 1);
  return [...counts].sort(([, a], [, b]) => b - a).map(([source]) => source);
}

export function isWhollyMeasured(points: readonly Sourced[]): boolean {
  return points.length > 0 && points.every((point) => vertexSourceOf(point) === 'measured');
}

const givenByTechnician = 'fornecidas pelo responsável técnico';

/**
 * Completes "As coordenadas foram …". A file without quality data may hold the most careful survey: the sentence neither
 * claims one nor calls it in question. Nor does it deny a measurement that a registry's parcel or a lot's corner may have.
 */
const howObtained: Record<VertexSource, string> = {
  measured: 'obtidas por levantamento georreferenciado',
  file: givenByTechnician,
  typed: givenByTechnician,
  walked: 'obtidas com o GPS de um celular, sem precisão topográfica',
  traced: 'traçadas sobre imagem de satélite, sem medição em campo',
  registry: 'copiadas de uma base pública, sem nova medição em campo',
  divided: 'calculadas na divisão de uma área maior',
  computed: 'calculadas a partir de outras linhas do desenho',
};

/** What an outline is in two or three words: alone, and beside others. A column of a file holds 40 letters. */
const outlineKinds: Record<VertexSource, readonly [alone: string, beside: string]> = {
  measured: ['Levantamento em campo', 'levantamento'],
  file: ['Arquivo importado', 'arquivo'],
  typed: ['Coordenadas digitadas', 'digitado'],
  walked: ['Percurso com GPS de celular', 'GPS de celular'],
  traced: ['Desenho manual por satélite', 'satélite'],
  registry: ['Cópia de base pública', 'base pública'],
  divided: ['Divisão de uma área maior', 'divisão'],
  computed: ['Construção sobre o desenho', 'construção'],
};

/** Given how each of its vertices came about. */
export function nameOutline(sources: readonly VertexSource[]): string {
  const kinds = rankSources(sources).map((source) => outlineKinds[source]);
  return kinds.length === 1 ? kinds[0]![0] : `Misto: ${kinds.map(([, beside]) => beside).join(', ')}`;
}

/** What the technician brings in a file or types may come from a survey; what was traced, copied or computed doesn't. */
export const isSurveyors = (source: VertexSource) => ['measured', 'file', 'typed'].includes(source);

export function maySpeakOfSurvey(points: readonly Sourced[]): boolean {
  return points.every((point) => isSurveyors(vertexSourceOf(point)));
}

export const isVertexSource = (value: unknown): value is VertexSource =>
  typeof value === 'string' && Object.hasOwn(howObtained, value);

/** With more names than this nobody reads the sentence. */
const mostNamed = 12;

/**
 * "obtidas por levantamento georreferenciado": completes "As coordenadas foram …". Given the vertices' names it tells
 * which of them came about otherwise than the most.
 */
export function describeVertexSources(points: readonly Sourced[], names?: readonly string[]): string {
  return describeSources(points.map(vertexSourceOf), names);
}

function describeSources(sources: readonly VertexSource[], names?: readonly string[]): string {
  const phrases = sources.map((source) => howObtained[source]);
  const indicesOf = groupBy([...phrases.keys()], (index) => phrases[index]!);
  const [most, ...others] = [...indicesOf].sort(([, a], [, b]) => b.length - a.length);
  if (!most || others.length === 0) return most?.[0] ?? '';
  const exceptions = others.map(([phrase, indices]) => ({
    phrase,
    named: names ? nameRuns(indices, names) : [],
    of: indices.length === 1 ? 'as do vértice' : 'as dos vértices',
  }));
  if (!names || exceptions.flatMap(({ named }) => named).length > mostNamed) {
    return joinWords([most, ...others].map(([phrase]) => `em parte ${phrase}`));
  }
  return [most[0], ...exceptions.map(({ phrase, named, of }) => `${of} ${joinWords(named)}, ${phrase}`)].join(
    '; ',
  );
}

/** "P3", "P7 a P12": vertices that follow each other as one. */
function nameRuns(indices: readonly number[], names: readonly string[]): string[] {
  const runs: number[][] = [];
  for (const index of indices) {
    const run = runs.at(-1);
    if (run?.at(-1) === index - 1) run.push(index);
    else runs.push([index]);
  }
  return runs.flatMap((run) => {
    const named = run.map((index) => names[index]!);
    return named.length < 3 ? named : `${named[0]} a ${named.at(-1)}`;
  });
}

/** A sentence with a blank after it for ground without a survey, else nothing. */
export function warnOfUnmeasuredGround(points: readonly Sourced[]): string {
  return warnOfUnsurveyedSources(points.map(vertexSourceOf));
}

/** The same for corners of which only this is known. */
export function warnOfUnsurveyedSources(sources: readonly VertexSource[]): string {
  return sources.every(isSurveyors) ? '' : `Coordenadas ${describeSources(sources)}. `;
}

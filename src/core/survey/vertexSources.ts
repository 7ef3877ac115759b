import { groupByCommonest } from '../lists';
import type { SurveyPoint, VertexSource } from '../records';
import { joinWords } from '../texts';
import { pointHasGnssData } from './gnssSolution';
import { readPositioning } from './incraCodes';

export type Sourced = Pick<
  SurveyPoint,
  'solution' | 'pdop' | 'hrms' | 'vrms' | 'positioningMethod' | 'source'
>;

/**
 * Only what a receiver or the surveyor's file says of the measurement makes a vertex a measured one. Of methods only
 * SIGEF's codes count: any other word may also mean that it was copied from a map.
 */
export function vertexSourceOf(point: Sourced): VertexSource {
  const positioning = readPositioning(point.positioningMethod);
  const isMeasured = pointHasGnssData(point) || (positioning !== undefined && positioning !== 'office');
  return isMeasured ? 'measured' : (point.source ?? 'file');
}

/** The different ways in which the vertices came about, the commonest first. */
export function listVertexSources(points: readonly Sourced[]): VertexSource[] {
  return groupByCommonest(points, vertexSourceOf).map(([source]) => source);
}

export function isWhollyMeasured(points: readonly Sourced[]): boolean {
  return points.length > 0 && points.every((point) => vertexSourceOf(point) === 'measured');
}

/** What the technician brings in a file or types may come from a survey; what was traced, copied or computed doesn't. */
export const mayBeSurveyed = (source: VertexSource) => ['measured', 'file', 'typed'].includes(source);

export function maySpeakOfSurvey(points: readonly Sourced[]): boolean {
  return points.every((point) => mayBeSurveyed(vertexSourceOf(point)));
}

interface SourceWords {
  /**
   * Completes "As coordenadas foram …". A file without quality data may hold the most careful survey: the sentence
   * neither claims one nor calls it in question. Nor does it deny a measurement that a registry's parcel or a lot's
   * corner may have.
   */
  obtained: string;
  /** What an outline of such vertices is. A column of a file holds 40 letters. */
  outline: string;
  /** The same in a word or two, beside others. */
  short: string;
}

const wordsOf: Record<VertexSource, SourceWords> = {
  measured: {
    obtained: 'obtidas por levantamento georreferenciado',
    outline: 'Levantamento em campo',
    short: 'levantamento',
  },
  file: {
    obtained: 'fornecidas pelo responsável técnico',
    outline: 'Arquivo importado',
    short: 'arquivo',
  },
  typed: {
    obtained: 'fornecidas pelo responsável técnico',
    outline: 'Coordenadas digitadas',
    short: 'digitado',
  },
  walked: {
    obtained: 'obtidas com o GPS de um celular, sem precisão topográfica',
    outline: 'Percurso com GPS de celular',
    short: 'GPS de celular',
  },
  traced: {
    obtained: 'traçadas sobre imagem de satélite, sem medição em campo',
    outline: 'Desenho manual por satélite',
    short: 'satélite',
  },
  registry: {
    obtained: 'copiadas de uma base pública, sem nova medição em campo',
    outline: 'Cópia de base pública',
    short: 'base pública',
  },
  divided: {
    obtained: 'calculadas na divisão de uma área maior',
    outline: 'Divisão de uma área maior',
    short: 'divisão',
  },
  computed: {
    obtained: 'calculadas a partir de outras linhas do desenho',
    outline: 'Construção sobre o desenho',
    short: 'construção',
  },
  sketched: {
    obtained: 'desenhadas pelo responsável técnico, sem medição em campo',
    outline: 'Desenho sem medição em campo',
    short: 'desenho',
  },
};

/** What an outline is, given how each of its vertices came about. */
export function nameOutline(sources: readonly VertexSource[]): string {
  const [first, ...others] = groupByCommonest(sources, (source) => wordsOf[source]).map(([words]) => words);
  if (!first) return '';
  return others.length === 0
    ? first.outline
    : `Misto: ${[first, ...others].map(({ short }) => short).join(', ')}`;
}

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
  const phrases = sources.map((source) => wordsOf[source].obtained);
  const groups = groupByCommonest([...phrases.keys()], (index) => phrases[index]!);
  const [usual, ...exceptions] = groups.map(([phrase, indices]) => ({
    phrase,
    of: indices.length === 1 ? 'as do vértice' : 'as dos vértices',
    named: names ? nameRuns(indices, names) : [],
  }));
  if (!usual || exceptions.length === 0) return usual?.phrase ?? '';
  if (!names || exceptions.flatMap(({ named }) => named).length > mostNamed) {
    return joinWords([usual, ...exceptions].map(({ phrase }) => `em parte ${phrase}`));
  }
  const told = exceptions.map(({ phrase, of, named }) => `${of} ${joinWords(named)}, ${phrase}`);
  return [usual.phrase, ...told].join('; ');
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
  return sources.every(mayBeSurveyed) ? '' : `Coordenadas ${describeSources(sources)}. `;
}

import { pointHasGnssData } from './gnssSolution';
import { groupBy } from './groupBy';
import { readPositioning } from './positioningMethods';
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

/** Only what a receiver or the surveyor's file says of the measurement makes a vertex a measured one. */
export function vertexSourceOf(point: Sourced): VertexSource {
  const { positioningMethod: method } = point;
  if (pointHasGnssData(point) || (isNonBlank(method) && readPositioning(method) !== 'office'))
    return 'measured';
  return point.source ?? 'file';
}

/** The different ways in which the vertices came about, the commonest first. */
export function listVertexSources(points: readonly Sourced[]): VertexSource[] {
  return rankSources(points.map(vertexSourceOf));
}

const rankSources = (sources: readonly VertexSource[]) =>
  groupByCommonest(sources, (source) => source).map(([source]) => source);

/** The largest group first. */
const groupByCommonest = <Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key) =>
  [...groupBy(items, keyOf)].sort(([, a], [, b]) => b.length - a.length);

export function isWhollyMeasured(points: readonly Sourced[]): boolean {
  return points.length > 0 && points.every((point) => vertexSourceOf(point) === 'measured');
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
};

/** Given how each of its vertices came about. */
export function nameOutline(sources: readonly VertexSource[]): string {
  const kinds = rankSources(sources).map((source) => wordsOf[source]);
  const [first, second] = kinds;
  return first && !second ? first.outline : `Misto: ${kinds.map(({ short }) => short).join(', ')}`;
}

/** What the technician brings in a file or types may come from a survey; what was traced, copied or computed doesn't. */
export const isSurveyors = (source: VertexSource) => ['measured', 'file', 'typed'].includes(source);

export function maySpeakOfSurvey(points: readonly Sourced[]): boolean {
  return points.every((point) => isSurveyors(vertexSourceOf(point)));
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
  const [most, ...others] = groupByCommonest([...phrases.keys()], (index) => phrases[index]!);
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

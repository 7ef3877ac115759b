import type { SurveyPoint, VertexSource } from '../records';
import { isNonBlank, joinWords } from '../texts';
import { isBaseStation, isFixedSolution, pointHasGnssData } from './gnssSolution';
import { readPositioning, readSigefCode, sigefPositioningMethodCodes } from './incraCodes';
import { describeVertexSources, mayBeSurveyed, maySpeakOfSurvey, vertexSourceOf } from './vertexSources';

/** How each vertex was positioned: by INCRA's codes, by what its list says, or by what was chosen for all. */

type Positioned = Omit<SurveyPoint, 'id'>;

interface ToldMethod {
  word: RegExp;
  /** What documents call it. */
  name: string;
  /** INCRA's codes for it. */
  codes: readonly string[];
  /** The one that is meant while nobody chose another of them. */
  usual?: string;
  /** What there is to choose from where none is usual. */
  choice?: string;
}

/** The first that fits a word counts. */
const toldMethods: readonly ToldMethod[] = [
  { word: /ppp|ponto preciso/i, name: 'PPP', codes: ['PG9'], usual: 'PG9' },
  { word: /rtk.*(?:rede|network)|(?:rede|network).*rtk/i, name: 'RTK em rede', codes: ['PG7'], usual: 'PG7' },
  { word: /rtk/i, name: 'RTK', codes: ['PG6', 'PG7'], choice: 'PG6 com base própria ou PG7 em rede' },
  // Whatever is computed afterwards from a base.
  { word: /ppk/i, name: 'PPK', codes: ['PG1', 'PG2', 'PG3', 'PG4'], choice: 'PG1 a PG4' },
  {
    word: /esta[cç][aã]o total|total station|irradia|poligona/i,
    name: 'estação total',
    codes: sigefPositioningMethodCodes.filter((code) => readPositioning(code) === 'total station'),
    choice: 'PT1 a PT9',
  },
  {
    word: /(?:r[aá]pid|fast|rapid).*st[aá]tic|st[aá]tic.*(?:r[aá]pid|fast)/i,
    name: 'estático rápido',
    codes: ['PG2'],
    usual: 'PG2',
  },
  { word: /st[aá]tic/i, name: 'estático', codes: ['PG1', 'PG2'], usual: 'PG1' },
];

/** What INCRA's codes stand for. Its own list has no words beside them; the others are left without. */
export const methodWords: Readonly<Record<string, string>> = {
  PG1: 'estático',
  PG2: 'estático rápido',
  PG6: 'RTK com base própria',
  PG7: 'RTK em rede',
  PG9: 'PPP',
  PA1: 'paralela',
  PA2: 'interseção de retas',
  PA3: 'projeção técnica',
  PS4: 'sensores orbitais',
};
/** The one that most surveyors need, as an example. */
export const usualMethod = 'PG6';
const pppMethod = 'PG9';

/**
 * For vertices read from a satellite picture, and where a division's lines cross. For others that nobody measured no
 * code is known to be true.
 */
export const officeMethods: { [source in VertexSource]?: string } = { traced: 'PS4', divided: 'PA2' };

export const readMethod = (written: string | undefined) =>
  readSigefCode(written, sigefPositioningMethodCodes);

/** What the list says of a vertex in a word: "Estático", perhaps where others have the solution. */
export function findToldMethod({ methodWord, solution }: Positioned): ToldMethod | undefined {
  const written = isNonBlank(methodWord) ? methodWord : solution;
  return toldMethods.find(({ word }) => word.test(written));
}

/** Whether the vertex is a base of which the list doesn't say how it was positioned itself. */
export const isOpenBase = (vertex: Positioned) =>
  isBaseStation(vertex) && !readMethod(vertex.positioningMethod) && !findToldMethod(vertex);

/**
 * The code of a vertex for SIGEF. The one that was chosen for all is only for those that it can be true of: no
 * receiver's or total station's for a vertex that nobody measured, nor one that the list contradicts.
 */
export function findMethodCode(vertex: Positioned, chosen?: string): string | undefined {
  const own = readMethod(vertex.positioningMethod);
  if (own) return own;
  const source = vertexSourceOf(vertex);
  if (!mayBeSurveyed(source)) return readPositioning(chosen) === 'office' ? chosen : officeMethods[source];
  const told = findToldMethod(vertex);
  if (told) return chosen && told.codes.includes(chosen) ? chosen : told.usual;
  // A base isn't positioned from itself.
  return isBaseStation(vertex) && chosen !== pppMethod ? undefined : chosen;
}

/** How the vertices were positioned, as the memorial for SIGEF says it beside the sheet; undefined where nothing tells. */
export function describeMethods(vertices: readonly Positioned[], chosen?: string): string | undefined {
  // This comes before any chosen method: no receiver measured these vertices.
  if (!maySpeakOfSurvey(vertices)) return `coordenadas ${describeVertexSources(vertices)}`;
  const judged = vertices.filter((vertex) => findMethodCode(vertex, chosen) || !isOpenBase(vertex));
  const codes = judged.map((vertex) => findMethodCode(vertex, chosen));
  const told = judged.map(findToldMethod);
  const names = judged.map((_, i) => codes[i] ?? told[i]?.name);
  const areFixed = judged.length > 0 && judged.every(isFixedSolution);
  if (judged.length > 0 && names.every((name) => name !== undefined)) {
    const listed = joinWords([...new Set(names)]);
    if (!codes.includes(undefined))
      return listed + (judged.length < vertices.length ? ' (exceto a base)' : '');
    if (told.some((method) => readPositioning(method?.codes[0]) === 'total station')) return listed;
    return `GNSS = ${listed}${areFixed ? ' (solução Fixo)' : ''}`;
  }
  if (areFixed && !names.some(Boolean)) return 'GNSS = RTK/PPK (solução Fixo)';
  return vertices.some((vertex) => isNonBlank(vertex.solution) && pointHasGnssData(vertex))
    ? 'GNSS'
    : undefined;
}

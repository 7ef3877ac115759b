import { countOf } from '../../core/format/format';
import type { DocumentSegment } from '../../core/memorial/documentContext';
import type { SurveyFormat, SurveyPoint, VertexSource } from '../../core/records';
import { fixedSolution, isUnknownSolution, pointHasGnssData } from '../../core/survey/gnssSolution';
import {
  findMethodCode,
  findToldMethod,
  isOpenBase,
  officeMethods,
  readMethod,
  usualMethod,
} from '../../core/survey/positioningMethods';
import { findEllipsoidalHeights } from '../../core/survey/vertexHeights';
import { listVertexSources, mayBeSurveyed, vertexSourceOf } from '../../core/survey/vertexSources';
import { isNonBlank, joinWords, trimOrEmpty } from '../../core/texts';
import { readType } from './sigefCodes';

/** As registries write it, with or without its marks. */
const registryCode = /^\d{2}\.?\d{3}-?\d{1,2}$/;

/** Says how a registry's code looks while what stands in its field is none. */
export function describeRegistryCode(cns: string | undefined): string | undefined {
  const code = trimOrEmpty(cns);
  return code && !registryCode.test(code) ? 'O CNS só tem números, como 06.386-4.' : undefined;
}

/**
 * Notes on vertices that were not measured, so that neither a GNSS nor a total station's method can be declared for
 * them.
 */
const officeNotes = {
  traced: `Vértices traçados sobre imagem não foram medidos: no lugar de PG ou PT, levam ${officeMethods.traced} (sensores orbitais) na planilha.`,
  divided: `Vértices calculados na divisão não foram medidos: no lugar de PG ou PT, levam ${officeMethods.divided} (interseção de retas) na planilha.`,
  computed:
    'Vértices calculados no desenho não foram medidos: no lugar de PG ou PT, o método fica em branco na planilha. Complete-o com PA1 (paralela), PA2 (interseção de retas) ou PA3 (projeção técnica).',
  registry:
    'Vértices copiados de uma base pública não foram medidos: no lugar de PG ou PT, o método fica em branco na planilha.',
  walked:
    'O SIGEF não tem método para vértices obtidos com o GPS de um celular: ele fica em branco na planilha. Meça-os com um receptor GNSS.',
} satisfies { [source in VertexSource]?: string };

/** What whoever chooses one positioning method for all vertices should know of them, and to which of them it goes. */
export function describePositioning(vertices: readonly Omit<SurveyPoint, 'id'>[]): string | undefined {
  const own = new Set(vertices.flatMap((vertex) => nameOwnMethod(vertex) ?? []));
  const uncoded = vertices.filter(({ positioningMethod }) => !isNonBlank(positioningMethod));
  const open = uncoded.filter(
    (vertex) => mayBeSurveyed(vertexSourceOf(vertex)) && !findMethodCode(vertex) && !isOpenBase(vertex),
  );
  const sources = new Set(listVertexSources(uncoded));
  const notes = [
    own.size > 0 &&
      `Na planilha ${own.size === 1 ? 'vale o método' : 'valem os métodos'} que o arquivo traz: ${joinWords([...own])}.`,
    describeToldMethods(open) ?? (own.size === 0 && describeSolutions(open)),
    open.length > 0 && `O escolhido aqui vai para ${tellReach(open.length, vertices.length, own.size > 0)}.`,
    ...Object.entries(officeNotes).map(([source, note]) => sources.has(source as VertexSource) && note),
    vertices.some(isOpenBase) && baseNote,
  ];
  return notes.filter(Boolean).join(' ') || undefined;
}

const baseNote =
  'A base não foi posicionada a partir dela mesma: daqui ela só leva PG9 (PPP). Se for outro, complete-o na planilha.';

function tellReach(openCount: number, count: number, areOthersTold: boolean): string {
  if (openCount === count) return 'todos os vértices';
  const open = countOf(openCount, 'vértice');
  return areOthersTold ? `os outros (${open})` : open;
}

/** The code that the file gives a vertex, or means by its word for it. */
function nameOwnMethod(vertex: Omit<SurveyPoint, 'id'>): string | undefined {
  const code = readMethod(vertex.positioningMethod);
  const told = findToldMethod(vertex);
  return code ?? (told?.usual && `${told.usual} (${told.name})`);
}

/** The methods that the list names, with the codes that are true of them: no other goes to their vertices. */
function describeToldMethods(vertices: readonly Omit<SurveyPoint, 'id'>[]): string | undefined {
  const told = new Set(vertices.flatMap((vertex) => findToldMethod(vertex) ?? []));
  const methods = [...told].map(({ name, choice }) => `${name} (só ${choice})`);
  return methods.length > 0 ? `Detectado: ${joinWords(methods)}.` : undefined;
}

function describeSolutions(vertices: readonly Omit<SurveyPoint, 'id'>[]): string | undefined {
  const solved = vertices.filter((vertex) => pointHasGnssData(vertex) && !isUnknownSolution(vertex));
  const solutions = new Set(solved.map(({ solution }) => solution.trim()));
  if (solutions.size === 1 && solutions.has(fixedSolution)) {
    return `Detectado: RTK/PPK (solução Fixo) — ex.: ${usualMethod}, ou PG1 se for estático.`;
  }
  if (solutions.size === 0) return undefined;
  return `Detectado: ${solutions.size === 1 ? 'solução' : 'soluções'} ${[...solutions].join(', ')}.`;
}

/** What whoever chooses one type for the whole boundary should know of it. */
export function describeLimitTypes(sides: readonly Pick<DocumentSegment, 'boundaryType'>[]): string {
  const own = new Set(sides.flatMap(({ boundaryType }) => readType(boundaryType) ?? []));
  const openCount = sides.filter(({ boundaryType }) => !isNonBlank(boundaryType)).length;
  if (own.size === 0) {
    return 'Um só tipo vai para todos os lados, também para os de rio ou estrada: corrija estes na planilha.';
  }
  const types = own.size === 1 ? 'vale o tipo' : 'valem os tipos';
  const inFile = `que o arquivo traz: ${joinWords([...own])}.`;
  return openCount === 0
    ? `Esta escolha não muda a planilha: nela ${types} ${inFile}`
    : `Na planilha ${types} ${inFile} O escolhido aqui vai para os outros (${countOf(openCount, 'lado')}), também os de rio.`;
}

/** Asks to check heights whose kind the file doesn't tell, as most lists don't. SIGEF's own files do. */
export function describeHeights(
  vertices: readonly Omit<SurveyPoint, 'id'>[],
  format: SurveyFormat,
): string | undefined {
  const isTakenOver = (height: number | undefined, i: number) =>
    height !== undefined && vertices[i]!.ellipsoidalH === undefined && !vertices[i]!.isEllipsoidal;
  return format === 'LS7' && findEllipsoidalHeights(vertices).some(isTakenOver)
    ? 'O SIGEF pede a altitude elipsoidal (h). A planilha leva a do arquivo: confira se é esta.'
    : undefined;
}

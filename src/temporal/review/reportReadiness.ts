/*
 * Turns the state of a review into the short Portuguese sentences that tell what still keeps it,
 * or a part of it, out of the report. The functions only read what they are given and store
 * nothing. One explains a single issue at length, one gives an observation's progress in a few
 * words, and one counts the polygons that belong to drafts. Drafts are told apart by the status
 * 'rascunho', and the checks themselves come from `findObservationIssues`.
 */
import { joinWords } from '../../core/format';
import {
  editedRoles,
  findObservationIssues,
  isInFuture,
  sceneOfRole,
  type TemporalIssue,
  type TemporalObservation,
  type TemporalSurvey,
} from './surveyModel';

/** What is said beside the report's button. */

/** The first thing that is missing, with its year. */
export function describeMissing(
  issue: TemporalIssue | undefined,
  { observations }: Pick<TemporalSurvey, 'observations'>,
): string {
  if (!issue) return 'Complete a campanha e as evidências antes de emitir.';
  // An issue that belongs to no observation finds none here, and its message is shown without a
  // year.
  const observation = observations.find(({ id }) => id === issue.observationId);
  if (!observation) return issue.message;
  const { year, scenes } = observation;
  const ahead = scenes.find(({ acquisitionDate }) => acquisitionDate && isInFuture(acquisitionDate));
  // The code alone doesn't tell why a date is invalid. Only when a scene's date lies in the future
  // does the text name that scene and blame the device's clock as well; otherwise the issue's own
  // message follows below.
  if (issue.code === 'evidence-date-invalid' && ahead) {
    // Turns an ISO date around: '2031-08-05' becomes '05/08/2031'. The date is there, since `find`
    // accepts only scenes that have one.
    const day = ahead.acquisitionDate!.split('-').reverse().join('/');
    return `${year}: A data da cena ${ahead.role} (${day}) ainda não chegou: corrija-a, ou a data do aparelho.`;
  }
  if (issue.code !== 'evidence-chronology-invalid') return `${year}: ${issue.message}`;
  // The order of `editedRoles` decides which date is told as the first and which as the last.
  const [from, to] = editedRoles.map((role) =>
    sceneOfRole(observation, role)?.acquisitionDate?.split('-').reverse().join('/'),
  );
  return `${year}: As imagens vão de ${from} a ${to}. Escolha um par em que a primeira seja a mais antiga e que abranja ${year}.`;
}

/** How far an observation is on its way into the report. */
export function describeProgress(
  observation: TemporalObservation | undefined,
  vectors: TemporalSurvey['vectors'],
): string {
  if (!observation) return 'Nenhuma observação';
  const own = vectors.filter(({ observationId }) => observationId === observation.id);
  const count = own.length === 0 ? '' : `${own.length} polígono${own.length > 1 ? 's' : ''} · `;
  if (observation.status === 'rascunho') {
    const pictures = observation.scenes.some(({ attachmentId }) => attachmentId) ? 'imagens anexadas · ' : '';
    // Polygons take precedence over pictures. Both texts end with the separator, so two polygons
    // give '2 polígonos · falta o resultado', and a draft with neither is just 'Rascunho'.
    const done = count || pictures;
    return done ? `${done}falta o resultado` : 'Rascunho';
  }
  // Only the first issue is told, so the order in which `findObservationIssues` lists them decides
  // what the user reads.
  const [issue] = findObservationIssues(observation, own);
  if (issue === 'observation-vector-required') return 'falta contornar a ocorrência';
  return `${count}${issue ? nameIssue(issue, observation.year) : 'pronta para o relatório'}`;
}

/** In the bar's few words. */
function nameIssue(issue: TemporalIssue['code'], year: number): string {
  // A missing polygon was answered by the caller and doesn't get here. A code without a case of
  // its own is told as missing pictures.
  switch (issue) {
    case 'observation-vector-forbidden':
      return 'há polígonos num ano sem ocorrência';
    case 'evidence-role-duplicated':
      return 'há imagens demais';
    case 'evidence-date-invalid':
      return 'confira as datas das imagens';
    case 'evidence-chronology-invalid':
      return `as imagens não mostram ${year}`;
    default:
      return 'faltam as imagens';
  }
}

/** Polygons whose observation nobody has confirmed yet. */
export function describeLeftOut({
  observations,
  vectors,
}: Pick<TemporalSurvey, 'observations' | 'vectors'>): string | undefined {
  const drafts = new Map(
    observations.flatMap(({ id, year, status }) => (status === 'rascunho' ? [[id, year] as const] : [])),
  );
  const left = vectors.filter(({ observationId }) => drafts.has(observationId ?? ''));
  if (left.length === 0) return undefined;
  // Two polygons of 2019 and one of 2021 give two years. `drafts.get` finds a year for each, since
  // `left` holds only polygons whose observation is in the map.
  const years = [...new Set(left.map(({ observationId }) => drafts.get(observationId!)!))].sort();
  const what =
    left.length === 1
      ? '1 polígono fica fora do relatório'
      : `${left.length} polígonos ficam fora do relatório`;
  // This verb follows the number of years, the one above the number of polygons: three polygons of
  // 2019 'ficam fora', but 2019 'está em rascunho'.
  return `${what}: ${joinWords(years.map(String))} ainda ${years.length === 1 ? 'está' : 'estão'} em rascunho.`;
}

/*
 * Words the state of a survey for the user, from a full sentence beside the report's button to a
 * few words on progress. `describeMissing` is handed an issue found elsewhere, `describeProgress`
 * looks for the issues of one observation itself, and `describeLeftOut` ignores issues and looks
 * only at drafts.
 */
import { formatDay } from '../../../core/dates';
import { countOf } from '../../../core/format/format';
import { joinWords } from '../../../core/texts';
import { findObservationIssues, isInFuture, type TemporalIssue } from '../record/surveyIssues';
import {
  type EditedRole,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
} from '../record/surveyModel';

/** The sentences beside the report's button: what is missing, and what the report will leave out. */

/** The first thing that is missing, with its year. */
export function describeMissing(
  issue: TemporalIssue | undefined,
  { observations }: Pick<TemporalSurvey, 'observations'>,
): string {
  if (!issue) return 'Complete a campanha e as evidências antes de emitir.';
  const observation = observations.find(({ id }) => id === issue.observationId);
  // An issue without an observation, such as one about the campaign, has no year to put in front.
  if (!observation) return issue.message;
  const { year, scenes } = observation;
  // Scenes without a date are skipped, and only the first one that lies ahead is named.
  const [ahead] = scenes.flatMap(({ role, acquisitionDate: day }) =>
    day && isInFuture(day) ? [`${role} (${formatDay(day)})`] : [],
  );
  // A date can be invalid for other reasons; without a scene in the future the issue's own message
  // is used.
  if (issue.code === 'evidence-date-invalid' && ahead) {
    return `${year}: A data da cena ${ahead} ainda não chegou: corrija-a, ou a data do aparelho.`;
  }
  if (issue.code !== 'evidence-chronology-invalid') return `${year}: ${issue.message}`;
  const dayOf = (role: EditedRole) => formatDay(sceneOfRole(observation, role)?.acquisitionDate ?? '');
  return `${year}: As imagens vão de ${dayOf('anterior')} a ${dayOf('posterior')}. Escolha um par em que a primeira seja a mais antiga e que abranja ${year}.`;
}

/** What an observation still lacks for the report, in a few words. */
export function describeProgress(
  observation: TemporalObservation | undefined,
  vectors: TemporalSurvey['vectors'],
): string {
  if (!observation) return 'Nenhuma observação';
  // `vectors` may be the list of the whole survey: only the observation's own polygons count.
  const own = vectors.filter(({ observationId }) => observationId === observation.id);
  const count = own.length === 0 ? '' : `${countOf(own.length, 'polígono')} · `;
  // A draft is answered before any issue is looked for, since its result is still open.
  if (observation.status === 'rascunho') {
    const pictures = observation.scenes.some(({ attachmentId }) => attachmentId) ? 'imagens anexadas · ' : '';
    const done = count || pictures;
    return done ? `${done}falta o resultado` : 'Rascunho';
  }
  const [issue] = findObservationIssues(observation, own);
  // Returned without `count`, because the phrase itself says that there is no polygon yet.
  if (issue === 'observation-vector-required') return 'falta contornar a ocorrência';
  return `${count}${issue ? nameIssue(issue, observation.year) : 'pronta para o relatório'}`;
}

/** The issue in a few words, for the bar over the map. */
function nameIssue(issue: TemporalIssue['code'], year: number): string {
  switch (issue) {
    case 'observation-vector-forbidden':
      return 'há polígonos num ano sem ocorrência';
    case 'evidence-role-duplicated':
      return 'há imagens demais';
    case 'evidence-date-invalid':
      return 'confira as datas das imagens';
    case 'evidence-chronology-invalid':
      return `as imagens não mostram ${year}`;
    // Any other code is told as missing pictures, so a new code about something else needs its own
    // case above.
    default:
      return 'faltam as imagens';
  }
}

/** Tells how many polygons the report leaves out because their observation is still a draft. */
export function describeLeftOut({
  observations,
  vectors,
}: Pick<TemporalSurvey, 'observations' | 'vectors'>): string | undefined {
  const yearOfDraft = new Map(
    observations.flatMap(({ id, year, status }) => (status === 'rascunho' ? [[id, year] as const] : [])),
  );
  // Gives one year per polygon, not per observation: one polygon in 2019 and two in 2021 give
  // [2019, 2021, 2021], thus three polygons and two years. Polygons without an observation, or
  // with one that isn't a draft, drop out through the empty array.
  const yearsLeftOut = vectors.flatMap(({ observationId = '' }) => yearOfDraft.get(observationId) ?? []);
  if (yearsLeftOut.length === 0) return undefined;
  // `sort` without a comparison orders numbers as text, which is right as long as the years have
  // four digits.
  const years = [...new Set(yearsLeftOut)].sort();
  const what = countOf(yearsLeftOut.length, 'polígono fica', 'polígonos ficam');
  return `${what} fora do relatório: ${joinWords(years.map(String))} ainda ${years.length === 1 ? 'está' : 'estão'} em rascunho.`;
}

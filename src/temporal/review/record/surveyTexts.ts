import { formatDay } from '../../../core/dates';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { countOf } from '../../../core/format/format';
import { formatTemporalArea } from '../../../core/format/formatHectares';
import { compareTexts } from '../../isoDays';
import { emptyCampaign } from './emptySurvey';
import { isWhollyOutside, measureVector, reachesOutside, type VectorArea } from './surveyAreas';
import {
  isReviewedObservation,
  type ObservationStatus,
  observationStatusLabels,
  sceneOfRole,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';

/** Texts about a review, for the screen and for the report. */

/** An observation in the list to choose from. Several of one year are numbered. */
export function observationOptionLabel(
  observation: TemporalObservation,
  all: readonly TemporalObservation[],
): string {
  const { year, status } = observation;
  const ofYear = all
    .filter((other) => other.year === year)
    .sort((a, b) => compareTexts(a.createdAt, b.createdAt));
  const date = sceneOfRole(observation, 'posterior')?.acquisitionDate;
  return [
    year,
    ...(ofYear.length > 1 ? [`observação ${ofYear.indexOf(observation) + 1}`] : []),
    ...(date ? [formatDay(date)] : []),
    observationStatusLabels[status],
  ].join(' · ');
}

/** The method as it was typed. The default one is stored as a code, and has a name of its own. */
export function nameMethod(method = ''): string {
  return method === emptyCampaign.method ? 'Fotointerpretação visual' : method;
}

/** What the whole review contains, in one line. */
export function summarizeReview({ vectors, observations, reviewedYears }: TemporalSurvey): string {
  const years = new Set([...reviewedYears, ...[...observations, ...vectors].map(({ year }) => year)]);
  const reviewed = observations.filter(isReviewedObservation).length;
  const grossHa = vectors.reduce((sum, { areaHa = 0 }) => sum + areaHa, 0);
  return [
    countOf(vectors.length, 'polígono'),
    ...(observations.length > 0 ? [countOf(observations.length, 'observação', 'observações')] : []),
    ...(years.size > 0 ? [countOf(years.size, 'ano')] : []),
    ...(reviewed > 0 ? [countOf(reviewed, 'revisada')] : []),
    ...(grossHa > 0 ? [`${formatTemporalArea(grossHa)} brutos`] : []),
  ].join(' · ');
}

/** An observation's polygons in the form; `insideHa` is undefined for too many to be measured there. */
export function summarizePolygons(
  count: number,
  insideHa: number | undefined,
  status: ObservationStatus,
): string {
  if (count === 0) {
    return status === 'revisado_sem_ocorrencia'
      ? 'revisão confirmada · sem ocorrência'
      : 'nenhum polígono nesta observação';
  }
  const polygons = countOf(count, 'polígono');
  return insideHa === undefined ? polygons : `${polygons} · ${formatTemporalArea(insideHa)} no imóvel`;
}

/** Tells how much of a polygon the report won't count; undefined for one that lies within the property. */
export function describeOutside(
  property: FeatureGeometry,
  vector: Pick<TemporalVector, 'rings'>,
): string | undefined {
  const area = measureVector(property, vector);
  if (isWhollyOutside(area)) return 'Este polígono fica fora do imóvel: não é contado no relatório.';
  if (!reachesOutside(area)) return undefined;
  const inside = formatTemporalArea(area.insideHa);
  return `Parte deste polígono fica fora do imóvel: contam ${inside} de ${formatTemporalArea(area.drawnHa)}.`;
}

/** The same in few words, for the list that shows the counted area already. */
export function noteOutside(area: VectorArea): string | undefined {
  if (isWhollyOutside(area)) return 'Fora do imóvel: não é contado no relatório.';
  if (!reachesOutside(area)) return undefined;
  return `${formatTemporalArea(area.drawnHa)} desenhados; só a parte dentro do imóvel conta.`;
}

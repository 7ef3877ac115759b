import type { PublicFeature } from '../core/publicFeature';
import { vectorDedupKey } from './surveyKey';
import {
  isValidSurveyYear,
  listObservationsByYear,
  maxSurveyYear,
  newObservation,
  newPrefixedId,
  normalizeTemporalSurvey,
  reviewedYearsOf,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';

/** The decisions behind the survey that is open on the map. */

const filledText = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined;

export function perimeterLabel({ sanitizedProperties, sourceLabel }: PublicFeature): string {
  return filledText(sanitizedProperties.nome_imovel) ?? sourceLabel;
}

/**
 * The survey as it is opened on a property: every reviewed or drawn year has its observation, and every polygon one of
 * its year. What an older version took for reviewed has to be confirmed.
 */
export function prepareSurvey(stored: TemporalSurvey | null, feature: PublicFeature): TemporalSurvey {
  const base = normalizeTemporalSurvey(stored);
  const { nome_imovel, nom_imovel } = feature.sanitizedProperties;
  const name = String(nome_imovel ?? nom_imovel ?? feature.sourceLabel ?? 'Imóvel').trim();
  const years = [...base.reviewedYears, ...base.vectors.map(({ year }) => year)].filter(isValidSurveyYear);
  const isNew = base.observations.length === 0 && years.length === 0;
  const missing = [...new Set(isNew ? [maxSurveyYear] : years)]
    .filter((year) => !base.observations.some((observation) => observation.year === year))
    .sort((a, b) => a - b);
  const notes = stored
    ? { notes: 'Registro legado migrado; revise as cenas e confirme novamente o resultado.' }
    : {};
  const observations = [...base.observations, ...missing.map((year) => newObservation(year, notes))];
  const { campaign } = base;
  const now = new Date().toISOString();
  return normalizeTemporalSurvey({
    ...base,
    campaign: {
      ...campaign,
      id: campaign.id || newPrefixedId('camp'),
      name: campaign.name.trim() ? campaign.name : `Série temporal — ${name}`,
      method: campaign.method.trim()
        ? campaign.method
        : 'Comparação visual multitemporal com vetorização manual.',
      createdAt: campaign.createdAt ?? now,
    },
    observations,
    vectors: base.vectors.map((vector) => linkVector(vector, observations)),
    reviewedYears: reviewedYearsOf(observations),
    // Looking is no change: a copy that was edited elsewhere since is still the later one.
    updatedAt: stored?.updatedAt ?? now,
  });
}

function linkVector(vector: TemporalVector, observations: readonly TemporalObservation[]): TemporalVector {
  if (observations.some(({ id }) => id === vector.observationId)) return vector;
  const ofYear = observations.find(({ year }) => year === vector.year);
  return ofYear ? { ...vector, observationId: ofYear.id } : vector;
}

export function firstObservation({ observations }: TemporalSurvey): TemporalObservation | undefined {
  return listObservationsByYear(observations)[0];
}

const isOpenForPolygons = ({ status }: TemporalObservation) => status !== 'revisado_sem_ocorrencia';

/** Adds the polygons that are not there yet, each to an observation of its year that may have one. */
export function addImportedVectors(
  survey: TemporalSurvey,
  imported: readonly TemporalVector[],
  activeObservationId: string,
): { vectors: TemporalVector[]; observations: TemporalObservation[]; addedCount: number } {
  const keys = new Set(survey.vectors.map(vectorDedupKey));
  const observations = [...survey.observations];
  const added: TemporalVector[] = [];
  for (const vector of imported) {
    const key = vectorDedupKey(vector);
    if (key === null || keys.has(key)) continue;
    keys.add(key);
    const ofYear = observations.filter((one) => one.year === vector.year && isOpenForPolygons(one));
    let observation = ofYear.find(({ id }) => id === activeObservationId) ?? ofYear[0];
    if (!observation) {
      const { reviewer } = survey.campaign;
      observation = newObservation(vector.year, reviewer === undefined ? {} : { reviewer });
      observations.push(observation);
    }
    added.push({ ...vector, observationId: observation.id });
  }
  return { vectors: [...survey.vectors, ...added], observations, addedCount: added.length };
}

import { changeSurvey, countsOf } from './surveyChanges';
import {
  editedRoles,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';
import { canProjectCarry } from './surveySize';
import { reviewedYearsOf } from './surveyYears';
import { vectorDedupKey } from './vectorDedupKey';

/** Chooses between two copies of a review, or joins them when each has changes that the other lacks. */

export const laterFirst = (one: TemporalSurvey, other: TemporalSurvey) =>
  other.updatedAt > one.updatedAt ? ([other, one] as const) : ([one, other] as const);

/** Whether the survey has every change that the other copy has. */
function goesOnFrom(survey: TemporalSurvey, other: TemporalSurvey): boolean {
  const counts = countsOf(survey);
  return Object.entries(countsOf(other)).every(([window, count]) => (counts[window] ?? 0) >= count);
}

/**
 * The copy that has all changes of the other, or both joined: two devices may have changed the same review without a
 * network, or each begun one of the same property. `common` is the copy from which both went on, if it is known: then
 * both keep their own changes of the campaign's fields.
 *
 * Copies of older versions, which counted no changes, are joined too when one is too large for its project: the project's
 * copy then stopped being updated.
 */
export function chooseLaterSurvey(
  one: TemporalSurvey,
  other: TemporalSurvey | null,
  common?: TemporalSurvey,
): TemporalSurvey;
export function chooseLaterSurvey(
  one: TemporalSurvey | null,
  other: TemporalSurvey | null,
  common?: TemporalSurvey,
): TemporalSurvey | null;
export function chooseLaterSurvey(
  one: TemporalSurvey | null,
  other: TemporalSurvey | null,
  common?: TemporalSurvey,
): TemporalSurvey | null {
  if (!one || !other) return one ?? other;
  const [later, former] = laterFirst(one, other);
  return findWhole(later, former) ?? joinSurveys(later, former, common);
}

/** The copy that has everything the other has; undefined when each has something of its own. */
function findWhole(later: TemporalSurvey, former: TemporalSurvey): TemporalSurvey | undefined {
  const [id, formerId] = [later.campaign.id, former.campaign.id];
  if (!id || !formerId || id === formerId) {
    if (goesOnFrom(later, former) && (former.changes || canProjectCarry(former))) return later;
    if (former.changes && goesOnFrom(former, later)) return former;
  }
  if (isUntouched(former)) return later;
  return isUntouched(later) ? former : undefined;
}

/** Whether the review was opened but never changed. */
const isUntouched = ({ campaign, updatedAt }: TemporalSurvey) => campaign.createdAt === updatedAt;

function joinSurveys(
  survey: TemporalSurvey,
  added: TemporalSurvey,
  common: TemporalSurvey | undefined,
): TemporalSurvey {
  const campaign = joinFields(survey.campaign, added.campaign, common?.campaign);
  const { imagerySource } = joinFields(imageryOf(survey), imageryOf(added), common && imageryOf(common));
  const removed = [...new Set([...(survey.removed ?? []), ...(added.removed ?? [])])];
  const removedIds = new Set(removed);
  const vectors = joinVectors(survey.vectors, added.vectors).filter(({ id }) => !removedIds.has(id));
  const observations = joinObservations(survey, added, vectors).filter(({ id }) => !removedIds.has(id));
  const isSame = (own: readonly unknown[], joined: readonly unknown[]) =>
    own.length === joined.length && joined.every((entry) => own.includes(entry));
  const areWordsSame =
    JSON.stringify(campaign) === JSON.stringify(survey.campaign) && imagerySource === survey.imagerySource;
  if (areWordsSame && isSame(survey.observations, observations) && isSame(survey.vectors, vectors)) {
    return survey;
  }
  const changes = { ...countsOf(added) };
  for (const [window, count] of Object.entries(countsOf(survey))) {
    changes[window] = Math.max(count, changes[window] ?? 0);
  }
  const years = new Map(observations.map(({ id, year }) => [id, year]));
  const joined = changeSurvey(survey, {
    campaign,
    imagerySource,
    removed,
    observations,
    reviewedYears: reviewedYearsOf(observations),
    vectors: vectors.map((vector) => {
      const year = years.get(vector.observationId ?? '') ?? vector.year;
      return year === vector.year ? vector : { ...vector, year };
    }),
  });
  // Joining is no change of this window: what is typed meanwhile counts as the next one.
  return { ...joined, changes };
}

const imageryOf = ({ imagerySource }: TemporalSurvey) => ({ imagerySource });

/** The fields of the later copy, except those that only the other one has changed. */
function joinFields<Fields extends object>(later: Fields, former: Fields, common?: Fields): Fields {
  if (!common) return later;
  const names = Object.keys(former) as (keyof Fields)[];
  const changed = names.filter((name) => later[name] === common[name] && former[name] !== common[name]);
  return { ...later, ...Object.fromEntries(changed.map((name) => [name, former[name]])) };
}

function joinVectors(own: readonly TemporalVector[], added: readonly TemporalVector[]): TemporalVector[] {
  const addedById = new Map(added.map((vector) => [vector.id, vector]));
  const kept = own.map((vector) => {
    const other = addedById.get(vector.id);
    return other && (other.updatedAt ?? '') > (vector.updatedAt ?? '') ? other : vector;
  });
  const ids = new Set(own.map(({ id }) => id));
  const shapes = new Set(kept.map(vectorDedupKey));
  return [...kept, ...added.filter((vector) => !ids.has(vector.id) && !shapes.has(vectorDedupKey(vector)))];
}

function joinObservations(
  survey: TemporalSurvey,
  added: TemporalSurvey,
  vectors: readonly TemporalVector[],
): TemporalObservation[] {
  const addedById = new Map(added.observations.map((observation) => [observation.id, observation]));
  const known = new Set(survey.observations.map(({ id }) => id));
  const hasContent = ({ id, scenes, createdAt, updatedAt }: TemporalObservation) =>
    scenes.length > 0 || updatedAt !== createdAt || vectors.some(({ observationId }) => observationId === id);
  return [
    ...survey.observations.map((own) => {
      const other = addedById.get(own.id);
      return other ? joinObservation(own, other) : own;
    }),
    ...added.observations.filter((observation) => !known.has(observation.id) && hasContent(observation)),
  ];
}

/** The later version of an observation, with the notes and pictures that only the other one has. */
function joinObservation(own: TemporalObservation, other: TemporalObservation): TemporalObservation {
  if (JSON.stringify(own) === JSON.stringify(other)) return own;
  const [later, former] = other.updatedAt > own.updatedAt ? [other, own] : [own, other];
  const notes = joinTexts(later.notes, former.notes);
  const scenes = editedRoles.flatMap((role) => {
    const [scene, formerScene] = [later, former].map(({ scenes: list }) =>
      list.find((one) => one.role === role),
    );
    return formerScene?.attachmentId && !scene?.attachmentId ? [formerScene] : [];
  });
  if (notes === later.notes && scenes.length === 0) return later;
  const replaced = new Set(scenes.map(({ role }) => role as string));
  return { ...later, notes, scenes: [...later.scenes.filter(({ role }) => !replaced.has(role)), ...scenes] };
}

function joinTexts(later: string | undefined, former: string | undefined): string | undefined {
  if (!former?.trim() || later?.includes(former)) return later;
  return !later?.trim() || former.includes(later) ? former : `${later}\n\n${former}`;
}

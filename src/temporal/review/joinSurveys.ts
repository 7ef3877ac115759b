import { type Copies, joinFields } from './joinFields';
import { joinObservations } from './joinObservations';
import { countJoined, hasAllChanges, timeAfter } from './surveyChanges';
import type { TemporalObservation, TemporalSurvey, TemporalVector } from './surveyModel';
import { canProjectCarry } from './surveySize';
import { reviewedYearsOf } from './surveyYears';
import { vectorDedupKey } from './vectorDedupKey';

/** Chooses between two copies of a review, or joins them when each has changes that the other lacks. */

export const laterFirst = (one: TemporalSurvey, other: TemporalSurvey) =>
  other.updatedAt > one.updatedAt ? ([other, one] as const) : ([one, other] as const);

/**
 * The copy that has all changes of the other, or both joined: two devices may have changed the same review without a
 * network, or each begun one of the same property. `common` is the copy from which both went on, if it is known: it
 * tells which of two different texts or pictures is the changed one.
 *
 * Copies of older versions, which counted no changes, are joined too when one is too large for its project: the project's
 * copy then stopped being updated.
 */
export function chooseLaterSurvey<One extends TemporalSurvey | null>(
  one: One,
  other: TemporalSurvey | null,
  common?: TemporalSurvey,
): One | TemporalSurvey {
  if (!other) return one;
  if (!one) return other;
  const [later, former] = laterFirst(one, other);
  return findWhole(later, former) ?? joinSurveys({ later, former, common });
}

/** The copy that has everything the other has; undefined when each has something of its own. */
function findWhole(later: TemporalSurvey, former: TemporalSurvey): TemporalSurvey | undefined {
  const [id, formerId] = [later.campaign.id, former.campaign.id];
  // Two reviews that were begun apart have nothing in common, whatever their counts say.
  if (!id || !formerId || id === formerId) {
    const mayBeOutdated = !former.changes && !canProjectCarry(former);
    if (hasAllChanges(later, former) && !mayBeOutdated) return later;
    if (former.changes && hasAllChanges(former, later)) return former;
  }
  if (isUntouched(former)) return later;
  return isUntouched(later) ? former : undefined;
}

/** Whether the review was opened but never changed. */
export const isUntouched = ({ campaign, updatedAt }: TemporalSurvey) => campaign.createdAt === updatedAt;

/** What is written about the whole review. */
const wordsOf = ({ campaign, imagerySource }: TemporalSurvey) => ({ ...campaign, imagerySource });

/** The later copy with what only the former one has; the later copy itself if that is nothing. */
function joinSurveys(copies: Copies<TemporalSurvey>): TemporalSurvey {
  const { later, former, common } = copies;
  const laterWords = wordsOf(later);
  const words = joinFields({
    later: laterWords,
    former: wordsOf(former),
    common: common && wordsOf(common),
  });
  const { vectors, observations, removed } = joinFindings(copies);
  const hasNews =
    words !== laterWords ||
    !isSameList(observations, later.observations) ||
    !isSameList(vectors, later.vectors);
  if (!hasNews) return later;

  const { imagerySource, ...campaign } = words;
  return {
    ...later,
    campaign,
    imagerySource,
    vectors: withYearsOf(observations, vectors),
    observations,
    reviewedYears: reviewedYearsOf(observations),
    removed,
    ...countJoined(later, former, timeAfter(later.updatedAt)),
  };
}

/** The polygons and observations of both copies, and the ids of those that either has deleted. */
function joinFindings({ later, former, common }: Copies<TemporalSurvey>) {
  const deleted = new Set([...(later.removed ?? []), ...(former.removed ?? [])]);
  const vectors = joinVectors(later.vectors, former.vectors).filter(({ id }) => !deleted.has(id));

  // The polygons decide on the observations: one that was deleted here comes back if a polygon was drawn for it there.
  const drawnFor = new Set(vectors.map(({ observationId }) => observationId));
  const isGone = (id: string) => deleted.has(id) && !drawnFor.has(id);
  const observations = joinObservations({
    later: later.observations,
    former: former.observations.filter((one) => isEdited(one) || drawnFor.has(one.id)),
    common: common?.observations,
  });
  return {
    vectors,
    observations: observations.filter(({ id }) => !isGone(id)),
    removed: [...deleted].filter(isGone),
  };
}

/** Each new review begins with an observation, in which nobody may have written anything. */
const isEdited = ({ scenes, createdAt, updatedAt }: TemporalObservation) =>
  scenes.length > 0 || updatedAt !== createdAt;

const isSameList = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((entry, index) => entry === other[index]);

/** The polygons, each with the year of its observation, which one of the copies may have changed. */
function withYearsOf(
  observations: readonly TemporalObservation[],
  vectors: readonly TemporalVector[],
): TemporalVector[] {
  const years = new Map(observations.map(({ id, year }) => [id, year]));
  return vectors.map((vector) => {
    const year = years.get(vector.observationId ?? '') ?? vector.year;
    return year === vector.year ? vector : { ...vector, year };
  });
}

/** The polygons of both copies, each as it was last corrected. One that was drawn or imported on both is there once. */
function joinVectors(own: readonly TemporalVector[], added: readonly TemporalVector[]): TemporalVector[] {
  const addedById = new Map(added.map((vector) => [vector.id, vector]));
  const kept = own.map((vector) => {
    const other = addedById.get(vector.id);
    return other && (other.updatedAt ?? '') > (vector.updatedAt ?? '') ? other : vector;
  });
  const ids = new Set(own.map(({ id }) => id));
  // Without the polygons of a year that this device's clock hasn't reached: they have no key, and are no equals.
  const shapes = new Set(kept.map(vectorDedupKey).filter((key) => key !== null));
  const isNew = (vector: TemporalVector) => !ids.has(vector.id) && !shapes.has(vectorDedupKey(vector) ?? '');
  return [...kept, ...added.filter(isNew)];
}

import { canProjectCarry } from '../store/storedSurvey';
import { countJoined, hasAllChanges, timeAfter } from './surveyChanges';
import { vectorDedupKey } from './surveyKey';
import {
  reviewedYearsOf,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';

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

/** Whether the review was opened but never changed. */
export const isUntouched = ({ campaign, updatedAt }: TemporalSurvey) => campaign.createdAt === updatedAt;

/** What is written about the whole review. */
const wordsOf = ({ campaign, imagerySource }: TemporalSurvey) => ({ ...campaign, imagerySource });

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

/** The observations of both copies of a review, each with what was changed on either side. */
export function joinObservations({
  later,
  former,
  common = [],
}: Copies<readonly TemporalObservation[]>): TemporalObservation[] {
  const find = (observations: readonly TemporalObservation[], id: string) =>
    observations.find((observation) => observation.id === id);
  return [
    ...later.map((own) => {
      const other = find(former, own.id);
      return other ? joinObservation(own, other, find(common, own.id)) : own;
    }),
    ...former.filter(({ id }) => !find(later, id)),
  ];
}

function joinObservation(
  own: TemporalObservation,
  other: TemporalObservation,
  common: TemporalObservation | undefined,
): TemporalObservation {
  if (hasAllChanges(own, other)) return own;
  if (hasAllChanges(other, own)) return other;
  const [later, former] = other.updatedAt > own.updatedAt ? [other, own] : [own, other];
  return {
    ...joinFields({ later, former, common }, { notes: joinNotes, scenes: joinScenes }),
    ...countJoined(own, other, later.updatedAt),
  };
}

/** Both texts, unless one of them holds the other. */
function joinNotes({ later, former }: Copies<string | undefined>): string | undefined {
  if (!former?.trim() || later?.includes(former)) return later;
  return !later?.trim() || former.includes(later) ? former : `${later}\n\n${former}`;
}

function joinScenes({ later, former, common }: Copies<TemporalScene[]>): TemporalScene[] {
  const choices = { anterior: joinScene, posterior: joinScene };
  const joined = joinFields<Record<string, TemporalScene | undefined>>(
    { later: byRole(later), former: byRole(former), common: common && byRole(common) },
    choices,
  );
  return Object.values(joined).filter((scene) => scene !== undefined);
}

/** The scenes by their role. Damaged reviews may have several of one role: the others go by their ids. */
const byRole = (scenes: readonly TemporalScene[]): Record<string, TemporalScene | undefined> =>
  Object.fromEntries(
    scenes.map((scene) => [
      scenes.find(({ role }) => role === scene.role) === scene ? scene.role : scene.id,
      scene,
    ]),
  );

/** The scene whose picture was attached or removed later. */
function joinScene({ later, former }: Copies<TemporalScene | undefined>): TemporalScene | undefined {
  const isFormerNewer = (former?.attachmentSavedAt ?? '') > (later?.attachmentSavedAt ?? '');
  return isFormerNewer ? former : (later ?? former);
}

/** Two copies of a record and, if it is known, the one from which both went on. */
export interface Copies<Value> {
  later: Value;
  former: Value;
  common?: Value;
}

type Choices<Fields> = { [Name in keyof Fields]?: (copies: Copies<Fields[Name]>) => Fields[Name] };

const isSame = (one: unknown, other: unknown) =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

/**
 * The record with what each copy has changed. Where both changed a field, or nobody knows, `choices` decides; without a
 * choice the later copy's value stays. Returns the later copy itself if the other has nothing new.
 */
export function joinFields<Fields extends object>(
  { later, former, common }: Copies<Fields>,
  choices: Choices<Fields> = {},
): Fields {
  const joinField = <Name extends keyof Fields>(name: Name): Fields[Name] => {
    if (common && isSame(former[name], common[name])) return later[name];
    if (common && isSame(later[name], common[name])) return former[name];
    const choose = choices[name];
    return choose
      ? choose({ later: later[name], former: former[name], common: common?.[name] })
      : later[name];
  };
  const names = Object.keys({ ...later, ...former }) as (keyof Fields)[];
  const news = names
    .map((name) => [name, joinField(name)] as const)
    .filter(([name, value]) => value !== later[name]);
  return news.length === 0 ? later : { ...later, ...Object.fromEntries(news) };
}

import { type Copies, joinFields } from './joinFields';
import { countJoined, hasAllChanges } from './surveyChanges';
import type { TemporalObservation, TemporalScene } from './surveyModel';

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

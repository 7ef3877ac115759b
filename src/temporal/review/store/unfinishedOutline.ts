import { useEffect } from 'react';
import type { LatLon } from '../../../core/records';
import { readJson, readText, removeKey, writeJson } from '../../../platform/store/keyValueStore';
import { noteKept } from '../../../platform/store/refusedWrites';
import { getUserScope } from '../../../platform/store/userScope';
import { claimOwnRecord, ownRecordKey } from '../../../platform/store/windowRecords';
import { longestUnsavedMs, useTimer } from '../../../ui/hooks/useTimer';
import type { TemporalClass } from '../record/surveyModel';
import type { SurveyGround, SurveySession, SurveyState } from '../surveySession';

interface UnfinishedOutline {
  observationId: string;
  drawn: readonly LatLon[];
  /** The polygon whose outline is being corrected. */
  reshapedId?: string;
  /** The class that the polygon will get; outlines kept by earlier versions have none. */
  classe?: TemporalClass;
}

/** Each review has a record of its own, and each window too. */
const outlineKey = (surveyKey: string) =>
  `velunor:temporal-outline:v1:${getUserScope() ?? 'local'}:${surveyKey}`;

/**
 * Stores the polygon that is being drawn, so that it survives a "back" by mistake, a discarded page and an empty
 * battery. Returns whether the device had room for it.
 */
export function keepOutline(surveyKey: string, outline: UnfinishedOutline): boolean {
  const key = ownRecordKey(outlineKey(surveyKey));
  if (outline.drawn.length > 0) return writeJson(key, outline);
  return readText(key) === null || removeKey(key);
}

export async function loadOutline(surveyKey: string): Promise<UnfinishedOutline | undefined> {
  const key = outlineKey(surveyKey);
  await claimOwnRecord(key);
  return readJson(ownRecordKey(key)) as UnfinishedOutline | undefined;
}

export const saveDelayMs = 350;

/** The program's frame says so while the device has no room for the polygon that is being drawn. */
export const noteOutlineKept = (isKept: boolean) => noteKept('o polígono em desenho', isKept);

/** Saves the polygon that is being drawn whenever it changes. Returns the function that saves it at once. */
export function useOutlineKeeping(
  { feature, activeObservationId, reshapedId, activeClass }: SurveyState,
  latest: SurveySession['latest'],
  ground: SurveyGround,
): () => void {
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const drawn = ground.drawn();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the drawing starts the timer again
  useEffect(() => {
    if (!feature) return;
    timer.start(() => {
      const { feature: reviewed, key, owner, ...now } = latest();
      if (!reviewed || owner !== getUserScope()) return;
      const { activeObservationId: observationId, reshapedId, activeClass: classe } = now;
      const isKept = keepOutline(key, { observationId, reshapedId, classe, drawn: ground.drawn() });
      // An empty drawing says nothing about the room: clearing the warning here would bring it back with each polygon.
      if (ground.drawn().length > 0) noteOutlineKept(isKept);
    });
  }, [feature, drawn, activeObservationId, reshapedId, activeClass]);
  return timer.flush;
}

import { useEffect } from 'react';
import { noteKept } from '../../platform/refusedWrites';
import { getUserScope } from '../../platform/userScope';
import { longestUnsavedMs, useTimer } from '../../ui/hooks/useTimer';
import type { SurveyGround, SurveySession, SurveyState } from './surveySession';
import { keepOutline } from './unfinishedOutline';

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

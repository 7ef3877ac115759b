import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { onAppLeaving } from '../../platform/appLeaving';
import { noteKept } from '../../platform/refusedWrites';
import { getUserScope } from '../../platform/userScope';
import { longestUnsavedMs, useTimer } from '../../ui/hooks/useTimer';
import { readTemporalSurvey } from './storedSurvey';
import type { TemporalSurvey } from './surveyModel';
import type { KeptSurveys, SurveyGround, SurveySession, SurveyState } from './surveySession';
import { canProjectCarry } from './surveySize';
import { followStoredSurveys, goOnFrom, saveTemporalSurvey, takeStoredChanges } from './surveyStore';
import { keepOutline } from './unfinishedOutline';

const saveDelayMs = 350;
const outlinePhrase = 'o polígono em desenho';

interface KeepingOptions extends Pick<SurveySession, 'latest' | 'update' | 'ground'> {
  /** The state of this drawing. */
  state: SurveyState;
  kept: KeptSurveys;
}

/** Saves the polygon that is being drawn whenever it changes. Returns the function that saves it at once. */
function useOutlineKeeping(
  { feature, activeObservationId, reshapedId }: SurveyState,
  latest: SurveySession['latest'],
  ground: SurveyGround,
): () => void {
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const drawn = ground.drawn();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the drawing starts the timer again
  useEffect(() => {
    if (!feature) return;
    timer.start(() => {
      const { feature: open, key, owner, ...now } = latest();
      if (!open || owner !== getUserScope()) return;
      const outline = { observationId: now.activeObservationId, reshapedId: now.reshapedId };
      const isKept = keepOutline(key, { ...outline, drawn: ground.drawn() });
      // An empty drawing says nothing about the room: clearing the warning here would bring it back with each polygon.
      if (ground.drawn().length > 0) noteKept(outlinePhrase, isKept);
    });
  }, [feature, drawn, activeObservationId, reshapedId]);
  return timer.flush;
}

/**
 * Saves the open survey whenever it changes, on the device and with its project, and takes over what other windows add.
 * Returns the function that saves it at once.
 */
export function useSurveyKeeping({
  state,
  latest,
  update,
  ground,
  kept,
}: KeepingOptions): SurveySession['save'] {
  const { feature, survey } = state;
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const saveOutline = useOutlineKeeping(state, latest, ground);

  /** The project's copy, which travels to the user's other devices. */
  function keepWithProject(key: string, saved: TemporalSurvey): void {
    const isKept = readTemporalSurvey(kept.surveys[key])?.updatedAt === saved.updatedAt;
    if (canProjectCarry(saved) && !isKept) kept.keep(key, saved);
  }

  /** Shows how saving `given` ended. If the survey was changed meanwhile the newer one stays, and is saved next. */
  function showSaved(given: TemporalSurvey, saved: TemporalSurvey, saveState: 'saved' | 'error'): void {
    if (latest().survey !== given) return;
    const survey = saved.updatedAt === given.updatedAt ? given : saved;
    update((now) => ({ ...now, survey, staysHere: !canProjectCarry(saved), saveState }));
  }

  /** Returns a sentence for the user if it failed. */
  async function save(): Promise<string | undefined> {
    timer.cancel();
    const { feature: open, key, survey: given, owner } = latest();
    // Not after another user has signed in.
    if (!open || owner !== getUserScope()) return undefined;
    const result = await saveTemporalSurvey(key, given);
    const { survey: saved = given } = result;
    const hasRoom = noteKept('o levantamento temporal', result.reason !== 'quota-exceeded');
    if (hasRoom && ground.drawn().length === 0) noteKept(outlinePhrase, true);
    if (result.ok) keepWithProject(key, saved);
    if (saved.updatedAt !== given.updatedAt && latest().survey !== given) goOnFrom(key, given);
    showSaved(given, saved, result.ok ? 'saved' : 'error');
    return result.ok ? undefined : result.message;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the survey starts the timer again
  useEffect(() => {
    if (!feature) return;
    update((open) => ({ ...open, saveState: 'saving' }));
    timer.start(save);
  }, [feature, survey]);

  const keepAll = useEffectEvent(() => {
    saveOutline();
    timer.flush();
  });
  // The last changes are saved at once when the map is left or the phone puts the program into the background.
  useLayoutEffect(() => {
    const stop = onAppLeaving(() => keepAll());
    return () => {
      stop();
      keepAll();
    };
  }, []);
  // What another window has saved is shown here, too.
  const takeLater = useEffectEvent(async () => {
    const { feature: open, key, survey: own, owner } = latest();
    if (!open || timer.isPending() || owner !== getUserScope()) return;
    const joined = await takeStoredChanges(key, () => latest().survey);
    if (joined && joined !== own) update((now) => ({ ...now, survey: joined }));
  });
  useEffect(() => followStoredSurveys(() => void takeLater()), []);
  return save;
}

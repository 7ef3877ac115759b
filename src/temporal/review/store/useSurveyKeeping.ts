import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { onAppLeaving } from '../../../platform/device/appLeaving';
import { noteKept } from '../../../platform/store/refusedWrites';
import { getUserScope } from '../../../platform/store/userScope';
import { longestUnsavedMs, useTimer } from '../../../ui/hooks/useTimer';
import type { TemporalSurvey } from '../record/surveyModel';
import type { KeptSurveys, SurveySession, SurveyState } from '../surveySession';
import { canProjectCarry, readTemporalSurvey } from './storedSurvey';
import { followStoredSurveys, goOnFrom, saveTemporalSurvey, takeStoredChanges } from './surveyStore';
import { noteOutlineKept, saveDelayMs, useOutlineKeeping } from './unfinishedOutline';

interface KeepingOptions extends Pick<SurveySession, 'latest' | 'update' | 'ground'> {
  /** The state of this drawing. */
  state: SurveyState;
  kept: KeptSurveys;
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

  /** Returns a sentence for the user if it failed. */
  async function save(): Promise<string | undefined> {
    timer.cancel();
    const { feature: reviewed, key, survey: given, owner } = latest();
    // Not after another user has signed in.
    if (!reviewed || owner !== getUserScope()) return undefined;
    const result = await saveTemporalSurvey(key, given);
    const { survey: stored = given } = result;
    const hasRoom = noteKept('o levantamento temporal', result.reason !== 'quota-exceeded');
    if (hasRoom && ground.drawn().length === 0) noteOutlineKept(true);
    if (result.ok) keepWithProject(kept, key, stored);

    const isJoined = stored.updatedAt !== given.updatedAt;
    if (latest().survey === given) {
      const saveState = result.ok ? 'saved' : 'error';
      const staysHere = !canProjectCarry(stored);
      update((now) => ({ ...now, survey: isJoined ? stored : given, staysHere, saveState }));
    } else if (isJoined) {
      // Changed meanwhile: the next save joins it with what another window had added.
      goOnFrom(key, given);
    }
    return result.ok ? undefined : result.message;
  }

  const saveNow = useEffectEvent(() => void save());
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the survey starts the timer again
  useEffect(() => {
    if (!feature) return;
    update((now) => ({ ...now, saveState: 'saving' }));
    timer.start(() => saveNow());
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
    const { feature: reviewed, key, survey: own, owner } = latest();
    if (!reviewed || timer.isPending() || owner !== getUserScope()) return;
    const joined = await takeStoredChanges(key, () => latest().survey);
    if (joined && joined !== own) update((now) => ({ ...now, survey: joined }));
  });
  useEffect(() => followStoredSurveys(() => void takeLater()), []);
  return save;
}

/** Keeps the project's copy, which travels to the user's other devices, unless it is too large or there already. */
function keepWithProject({ surveys, keep }: KeptSurveys, key: string, survey: TemporalSurvey): void {
  const isKept = readTemporalSurvey(surveys[key])?.updatedAt === survey.updatedAt;
  if (canProjectCarry(survey) && !isKept) keep(key, survey);
}

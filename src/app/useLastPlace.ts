import { useEffect, useLayoutEffect } from 'react';
import { notePlace, onPlaceRestored, recallPlace } from '../platform/store/lastPlace';
import { loadProject } from '../project/projectStore';
import type { App } from './appState';
import type { Persistence } from './openProject/keeping/usePersistence';
import { checkPlace, leadToPlace, type Place, placeOf } from './place';
import { steps } from './steps';

/** For the first render; `useLastPlace` then opens the project that belongs to it. */
export const placeAtStart = () => checkPlace(recallPlace());

/** A page that the phone discarded opens again with the same project on the same screen. */
export function useLastPlace(app: App, { openSavedProject }: Persistence) {
  const { step, project, tools } = app.value;

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the program starts
  useLayoutEffect(() => {
    const restore = (place: Place | undefined) => place && restorePlace(app, openSavedProject, place);
    if (app.value.step !== 'reset-password') restore(placeAtStart());
    return onPlaceRestored((place) => restore(checkPlace(place)));
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a place is made of these values
  useEffect(() => {
    // The account's screens aren't noted: after a reload there the user is back on the screen before them.
    const { group } = steps[step];
    if (group !== 'sign-in' && group !== 'account') notePlace(placeOf(app.latest()));
  }, [step, project.meta?.id, tools.parcelsOf, tools.map?.reviewed]);
}

function restorePlace(app: App, openSavedProject: Persistence['openSavedProject'], place: Place): void {
  const saved = place.projectId === undefined ? undefined : loadProject(place.projectId);
  if (saved) openSavedProject(saved);
  app.update((state) => leadToPlace(state, place, saved));
  // The map's features are built again from the project, by code that is loaded only now.
  const { shownFrom, reviewed } = place;
  if (shownFrom) void import('./mapActions').then(({ wayToMap }) => wayToMap(app, { reviewed })?.());
}

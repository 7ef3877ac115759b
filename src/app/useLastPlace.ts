import { useEffect, useLayoutEffect } from 'react';
import { isRecord } from '../core/isRecord';
import type { PublicFeature } from '../core/publicFeature';
import { notePlace, onPlaceRestored, recallPlace } from '../platform/lastPlace';
import { getUserScope, isProjectStored, loadProject } from '../project/projectStore';
import type { App, AppState } from './appState';
import type { AutoSave } from './openProject/useAutoSave';
import { type AppStep, projectSteps, steps, stepToReopen } from './steps';

/** Where the user was, as it is stored for the next start. */
interface Place {
  /** The user whose projects were worked on: nobody else is led back to them. */
  user: string | null;
  step: AppStep;
  projectId?: string;
  parcelsOf: string | null;
  /** On the map, the property whose review is open. */
  reviewed?: PublicFeature;
  /** The screen of the open project from which the map was opened. */
  shownFrom?: AppStep;
}

/** The place as it can still be shown, or nothing: then the program begins at home. */
function checkPlace(place: unknown): Place | undefined {
  if (!isRecord(place) || place.user !== getUserScope()) return undefined;
  const { step, projectId, parcelsOf, reviewed, shownFrom } = place as Partial<Place>;
  if (!step || !(step in steps)) return undefined;
  const isKept = typeof projectId === 'string' && isProjectStored(projectId);
  if (projectSteps.includes(step) && !isKept) return undefined;
  if (step === 'parcels' && !parcelsOf) return undefined;
  return {
    user: getUserScope(),
    step,
    projectId: isKept ? projectId : undefined,
    parcelsOf: parcelsOf ?? null,
    reviewed,
    shownFrom: isKept ? shownFrom : undefined,
  };
}

function placeOf({ step, project, tools }: AppState): Place | null {
  if (step === 'home') return null;
  const { parcelsOf, map } = tools;
  const { reviewed, back: shownFrom } = (step === 'satellite-draw' && map) || {};
  return { user: getUserScope(), step, projectId: project.meta?.id, parcelsOf, reviewed, shownFrom };
}

/** For the first render; `useLastPlace` then opens the project that belongs to it. */
export const placeAtStart = () => checkPlace(recallPlace());

/** A page that the phone discarded opens again with the same project on the same screen. */
export function useLastPlace(app: App, { openSavedProject }: Pick<AutoSave, 'openSavedProject'>) {
  const { step, project, tools } = app.value;

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the program starts
  useLayoutEffect(() => {
    const restore = (place: Place | undefined) => {
      const saved = place?.projectId && loadProject(place.projectId);
      if (saved) openSavedProject(saved);
      if (!place) return;
      const isListedLot = saved && saved.parentId !== undefined && saved.parentId === place.parcelsOf;
      app.update((state) => ({
        ...state,
        pointsListBack: isListedLot ? 'parcels' : state.pointsListBack,
        tools: {
          ...state.tools,
          parcelsOf: place.parcelsOf,
          map: place.reviewed ? { reviewed: place.reviewed } : state.tools.map,
        },
        step: projectSteps.includes(place.shownFrom ?? place.step)
          ? stepToReopen(place.shownFrom ?? place.step, state.project.orderedVertices.length)
          : place.step,
      }));
      // The map's features are built again from the project, by code that is loaded only now.
      const { shownFrom, reviewed } = place;
      if (shownFrom) void import('./mapActions').then(({ wayToMap }) => wayToMap(app, { reviewed })?.());
    };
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

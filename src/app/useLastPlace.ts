import { useEffect, useLayoutEffect } from 'react';
import { isRecord } from '../core/isRecord';
import type { PublicFeature } from '../core/publicFeature';
import { notePlace, onPlaceRestored, recallPlace } from '../platform/lastPlace';
import { getUserScope, isProjectStored, loadProject } from '../project/projectStore';
import type { App, AppState } from './appState';
import type { AutoSave } from './openProject/useAutoSave';
import { type AppStep, projectSteps, steps, stepToReopen } from './steps';

interface Place {
  /** Whose projects were worked on: nobody else is led back to them. */
  user: string | null;
  step: AppStep;
  projectId?: string;
  parcelsOf: string | null;
  /** On the map, the property whose review is open. */
  reviewed?: PublicFeature;
  /** The open project's screen that the map shows it from. */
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

/** For the first drawing; `useLastPlace` opens the project that belongs to it. */
export const placeAtStart = () => checkPlace(recallPlace());

/** A page that the phone threw away goes on at the project and the screen where it was. */
export function useLastPlace(app: App, { openSavedProject }: Pick<AutoSave, 'openSavedProject'>) {
  const { step, project, tools } = app.value;

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the program starts
  useLayoutEffect(() => {
    const goOn = (place: Place | undefined) => {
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
      // What the map showed is made anew, by code that the first screen doesn't wait for.
      if (place.shownFrom) void import('./mapActions').then(({ wayToMap }) => wayToMap(app)?.());
    };
    if (app.value.step !== 'reset-password') goOn(placeAtStart());
    return onPlaceRestored((place) => goOn(checkPlace(place)));
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what a place is made of
  useEffect(() => {
    // Whoever looks at the account comes back to where they were.
    const { group } = steps[step];
    if (group !== 'sign-in' && group !== 'account') notePlace(placeOf(app.latest()));
  }, [step, project.meta?.id, tools.parcelsOf, tools.map?.reviewed]);
}

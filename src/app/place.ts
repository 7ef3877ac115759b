import { isRecord } from '../core/checks';
import type { PublicFeature } from '../core/earth/publicFeature';
import { getUserScope } from '../platform/store/userScope';
import { isProjectStored } from '../project/projectStore';
import type { SavedProject } from '../project/savedProject';
import type { AppState } from './appState';
import { type AppStep, projectSteps, steps, stepToReopen } from './steps';

/** Where the user is, as it is stored for a page that the phone throws away. */
export interface Place {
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

/** The home screen is no place: the program begins there anyway. */
export function placeOf({ step, project, tools }: AppState): Place | null {
  if (step === 'home') return null;
  const { parcelsOf, map } = tools;
  const { reviewed, back: shownFrom } = (step === 'satellite-draw' && map) || {};
  return { user: getUserScope(), step, projectId: project.meta?.id, parcelsOf, reviewed, shownFrom };
}

const isStep = (name: unknown): name is AppStep => typeof name === 'string' && Object.hasOwn(steps, name);

/** A stored place as it can still be shown, or nothing: then the program begins at home. */
export function checkPlace(stored: unknown): Place | undefined {
  if (!isRecord(stored) || stored.user !== getUserScope()) return undefined;
  const { step, projectId, parcelsOf, reviewed, shownFrom } = stored as Partial<Place>;
  if (!isStep(step)) return undefined;
  const isKept = typeof projectId === 'string' && isProjectStored(projectId);
  if (projectSteps.includes(step) && !isKept) return undefined;
  if (step === 'parcels' && !parcelsOf) return undefined;
  return {
    user: getUserScope(),
    step,
    projectId: isKept ? projectId : undefined,
    parcelsOf: parcelsOf ?? null,
    reviewed,
    shownFrom: isKept && isStep(shownFrom) ? shownFrom : undefined,
  };
}

/** Leads to the place, whose project is open already. A map that showed the project is left to be opened from there. */
export function leadToPlace(state: AppState, place: Place, project: SavedProject | undefined): AppState {
  const isListedLot = project?.parentId !== undefined && project.parentId === place.parcelsOf;
  const step = place.shownFrom ?? place.step;
  return {
    ...state,
    pointsListBack: isListedLot ? 'parcels' : state.pointsListBack,
    tools: {
      ...state.tools,
      parcelsOf: place.parcelsOf,
      map: place.reviewed ? { reviewed: place.reviewed } : state.tools.map,
    },
    step: projectSteps.includes(step) ? stepToReopen(step, state.project.orderedVertices.length) : place.step,
  };
}

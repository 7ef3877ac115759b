import { nextFrame } from '../../../core/tasks';
import { reopenProject } from '../../../project/openProject';
import { loadProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import type { AppState } from '../../appState';
import { projectSteps, stepToReopen } from '../../steps';

/**
 * A stored survey is only parsed when it is first used, and a large one takes a while: that happens here, between two
 * frames, so that the screen first shows the pressed button and then answers again before the project opens.
 */
export async function readProject(id: string): Promise<SavedProject | undefined> {
  const project = loadProject(id);
  if (!project) return undefined;
  await nextFrame();
  void project.snapshot.parsedData;
  await nextFrame();
  return project;
}

/** Opens a saved project on the screen where it was left. */
export function openSaved(state: AppState, saved: SavedProject): AppState {
  const { project, companyInfo } = reopenProject(saved);
  return {
    ...state,
    project,
    companyInfo,
    photos: photosToOpenWith(state, saved.id),
    pointsListBack: 'open-project',
    step: stepToReopen(saved.snapshot.step, project.orderedVertices.length),
  };
}

/** When the same project is opened again its photos stay: an empty map would count as removing them all. */
export function photosToOpenWith({ project, photos }: AppState, id: string | undefined): AppState['photos'] {
  return id !== undefined && project.meta?.id === id ? photos : new Map();
}

/** Puts a newer version in the place of the open project; one from another window leaves the user where they are. */
export function takeOverSaved(state: AppState, saved: SavedProject, isElsewhere: boolean): AppState {
  const { project, companyInfo } = reopenProject(saved);
  const step = isElsewhere ? state.step : saved.snapshot.step;
  return {
    ...state,
    companyInfo,
    project: { ...project, presetSat: state.project.presetSat },
    step: projectSteps.includes(state.step) ? stepToReopen(step, project.orderedVertices.length) : state.step,
  };
}

/** The open project goes on under the name of its copy. */
export function continueAsCopy(state: AppState, { id, name, autoName }: SavedProject): AppState {
  const { meta } = state.project;
  return { ...state, project: { ...state.project, meta: meta && { ...meta, id, name, autoName } } };
}

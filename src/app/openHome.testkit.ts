import type { ParsedData } from '../core/records';
import { testPoint } from '../core/survey/surveyPoint.testkit';
import { type App, type AppState, emptyAppState } from './appState';

/** The program's state on the home screen, or as it is changed, with the ids of all projects that were open. */
export function openHome(change: Partial<AppState> = {}): App & { projectIds: ReadonlySet<string> } {
  let state: AppState = { ...emptyAppState, ...change };
  const projectIds = new Set<string>();
  return {
    projectIds,
    value: state,
    latest: () => state,
    update: (next: (current: AppState) => AppState) => {
      state = next(state);
      if (state.project.meta) projectIds.add(state.project.meta.id);
    },
  };
}

/** An imported survey with one point. */
export const survey: ParsedData = {
  info: { name: '', coordinateSystem: 'SIRGAS 2000 / UTM zone 23S', distanceUnit: 'm' },
  points: [testPoint(500_000, 8_250_000, { name: 'M1' })],
  format: 'LS7',
};

import type { Hemisphere, ManualVertex } from '../core/manualSurvey';
import type { CompanyInfo } from '../core/records';
import { noProject, type OpenProject } from '../project/openProject';
import type { AppStep } from '../project/records';
import type { LatestState } from '../ui/hooks/useLatestState';

/** What is typed for a manual project; it outlasts a look at another screen. */
export interface ManualDraft {
  zoneText: string;
  hemisphere: Hemisphere;
  vertices: ManualVertex[];
  /** A project was made of it as it stands. */
  isUsed: boolean;
}

export const emptyManualDraft: ManualDraft = { zoneText: '22', hemisphere: 'S', vertices: [], isUsed: false };

/** What the root screen holds: which screen is shown, the open project, and the company it is made for. */
export interface AppState {
  step: AppStep;
  project: OpenProject;
  companyInfo: CompanyInfo;
  /** Where "Voltar" on the points list leads: the screen the last new project came from. */
  pointsListBack: AppStep;
  manualDraft: ManualDraft;
}

export type App = LatestState<AppState>;

/** Closes the open project; the saved copy and the company data stay. */
export function closeProject(state: AppState): AppState {
  return { ...state, step: 'home', project: noProject, manualDraft: emptyManualDraft };
}

export function changeProject(app: App, change: (project: OpenProject) => OpenProject) {
  app.update((state) => ({ ...state, project: change(state.project) }));
}

export function goTo(app: App, step: AppStep) {
  app.update((state) => (state.step === step ? state : { ...state, step }));
}

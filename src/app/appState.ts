import type { CadState } from '../cad/drawing/cadModel';
import type { PublicFeature } from '../core/earth/publicFeature';
import { type CompanyInfo, emptyCompanyInfo, type PhotoMap, type PropertyInfo } from '../core/records';
import type { RingVertex } from '../core/survey/ringVertex';
import type { CheckedImport } from '../import/screen/ImportScreen';
import { emptyManualDraft, type ManualDraft } from '../manual/manualDraft';
import type { FirstLayer } from '../map/opening';
import type { SoughtTool } from '../map/useMapMode';
import { pickCompanyChanges } from '../project/companyProfile';
import { noProject, type OpenProject } from '../project/openProject';
import { isProjectStored } from '../project/projectStore';
import { leaveField } from '../ui/focus';
import type { LatestState } from '../ui/hooks/useLatestState';
import type { AppStep } from './steps';

/** What the map shows when it opens. */
export interface MapStart {
  /** It is switched on. */
  layer?: FirstLayer;
  /** The tool whose button is highlighted. */
  tool?: SoughtTool;
  /** The drawing begins with these. */
  vertices?: RingVertex[];
  features?: PublicFeature[];
  /** The import preview that the user left for a look at its points. */
  checked?: CheckedImport;
  /** The property whose review through the years is open. */
  reviewed?: PublicFeature;
  /** The open project's screen that opened the map: "Voltar" leads back there. */
  back?: AppStep;
}

/** What the tools are handed when they open. */
interface ToolStarts {
  map: MapStart | null;
  /** The import screen goes on with this preview. */
  checkedImport: CheckedImport | null;
  /** The CAD editor's drawing and view, kept while the program runs. */
  cad: CadState | null;
  /** The saved project whose lots are listed. */
  parcelsOf: string | null;
}

export const noToolStarts: ToolStarts = { map: null, checkedImport: null, cad: null, parcelsOf: null };

/** A sentence for the user that is shown over every screen. Whoever told it knows it again by its record. */
export interface ToldNotice {
  text: string;
}

/** A look at another screen for something that is missing. */
export interface Detour {
  /** The field there that takes the focus, by its id. */
  field?: string;
  /** The screen that "Voltar" leads back to. */
  back: AppStep;
}

/** What the root screen holds. */
export interface AppState {
  step: AppStep;
  detour: Detour | null;
  project: OpenProject;
  /** The open project's photos, which stay on the device. */
  photos: PhotoMap;
  /** The company that the open project's documents name. */
  companyInfo: CompanyInfo;
  /** The user's own company, with which the next project begins. */
  companyProfile: CompanyInfo;
  /** Where "Voltar" on the points list leads: the screen the last new project came from. */
  pointsListBack: AppStep;
  /** The screen that the user left to sign in. */
  signInBack: AppStep;
  manualDraft: ManualDraft;
  tools: ToolStarts;
  /** Something is being opened and will change the screen. */
  isOpening: boolean;
  notice: ToldNotice | null;
}

export const emptyAppState: AppState = {
  step: 'home',
  detour: null,
  project: noProject,
  photos: new Map(),
  companyInfo: emptyCompanyInfo,
  companyProfile: emptyCompanyInfo,
  pointsListBack: 'import',
  signInBack: 'home',
  manualDraft: emptyManualDraft,
  tools: noToolStarts,
  isOpening: false,
  notice: null,
};

export type App = LatestState<AppState>;

/** Closes the open project; its saved copy, the company data, half-typed vertices and what the tools hold stay. */
export function closeProject(state: AppState): AppState {
  return { ...state, step: 'home', project: noProject, photos: new Map() };
}

/** An edited company field changes the open project and the profile that the next project begins with. */
export function changeCompany(state: AppState, company: CompanyInfo): AppState {
  return {
    ...state,
    companyInfo: company,
    companyProfile: { ...state.companyProfile, ...pickCompanyChanges(state.companyInfo, company) },
  };
}

/** Also remembers the technician, so that the next project begins with the same name and CREA number. */
export function changePropertyInfo(state: AppState, info: PropertyInfo): AppState {
  const { tecnico, crea } = state.project.propertyInfo;
  const isOtherTechnician = info.tecnico !== tecnico || info.crea !== crea;
  return {
    ...state,
    project: { ...state.project, propertyInfo: info },
    companyProfile: isOtherTechnician
      ? { ...state.companyProfile, lastTecnico: info.tecnico, lastCrea: info.crea }
      : state.companyProfile,
  };
}

/** The company named in the account also stands on the documents, unless another name was typed for them. */
export function nameCompany(state: AppState, formerCompany: string, company: string): AppState {
  const printed = state.companyProfile.nomeEmpresa.trim();
  if (printed && printed !== formerCompany.trim()) return state;
  return { ...state, companyProfile: { ...state.companyProfile, nomeEmpresa: company.trim() } };
}

export function changeProject(app: App, change: (project: OpenProject) => OpenProject) {
  app.update((state) => ({ ...state, project: change(state.project) }));
}

/**
 * Photos are stored apart from the project's record, so changing them is no edit of it. Only a project that was deleted
 * on another device counts as edited: it is stored again, so that its new photos belong to something.
 */
export function changePhotos(app: App, photos: PhotoMap) {
  app.update((state) => {
    const { project } = state;
    const isDeleted = project.meta !== null && !isProjectStored(project.meta.id);
    return { ...state, photos, project: isDeleted ? { ...project } : project };
  });
}

export function changeTools(app: App, change: Partial<ToolStarts>) {
  app.update((state) => ({ ...state, tools: { ...state.tools, ...change } }));
}

export function changeSignInBack(app: App, signInBack: AppStep) {
  app.update((state) => ({ ...state, signInBack }));
}

export function notify(app: App, text: string): ToldNotice {
  const notice = { text };
  app.update((state) => ({ ...state, notice }));
  return notice;
}

/** Takes away the notice that is shown, or only this one. */
export function dropNotice(app: App, dropped = app.latest().notice) {
  app.update((state) => (state.notice === dropped ? { ...state, notice: null } : state));
}

export function goTo(app: App, step: AppStep, detour: Detour | null = null) {
  if (app.latest().step === step) return;
  leaveField();
  app.update((state) => ({ ...state, step, detour }));
}

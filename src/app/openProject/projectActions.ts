/*
 * Starts new projects from an import, from points entered by hand or from a drawing, and records
 * the use of tools. The three start functions log the beginning, build the project and hand it to
 * startOnPointsList, which passes it through openNewProject to fill in the user's technician and
 * company. They differ in the origin and in the step that the points list leads back to.
 */
import type { ParsedData, PropertyInfo } from '../../core/records';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { beginImportedProject, beginProject, type OpenProject } from '../../project/openProject';
import type { ProjectOrigin, SavedProject } from '../../project/savedProject';
import { type App, type AppState, goTo } from '../appState';
import type { AppStep } from '../steps';
import { photosToOpenWith } from './list/openSaved';

/**
 * The origin becomes part of the tool id, so 'import' is logged as project_begin_import. Drawn
 * perimeters and lots begun from a division both pass 'satellite' and share one id.
 */
export function recordBegin(origin: ProjectOrigin, parsedData: ParsedData) {
  recordToolUsage('project', `project_begin_${origin}`, 'create', {
    label: `Iniciar projeto ${origin}`,
    metadata: { pointCount: parsedData.points.length },
  });
}

/** The user's own technician, unless the property comes with one. */
export function addOwnSigner({ companyProfile }: AppState, propertyInfo: PropertyInfo): PropertyInfo {
  const { lastTecnico = '', lastCrea = '' } = companyProfile;
  // The technician's name alone decides. With an empty tecnico both fields are replaced, even a
  // crea that was already filled in; with a name both stay, even if crea is empty.
  return propertyInfo.tecnico ? propertyInfo : { ...propertyInfo, tecnico: lastTecnico, crea: lastCrea };
}

/** Opens a new project with the user's own company and technician, whatever the last project named. */
export function openNewProject(state: AppState, project: OpenProject): AppState {
  // The step isn't set here, so the caller has to choose it. Everything else in the state, such as
  // the manual draft, is carried over.
  return {
    ...state,
    project: { ...project, propertyInfo: addOwnSigner(state, project.propertyInfo) },
    photos: photosToOpenWith(state, project.meta?.id),
    companyInfo: state.companyProfile,
  };
}

export function startOnPointsList(app: App, project: OpenProject, pointsListBack: AppStep) {
  // Project, way back and step change in a single update, so the points list is never shown with
  // the project that was open before.
  app.update((state) => ({ ...openNewProject(state, project), pointsListBack, step: 'points-list' }));
}

export function startImportedProject(app: App, parsedData: ParsedData) {
  recordBegin('import', parsedData);
  startOnPointsList(app, beginImportedProject(parsedData), 'import');
}

export function startManualProject(app: App, parsedData: ParsedData) {
  recordBegin('manual', parsedData);
  const project = beginProject(parsedData, 'manual');
  // Notes on the draft which project was made from it, so the project has to exist first. The mark
  // outlasts the next update because openNewProject spreads the state.
  app.update((state) => ({ ...state, manualDraft: { ...state.manualDraft, usedBy: project.meta?.id } }));
  startOnPointsList(app, project, 'edit-vertices');
}

/** The perimeter drawn in the CAD editor, where the drawing stays. */
export function startCadProject(app: App, parsedData: ParsedData) {
  recordBegin('satellite', parsedData);
  startOnPointsList(app, beginProject(parsedData, 'satellite'), 'cad-editor');
}

export function recordOpening({ origin, pointCount }: SavedProject) {
  recordToolUsage('project', 'open_saved_project', 'open', {
    label: 'Abrir projeto salvo',
    metadata: { origin, pointCount },
  });
}

/** A tool button of the entry screens: records its use, then goes to the step. */
export function openTool(
  app: App,
  step: AppStep,
  [area, toolId, label]: readonly [area: string, toolId: string, label: string],
) {
  recordToolUsage(area, toolId, 'open', { label });
  goTo(app, step);
}

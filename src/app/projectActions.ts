import { surveyZone, utmToLatLon } from '../core/coordinates';
import { emptyPropertyInfo } from '../core/propertyInfo';
import type { ParsedData } from '../core/records';
import { recordToolUsage } from '../platform/usageLog';
import { beginImportedProject, beginProject, type OpenProject } from '../project/openProject';
import type { ProjectOrigin, SavedProject } from '../project/records';
import { type App, changeProject, changeTools, goTo, type MapStart } from './appState';
import type { AppStep } from './steps';

function recordBegin(origin: ProjectOrigin, parsedData: ParsedData) {
  recordToolUsage('project', `project_begin_${origin}`, 'create', {
    label: `Iniciar projeto ${origin}`,
    metadata: { pointCount: parsedData.points.length },
  });
}

function startOnPointsList(app: App, project: OpenProject, pointsListBack: AppStep) {
  app.update((state) => ({ ...state, project, pointsListBack, step: 'points-list' }));
}

export function startImportedProject(app: App, parsedData: ParsedData) {
  recordBegin('import', parsedData);
  startOnPointsList(app, beginImportedProject(parsedData), 'import');
}

export function startManualProject(app: App, parsedData: ParsedData) {
  recordBegin('manual', parsedData);
  app.update((state) => ({ ...state, manualDraft: { ...state.manualDraft, isUsed: true } }));
  startOnPointsList(app, beginProject(parsedData, 'manual'), 'manual-project');
}

/** A survey made on the map: a drawn area or a parcel of a public registry, perhaps with its temporal review. */
export function startMapProject(app: App, parsedData: ParsedData, review?: { key: string; survey: unknown }) {
  const origin = parsedData.fundiarioMeta ? 'public' : 'satellite';
  recordBegin(origin, parsedData);
  const project = beginProject(parsedData, origin, review && { [review.key]: review.survey });
  const { map } = app.latest().tools;
  changeTools(app, { map: map && { ...map, features: undefined } });
  startOnPointsList(
    app,
    { ...project, propertyInfo: { ...emptyPropertyInfo, ...parsedData.prefilledInfo } },
    'satellite-draw',
  );
}

/** The perimeter drawn in the CAD editor; the drawing has served. */
export function startCadProject(app: App, parsedData: ParsedData) {
  recordBegin('satellite', parsedData);
  changeTools(app, { cad: null });
  startOnPointsList(app, beginProject(parsedData, 'satellite'), 'cad-editor');
}

/** Keeps a temporal review of the perimeter with the open project. */
export function setTemporalSurvey(app: App, key: string, survey: unknown) {
  changeProject(app, (open) => ({ ...open, temporalSurveys: { ...open.temporalSurveys, [key]: survey } }));
}

export function openMap(app: App, map: MapStart) {
  changeTools(app, { map });
  goTo(app, 'satellite-draw');
}

/** Back to where the project came from; the map shows its points again. */
export function leavePointsList(app: App) {
  const { pointsListBack, project } = app.latest();
  const { parsedData } = project;
  if (pointsListBack !== 'satellite-draw' || !parsedData) {
    goTo(app, pointsListBack);
    return;
  }
  const zone = surveyZone(parsedData.info.coordinateSystem);
  openMap(app, {
    vertices: parsedData.points.map(({ e, n, name }) => ({ ...utmToLatLon(e, n, zone), name })),
  });
}

export function recordOpening({ origin, pointCount }: SavedProject) {
  recordToolUsage('project', 'open_saved_project', 'open', {
    label: 'Abrir projeto salvo',
    metadata: { origin, pointCount },
  });
}

/** Opens the finished example; its data are loaded when somebody asks for it. */
export async function loadExampleProject(app: App) {
  recordToolUsage('home', 'load_example', 'open', { label: 'Ver exemplo pronto' });
  const { step } = app.latest();
  const example = await import('./exampleProject');
  const presetSat = await example.loadExampleSatelliteSnapshot();
  // An impatient second tap, or another way taken meanwhile.
  if (app.latest().step !== step) return;
  const parsedData = example.buildExampleProject();
  recordBegin('manual', parsedData);
  const project: OpenProject = {
    ...beginProject(parsedData, 'manual'),
    // As it stands, not rounded: its area is known as 289,4720 ha.
    parsedData,
    selectedIds: new Set(parsedData.points.map((point) => point.id)),
    orderedVertices: parsedData.points,
    confrontantes: parsedData.points.map(() => ''),
    propertyInfo: { ...emptyPropertyInfo, ...example.examplePropertyInfo },
    presetSat,
  };
  app.update((state) => ({ ...state, project, step: 'result' }));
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

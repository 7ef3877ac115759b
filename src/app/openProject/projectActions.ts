import { emptyPropertyInfo } from '../../core/propertyInfo';
import type { ParsedData, PropertyInfo } from '../../core/records';
import type { SatelliteCapture } from '../../platform/satelliteCapture';
import { recordToolUsage } from '../../platform/usageLog';
import { beginImportedProject, beginProject, type OpenProject } from '../../project/openProject';
import { listProjectHeads } from '../../project/projectStore';
import type { ProjectHead } from '../../project/projectText';
import type { ProjectOrigin, SavedProject } from '../../project/savedProject';
import { type App, type AppState, goTo, notify } from '../appState';
import { unreachableScreen } from '../LazyScreen';
import type { AppStep } from '../steps';

/** An opened example is first stored within this time. A later save means that the user changed something. */
const firstSaveMs = 3000;

export function recordBegin(origin: ProjectOrigin, parsedData: ParsedData) {
  recordToolUsage('project', `project_begin_${origin}`, 'create', {
    label: `Iniciar projeto ${origin}`,
    metadata: { pointCount: parsedData.points.length },
  });
}

/** The user's own technician, unless the property comes with one. */
export function addOwnSigner({ companyProfile }: AppState, propertyInfo: PropertyInfo): PropertyInfo {
  const { lastTecnico = '', lastCrea = '' } = companyProfile;
  return propertyInfo.tecnico ? propertyInfo : { ...propertyInfo, tecnico: lastTecnico, crea: lastCrea };
}

/** Opens a new project with the user's own company and technician, whatever the last project named. */
function openNewProject(state: AppState, project: OpenProject): AppState {
  return {
    ...state,
    project: { ...project, propertyInfo: addOwnSigner(state, project.propertyInfo) },
    photos: new Map(),
    companyInfo: state.companyProfile,
  };
}

export function startOnPointsList(app: App, project: OpenProject, pointsListBack: AppStep) {
  app.update((state) => ({ ...openNewProject(state, project), pointsListBack, step: 'points-list' }));
}

export function startImportedProject(app: App, parsedData: ParsedData) {
  recordBegin('import', parsedData);
  startOnPointsList(app, beginImportedProject(parsedData), 'import');
}

export function startManualProject(app: App, parsedData: ParsedData) {
  recordBegin('manual', parsedData);
  const project = beginProject(parsedData, 'manual');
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

/** Opens the finished example; its data are loaded when somebody asks for it. */
export async function loadExampleProject(app: App) {
  // A second tap while the first one's example is still loading.
  if (app.latest().isOpening) return;
  recordToolUsage('home', 'load_example', 'open', { label: 'Ver exemplo pronto' });
  const { step } = app.latest();
  app.update((state) => ({ ...state, isOpening: true }));
  try {
    const example = await import('./exampleProject');
    const presetSat = await example.loadExampleSatelliteSnapshot();
    // The user may have gone to another screen meanwhile.
    if (app.latest().step === step) openExample(app, example, presetSat);
  } catch {
    notify(app, unreachableScreen());
  } finally {
    app.update((state) => ({ ...state, isOpening: false }));
  }
}

/**
 * Whether a stored example was only looked at: the next one then takes its place, or each look would leave a copy. The
 * times are compared by their distance, since a clock that was set back makes the later one smaller.
 */
function isUntouched({ origin, autoName, createdAt, updatedAt, snapshot }: ProjectHead, name = ''): boolean {
  return (
    origin === 'manual' &&
    autoName &&
    snapshot.propertyInfo.nomeImovel === name &&
    snapshot.step === 'result' &&
    Math.abs(updatedAt - createdAt) < firstSaveMs
  );
}

function openExample(
  app: App,
  { buildExampleProject, examplePropertyInfo }: typeof import('./exampleProject'),
  presetSat: SatelliteCapture | null,
) {
  const parsedData = buildExampleProject();
  recordBegin('manual', parsedData);
  const begun = beginProject(parsedData, 'manual');
  const earlier = listProjectHeads().find((head) => isUntouched(head, examplePropertyInfo.nomeImovel));
  const project: OpenProject = {
    ...begun,
    meta: begun.meta && { ...begun.meta, id: earlier?.id ?? begun.meta.id },
    selectedIds: new Set(parsedData.points.map((point) => point.id)),
    orderedVertices: parsedData.points,
    confrontantes: parsedData.points.map(() => ''),
    propertyInfo: { ...emptyPropertyInfo, ...examplePropertyInfo },
    presetSat,
  };
  app.update((state) => ({ ...openNewProject(state, project), step: 'result' }));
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

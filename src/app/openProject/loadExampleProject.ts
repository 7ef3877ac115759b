/*
 * Builds a ready-made project and puts it into the app's state at the `result` step. `isOpening`
 * is set before the first await and cleared at the end, which makes it the lock against a second
 * start. The project itself is opened without any await, and only if the app is still at the step
 * where loading began.
 */
import { emptyPropertyInfo } from '../../core/propertyInfo';
import type { SatelliteCapture } from '../../platform/satelliteCapture';
import { recordToolUsage } from '../../platform/usageLog';
import { beginProject, toSavedProject } from '../../project/openProject';
import { type App, notify } from '../appState';
import { unreachableScreen } from '../LazyScreen';
import { openNewProject, recordBegin } from './projectActions';

/** Opens the finished example; its data are loaded when somebody asks for it. */
export async function loadExampleProject(app: App) {
  // A second tap while the first one's example is still loading.
  if (app.latest().isOpening) return;
  recordToolUsage('home', 'load_example', 'open', { label: 'Ver exemplo pronto' });
  // Kept from before the first await, to be compared with the step once loading is over.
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
    // Runs after success, after failure and when the user has gone elsewhere, so the lock is
    // released each time.
    app.update((state) => ({ ...state, isOpening: false }));
  }
}

function openExample(
  app: App,
  { buildExampleProject, examplePropertyInfo, findUntouchedExample }: typeof import('./exampleProject'),
  presetSat: SatelliteCapture | null,
) {
  const parsedData = buildExampleProject();
  recordBegin('manual', parsedData);
  const begun = beginProject(parsedData, 'manual');
  // A first pass whose result only serves the search for an earlier copy; the app's state gets the
  // project in the `update` below.
  const { project, companyInfo } = openNewProject(app.latest(), {
    ...begun,
    selectedIds: new Set(parsedData.points.map((point) => point.id)),
    orderedVertices: parsedData.points,
    confrontantes: parsedData.points.map(() => ''),
    propertyInfo: { ...emptyPropertyInfo, ...examplePropertyInfo },
    presetSat,
  });
  const example = toSavedProject(project, companyInfo, 'result');
  const earlier = example && findUntouchedExample(example);
  // If an earlier example is found, the new project takes over its id and so stands for the same
  // saved project. Otherwise it keeps the id it began with.
  const meta = project.meta && { ...project.meta, id: earlier?.id ?? project.meta.id };
  app.update((state) => ({ ...openNewProject(state, { ...project, meta }), step: 'result' }));
}

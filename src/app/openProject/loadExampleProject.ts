import { emptyPropertyInfo } from '../../core/propertyInfo';
import type { SatelliteCapture } from '../../platform/satelliteCapture';
import { recordToolUsage } from '../../platform/usageLog';
import { beginProject, type OpenProject } from '../../project/openProject';
import { listProjectHeads } from '../../project/projectStore';
import type { ProjectHead } from '../../project/projectText';
import { type App, notify } from '../appState';
import { unreachableScreen } from '../LazyScreen';
import { openNewProject, recordBegin } from './projectActions';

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

/** An opened example is first stored within this time. A later save means that the user changed something. */
const firstSaveMs = 3000;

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

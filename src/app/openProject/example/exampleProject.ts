import { emptyPropertyInfo } from '../../../core/memorial/propertyInfo';
import type { ParsedData, PropertyInfo } from '../../../core/records';
import { buildParsedDataFromLatLon } from '../../../core/survey/surveyFromRing';
import { readFileAsDataUrl } from '../../../platform/pictures/browserPictures';
import type { SatelliteCapture } from '../../../platform/pictures/satelliteCapture';
import { beginProject, toSavedProject } from '../../../project/openProject';
import { listProjectHeads, loadProject } from '../../../project/projectStore';
import { sameJson } from '../../../project/projectVersions';
import type { SavedProject } from '../../../project/savedProject';
import type { App } from '../../appState';
import { openNewProject, recordBegin } from '../projectActions';
import { exampleSatelliteExtent, exampleVertices } from './exampleFarm';

export function openExample(app: App, presetSat: SatelliteCapture | null) {
  const parsedData = buildExampleProject();
  recordBegin('manual', parsedData);
  const begun = beginProject(parsedData, 'manual');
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
  const meta = project.meta && { ...project.meta, id: earlier?.id ?? project.meta.id };
  app.update((state) => ({ ...openNewProject(state, { ...project, meta }), step: 'result' }));
}

export function buildExampleProject(): ParsedData {
  const survey = buildParsedDataFromLatLon(exampleVertices.map((vertex) => ({ ...vertex, source: 'typed' })));
  return { ...survey, info: { ...survey.info, name: 'Fazenda Modelo — Exemplo' } };
}

export const examplePropertyInfo: Partial<PropertyInfo> = {
  nomeImovel: 'Fazenda Modelo (exemplo)',
  proprietario: 'Proprietário de exemplo',
  uf: 'PA',
};

/** A stored example that was only looked at: the next one takes its place, or each look would leave a copy. */
export function findUntouchedExample(example: SavedProject): SavedProject | undefined {
  return listProjectHeads()
    .filter((head) => head.autoName && !head.subdivision && head.name === example.name)
    .flatMap(({ id }) => loadProject(id) ?? [])
    .find(({ snapshot }) => sameJson(snapshot, example.snapshot, besideContent));
}

/** The screen that an example was left on and the company are no change of the user's to it. */
const besideContent = new Set(['step', 'companyInfo']);

const examplePicturePath = '/example-satellite.jpg';

/** The picture under the example's plan; null when it cannot be read, and the plan then takes one of its own. */
export async function loadExampleSatelliteSnapshot(): Promise<Required<SatelliteCapture> | null> {
  try {
    const response = await fetch(examplePicturePath);
    const picture = await response.blob();
    if (!response.ok || !picture.type.startsWith('image/')) return null;
    const dataUrl = await readFileAsDataUrl(picture);
    return dataUrl === null ? null : { ...exampleSatelliteExtent, dataUrl };
  } catch {
    return null;
  }
}

import { packageFileBase } from '../../core/fileNames';
import { nextTask } from '../../core/nextTask';
import type { ZipEntry } from '../../core/zip';
import { captureProjectSatelliteImage } from '../../documents/exportPlans';
import { logClientError } from '../../platform/errorLog';
import { failureText } from '../../platform/failureText';
import type { ExportProject } from '../exportProject';
import { type FileMaterials, isPdf, makeContent, type ProjectFileId, projectFiles } from '../projectFiles';
import { labelOf } from './deliveryPresets';

/** Answers a picture of the property's ground, or null. */
export type PictureTaker = typeof captureProjectSatelliteImage;

export interface PackagedFiles {
  entries: ZipEntry[];
  /** Labels of the files that belong to the package but could not be made. */
  failedFiles: string[];
  /** What single documents lack. */
  warnings: string[];
}

/** The picture of the ground and each PDF are what takes time. */
export const countParts = (ids: readonly ProjectFileId[]) => 1 + ids.filter(isPdf).length;

/** The files asked for, in this order; those that failed are only named. `onPart` is called for each part made. */
export async function makePackageFiles(
  ids: readonly ProjectFileId[],
  project: ExportProject,
  onPart: () => void,
  takePicture: PictureTaker = captureProjectSatelliteImage,
): Promise<PackagedFiles> {
  const getPicture = async () => {
    const isNeeded = ids.some((id) => projectFiles[id].needsPicture);
    const capture = isNeeded
      ? await takePicture(project.polygon, project.parsedData.info.coordinateSystem)
      : null;
    onPart();
    return capture;
  };
  // Sixty photos take most of the memory there is: their report is made before the others need some.
  const isPhotoReport = (id: ProjectFileId) => id === 'fotos-pdf';
  const materials = { ...project, capture: null };
  const [capture, photoReports] = await Promise.all([
    getPicture(),
    makeFiles(ids.filter(isPhotoReport), materials, onPart),
  ]);
  const others = ids.filter((id) => !isPhotoReport(id));
  const made = [...photoReports, ...(await makeFiles(others, { ...materials, capture }, onPart))].toSorted(
    (one, other) => ids.indexOf(one.id) - ids.indexOf(other.id),
  );
  const fileBase = packageFileBase(project.info.nomeImovel);
  return {
    entries: made.flatMap(({ id, content }) => {
      const folder = isPdf(id) ? '' : 'extras/';
      return content ? [{ name: folder + fileBase + projectFiles[id].ending, content }] : [];
    }),
    failedFiles: made.filter(({ hasFailed }) => hasFailed).map(({ id }) => labelOf(id)),
    warnings: made.flatMap(({ warnings }) => warnings),
  };
}

interface MadeFile {
  id: ProjectFileId;
  /** None when it failed, and when the project can have no such document. */
  content?: ZipEntry['content'];
  hasFailed: boolean;
  warnings: string[];
}

/** One after another: what each is made of takes memory of its own. */
async function makeFiles(
  ids: readonly ProjectFileId[],
  materials: Omit<FileMaterials, 'warn'>,
  onPart: () => void,
): Promise<MadeFile[]> {
  const made: MadeFile[] = [];
  for (const id of ids) {
    // Each starts in a task of its own, so that the screen can move in between.
    await nextTask();
    made.push(await makeFile(id, materials));
    if (isPdf(id)) onPart();
  }
  return made;
}

/** A document that fails must not cost the others. */
async function makeFile(id: ProjectFileId, materials: Omit<FileMaterials, 'warn'>): Promise<MadeFile> {
  const warnings: string[] = [];
  try {
    const content = await makeContent(id, { ...materials, warn: (text) => warnings.push(text) });
    return { id, content, hasFailed: false, warnings };
  } catch (error) {
    logClientError(`pacote sem ${id}: ${failureText(error)}`);
    return { id, hasFailed: true, warnings };
  }
}

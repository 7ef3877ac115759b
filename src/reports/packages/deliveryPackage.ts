import { buildZipBlob, type ZipEntry } from '../../core/files/zip';
import { packageFileBase, packageFileName, sanitizeFileBase } from '../../core/format/fileNames';
import { buildDocumentContext, type DocumentContext } from '../../core/memorial/documentContext';
import { emptySigefData, type SigefData } from '../../core/records';
import { nextTask } from '../../core/tasks';
import { captureProjectSatelliteImage } from '../../documents/exportPlans';
import {
  checkMemorialSigefReadiness,
  pickMemorialSigefData,
} from '../../documents/memorials/sigef/memorialSigefReadiness';
import type { FileDelivery } from '../../platform/device/deliverFile';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText } from '../../platform/logs/failureText';
import { summarizeGnssQuality } from '../../quality/gnss/gnssQuality';
import type { ExportProject } from '../exportProject';
import { type FileMaterials, isPdf, makeContent, type ProjectFileId, projectFiles } from '../projectFiles';
import { checkSigefOdsRequirements } from '../sigef/sigefRequirements';
import {
  type AvailableData,
  type DeliveryPreset,
  labelOf,
  type PackageFileId,
  splitPresetFiles,
} from './deliveryPresets';
import { makeSigefMemorial, makeSigefSheet, type ZipDocumentStatus } from './sigefPackageFiles';

export interface DeliveryPackageRequest extends ExportProject {
  pkg: DeliveryPreset;
  sigefProvided?: SigefData;
  /** Put before every entry's name; a folder ends in "/". */
  prefix?: string;
  /** Receives the share of the work that is done, from 0 to 1. */
  onProgress?: (share: number) => void;
  takePicture?: PictureTaker;
}

/** What there is to say of a package once it is made. */
export interface PackageOutcome extends Omit<PackagedFiles, 'entries'> {
  sheetStatus?: ZipDocumentStatus;
  memorialStatus?: ZipDocumentStatus;
}

export interface DeliveryPackageResult extends PackageOutcome {
  entries: ZipEntry[];
}

/** Made apart from the others: a package has each, or the list of what it lacks. */
const sigefDocuments: readonly PackageFileId[] = ['sigef-ods', 'memorial-sigef'];

const isProjectFile = (id: PackageFileId): id is ProjectFileId => id in projectFiles;

/** What the project has of the data that some documents are made of. */
export function findAvailableData(
  { photos, parsedData }: Pick<ExportProject, 'photos' | 'parsedData'>,
  sigef: SigefData,
  context: DocumentContext,
): AvailableData {
  return {
    'has-photos': photos.size > 0,
    'has-gnss': summarizeGnssQuality(parsedData.points).hasGnssData,
    'has-sigef': checkSigefOdsRequirements(context, sigef).pronto,
    'has-sigef-memorial': checkMemorialSigefReadiness(context, pickMemorialSigefData(context, sigef)).pronto,
  };
}

/** The files of one delivery package, ready for `buildZipBlob`. */
export async function buildDeliveryPackage(request: DeliveryPackageRequest): Promise<DeliveryPackageResult> {
  const { pkg, sigefProvided = emptySigefData, prefix = '', onProgress, takePicture, ...project } = request;
  const context = buildDocumentContext(project);
  const available = findAvailableData(project, sigefProvided, context);
  const ids = splitPresetFiles(pkg, available)
    .included.map(({ id }) => id)
    .filter(isProjectFile);
  const belongs = (wanted: PackageFileId) => pkg.files.some(({ id }) => id === wanted);
  const partCount = countParts(ids) + sigefDocuments.filter(belongs).length;
  let partsDone = 0;
  const onPart = () => {
    partsDone += 1;
    onProgress?.(partsDone / partCount);
  };
  const { entries, ...outcome } = await makePackageFiles(ids, project, onPart, takePicture);

  const fileBase = sanitizeFileBase(project.info.nomeImovel);
  const sheet = belongs('sigef-ods') ? await makeSigefSheet(context, sigefProvided, fileBase) : undefined;
  if (sheet) onPart();
  const memorial = belongs('memorial-sigef')
    ? await makeSigefMemorial(context, pickMemorialSigefData(context, sigefProvided), fileBase)
    : undefined;
  if (memorial) onPart();
  return {
    entries: [...entries, ...(sheet?.entries ?? []), ...(memorial?.entries ?? [])].map(
      ({ name, content }) => ({ name: prefix + name, content }),
    ),
    ...outcome,
    sheetStatus: sheet?.status,
    memorialStatus: memorial?.status,
  };
}

/** A package as the one file that the user gets. */
export async function buildPackageZip(
  request: DeliveryPackageRequest,
): Promise<PackageOutcome & { file: FileDelivery }> {
  const { entries, ...outcome } = await buildDeliveryPackage(request);
  if (entries.length === 0) throw new Error('nenhum documento do pacote pôde ser gerado');
  const file = {
    filename: packageFileName(request.info.nomeImovel, request.pkg.id),
    mimeType: 'application/zip',
    data: buildZipBlob(entries),
  };
  return { file, ...outcome };
}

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

import { buildDocumentContext, type DocumentContext } from '../../core/documentContext';
import { packageFileName, sanitizeFileBase } from '../../core/fileNames';
import { emptySigefData, type SigefData } from '../../core/records';
import { buildZipBlob, type ZipEntry } from '../../core/zip';
import {
  checkMemorialSigefReadiness,
  pickMemorialSigefData,
} from '../../documents/memorials/sigef/memorialSigefReadiness';
import type { FileDelivery } from '../../platform/deliverFile';
import { summarizeGnssQuality } from '../../quality/gnssQuality';
import type { ExportProject } from '../exportProject';
import { type ProjectFileId, projectFiles } from '../projectFiles';
import { checkSigefOdsRequirements } from '../sigef/sigefRequirements';
import {
  type AvailableData,
  type DeliveryPreset,
  type PackageFileId,
  splitPresetFiles,
} from './deliveryPresets';
import { countParts, makePackageFiles, type PackagedFiles, type PictureTaker } from './packageProjectFiles';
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

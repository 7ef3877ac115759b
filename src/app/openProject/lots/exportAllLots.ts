/*
 * Gathers the documents of all lots of a divided tract into one ZIP and hands it to the device.
 * The lots are reopened from the store one after another, without touching the app's state, and
 * each yields its entries and the names of what is missing. A lot that fails is reported at the
 * end instead of stopping the others. One picture taker is shared by the whole run, so a dead
 * network found at one lot spares the rest the wait.
 */
import { numberedLotName } from '../../../cad/division/lots';
import { buildZipBlob, type ZipEntry } from '../../../core/files/zip';
import { nameFolders, sanitizeFileBase } from '../../../core/format/fileNames';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import { renderMemorialText } from '../../../core/memorial/memorialText';
import { describeProperty } from '../../../core/memorial/propertyInfo';
import { refuseFewVertices } from '../../../core/survey/manualSurvey';
import { keepsVertexNames } from '../../../core/survey/vertexNames';
import { trimTexts } from '../../../core/texts';
import { captureProjectSatelliteImage } from '../../../documents/exportPlans';
import { deliverFile } from '../../../platform/device/deliverFile';
import { logClientError } from '../../../platform/logs/errorLog';
import { failureText } from '../../../platform/logs/failureText';
import { recordToolUsage } from '../../../platform/logs/usageLog';
import { isLineSilent } from '../../../platform/tiles/lineSilence';
import { reopenProject } from '../../../project/openProject';
import { listChildProjects, loadProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import {
  buildDeliveryPackage,
  type DeliveryPackageRequest,
  type PictureTaker,
} from '../../../reports/packages/deliveryPackage';
import { lotPackage } from '../../../reports/packages/deliveryPresets';

/**
 * Hands over one ZIP with the documents of every lot, a folder each. Returns a sentence for the user about what could
 * not be made, or undefined when all went well.
 */
export async function exportAllLots(
  parentId: string,
  onProgress: (share: number) => void,
): Promise<string | undefined> {
  recordToolUsage('export', 'export_all_parcels', 'download', { label: 'Exportar subdivisao completa' });
  const lots = listChildProjects(parentId);
  // `names` go into the messages and `folders` into the ZIP; both run parallel to `lots` and are
  // read by the same index. A lot without a label is named by its position.
  const names = lots.map(({ parcel }, i) => parcel?.label ?? numberedLotName(i));
  const folders = nameFolders(names);
  const takePicture = takePicturesWhileTheyCome();
  const entries: ZipEntry[] = [];
  const missing: string[] = [];
  // The lots must not run side by side: the progress counts the finished ones, and a dead network
  // has to be noticed before the next lot asks for pictures.
  for (const [i, lot] of lots.entries()) {
    const made = await makeLotFiles(names[i]!, lot, {
      prefix: `${folders[i]}/`,
      takePicture,
      // Each lot fills an equal part of the whole. With four lots, the third one half done gives
      // (2 + 0.5) / 4 = 0.625.
      onProgress: (share) => onProgress((i + share) / lots.length),
    });
    entries.push(...made.entries);
    missing.push(...made.missing);
  }
  // A parent without lots ends here too, since its loop never runs. No empty ZIP is delivered.
  if (entries.length === 0) return 'Não foi possível gerar os documentos dos lotes.';
  const { ok, canceled } = await deliverFile({
    filename: `${sanitizeFileBase(loadProject(parentId)?.name ?? 'subdivisao')}_SUBDIVISAO.zip`,
    mimeType: 'application/zip',
    data: buildZipBlob(entries),
  });
  // A cancelled delivery is no failure; it goes on to the last line, which still names what is
  // missing.
  if (!ok && !canceled) return 'O ZIP foi gerado, mas não pôde ser salvo neste aparelho. Tente novamente.';
  return missing.length > 0 ? `Não foi possível gerar: ${missing.join('; ')}.` : undefined;
}

type LotPackageOptions = Pick<DeliveryPackageRequest, 'prefix' | 'takePicture' | 'onProgress'>;

/** The documents of one lot, and the names of those that could not be made. */
async function makeLotFiles(
  lotName: string,
  lot: SavedProject,
  options: LotPackageOptions,
): Promise<{ entries: ZipEntry[]; missing: string[] }> {
  // Keeps a failure within its lot. Single files are reported as lot name and file, while a lot
  // that throws is reported by its name alone and adds no entries.
  try {
    const { entries, failedFiles } = await makeLotPackage(lot, options);
    return { entries, missing: failedFiles.map((file) => `${lotName}: ${file}`) };
  } catch (error) {
    logClientError(`exportação do lote falhou: ${failureText(error)}`);
    return { entries: [], missing: [lotName] };
  }
}

/** The same documents as of the lot's project once it is open. */
function makeLotPackage(lot: SavedProject, options: LotPackageOptions) {
  const { project, companyInfo } = reopenProject(lot);
  const { parsedData, orderedVertices, confrontantes } = project;
  // Throws when the perimeter is too short, before a model is built from it; `makeLotFiles` then
  // reports the whole lot as missing.
  refuseFewVertices(orderedVertices);
  const info = describeProperty(project.propertyInfo, project.sigefProvided);
  const polygon = buildMemorialModel(
    orderedVertices,
    confrontantes,
    keepsVertexNames(orderedVertices, parsedData.preserveVertexNames),
  );
  // `reopenProject` brings no photos with it, so the package gets an empty map, just as
  // `photosToOpenWith` gives a project that was not open before.
  return buildDeliveryPackage({
    ...options,
    pkg: lotPackage,
    polygon,
    info,
    parsedData,
    memorial: renderMemorialText(polygon, info, parsedData.info.coordinateSystem),
    companyInfo: trimTexts(companyInfo),
    photos: new Map(),
  });
}

/** Stops asking for pictures after one that never came: waiting for each of fifty lots would take half an hour. */
function takePicturesWhileTheyCome(): PictureTaker {
  // Lives as long as this one taker, so the next export asks for pictures again.
  let isNetworkDead = false;
  return async (...ground) => {
    if (isNetworkDead) return null;
    const picture = await captureProjectSatelliteImage(...ground);
    // A missing picture alone does not stop the asking; the line must be silent as well. Once set,
    // the flag stays, because the check above returns before this line is reached again.
    isNetworkDead = !picture && isLineSilent();
    return picture;
  };
}

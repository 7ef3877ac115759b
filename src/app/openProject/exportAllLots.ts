/*
 * Makes the documents of all lots of a divided project and delivers them as one ZIP. The lots are
 * worked through one after another; each adds its files to a common list, and what fails is
 * collected by name for the closing sentence. One picture taker serves the whole run, so what it
 * learns about the network at one lot holds for the lots after it.
 */
import { nameFolders, sanitizeFileBase } from '../../core/fileNames';
import { buildMemorialModel } from '../../core/memorialModel';
import { renderMemorialText } from '../../core/memorialText';
import { describeProperty } from '../../core/propertyInfo';
import { trimTexts } from '../../core/trimTexts';
import { keepsVertexNames } from '../../core/vertexNames';
import { buildZipBlob, type ZipEntry } from '../../core/zip';
import { captureProjectSatelliteImage } from '../../documents/exportPlans';
import { deliverFile } from '../../platform/deliverFile';
import { logClientError } from '../../platform/errorLog';
import { failureText } from '../../platform/failureText';
import { isLineSilent } from '../../platform/lineSilence';
import { recordToolUsage } from '../../platform/usageLog';
import { listChildProjects, loadProject } from '../../project/projectStore';
import type { SavedProject } from '../../project/savedProject';
import { buildDeliveryPackage } from '../../reports/deliveryPackage';
import { lotPackage } from '../../reports/deliveryPresets';
import type { PictureTaker } from '../../reports/packageProjectFiles';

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
  const takePicture = takePicturesWhileTheyCome();
  const entries: ZipEntry[] = [];
  const missing: string[] = [];
  // A lot without a label is named by its place: the third becomes “Lote 3”. The folders are
  // looked up by the same index, so both lists must keep this order.
  const named = lots.map((lot, i) => ({ lot, name: lot.parcel?.label ?? `Lote ${i + 1}` }));
  const folders = nameFolders(named.map(({ name }) => name));
  for (const [i, { lot, name }] of named.entries()) {
    try {
      const made = await makeLotPackage(lot, `${folders[i]}/`, takePicture, (share) =>
        onProgress((i + share) / lots.length),
      );
      entries.push(...made.entries);
      missing.push(...made.failedFiles.map((file) => `${name}: ${file}`));
    } catch (error) {
      // A lot that fails is logged and named as missing, and the loop goes on with the next.
      logClientError(`exportação do lote falhou: ${failureText(error)}`);
      missing.push(name);
    }
  }
  // Also the answer when the project has no lots at all; no ZIP is delivered then.
  if (entries.length === 0) return 'Não foi possível gerar os documentos dos lotes.';
  const { ok, canceled } = await deliverFile({
    filename: `${sanitizeFileBase(loadProject(parentId)?.name ?? 'subdivisao')}_SUBDIVISAO.zip`,
    mimeType: 'application/zip',
    data: buildZipBlob(entries),
  });
  // A user who cancels gets no error about saving, but still hears of documents that could not be
  // made.
  if (!ok && !canceled) return 'O ZIP foi gerado, mas não pôde ser salvo neste aparelho. Tente novamente.';
  return missing.length > 0 ? `Não foi possível gerar: ${missing.join('; ')}.` : undefined;
}

/**
 * Works from the lot's own stored snapshot, including its company details, and takes nothing from
 * the project that was divided.
 */
function makeLotPackage(
  { snapshot }: SavedProject,
  prefix: string,
  takePicture: PictureTaker,
  onProgress: (share: number) => void,
) {
  const { parsedData, orderedVertices, confrontantes } = snapshot;
  const info = describeProperty(snapshot.propertyInfo, snapshot.sigefProvided);
  const polygon = buildMemorialModel(
    orderedVertices,
    confrontantes,
    keepsVertexNames(orderedVertices, parsedData.preserveVertexNames),
  );
  return buildDeliveryPackage({
    pkg: lotPackage,
    polygon,
    info,
    parsedData,
    memorial: renderMemorialText(polygon, info, parsedData.info.coordinateSystem),
    companyInfo: trimTexts(snapshot.companyInfo),
    photos: new Map(),
    prefix,
    takePicture,
    onProgress,
  });
}

/** Stops asking for pictures after one that never came: waiting for each of fifty lots would take half an hour. */
function takePicturesWhileTheyCome(): PictureTaker {
  // Belongs to one export: the next one gets a new taker and tries the network again.
  let isNetworkDead = false;
  return async (...ground) => {
    if (isNetworkDead) return null;
    const picture = await captureProjectSatelliteImage(...ground);
    // A missing picture alone is not enough to give up; the line must be silent as well. Once set,
    // the flag stays set, because later calls return before they reach this line.
    isNetworkDead = !picture && isLineSilent();
    return picture;
  };
}

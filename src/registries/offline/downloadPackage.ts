import { newId } from '../../core/newId';
import type { LonLatBox } from '../../core/records';
import { isFullStore } from '../../platform/store/smallStore';
import type { DatasetId } from '../datasets/datasets';
import { deletePackage, holdDownload, listOfflinePackages } from './offlinePackages';
import { type OfflinePackage, type OfflinePackageSource, validatePackageBbox } from './offlineRecords';
import { getOfflineStore } from './offlineStore';
import { type DownloadableBase, listDownloadableBases } from './packageEstimate';
import { type PackageFilesOptions, storePackageFiles } from './packageFiles';
import { formatPackageDate } from './packageTexts';

interface DownloadOptions extends PackageFilesOptions {
  label?: string;
}

const fullDeviceText = 'O aparelho está sem espaço para este pacote. Apague pacotes antigos e tente de novo.';

/**
 * Copies everything published for the box onto the device. Files that can't be had leave the package "partial"; only
 * a device that can't store anything more ends the download with an error.
 */
export async function downloadPackage(
  bbox: LonLatBox,
  options: DownloadOptions = {},
): Promise<OfflinePackage> {
  validatePackageBbox(bbox);
  const { bases, unread } = await listDownloadableBases();
  const unreadSources = unread.map((baseId) => missingSource(baseId));
  // Named from the start, so that an interrupted download is of use as far as it came.
  const begun = newPackage(bbox, options.label ?? '', [
    ...bases.map(({ baseId, manifest }) => missingSource(baseId, manifest.generatedAt)),
    ...unreadSources,
  ]);
  const release = await holdDownload(begun.id);
  try {
    await getOfflineStore().putPackage(begun);
    const { filled, isDeviceFull } = await fillPackage(begun, bases, unreadSources, options);
    return await closePackage(filled, isDeviceFull);
  } catch (error) {
    throw isFullStore(error) ? new Error(fullDeviceText) : error;
  } finally {
    release();
  }
}

/** None of its files is there. */
const missingSource = (baseId: DatasetId, generatedAt = ''): OfflinePackageSource => ({
  baseId,
  generatedAt,
  layers: [],
  incomplete: true,
});

function newPackage(bbox: LonLatBox, label: string, sources: OfflinePackageSource[]): OfflinePackage {
  const createdAt = Date.now();
  return {
    version: 1,
    id: newId('pkg'),
    label: label.trim() || `Área do mapa — ${formatPackageDate(createdAt)}`,
    kind: 'viewport',
    bbox,
    createdAt,
    status: 'downloading',
    sources,
    counts: { chunks: 0, features: 0 },
    sizeBytes: 0,
    lookupEntries: 0,
  };
}

/** The package with what the device took, which is not everything when it is full. */
async function fillPackage(
  begun: OfflinePackage,
  bases: readonly DownloadableBase[],
  unreadSources: readonly OfflinePackageSource[],
  options: PackageFilesOptions,
): Promise<{ filled: OfflinePackage; isDeviceFull: boolean }> {
  let filled = begun;
  try {
    const stored = await storePackageFiles(begun.id, bases, begun.bbox, options);
    const { sources, counts, sizeBytes, rows, isDeviceFull } = stored;
    filled = { ...begun, sources: [...sources, ...unreadSources], counts, sizeBytes };
    await getOfflineStore().putLookupIndex(begun.id, rows);
    return { filled: { ...filled, lookupEntries: rows.length }, isDeviceFull };
  } catch (error) {
    if (!isFullStore(error)) throw error;
    return { filled, isDeviceFull: true };
  }
}

/** Writes down what the package is worth. Fails when the device was full, or the package deleted meanwhile. */
async function closePackage(filled: OfflinePackage, isDeviceFull: boolean): Promise<OfflinePackage> {
  if (await isDeleted(filled.id)) {
    await deletePackage(filled.id);
    throw new Error('O pacote foi apagado durante o download.');
  }
  const isWhole = !isDeviceFull && filled.sources.every(({ incomplete }) => !incomplete);
  const closed: OfflinePackage = { ...filled, status: isWhole ? 'complete' : 'partial' };
  const written = getOfflineStore().putPackage(closed);
  if (isDeviceFull) {
    // There may be no room for this either.
    await written.catch(() => {});
    throw new Error(fullDeviceText);
  }
  await written;
  return closed;
}

/** Where the device doesn't answer, nobody knows of a deletion: what was downloaded stays. */
function isDeleted(id: string): Promise<boolean> {
  return getOfflineStore()
    .readPackages()
    .then(
      ({ packages }) => packages.every((held) => held.id !== id),
      () => false,
    );
}

/**
 * Downloads the package's area anew. The old package goes only when the new one is complete; an earlier attempt that
 * was left unfinished goes in any case. None when there is no such package.
 */
export async function redownloadPackage(
  id: string,
  options: PackageFilesOptions = {},
): Promise<OfflinePackage | undefined> {
  const old = await getOfflineStore().getPackage(id);
  if (!old) return undefined;
  const renewed = await downloadPackage(old.bbox, { ...options, label: old.label });
  for (const other of await listOfflinePackages()) {
    const isReplaced = other.id !== renewed.id && String(other.bbox) === String(old.bbox);
    if (isReplaced && (renewed.status === 'complete' || other.status !== 'complete')) {
      await deletePackage(other.id);
    }
  }
  return renewed;
}

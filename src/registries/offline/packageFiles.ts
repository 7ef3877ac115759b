/*
 * Fills a package with the published files for a box and sums up what was really stored. The
 * manifests are stored first, then each chunk in the box becomes a task, and a few tasks run at
 * once. A task takes a copy already on the device or downloads one, and stores it only when its
 * features are complete. A task that fails or is skipped yields an outcome without a file, so the
 * rest of the package survives, and the summary is built from these outcomes.
 */
import type { LonLatBox } from '../../core/records';
import { runWithConcurrency } from '../../core/tasks';
import { limitTime } from '../../platform/network/limitTime';
import { isFullStore } from '../../platform/store/smallStore';
import {
  chunksInBbox,
  type DatasetChunk,
  type DatasetId,
  type DatasetLayer,
  isPropertyBase,
} from '../datasets/datasets';
import {
  type GeoJsonFeature,
  offlineEntryKey,
  publishedFileUrl,
  readFeatures,
} from '../datasets/publishedFiles';
import { buildLookupRows } from '../search/lookupRows';
import type { LookupEntry, OfflinePackage, OfflinePackageSource } from './offlineRecords';
import { getOfflineStore } from './offlineStore';
import type { DownloadableBase } from './packageEstimate';

export interface PackageDownloadProgress {
  totalChunks: number;
  downloadedChunks: number;
  failedChunks: number;
  sizeBytes: number;
}

export interface PackageFilesOptions {
  signal?: AbortSignal;
  onProgress?: (progress: PackageDownloadProgress) => void;
}

/** What was stored of the published files. */
interface StoredFiles extends Pick<OfflinePackage, 'sources' | 'counts' | 'sizeBytes'> {
  /** By which its properties are found without a network. */
  rows: LookupEntry[];
  /** There was no room for everything. */
  isDeviceFull: boolean;
}

/**
 * When the device fills up, tasks already under way still run to their end, so up to three more
 * may fail after the first.
 */
const filesAtOnce = 4;
/** Longer than a file that the map waits for may take. */
const fileTimeoutMs = 60_000;

/**
 * Copies what is published for the box into the package. A file that can't be had is left out. Fails when there isn't
 * even room for the lists of files.
 */
export async function storePackageFiles(
  packageId: string,
  bases: readonly DownloadableBase[],
  box: LonLatBox,
  options: PackageFilesOptions,
): Promise<StoredFiles> {
  const manifestBytes = await storeManifests(packageId, bases);
  const tasks = listFileTasks(bases, box);
  const { outcomes, isDeviceFull } = await storeFiles(packageId, tasks, manifestBytes, options);
  const stored = outcomes.flatMap(({ file }) => file ?? []);
  // Narrows only the feature count; the chunks, bytes and rows are taken from the files of every
  // dataset.
  const properties = outcomes.filter(({ baseId }) => isPropertyBase(baseId));
  return {
    sources: bases.map((base) => describeSource(base, outcomes)),
    counts: { chunks: stored.length, features: countFeatures(properties) },
    sizeBytes: stored.reduce((sum, { sizeBytes }) => sum + sizeBytes, manifestBytes),
    rows: stored.flatMap(({ rows }) => rows),
    isDeviceFull,
  };
}

/** Answers their size. */
async function storeManifests(packageId: string, bases: readonly DownloadableBase[]): Promise<number> {
  let sizeBytes = 0;
  for (const { baseId, manifest } of bases) {
    const key = offlineEntryKey(baseId, manifest.generatedAt, 'manifest.json');
    // Nothing catches a failure here, so it rejects the whole call before any chunk is requested.
    sizeBytes += await getOfflineStore().holdEntry(key, JSON.stringify(manifest), packageId);
  }
  return sizeBytes;
}

/** A file to download. */
interface FileTask {
  baseId: DatasetId;
  layer: DatasetLayer;
  chunk: DatasetChunk;
  /**
   * The manifest's generatedAt. It goes into both the store key and the URL, which keeps files of
   * two publications apart.
   */
  version: string;
}

function listFileTasks(bases: readonly DownloadableBase[], box: LonLatBox): FileTask[] {
  // Each task carries the layer object of the manifest itself, not a copy; describeSource later
  // compares by identity.
  return bases.flatMap(({ baseId, manifest: { layers, generatedAt: version } }) =>
    layers.flatMap((layer) => chunksInBbox(layer, box).map((chunk) => ({ baseId, layer, chunk, version }))),
  );
}

interface StoredFile {
  featureCount: number;
  sizeBytes: number;
  rows: LookupEntry[];
}

/**
 * Keeps the fields of its task, so a task returned unchanged already is the outcome of a file that
 * is missing.
 */
interface FileOutcome extends FileTask {
  /** None where it could not be had or stored. */
  file?: StoredFile;
}

const countFeatures = (outcomes: readonly FileOutcome[]) =>
  outcomes.reduce((sum, { file }) => sum + (file?.featureCount ?? 0), 0);

async function storeFiles(
  packageId: string,
  tasks: readonly FileTask[],
  manifestBytes: number,
  { signal, onProgress }: PackageFilesOptions,
): Promise<Pick<StoredFiles, 'isDeviceFull'> & { outcomes: FileOutcome[] }> {
  // Shared by all running tasks. Each changes it without an await in between, so no count is lost.
  const progress: PackageDownloadProgress = {
    totalChunks: tasks.length,
    downloadedChunks: 0,
    failedChunks: 0,
    sizeBytes: manifestBytes,
  };
  let isDeviceFull = false;
  const outcomes = await runWithConcurrency(tasks, filesAtOnce, async (task): Promise<FileOutcome> => {
    // Skipped tasks count neither as downloaded nor as failed and report no progress. After an
    // abort or on a full device the two counts can therefore end below totalChunks.
    if (signal?.aborted || isDeviceFull) return task;
    try {
      const file = await storeFile(task, packageId, signal);
      progress.downloadedChunks += 1;
      progress.sizeBytes += file.sizeBytes;
      return { ...task, file };
    } catch (error) {
      // Only a full store stops the tasks that have not begun; after any other error the next file
      // is still tried.
      if (isFullStore(error)) isDeviceFull = true;
      progress.failedChunks += 1;
      return task;
    } finally {
      // Runs after success and failure alike. The copy keeps a listener's snapshot from changing
      // with later files.
      onProgress?.({ ...progress });
    }
  });
  return { outcomes, isDeviceFull };
}

/** Takes the file as another package of the same publication holds it, else from the network. */
async function storeFile(task: FileTask, packageId: string, signal?: AbortSignal): Promise<StoredFile> {
  const { baseId, layer, chunk, version } = task;
  const key = offlineEntryKey(baseId, version, chunk.file);
  // Read before it is stored: a login page is no file.
  const { body, features } =
    (await readHeldFile(key, chunk)) ?? (await readWholeFile(await fetchFile(task, signal), chunk));
  // A copy found on the device is stored again too: that adds this package to its holders, so
  // deleting the other package doesn't take the file away. The rows are built from the features
  // already parsed for the check.
  return {
    featureCount: features.length,
    sizeBytes: await getOfflineStore().holdEntry(key, body, packageId, 'application/geo+json'),
    rows: buildLookupRows(baseId, layer.id, chunk.id, features),
  };
}

interface WholeFile {
  body: ArrayBuffer;
  features: GeoJsonFeature[];
}

/** None where no package holds it, or only a damaged copy. */
async function readHeldFile(key: string, chunk: DatasetChunk): Promise<WholeFile | undefined> {
  const held = await getOfflineStore().getEntry(key);
  // A copy that fails the check counts as not held. The download that follows is stored under the
  // same key and replaces it, while the packages that held it stay its holders.
  return held && readWholeFile(held.body, chunk).catch(() => undefined);
}

async function readWholeFile(body: ArrayBuffer, { count }: DatasetChunk): Promise<WholeFile> {
  // The Response takes its own copy of the bytes, so the buffer can still be stored after the
  // features were read from it.
  const { features, isWhole } = await readFeatures(new Response(body), count);
  if (!isWhole) throw new Error('fewer features than were published');
  return { body, features };
}

async function fetchFile({ baseId, chunk, version }: FileTask, signal?: AbortSignal): Promise<ArrayBuffer> {
  const response = await fetch(publishedFileUrl(baseId, chunk.file, version), {
    signal: limitTime(fileTimeoutMs, signal),
  });
  // An HTTP error doesn't make fetch reject, so without this the body of a 404 would go on to be
  // parsed.
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.arrayBuffer();
}

/** What the package has of a dataset. */
function describeSource(
  { baseId, manifest: { generatedAt, layers } }: DownloadableBase,
  outcomes: readonly FileOutcome[],
): OfflinePackageSource {
  const own = outcomes.filter((outcome) => outcome.baseId === baseId);
  const described = layers.map((layer) => {
    // The layer is compared as an object, so the outcomes must come from the same manifest objects
    // as the bases passed in.
    const stored = own.filter((outcome) => outcome.layer === layer && outcome.file);
    return {
      layerId: layer.id,
      chunkIds: stored.map(({ chunk }) => chunk.id),
      featureCount: countFeatures(stored),
    };
  });
  // With two of a layer's three chunks stored, the layer lists two ids and the dataset is
  // incomplete. If none was stored the layer is dropped, but the dataset stays incomplete. A
  // dataset with no chunks in the box has no layers and is not incomplete, as nothing of it was
  // due.
  return {
    baseId,
    generatedAt,
    layers: described.filter(({ chunkIds }) => chunkIds.length > 0),
    incomplete: own.some(({ file }) => !file),
  };
}

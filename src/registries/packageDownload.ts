import { runWithConcurrency } from '../core/runWithConcurrency';
import type { LonLatBox } from '../core/webMercator';
import { limitTime } from '../platform/limitTime';
import { buildLookupRows } from './lookupRows';
import {
  type DownloadableBase,
  deletePackage,
  holdDownload,
  isPropertyBase,
  listDownloadableBases,
  listOfflinePackages,
  validatePackageBbox,
} from './offlinePackages';
import {
  getOfflineStore,
  type LookupEntry,
  type OfflinePackage,
  type OfflinePackageSource,
} from './offlineStore';
import { formatPackageDate } from './packageTexts';
import { type GeoJsonFeature, offlineEntryKey, readFeatures } from './publishedFiles';
import {
  chunksInBbox,
  type DatasetChunk,
  type DatasetId,
  type DatasetLayer,
  staticSources,
} from './staticSources';

export interface PackageDownloadProgress {
  totalChunks: number;
  downloadedChunks: number;
  failedChunks: number;
  sizeBytes: number;
}

interface DownloadOptions {
  label?: string;
  signal?: AbortSignal;
  onProgress?: (progress: PackageDownloadProgress) => void;
}

const packageDownloadConcurrency = 4;
const chunkTimeoutMs = 60_000;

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
    id: `pkg_${createdAt.toString(36)}_${Math.random().toString(36).slice(2, 7)}`,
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

/** A file to download. */
interface ChunkTask {
  baseId: DatasetId;
  layer: DatasetLayer;
  chunk: DatasetChunk;
  version: string;
}

function listChunkTasks(bases: readonly DownloadableBase[], bbox: LonLatBox): ChunkTask[] {
  return bases.flatMap(({ baseId, manifest: { layers, generatedAt: version } }) =>
    layers.flatMap((layer) => chunksInBbox(layer, bbox).map((chunk) => ({ baseId, layer, chunk, version }))),
  );
}

const isFullDevice = (error: unknown) => error instanceof Error && error.name === 'QuotaExceededError';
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
  // Named from the start, so that an interrupted download is of use as far as it came.
  const record = newPackage(bbox, options.label ?? '', [
    ...bases.map(({ baseId, manifest }) => missingSource(baseId, manifest.generatedAt)),
    ...unread.map((baseId) => missingSource(baseId)),
  ]);
  const release = await holdDownload(record.id);
  try {
    return await fillPackage(record, bases, unread, options);
  } catch (error) {
    throw isFullDevice(error) ? new Error(fullDeviceText) : error;
  } finally {
    release();
  }
}

async function fillPackage(
  record: OfflinePackage,
  bases: readonly DownloadableBase[],
  unread: readonly DatasetId[],
  options: DownloadOptions,
): Promise<OfflinePackage> {
  const store = getOfflineStore();
  await store.putPackage(record);
  let fullDevice: unknown;
  try {
    await storeFiles(record, bases, unread, options);
  } catch (error) {
    if (!isFullDevice(error)) throw error;
    fullDevice = error;
  }
  if (await isDeleted(record.id)) {
    await deletePackage(record.id);
    throw new Error('O pacote foi apagado durante o download.');
  }
  record.status = fullDevice || record.sources.some(({ incomplete }) => incomplete) ? 'partial' : 'complete';
  // There may be no room for this either.
  const kept = store.putPackage(record);
  if (!fullDevice) return kept.then(() => record);
  await kept.catch(() => {});
  throw fullDevice;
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

/** Stores what is published and notes it in the record. When the device is full, fails with as much as it took. */
async function storeFiles(
  record: OfflinePackage,
  bases: readonly DownloadableBase[],
  unread: readonly DatasetId[],
  options: DownloadOptions,
): Promise<void> {
  const store = getOfflineStore();
  for (const { baseId, manifest } of bases) {
    const key = offlineEntryKey(baseId, manifest.generatedAt, 'manifest.json');
    record.sizeBytes += await store.holdEntry(key, JSON.stringify(manifest), record.id);
  }
  const tasks = listChunkTasks(bases, record.bbox);
  const { featureCounts, rows, fullDevice } = await storeChunks(record, tasks, options);
  record.sources = [
    ...bases.map((base) => describeSource(base, tasks, featureCounts)),
    ...unread.map((baseId) => missingSource(baseId)),
  ];
  await store.putLookupIndex(record.id, rows);
  record.lookupEntries = rows.length;
  if (fullDevice) throw fullDevice;
}

interface StoredChunks {
  /** Of each task's file; none when it failed. */
  featureCounts: (number | undefined)[];
  rows: LookupEntry[];
  /** The error of the first write for which there was no room. */
  fullDevice?: unknown;
}

/** Stores the files, and counts them in the record as they come. */
async function storeChunks(
  record: OfflinePackage,
  tasks: readonly ChunkTask[],
  { signal, onProgress }: DownloadOptions,
): Promise<StoredChunks> {
  const progress = { totalChunks: tasks.length, downloadedChunks: 0, failedChunks: 0 };
  const rows: LookupEntry[] = [];
  let fullDevice: unknown;
  const featureCounts = await runWithConcurrency(tasks, packageDownloadConcurrency, async (task) => {
    if (signal?.aborted || fullDevice) return undefined;
    try {
      const { features, sizeBytes } = await downloadChunk(task, record.id, signal);
      record.counts.chunks += 1;
      if (isPropertyBase(task.baseId)) record.counts.features += features.length;
      record.sizeBytes += sizeBytes;
      progress.downloadedChunks += 1;
      for (const row of buildLookupRows(task.baseId, task.layer.id, task.chunk.id, features)) rows.push(row);
      return features.length;
    } catch (error) {
      if (isFullDevice(error)) fullDevice = error;
      progress.failedChunks += 1;
      return undefined;
    } finally {
      onProgress?.({ ...progress, sizeBytes: record.sizeBytes });
    }
  });
  return { featureCounts, rows, fullDevice };
}

/** The file as another package of the same publication holds it, else from the network. */
async function downloadChunk(
  { baseId, chunk: { file, count }, version }: ChunkTask,
  packageId: string,
  signal?: AbortSignal,
): Promise<{ features: GeoJsonFeature[]; sizeBytes: number }> {
  const store = getOfflineStore();
  const key = offlineEntryKey(baseId, version, file);
  const held = await store.getEntry(key);
  const read = async (body: ArrayBuffer) => {
    const { features, isWhole } = await readFeatures(new Response(body), count);
    if (!isWhole) throw new Error('fewer features than were published');
    return { body, features };
  };
  // Read before it is stored: a login page is no file.
  const { body, features } =
    (held && (await read(held.body).catch(() => undefined))) ??
    (await read(await fetchChunk(`${staticSources[baseId].folder}/${file}`, version, signal)));
  const sizeBytes = await store.holdEntry(key, body, packageId, 'application/geo+json');
  return { features, sizeBytes };
}

async function fetchChunk(address: string, version: string, signal?: AbortSignal): Promise<ArrayBuffer> {
  const response = await fetch(`${address}${version && `?v=${encodeURIComponent(version)}`}`, {
    signal: limitTime(chunkTimeoutMs, signal),
  });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.arrayBuffer();
}

function describeSource(
  { baseId, manifest: { generatedAt, layers } }: DownloadableBase,
  tasks: readonly ChunkTask[],
  featureCounts: StoredChunks['featureCounts'],
): OfflinePackageSource {
  const own = tasks.flatMap((task, index) =>
    task.baseId === baseId ? [{ ...task, featureCount: featureCounts[index] }] : [],
  );
  const described = layers.map((layer) => {
    const stored = own.filter((task) => task.layer === layer && task.featureCount !== undefined);
    return {
      layerId: layer.id,
      chunkIds: stored.map(({ chunk }) => chunk.id),
      featureCount: stored.reduce((sum, { featureCount = 0 }) => sum + featureCount, 0),
    };
  });
  return {
    baseId,
    generatedAt,
    layers: described.filter(({ chunkIds }) => chunkIds.length > 0),
    incomplete: own.some(({ featureCount }) => featureCount === undefined),
  };
}

/**
 * Downloads the package's area anew. The old package goes only when the new one is complete; an earlier attempt that
 * was left unfinished goes in any case. None when there is no such package.
 */
export async function redownloadPackage(
  id: string,
  options: Omit<DownloadOptions, 'label'> = {},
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

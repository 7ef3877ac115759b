/*
 * Downloads the published files for a box onto the device, and later tells what the packages held
 * there are worth. downloadPackage checks the box, reads the manifests, takes a lock and hands a
 * new record to fillPackage, which stores manifests, files and lookup rows in that order. The
 * record is written before the first file and again at the end, and the download tasks add to that
 * one object in between. Packages share files through holds in the store. Listings work out each
 * status anew from the lock and the held manifests; renewal and coverage build on those listings.
 */
import { formatDecimal } from '../core/format';
import { runWithConcurrency } from '../core/runWithConcurrency';
import type { LonLatBox } from '../core/webMercator';
import { limitTime } from '../platform/limitTime';
import { holdWindowLock } from '../platform/windowLock';
import {
  getOfflineStore,
  type HeldPackages,
  type LookupEntry,
  type OfflinePackage,
  type OfflinePackageSource,
} from './offlineStore';
import { areaTooLarge, formatPackageDate } from './packageTexts';
import { type GeoJsonFeature, loadPublishedManifest, offlineEntryKey, readFeatures } from './publishedFiles';
import { compactCode } from './searchIntent';
import {
  bboxesOverlapStrict,
  chunksInBbox,
  containsBox,
  type DatasetChunk,
  type DatasetId,
  type DatasetLayer,
  type DatasetManifest,
  staticSources,
} from './staticSources';

export interface PackageDownloadProgress {
  totalChunks: number;
  downloadedChunks: number;
  failedChunks: number;
  sizeBytes: number;
}

export interface PackageEstimate {
  bbox: LonLatBox;
  sources: {
    baseId: DatasetId;
    layers: { layerId: string; chunkCount: number; featureCount: number }[];
  }[];
  totalChunks: number;
  totalFeatures: number;
  estimatedSizeBytes: number;
}

/**
 * The two fields are independent: "full" with partialPackage means that a package contains the
 * view but lacks some of its files.
 */
export interface PackageCoverage {
  kind: 'none' | 'edge' | 'full';
  /** What the packages hold of the area is incomplete. */
  partialPackage: boolean;
}

interface DownloadOptions {
  label?: string;
  signal?: AbortSignal;
  onProgress?: (progress: PackageDownloadProgress) => void;
}

const packageBases: readonly DatasetId[] = ['car', 'sigef', 'basemap', 'ambiental'];
const isPropertyBase = (id: DatasetId) => id === 'car' || id === 'sigef';

/**
 * An assumed average per feature, used for the estimate alone: 1,000 features give 1,200,000
 * bytes. The record of a package adds up the sizes that the store reports.
 */
const packageFeatureBytes = 1200;
const packageDownloadConcurrency = 4;
const chunkTimeoutMs = 60_000;
/** One degree, and what rounding may add. */
const maxPackageDegrees = 1.000000001;

/** Throws a sentence for the user when the area can't be downloaded. */
export function validatePackageBbox([west, south, east, north]: LonLatBox): void {
  // Must come first: every comparison with NaN is false, so NaN would pass both checks below.
  if (![west, south, east, north].every(Number.isFinite)) {
    throw new Error('Área inválida: coordenadas não numéricas.');
  }
  if (east <= west || north <= south) throw new Error('Área inválida: limites fora de ordem.');
  const [width, height] = [east - west, north - south];
  // Subtracting decimal degrees can give slightly more than 1 for a box of exactly one degree. A
  // width of 1.0000000005 still passes, 1.00001 doesn't.
  if (width > maxPackageDegrees || height > maxPackageDegrees) {
    const message =
      `Área grande demais para download (${formatDecimal(width, 2)}° × ${formatDecimal(height, 2)}°). ` +
      'O limite atual é 1,0° × 1,0° — aproxime o zoom.';
    // The name lets a caller recognise this case without comparing the sentence.
    throw Object.assign(new Error(message), { name: areaTooLarge });
  }
}

interface DownloadableBase {
  baseId: DatasetId;
  manifest: DatasetManifest;
}

/** What is published, and the datasets that could not be read: a package without them is not whole. */
async function listDownloadableBases(): Promise<{ bases: DownloadableBase[]; unread: DatasetId[] }> {
  // The results keep the order of packageBases, and the code below finds each manifest by its
  // position.
  const manifests = await Promise.all(packageBases.map(loadPublishedManifest));
  const bases = packageBases.flatMap((baseId, index) => {
    const manifest = manifests[index];
    return manifest?.layers.length ? [{ baseId, manifest }] : [];
  });
  // The base map and the environmental layers are extras: without car or sigef there is no package
  // to make.
  if (!bases.some(({ baseId }) => isPropertyBase(baseId))) {
    throw new Error('Nenhuma base de dados (CAR/SIGEF) disponível para download agora.');
  }
  // A manifest that was read but has no layers is in neither list: nothing is published there, so
  // nothing is missing from the package.
  return { bases, unread: packageBases.filter((_, index) => !manifests[index]) };
}

/**
 * Reads the manifests but none of the files. Files are downloaded whole, so each one that meets
 * the box counts with all its features, even those outside the box.
 */
export async function estimatePackage(bbox: LonLatBox): Promise<PackageEstimate> {
  validatePackageBbox(bbox);
  const { bases } = await listDownloadableBases();
  const sources = bases.map(({ baseId, manifest }) => ({
    baseId,
    layers: manifest.layers.map((layer) => {
      const chunks = chunksInBbox(layer, bbox);
      const featureCount = chunks.reduce((sum, { count }) => sum + count, 0);
      return { layerId: layer.id, chunkCount: chunks.length, featureCount };
    }),
  }));
  const layers = sources.flatMap((source) => source.layers);
  const totalFeatures = layers.reduce((sum, { featureCount }) => sum + featureCount, 0);
  return {
    bbox,
    sources,
    totalChunks: layers.reduce((sum, { chunkCount }) => sum + chunkCount, 0),
    totalFeatures,
    estimatedSizeBytes: totalFeatures * packageFeatureBytes,
  };
}

/** The layers whose properties are found without a network, with the attributes that name them. */
const lookupFieldsByLayer: Readonly<Record<string, { codes: string[]; names: string[] }>> = {
  'car-area-imovel': {
    codes: ['cod_imovel', 'codigo_imovel'],
    names: ['nome_imovel', 'nome_imove', 'nom_imovel'],
  },
  'sigef-parcela': { codes: ['parcela_co', 'art', 'codigo_imo', 'registro_m'], names: ['nome_area'] },
  'sigef-snci': { codes: ['cod_imovel', 'num_certif', 'num_proces'], names: ['nome_imove'] },
};
const lookupMunicipalityFields = ['municipio', 'municipio_', 'nom_municipio', 'munic', 'nome_munic'];
const lookupUfFields = ['uf', 'estado', 'uf_id', 'uf_municip'];

function buildLookupRows(
  baseId: DatasetId,
  layerId: string,
  chunkId: string,
  features: readonly GeoJsonFeature[],
): LookupEntry[] {
  // A layer that isn't in the table, such as one of the base map, is stored with the package but
  // gives no rows for the search.
  const fields = lookupFieldsByLayer[layerId];
  if (!fields) return [];
  // The index is the feature's place in its file. Together with the chunk id it leads from a row
  // back to the feature, so features must not be filtered before this.
  return features.flatMap(({ properties }, featureIndex) => {
    const attributes = properties ?? {};
    // The first attribute with any text wins, in the order of the keys. Null, missing and blank
    // values are passed over; the text is trimmed before it is cut.
    const firstText = (keys: readonly string[], maxLength: number) =>
      keys
        .map((key) => String(attributes[key] ?? '').trim())
        .find(Boolean)
        ?.slice(0, maxLength);
    // Compacted before they are compared, so two attributes with the same code give one row.
    const codes = new Set(fields.codes.map((key) => compactCode(String(attributes[key] ?? ''))));
    codes.delete('');
    const place = {
      baseId,
      layerId,
      chunkId,
      featureIndex,
      nome: firstText(fields.names, 60),
      municipio: firstText(lookupMunicipalityFields, 40),
      uf: firstText(lookupUfFields, 12),
    };
    // One row for each different code: a feature with three codes gives three rows with the same
    // place, and one without a code gives none.
    return [...codes].map((code) => ({ code, ...place }));
  });
}

/** None of its files is there. */
const missingSource = (baseId: DatasetId, generatedAt = ''): OfflinePackageSource => ({
  baseId,
  generatedAt,
  layers: [],
  incomplete: true,
});

/**
 * Starts with zero counts and the status "downloading"; fillPackage fills in the rest. The random
 * part of the id keeps apart packages made in the same millisecond.
 */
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

/**
 * The order of this list matters: describeSource matches each result to its task by index. A file
 * without features in the box's layers makes no difference, since the tasks come from the
 * manifests alone.
 */
function listChunkTasks(bases: readonly DownloadableBase[], bbox: LonLatBox): ChunkTask[] {
  return bases.flatMap(({ baseId, manifest: { layers, generatedAt: version } }) =>
    layers.flatMap((layer) => chunksInBbox(layer, bbox).map((chunk) => ({ baseId, layer, chunk, version }))),
  );
}

/**
 * QuotaExceededError is the name browsers give to a write that fails for lack of room.
 */
const isFullDevice = (error: unknown) => error instanceof Error && error.name === 'QuotaExceededError';
const fullDeviceText = 'O aparelho está sem espaço para este pacote. Apague pacotes antigos e tente de novo.';

/**
 * Held while a package is downloaded. When nobody holds it, a package marked as downloading was left behind by a
 * program that ended.
 */
const downloadLock = (id: string) => `velunor:offline-package:${id}`;
/**
 * Downloads of this very program, which isDownloading can confirm without asking for the lock.
 */
const runningHere = new Set<string>();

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
  // Noted before the wait for the lock, and the record is stored only after it, so no listing can
  // find this package "downloading" without a sign that it runs.
  runningHere.add(record.id);
  const release = await holdWindowLock(downloadLock(record.id), { wait: true });
  try {
    return await fillPackage(record, bases, unread, options);
  } catch (error) {
    throw isFullDevice(error) ? new Error(fullDeviceText) : error;
  } finally {
    // Runs on success and failure alike. A mark left here would make the package count as
    // downloading for as long as the program lives.
    runningHere.delete(record.id);
    release?.();
  }
}

async function fillPackage(
  record: OfflinePackage,
  bases: readonly DownloadableBase[],
  unread: readonly DatasetId[],
  { signal, onProgress }: DownloadOptions,
): Promise<OfflinePackage> {
  const store = getOfflineStore();
  // Stored before any file, so that a download that breaks off leaves a record by which the user
  // can see it and delete its files.
  await store.putPackage(record);

  const tasks = listChunkTasks(bases, record.bbox);
  const progress = { totalChunks: tasks.length, downloadedChunks: 0, failedChunks: 0, sizeBytes: 0 };
  const rows: LookupEntry[] = [];
  // Datasets without a readable manifest count as failed from the start, so the package ends
  // "partial" even if every file arrives.
  const failedBases = new Set<DatasetId>(unread);
  let fullDevice: unknown;
  try {
    // The manifests go first, as judgeStatus later looks for them to tell whether a package can
    // still be read.
    for (const { baseId, manifest } of bases) {
      const key = offlineEntryKey(baseId, manifest.generatedAt, 'manifest.json');
      record.sizeBytes += await store.holdEntry(key, JSON.stringify(manifest), record.id);
    }
    const stored = await runWithConcurrency(tasks, packageDownloadConcurrency, async (task) => {
      // After a stop or a full device the remaining tasks end here without a request. They count
      // neither as downloaded nor as failed, but their base becomes incomplete. If 4 of 10 files
      // were stored before a stop, the package stays as "partial" with those 4.
      if (signal?.aborted || fullDevice) {
        failedBases.add(task.baseId);
        return undefined;
      }
      try {
        const { features, sizeBytes } = await downloadChunk(task, record.id, signal);
        record.counts.chunks += 1;
        if (isPropertyBase(task.baseId)) record.counts.features += features.length;
        // The size was awaited above and is added in one step. Writing "+= await" here would read
        // the old sum before the wait and lose what the other tasks add meanwhile.
        record.sizeBytes += sizeBytes;
        progress.downloadedChunks += 1;
        for (const row of buildLookupRows(task.baseId, task.layer.id, task.chunk.id, features))
          rows.push(row);
        return features.length;
      } catch (error) {
        // Kept, not thrown, so that the other tasks see it and the files already stored still get
        // their sources and lookup rows below.
        if (isFullDevice(error)) fullDevice = error;
        failedBases.add(task.baseId);
        progress.failedChunks += 1;
        return undefined;
      } finally {
        // Reports a copy, with the size from the record: the record also counts the manifests, and
        // progress.sizeBytes itself stays 0.
        onProgress?.({ ...progress, sizeBytes: record.sizeBytes });
      }
    });
    // Replaces the placeholders, which call every source incomplete, by what was really stored.
    record.sources = [
      ...bases.map(({ baseId, manifest }) =>
        describeSource(baseId, manifest, tasks, stored, failedBases.has(baseId)),
      ),
      ...unread.map((baseId) => missingSource(baseId)),
    ];
    await store.putLookupIndex(record.id, rows);
    record.lookupEntries = rows.length;
  } catch (error) {
    if (!isFullDevice(error)) throw error;
    fullDevice = error;
  }
  // The user may have deleted the package meanwhile, and writing the record below would bring it
  // back. Deleting once more releases the files stored since then.
  if (!(await store.getPackage(record.id))) {
    await deletePackage(record.id);
    throw new Error('O pacote foi apagado durante o download.');
  }
  record.status = fullDevice || failedBases.size > 0 ? 'partial' : 'complete';
  // There may be no room for this either.
  const kept = store.putPackage(record);
  // With room left, a failure of this last write is passed on, and the download doesn't count as
  // finished.
  if (!fullDevice) return kept.then(() => record);
  // On a full device the caller gets the first error, whether or not the "partial" record could
  // still be written.
  await kept.catch(() => {});
  throw fullDevice;
}

/** The file as another package of the same publication holds it, else from the network. */
async function downloadChunk(
  { baseId, chunk: { file, count }, version }: ChunkTask,
  packageId: string,
  signal?: AbortSignal,
): Promise<{ features: GeoJsonFeature[]; sizeBytes: number }> {
  const store = getOfflineStore();
  const key = offlineEntryKey(baseId, version, file);
  // The key holds the base, its version and the file, so overlapping packages of one publication
  // meet at the same entry. A held copy that can't be read whole is passed over and fetched again.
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
  // Done for a file already held as well: this package must become a holder of its own, or
  // deleting the other package would take the file away.
  const sizeBytes = await store.holdEntry(key, body, packageId, 'application/geo+json');
  return { features, sizeBytes };
}

async function fetchChunk(address: string, version: string, signal?: AbortSignal): Promise<ArrayBuffer> {
  // The version in the address keeps a cache from answering with the file of an earlier
  // publication. Without a version, no query is added.
  const response = await fetch(`${address}${version && `?v=${encodeURIComponent(version)}`}`, {
    signal: limitTime(chunkTimeoutMs, signal),
  });
  // fetch doesn't fail on a status such as 404. The error makes this one file count as failed, not
  // the whole download.
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.arrayBuffer();
}

function describeSource(
  baseId: DatasetId,
  { generatedAt, layers }: DatasetManifest,
  tasks: readonly ChunkTask[],
  /** Features of each task's file; none when it failed. */
  stored: readonly (number | undefined)[],
  incomplete: boolean,
): OfflinePackageSource {
  const described = layers.map((layer) => {
    // Compared with undefined because 0 is a valid result: a file without features was stored and
    // belongs to the package.
    const own = tasks.flatMap((task, index) =>
      task.baseId === baseId && task.layer === layer && stored[index] !== undefined
        ? [{ id: task.chunk.id, count: stored[index] }]
        : [],
    );
    return {
      layerId: layer.id,
      chunkIds: own.map(({ id }) => id),
      featureCount: own.reduce((sum, { count }) => sum + count, 0),
    };
  });
  // Layers without a stored file are dropped. A base with no files in the box thus ends with no
  // layers and is still whole, as long as nothing failed.
  return { baseId, generatedAt, layers: described.filter(({ chunkIds }) => chunkIds.length > 0), incomplete };
}

/** The newest first, each with what it is worth now. */
export async function listOfflinePackages(): Promise<OfflinePackage[]> {
  return judgePackages(await getOfflineStore().listPackages());
}

/** The same for a screen, which may say "none" only when the device answered. */
export async function readHeldPackages(): Promise<HeldPackages> {
  const held = await getOfflineStore().readPackages();
  return { ...held, packages: await judgePackages(held.packages) };
}

function judgePackages(packages: readonly OfflinePackage[]): Promise<OfflinePackage[]> {
  // Gives copies with the judged status; the stored records keep theirs.
  return Promise.all(packages.map(async (held) => ({ ...held, status: await judgeStatus(held) })));
}

async function judgeStatus({ id, status, sources }: OfflinePackage): Promise<OfflinePackage['status']> {
  // The stored word alone proves nothing, as a program that ended can't correct it.
  if (status === 'downloading') return (await isDownloading(id)) ? status : 'interrupted';
  // "partial" stays as it is. For "complete", each source with layers must still have its manifest
  // under today's key; a source without layers is not asked for.
  if (status !== 'complete') return status;
  // An earlier version kept its files under other names: they are there, and nothing reads them.
  const areHeld = await Promise.all(
    sources
      .filter(({ layers }) => layers?.length)
      .map(({ baseId, generatedAt }) =>
        getOfflineStore().hasEntry(offlineEntryKey(baseId, generatedAt, 'manifest.json')),
      ),
  );
  return areHeld.every(Boolean) ? 'complete' : 'partial';
}

async function isDownloading(id: string): Promise<boolean> {
  if (runningHere.has(id)) return true;
  // Tries the lock without waiting and gives it back at once. Getting it means that no other
  // window is downloading this package; keeping it would make the package look busy.
  const release = await holdWindowLock(downloadLock(id), { wait: false });
  release?.();
  return !release;
}

/** Deletes the package and the files that no other package holds. */
export async function deletePackage(id: string): Promise<void> {
  const store = getOfflineStore();
  // The record first: a running download notices that it is gone.
  await store.deletePackage(id);
  await store.deleteLookupIndex(id);
  // Finds the files by the package's id, not through its record, so this also works when the
  // record is already gone.
  for (const key of await store.listEntryKeys(id)) await store.releaseEntry(key, id);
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
  // If this fails, for example on a full device, nothing below runs and the old package stays.
  const renewed = await downloadPackage(old.bbox, { ...options, label: old.label });
  for (const other of await listOfflinePackages()) {
    // Compares the boxes as joined text, so all four numbers must be the same. The new package
    // takes over the old box unchanged, so its earlier attempts match.
    const isReplaced = other.id !== renewed.id && String(other.bbox) === String(old.bbox);
    // If the new one is "partial", a complete old package stays, while a partial or interrupted
    // one goes.
    if (isReplaced && (renewed.status === 'complete' || other.status !== 'complete')) {
      await deletePackage(other.id);
    }
  }
  return renewed;
}

/** Ids of the packages built from a publication that has been replaced. */
export async function findOutdatedPackages(): Promise<Set<string>> {
  const packages = await listOfflinePackages();
  // Without packages there is nothing to compare, which saves loading the manifests.
  if (packages.length === 0) return new Set();
  const manifests = await Promise.all(packageBases.map(loadPublishedManifest));
  const isOutdated = ({ baseId, generatedAt }: OfflinePackageSource) => {
    const published = manifests[packageBases.indexOf(baseId)];
    // A manifest that can't be read now says nothing about age, so being offline doesn't make
    // packages outdated. One replaced source is enough to list the package.
    return published !== undefined && published.generatedAt !== generatedAt;
  };
  return new Set(packages.filter(({ sources }) => sources.some(isOutdated)).map(({ id }) => id));
}

export async function getPackageCoverage(view: LonLatBox): Promise<PackageCoverage> {
  const packages = (await listOfflinePackages()).filter(({ bbox }) => bboxesOverlapStrict(bbox, view));
  if (packages.length === 0) return { kind: 'none', partialPackage: false };
  const containing = packages.filter(({ bbox }) => containsBox(bbox, view));
  // One complete package around the whole view settles it, whatever unfinished packages also
  // overlap.
  if (containing.some(({ status }) => status === 'complete')) return { kind: 'full', partialPackage: false };
  // Each package is measured alone: two complete ones that cover the view only together give
  // "edge". A view inside a single unfinished package gives "full" with partialPackage set.
  return {
    kind: containing.length > 0 ? 'full' : 'edge',
    // A download that broke off covers nothing for certain.
    partialPackage: packages.some(({ status }) => status !== 'complete'),
  };
}

import { runWithConcurrency } from '../core/runWithConcurrency';
import type { LonLatBox } from '../core/webMercator';
import { getOfflineStore, type OfflinePackage } from './offlineStore';
import { loadHeldManifest, loadPublishedManifest, type ReadOptions, type ReadState } from './publishedFiles';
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

/** What the caller keeps of a file, and whether the file was whole. */
interface ChunkItems<Item> {
  items: Item[];
  isWhole: boolean;
}

/** Reads one file of a layer. */
export type ChunkReader<Item> = (
  layer: DatasetLayer,
  chunk: DatasetChunk,
  version: string,
  options: ReadOptions,
) => Promise<ChunkItems<Item>>;

interface LayerRead<Item> {
  items: Item[];
  loadedChunks: number;
  state: ReadState;
  /** When the publication that answered was made; none where several did. */
  generatedAt?: string;
}

/** At most this many files are asked for at once. */
const chunksAtOnce = 6;

/**
 * Everything that a layer has in a box. A complete package that covers the box answers alone, but for strict readers:
 * they are told what is published now. Else the published files are read, and what packages hold fills the gaps of
 * those that can't be.
 */
export async function readLayerInBox<Item>(
  id: DatasetId,
  layerId: string,
  box: LonLatBox,
  readChunk: ChunkReader<Item>,
  options: ReadOptions,
): Promise<LayerRead<Item>> {
  if (staticSources[id].isOff) {
    return { items: [], loadedChunks: 0, state: options.isStrict ? 'failed' : 'complete' };
  }
  const packages = (await getOfflineStore().listPackages()).filter(({ bbox }) =>
    bboxesOverlapStrict(bbox, box),
  );
  const fromDevice = { ...options, offline: true };
  const readCovering = async () => {
    for (const held of packages) {
      if (!containsBox(held.bbox, box)) continue;
      const answer = await readPackage(held, id, layerId, box, readChunk, fromDevice);
      if (answer?.state === 'complete') return answer;
    }
    return undefined;
  };

  const covering = options.isStrict ? undefined : await readCovering();
  if (covering) return covering;
  const published = options.offline ? undefined : await loadPublishedManifest(id);
  const answer = published && (await readFromManifest(published, layerId, box, readChunk, options));
  if (answer?.state === 'complete') return answer;
  // What was read of the newer files may hold what the package lacks.
  const older = options.isStrict && answer?.state !== 'partial' ? await readCovering() : undefined;
  if (older) return older;

  const answers = answer ? [answer] : [];
  for (const held of packages) {
    const more = await readPackage(held, id, layerId, box, readChunk, fromDevice);
    if (more) answers.push(more);
  }
  const hasAnswer = answers.some(({ state }) => state !== 'failed');
  return {
    items: answers.flatMap(({ items }) => items),
    loadedChunks: answers.reduce((sum, more) => sum + more.loadedChunks, 0),
    state: hasAnswer ? 'partial' : options.offline ? 'offline' : 'failed',
  };
}

async function readPackage<Item>(
  { bbox, sources }: OfflinePackage,
  id: DatasetId,
  layerId: string,
  box: LonLatBox,
  readChunk: ChunkReader<Item>,
  options: ReadOptions,
): Promise<LayerRead<Item> | undefined> {
  const source = sources.find(({ baseId }) => baseId === id);
  const manifest = source && (await loadHeldManifest(id, source.generatedAt));
  if (!manifest) return undefined;
  const covered: LonLatBox = [
    Math.max(bbox[0], box[0]),
    Math.max(bbox[1], box[1]),
    Math.min(bbox[2], box[2]),
    Math.min(bbox[3], box[3]),
  ];
  return readFromManifest(manifest, layerId, covered, readChunk, options);
}

async function readFromManifest<Item>(
  manifest: DatasetManifest,
  layerId: string,
  box: LonLatBox,
  readChunk: ChunkReader<Item>,
  options: ReadOptions,
): Promise<LayerRead<Item>> {
  const layer = manifest.layers.find((candidate) => candidate.id === layerId);
  if (!layer && options.isStrict) return { items: [], loadedChunks: 0, state: 'failed' };
  const chunks = layer ? chunksInBbox(layer, box) : [];
  const answers = await runWithConcurrency(chunks, chunksAtOnce, (chunk) =>
    readChunk(layer!, chunk, manifest.generatedAt, options).catch(() => undefined),
  );
  options.signal?.throwIfAborted();
  const read = answers.filter((answer) => answer !== undefined);
  const isComplete = read.length === chunks.length && read.every(({ isWhole }) => isWhole);
  const state = isComplete ? 'complete' : read.length > 0 ? 'partial' : 'failed';
  return {
    items: read.flatMap(({ items }) => items),
    loadedChunks: read.length,
    state,
    generatedAt: manifest.generatedAt,
  };
}

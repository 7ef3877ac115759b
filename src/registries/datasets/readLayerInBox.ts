import type { LonLatBox } from '../../core/records';
import { runWithConcurrency } from '../../core/tasks';
import { bboxesOverlapStrict, commonBox, containsBox, coversBox } from '../boxes';
import type { OfflinePackage } from '../offline/offlineRecords';
import { getOfflineStore } from '../offline/offlineStore';
import { loadHeldManifest, loadPublishedManifest } from './datasetManifests';
import {
  chunksInBbox,
  type DatasetChunk,
  type DatasetId,
  type DatasetLayer,
  type DatasetManifest,
} from './datasets';
import type { ReadOptions, ReadState } from './publishedFiles';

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
  /** When what was read was published, the oldest of it; none where something is missing. */
  generatedAt?: string;
}

/** What is asked of a layer, and how its files are read. */
interface LayerQuery<Item> {
  id: DatasetId;
  layerId: string;
  box: LonLatBox;
  readChunk: ChunkReader<Item>;
  /** What the item takes up. */
  boxOf: (item: Item) => LonLatBox;
  /** What makes items of two publications one thing where neither was read whole; by default none are. */
  identify?: (item: Item) => unknown;
  options: ReadOptions;
}

/** One of several answers about a box. */
interface PartRead<Item> extends LayerRead<Item> {
  /** The part of the box that it was asked about. */
  ground: LonLatBox;
}

/**
 * Everything that a layer has in a box. Complete packages that cover the box answer alone, but for strict readers:
 * they are told what is published now. Else the published files are read, and what packages hold fills the gaps of
 * those that can't be.
 */
export async function readLayerInBox<Item>(query: LayerQuery<Item>): Promise<LayerRead<Item>> {
  const { isStrict, offline } = query.options;
  const packages = (await getOfflineStore().listPackages()).filter(({ bbox }) =>
    bboxesOverlapStrict(bbox, query.box),
  );
  const held = isStrict ? undefined : await readCoveringPackages(packages, query);
  if (held) return held;
  const published = offline ? undefined : await readPublished(query);
  if (published?.state === 'complete') return published;
  // What was read of the newer files may hold what the packages lack.
  const older =
    isStrict && published?.state !== 'partial' ? await readCoveringPackages(packages, query) : undefined;
  return older ?? readWhatIsThere(published, packages, query);
}

/** What could be read of the published files, with what packages hold of the rest. */
async function readWhatIsThere<Item>(
  published: LayerRead<Item> | undefined,
  packages: readonly OfflinePackage[],
  query: LayerQuery<Item>,
): Promise<LayerRead<Item>> {
  const answers = published ? [{ ...published, ground: query.box }] : [];
  for (const held of packages) {
    const more = await readPackage(held, query);
    if (more) answers.push({ ...more, ground: commonBox(held.bbox, query.box) });
  }
  const hasAnswer = answers.some(({ state }) => state !== 'failed');
  const silence = query.options.offline ? 'offline' : 'failed';
  return joinReads(answers, query, hasAnswer ? 'partial' : silence);
}

/** What complete packages hold of a box that they cover: one alone, or several side by side. */
async function readCoveringPackages<Item>(
  packages: readonly OfflinePackage[],
  query: LayerQuery<Item>,
): Promise<LayerRead<Item> | undefined> {
  const { box } = query;
  const areas = packages.map(({ bbox }) => bbox);
  if (!coversBox(areas, box)) return undefined;
  const isAlone = ({ bbox }: OfflinePackage) => containsBox(bbox, box);
  for (const held of packages.filter(isAlone)) {
    const answer = await readPackage(held, query);
    if (answer?.state === 'complete') return answer;
  }
  const answers: PartRead<Item>[] = [];
  for (const held of packages.filter((one) => !isAlone(one))) {
    const answer = await readPackage(held, query);
    if (answer?.state !== 'complete') continue;
    answers.push({ ...answer, ground: commonBox(held.bbox, box) });
    const grounds = answers.map(({ ground }) => ground);
    if (coversBox(grounds, box)) return joinReads(answers, query, 'complete');
  }
  return undefined;
}

function joinReads<Item>(
  answers: readonly PartRead<Item>[],
  { boxOf, identify = (item) => item }: LayerQuery<Item>,
  state: ReadState,
): LayerRead<Item> {
  const newestFirst = answers.toSorted(({ generatedAt: a = '' }, { generatedAt: b = '' }) =>
    b.localeCompare(a),
  );
  const items = listCurrentItems(newestFirst, boxOf);
  return {
    items: [...new Map(items.map((item) => [identify(item), item])).values()],
    loadedChunks: answers.reduce((sum, { loadedChunks }) => sum + loadedChunks, 0),
    state,
    generatedAt: state === 'complete' ? newestFirst.at(-1)?.generatedAt : undefined,
  };
}

/**
 * Files reach beyond the ground that they were read for, and two publications can tell one thing differently: the newest
 * that was read whole for a ground tells what is there.
 */
function listCurrentItems<Item>(
  newestFirst: readonly PartRead<Item>[],
  boxOf: (item: Item) => LonLatBox,
): Item[] {
  return newestFirst.flatMap((answer) =>
    answer.items.filter((item) => {
      const box = boxOf(item);
      const teller = newestFirst.find(
        (other) => (other === answer || other.state === 'complete') && bboxesOverlapStrict(other.ground, box),
      );
      return teller === undefined || teller === answer;
    }),
  );
}

/** None from a package that is older than the layer: it says nothing of what lies there. */
async function readPackage<Item>(
  { bbox, sources }: OfflinePackage,
  query: LayerQuery<Item>,
): Promise<LayerRead<Item> | undefined> {
  const source = sources.find(({ baseId }) => baseId === query.id);
  const manifest = source && (await loadHeldManifest(query.id, source.generatedAt));
  if (!manifest?.layers.some(({ id }) => id === query.layerId)) return undefined;
  const options = { ...query.options, offline: true };
  return readFiles(manifest, { ...query, box: commonBox(bbox, query.box), options });
}

async function readPublished<Item>(query: LayerQuery<Item>): Promise<LayerRead<Item> | undefined> {
  const manifest = await loadPublishedManifest(query.id);
  return manifest && readFiles(manifest, query);
}

/** At most this many files are asked for at once. */
const filesAtOnce = 6;

async function readFiles<Item>(
  { layers, generatedAt }: DatasetManifest,
  { layerId, box, readChunk, options }: LayerQuery<Item>,
): Promise<LayerRead<Item>> {
  const layer = layers.find((candidate) => candidate.id === layerId);
  // A layer without a single file is one whose making failed.
  if (!layer?.chunks.length && options.isStrict) return { items: [], loadedChunks: 0, state: 'failed' };
  const chunks = layer ? chunksInBbox(layer, box) : [];
  const answers = await runWithConcurrency(chunks, filesAtOnce, (chunk) =>
    readChunk(layer!, chunk, generatedAt, options).catch(() => undefined),
  );
  options.signal?.throwIfAborted();
  const read = answers.filter((answer) => answer !== undefined);
  const isComplete = read.length === chunks.length && read.every(({ isWhole }) => isWhole);
  const rest = read.length > 0 ? 'partial' : 'failed';
  return {
    items: read.flatMap(({ items }) => items),
    loadedChunks: read.length,
    state: isComplete ? 'complete' : rest,
    generatedAt,
  };
}

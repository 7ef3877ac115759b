/*
 * Answers requests for registry data by path. The path's second piece names the dataset and the
 * rest a file, which is tried as the manifest, then as a chunk, then as part of the look-up index.
 * Whatever matches none of them comes back undefined through all the steps.
 */
import { type Dataset, datasets } from './datasets.ts';
import { lastYear } from './layout.ts';
import { buildShards, readShard, writeIndexManifest } from './lookUpIndex.ts';
import type { Answer, Ask } from './service.ts';
import { warehouses } from './warehouses.ts';

/** The product's published registry data: a manifest, chunk files and a look-up index for each dataset. */
export function publishedData({ path, edition }: Ask): Answer | undefined {
  const [, name = '', ...rest] = path.split('/');
  const publishedAt = new Date(Date.UTC(lastYear, 10, 3 + edition, 6)).toISOString();
  const content = findContent(name, rest.join('/'), publishedAt);
  return content && { body: JSON.stringify(content) };
}

/**
 * The warehouses are a single file with no manifest or chunks, so they are answered before the
 * datasets are searched.
 */
function findContent(name: string, file: string, publishedAt: string): object | undefined {
  if (name === 'conab' && file === 'armazens.json') return warehouses;
  const dataset = Object.hasOwn(datasets, name) ? datasets[name] : undefined;
  if (!dataset) return undefined;
  if (file === 'manifest.json') return describeLayers(dataset, publishedAt);
  return findChunk(dataset, file) ?? findIndexFile(dataset, file, publishedAt);
}

/**
 * Strips the records from each chunk, leaving what a reader needs to choose and request it.
 */
const describeLayers = ({ layers }: Dataset, publishedAt: string) => ({
  generatedAt: publishedAt,
  layers: layers.map(({ chunks, ...layer }) => ({
    ...layer,
    chunks: chunks.map(({ records: _, ...chunk }) => chunk),
  })),
});

/**
 * Gives undefined for an unknown file, which lets findContent go on to the index.
 */
function findChunk({ layers }: Dataset, file: string) {
  const chunk = layers.flatMap(({ chunks }) => chunks).find((each) => each.file === file);
  const features = chunk?.records.map(({ geometry, properties }) => ({
    type: 'Feature',
    geometry,
    properties,
  }));
  return features && { type: 'FeatureCollection', features };
}

/** The look-up indexes, each built when it is first asked for. */
const builtShards = new Map<Dataset, ReturnType<typeof buildShards>>();

function findIndexFile(dataset: Dataset, file: string, publishedAt: string): object | undefined {
  // "car-lookup-index.json" matches without a shard and gets the index manifest;
  // "car-lookup-index/12.json" gives the shard "12". A failed match leaves both names undefined.
  const [isOfIndex, shard] = /-lookup-index(?:\/(\w+))?\.json$/.exec(file) ?? [];
  const { layers, indexed } = dataset;
  if (!isOfIndex || !indexed) return undefined;
  const shards = builtShards.get(dataset) ?? buildShards(layers, indexed);
  builtShards.set(dataset, shards);
  return shard ? readShard(shards, shard) : writeIndexManifest(layers, shards, publishedAt);
}

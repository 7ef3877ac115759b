import { hashText } from '../../src/core/hashText.ts';
import { removeAccents } from '../../src/core/texts.ts';
import { firstOf } from './lists.ts';
import type { Layer } from './publishedLayer.ts';
import type { Attributes } from './service.ts';

/**
 * The index by which a property is found without the whole registry: small files, each with the records whose codes
 * fall into one bucket, or whose name, municipality or state has a word with one first letter.
 */
const bucketCount = 64;

/** Which fields of the records are looked up: codes by the layer's id, names in all layers. */
export interface IndexedFields {
  codes: Record<string, string[]>;
  names: string[];
}

/** A record under one of its codes: where it stands, and what a list of results shows of it. */
export interface IndexRow {
  /** The layer's place in the dataset. */
  s: number;
  /** The code. */
  k: string;
  /** The chunk, and the record's place in it. */
  c: string;
  i: number;
  /** Name, municipality and state. */
  n?: string | number;
  m?: string | number;
  u?: string | number;
}

/** The files' rows by their names: the number of a bucket, or "name_" and a letter. */
type Shards = Map<string, IndexRow[]>;

export function buildShards(layers: Layer[], fields: IndexedFields): Shards {
  const shards: Shards = new Map();
  const add = (name: string, row: IndexRow) => {
    const shard = shards.get(name) ?? [];
    shards.set(name, shard);
    shard.push(row);
  };
  for (const [s, { id, chunks }] of layers.entries()) {
    for (const { id: c, records } of chunks) {
      for (const [i, { properties }] of records.entries()) {
        const shown = describeResult(properties, fields.names);
        const rows = listCodes(properties, fields.codes[id]).map((k) => ({ s, k, c, i, ...shown }));
        for (const row of rows) add(String(hashText(row.k) % bucketCount), row);
        for (const letter of listFirstLetters(shown)) add(`name_${letter}`, firstOf(rows));
      }
    }
  }
  return shards;
}

/** Registries call the same field by different names. */
const describeResult = (properties: Attributes, nameFields: string[]) => ({
  n: nameFields.map((field) => properties[field]).find(Boolean),
  m: properties.municipio ?? properties.municipio_,
  u: properties.uf ?? properties.uf_id ?? properties.uf_municip,
});

function listCodes(properties: Attributes, codeFields: string[] = []) {
  const codes = codeFields.map((field) => compactCode(String(properties[field] ?? '')));
  return [...new Set(codes)].filter(Boolean);
}

/** All digits are filed as 0. */
function listFirstLetters({ n, m, u }: Pick<IndexRow, 'n' | 'm' | 'u'>) {
  const words = toPlainCapitals([n, m, u].join(' ')).split(/[^A-Z0-9]+/);
  return new Set(words.filter(Boolean).map((word) => word.charAt(0).replace(/\d/, '0')));
}

const toPlainCapitals = (text: string) => removeAccents(text).toUpperCase();
const compactCode = (text: string) => toPlainCapitals(text).replace(/[^A-Z0-9]/g, '');

/** What the program reads first: how many buckets there are, and which letters. */
export const writeIndexManifest = (layers: Layer[], shards: Shards, publishedAt: string) => ({
  generatedAt: publishedAt,
  datasetGeneratedAt: publishedAt,
  buckets: bucketCount,
  layers: layers.map(({ id }) => id),
  hasNameIndex: true,
  nameShards: [...shards.keys()].filter((name) => name.startsWith('name_')).map((name) => name.slice(5)),
});

/** An empty bucket is a file without rows; a letter that no word begins with has no file. */
export function readShard(shards: Shards, name: string): IndexRow[] | undefined {
  const isBucket = /^\d+$/.test(name) && Number(name) < bucketCount;
  return shards.get(name) ?? (isBucket ? [] : undefined);
}

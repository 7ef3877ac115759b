/*
 * Stands in for the network in tests: building a TestWeb replaces the global fetch with lookups in
 * a map from address to content. Publishing a layer fills that map with a manifest, the GeoJSON
 * files it lists and a search index over the same parcels. Tests can also put their own content
 * there, take the web down, or count what was asked.
 */
import { vi } from 'vitest';
import type { LonLatBox } from '../../core/records';
import { lookupBucket } from '../search/lookupIndex';
import { compactCode, hitNameTokens } from '../search/searchText';
import { type DatasetId, type DatasetLayer, datasetFolder } from './datasets';

interface TestParcel {
  code: string;
  /** Corner in the south-west; a parcel is a hundredth of a degree wide. */
  lon: number;
  lat: number;
  /** Another width in degrees; below 0 the parcel lies on the other side of its corner. */
  width?: number;
  attributes?: Record<string, unknown>;
}

const codeNames: Partial<Record<string, string>> = {
  'sigef-parcela': 'parcela_co',
  'car-area-imovel': 'cod_imovel',
};

export function describeParcel(layerId: string, { code, lon, lat, width = 0.01, attributes }: TestParcel) {
  // The width moves both edges: from corner -50, -10 a width of -0.01 reaches to -50.01, -10.01.
  const [east, north] = [lon + width, lat + width];
  const ring = [
    [lon, lat],
    [east, lat],
    [east, north],
    [lon, north],
    [lon, lat],
  ];
  // Attributes are spread last, so one with the code's own name replaces the code.
  return {
    type: 'Feature',
    geometry: { type: 'Polygon', coordinates: [ring] },
    properties: { [codeNames[layerId] ?? 'codigo_imo']: code, ...attributes },
  };
}

/** Answers for the published datasets and whatever else a test puts under an address. */
export class TestWeb {
  /** By address, without its query. */
  readonly files = new Map<string, unknown>();
  readonly asked: string[] = [];
  isDown = false;

  constructor() {
    vi.stubGlobal('fetch', (input: string, init?: RequestInit) => this.answer(String(input), init));
  }

  private async answer(url: string, init?: RequestInit): Promise<Response> {
    await Promise.resolve();
    // Runs after the await above, so an abort made right after the call still rejects, and such a
    // request is never recorded.
    init?.signal?.throwIfAborted();
    const address = url.replace(/\?.*/, '');
    // Recorded with its query and before the failure below, so requests made while the web is down
    // count too.
    this.asked.push(url);
    if (this.isDown) throw new TypeError('Failed to fetch');
    const content = this.files.get(address);
    // A body can be read only once; the clone lets the same stored answer serve again.
    if (content instanceof Response) return content.clone();
    if (typeof content === 'number') return new Response('', { status: content });
    return content === undefined ? new Response('', { status: 404 }) : Response.json(content);
  }

  /** Publishes one layer of a dataset, a file for each list of parcels. */
  publish(id: DatasetId, layerId: string, generatedAt: string, ...chunks: TestParcel[][]): void {
    const folder = datasetFolder(id);
    const layer: DatasetLayer = {
      id: layerId,
      label: `Camada ${layerId}`,
      confidenceLevel: 'declaratory',
      usableAsProject: id !== 'ambiental',
      warning: 'Confira a fonte.',
      chunks: chunks.map((parcels, index) => {
        const lons = parcels.map(({ lon }) => lon);
        const lats = parcels.map(({ lat }) => lat);
        // The added 0.01 is the default width of a parcel: corners at -50 and -49.9 give a box
        // from -50 to -49.89.
        const bbox: LonLatBox = [
          Math.min(...lons),
          Math.min(...lats),
          Math.max(...lons) + 0.01,
          Math.max(...lats) + 0.01,
        ];
        return { id: `c${index}`, file: `${layerId}/c${index}.geojson`, bbox, count: parcels.length };
      }),
    };
    // Publishing again for the same dataset replaces its manifest, so it lists only the latest
    // layer.
    this.files.set(`${folder}/manifest.json`, { generatedAt, layers: [layer] });
    chunks.forEach((parcels, index) => {
      const features = parcels.map((parcel) => describeParcel(layerId, parcel));
      this.files.set(`${folder}/${layerId}/c${index}.geojson`, { type: 'FeatureCollection', features });
    });
    this.publishIndex(id, layerId, generatedAt, chunks);
  }

  private publishIndex(id: DatasetId, layerId: string, generatedAt: string, chunks: TestParcel[][]): void {
    const folder = `${datasetFolder(id)}/${id}-lookup-index`;
    const shards = new Map<string, unknown[]>();
    const add = (shard: string, row: unknown) => shards.set(shard, [...(shards.get(shard) ?? []), row]);
    chunks.forEach((parcels, chunk) => {
      parcels.forEach(({ code, attributes = {} }, i) => {
        const [n, m] = [attributes.nome_imovel ?? attributes.nome_area, attributes.municipio];
        // The chunk id and the position repeat those that publish writes, so a row leads back to
        // its feature only while both keep the same order.
        const row = { s: 0, k: compactCode(code), c: `c${chunk}`, i, n, m, u: attributes.uf };
        add(String(lookupBucket(row.k, 4)), row);
        const [nome, municipio, uf] = [n, m, row.u].map((value) => String(value ?? ''));
        const words = hitNameTokens({ nome, municipio, uf });
        // The set puts a row once into each shard, however many words share an initial; words that
        // begin with a digit all go to name_0.
        const letters = new Set(words.map((word) => (/\d/.test(word[0]!) ? '0' : word[0])));
        for (const letter of letters) add(`name_${letter}`, row);
      });
    });
    // The 4 buckets must match the 4 given to lookupBucket above, or codes are sought in the wrong
    // shard.
    this.files.set(`${folder}.json`, {
      generatedAt,
      datasetGeneratedAt: generatedAt,
      buckets: 4,
      layers: [layerId],
      hasNameIndex: true,
    });
    // A shard without rows gets no file, so asking for it answers 404.
    for (const [shard, rows] of shards) this.files.set(`${folder}/${shard}.json`, rows);
  }

  countAsked(part: string): number {
    return this.asked.filter((url) => url.includes(part)).length;
  }
}

import { firstOf } from './lists.ts';
import {
  boundary,
  lastYear,
  municipality,
  neighbourMunicipalities,
  river,
  townCentre,
  villages,
  ways,
} from './municipality.ts';
import { type Box, boxOf } from './outlines.ts';
import type { Position } from './plane.ts';
import {
  type AreaRecord,
  carRecords,
  clearingRecords,
  embargoRecords,
  glebaRecords,
  indigenousLandRecords,
  oldCertificateRecords,
  parcelRecords,
  protectedAreaRecords,
  settlementRecords,
} from './records.ts';
import type { Answer, Ask, Attributes, Feature, Geometry } from './service.ts';

/** The product's published registry data: a manifest, chunk files and a look-up index for each dataset. */

const chunkDegrees = 0.1;
const bucketCount = 64;

/** A place of a layer whose records are no areas, or are known by their names alone. */
interface ShapeRecord {
  box: Box;
  properties: Attributes;
  geometry: Geometry;
}
type PublishedRecord = AreaRecord | ShapeRecord;

interface Chunk {
  id: string;
  file: string;
  bbox: Box;
  count: number;
  records: PublishedRecord[];
}

interface LayerNotes {
  confidenceLevel: 'reference' | 'declaratory' | 'certified';
  usableAsProject: boolean;
  warning: string;
}

export interface Layer extends LayerNotes {
  id: string;
  label: string;
  chunks: Chunk[];
}

/** Which fields of a layer's records are looked up as codes, by the layer's id, and which as names. */
interface LookUpIndex {
  prefix: string;
  codes: Record<string, string[]>;
  names: string[];
}

interface Dataset {
  layers: Layer[];
  index?: LookUpIndex;
}

const polygon = ({ ring }: { ring: Position[] }): Geometry => ({ type: 'Polygon', coordinates: [ring] });

const referenceNotes: LayerNotes = {
  confidenceLevel: 'reference',
  usableAsProject: false,
  warning: 'Camada de referência. Confirme na fonte oficial.',
};
const layer = (id: string, label: string, records: PublishedRecord[], notes = referenceNotes): Layer => ({
  id,
  label,
  ...notes,
  chunks: cutIntoChunks(id, records),
});
const named = <Place extends { name?: string; box: Box }>(
  places: Place[],
  geometryOf: (place: Place) => Geometry,
): ShapeRecord[] =>
  places.map((place) => ({
    box: place.box,
    properties: { nome: place.name },
    geometry: geometryOf(place),
  }));
const nameWays = (kinds: string[]) =>
  named(
    ways.filter(({ kind }) => kinds.includes(kind)),
    ({ line }) => ({ type: 'LineString', coordinates: line }),
  );

const datasets: Record<string, Dataset> = {
  car: {
    layers: [
      layer('car-area-imovel', 'CAR — Imóvel rural', carRecords, {
        confidenceLevel: 'declaratory',
        usableAsProject: true,
        warning: 'Cadastro declaratório. Não substitui levantamento GNSS/RTK.',
      }),
    ],
    index: {
      prefix: 'car-lookup-index',
      codes: { 'car-area-imovel': ['cod_imovel'] },
      names: ['nome_imovel'],
    },
  },
  sigef: {
    layers: [
      layer('sigef-parcela', 'SIGEF — Parcela certificada', parcelRecords, {
        confidenceLevel: 'certified',
        usableAsProject: true,
        warning: 'Parcela certificada. Confira a situação atual no SIGEF.',
      }),
      layer('sigef-snci', 'SNCI — Imóvel certificado', oldCertificateRecords, {
        confidenceLevel: 'certified',
        usableAsProject: true,
        warning: 'Certificação anterior ao SIGEF. Confira a situação atual.',
      }),
      layer('sigef-assentamento', 'INCRA — Projeto de assentamento', settlementRecords),
    ],
    index: {
      prefix: 'sigef-lookup-index',
      codes: {
        'sigef-parcela': ['parcela_co', 'art', 'codigo_imo', 'registro_m'],
        'sigef-snci': ['cod_imovel', 'num_certif', 'num_proces'],
        'sigef-assentamento': ['cd_sipra'],
      },
      names: ['nome_area', 'nome_imove', 'nome_proje'],
    },
  },
  ambiental: {
    layers: [
      layer('icmbio-uc', 'UC Federal / ICMBio', protectedAreaRecords),
      layer('funai-ti', 'Terra Indígena / FUNAI', indigenousLandRecords),
      layer('ibama-embargo', 'Embargo IBAMA', embargoRecords),
      layer('prodes-desmatamento', 'PRODES — Desmatamento', clearingRecords),
    ],
  },
  iterpa: {
    layers: [layer('iterpa-glebas', 'ITERPA — Glebas estaduais', glebaRecords)],
    index: { prefix: 'iterpa-lookup-index', codes: { 'iterpa-glebas': ['processo'] }, names: ['nome'] },
  },
  basemap: {
    layers: [
      layer(
        'basemap-limites',
        'Limites municipais',
        named([{ ...boundary, name: municipality.name }, ...neighbourMunicipalities], polygon),
      ),
      layer('basemap-massa-dagua', "Massas d'água", named([river], polygon)),
      layer('basemap-hidro', 'Hidrografia', nameWays(['stream'])),
      layer('basemap-vias', 'Vias', nameWays(['road', 'track'])),
      layer(
        'basemap-localidades',
        'Localidades',
        named(
          [{ name: municipality.name, position: townCentre }, ...villages].map(({ name, position }) => {
            const box: Box = [...position, ...position];
            return { name, position, box };
          }),
          ({ position }) => ({ type: 'Point', coordinates: position }),
        ),
      ),
    ],
  },
};

/** Records by the cell of a grid that their middle lies in; a large one gives its chunk a large box. */
function cutIntoChunks(layerId: string, records: PublishedRecord[]): Chunk[] {
  const cells = new Map<string, PublishedRecord[]>();
  for (const record of records) {
    const [west, south, east, north] = record.box;
    const column = Math.floor((west + east) / 2 / chunkDegrees);
    const row = Math.floor((south + north) / 2 / chunkDegrees);
    const id = `${column}_${row}`;
    const cell = cells.get(id) ?? [];
    cells.set(id, cell);
    cell.push(record);
  }
  return [...cells]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([id, content]) => ({
      id,
      file: `chunks/${layerId}/${id}.geojson`,
      bbox: boxOf(
        content.flatMap(({ box: [west, south, east, north] }): Position[] => [
          [west, south],
          [east, north],
        ]),
      ),
      count: content.length,
      records: content,
    }));
}

const publishedAt = (edition: number) => new Date(Date.UTC(lastYear, 10, 3 + edition, 6)).toISOString();

function writeManifest({ layers }: Dataset, edition: number) {
  return {
    generatedAt: publishedAt(edition),
    layers: layers.map(({ chunks, ...rest }) => ({
      ...rest,
      chunks: chunks.map(({ records: _, ...chunk }) => chunk),
    })),
  };
}

function writeChunk({ layers }: Dataset, file: string) {
  const chunk = layers.flatMap(({ chunks }) => chunks).find((each) => each.file === file);
  const features = chunk?.records.map(
    (record): Feature => ({
      type: 'Feature',
      geometry: 'geometry' in record ? record.geometry : polygon(record),
      properties: record.properties,
    }),
  );
  return features && { type: 'FeatureCollection', features };
}

// -- The look-up index -----------------------------------------------------------------------------------------------

const removeAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toUpperCase();
const compactCode = (text: string) => removeAccents(text).replace(/[^A-Z0-9]/g, '');

function bucketOf(code: string) {
  let hash = 2_166_136_261;
  for (let i = 0; i < code.length; i++) hash = Math.imul(hash ^ code.charCodeAt(i), 16_777_619);
  return (hash >>> 0) % bucketCount;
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
type Shards = Map<string, IndexRow[]>;

/** Shards by name: one a bucket of codes, one a first letter of a name, municipality or state. */
function buildShards(layers: Layer[], index: LookUpIndex) {
  const shards: Shards = new Map();
  const add = (name: string, row: IndexRow) => {
    const shard = shards.get(name) ?? [];
    shards.set(name, shard);
    shard.push(row);
  };
  layers.forEach(({ id, chunks }, s) => {
    const codeFields = index.codes[id];
    if (!codeFields) throw new Error(`The index ${index.prefix} names no codes of ${id}`);
    for (const chunk of chunks) {
      chunk.records.forEach(({ properties }, i) => {
        const n = index.names.map((field) => properties[field]).find(Boolean);
        const m = properties.municipio ?? properties.municipio_;
        const u = properties.uf ?? properties.uf_id ?? properties.uf_municip;
        const words = removeAccents(`${n} ${m} ${u}`).split(/[^A-Z0-9]+/);
        const letters = new Set(words.filter(Boolean).map((word) => word.charAt(0).replace(/\d/, '0')));
        const codes = new Set(codeFields.map((field) => compactCode(String(properties[field] ?? ''))));
        const rows = [...codes].filter(Boolean).map((k) => ({ s, k, c: chunk.id, i, n, m, u }));
        for (const row of rows) add(String(bucketOf(row.k)), row);
        for (const letter of letters) add(`name_${letter}`, firstOf(rows));
      });
    }
  });
  return shards;
}

/** Built when the first part of an index is asked for. */
const shardsByPrefix = new Map<string, Shards>();

function readIndex(layers: Layer[], index: LookUpIndex, file: string, edition: number) {
  const { prefix } = index;
  const shards = shardsByPrefix.get(prefix) ?? buildShards(layers, index);
  shardsByPrefix.set(prefix, shards);
  if (file === `${prefix}.json`) {
    return {
      generatedAt: publishedAt(edition),
      datasetGeneratedAt: publishedAt(edition),
      buckets: bucketCount,
      layers: layers.map(({ id }) => id),
      hasNameIndex: true,
      nameShards: [...shards.keys()].filter((name) => name.startsWith('name_')).map((name) => name.slice(5)),
    };
  }
  const shard = file.slice(prefix.length + 1, -'.json'.length);
  return shards.get(shard) ?? (/^\d+$/.test(shard) && Number(shard) < bucketCount ? [] : undefined);
}

function findVillage(name: string) {
  const village = villages.find((each) => each.name === name);
  if (!village) throw new Error(`There is no village ${name}`);
  return village.position;
}

/** Name, municipality, place and how many tonnes it holds. */
const warehouses = (
  [
    ['Armazém Beira-Rio', municipality.name, townCentre, 12_000],
    ['Cooperativa Três Marcos', municipality.name, findVillage('Vila Três Marcos'), 5400],
    ['Silos da Aurora', municipality.name, findVillage('Vila Aurora'), 30_000],
    ['Armazém Alto da Serra', 'Alto da Serra Azul', [-48.2, -1.9], 8000],
  ] as const
).map(([n, m, [lo, la], c]) => ({ n, m, uf: municipality.uf, la, lo, c }));

export function publishedData({ path, edition }: Ask): Answer | undefined {
  const [, name = '', ...rest] = path.split('/');
  const file = rest.join('/');
  if (name === 'conab') return file === 'armazens.json' ? { body: JSON.stringify(warehouses) } : undefined;
  const dataset = Object.hasOwn(datasets, name) ? datasets[name] : undefined;
  if (!dataset) return undefined;
  const { layers, index } = dataset;
  const content =
    file === 'manifest.json'
      ? writeManifest(dataset, edition)
      : index && file.startsWith(index.prefix)
        ? readIndex(layers, index, file, edition)
        : writeChunk(dataset, file);
  return content && { body: JSON.stringify(content) };
}

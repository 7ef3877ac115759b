import type { Box } from './areas.ts';
import { lastYear, municipality } from './layout.ts';
import { buildShards, type IndexedFields, readShard, writeIndexManifest } from './lookUpIndex.ts';
import { boundary, neighbourMunicipalities, river, townCentre, villages, ways } from './municipality.ts';
import type { Position } from './plane.ts';
import { buildLayer, type Layer, type PublishedRecord } from './publishedLayer.ts';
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
import type { Answer, Ask, Geometry } from './service.ts';

/** The product's published registry data: a manifest, chunk files and a look-up index for each dataset. */

interface Dataset {
  layers: Layer[];
  /** Only datasets with one have a look-up index. */
  indexed?: IndexedFields;
}

const polygonOf = ({ ring }: { ring: Position[] }): Geometry => ({ type: 'Polygon', coordinates: [ring] });

const listAreas = (records: AreaRecord[]) =>
  records.map((record): PublishedRecord => ({ ...record, geometry: polygonOf(record) }));

/** Places of which only the name is told. */
const listNames = <Place extends { name?: string; box: Box }>(
  places: Place[],
  geometryOf: (place: Place) => Geometry,
) =>
  places.map(
    (place): PublishedRecord => ({
      box: place.box,
      properties: { nome: place.name },
      geometry: geometryOf(place),
    }),
  );

const listWays = (kinds: string[]) =>
  listNames(
    ways.filter(({ kind }) => kinds.includes(kind)),
    ({ line }) => ({ type: 'LineString', coordinates: line }),
  );

const localities = [{ name: municipality.name, position: townCentre }, ...villages].map(
  ({ name, position }) => ({ name, position, box: [...position, ...position] satisfies Box }),
);

const datasets: Record<string, Dataset> = {
  car: {
    layers: [
      buildLayer('car-area-imovel', 'CAR — Imóvel rural', listAreas(carRecords), {
        confidenceLevel: 'declaratory',
        usableAsProject: true,
        warning: 'Cadastro declaratório. Não substitui levantamento GNSS/RTK.',
      }),
    ],
    indexed: {
      codes: { 'car-area-imovel': ['cod_imovel'] },
      names: ['nome_imovel'],
    },
  },
  sigef: {
    layers: [
      buildLayer('sigef-parcela', 'SIGEF — Parcela certificada', listAreas(parcelRecords), {
        confidenceLevel: 'certified',
        usableAsProject: true,
        warning: 'Parcela certificada. Confira a situação atual no SIGEF.',
      }),
      buildLayer('sigef-snci', 'SNCI — Imóvel certificado', listAreas(oldCertificateRecords), {
        confidenceLevel: 'certified',
        usableAsProject: true,
        warning: 'Certificação anterior ao SIGEF. Confira a situação atual.',
      }),
      buildLayer('sigef-assentamento', 'INCRA — Projeto de assentamento', listAreas(settlementRecords)),
    ],
    indexed: {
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
      buildLayer('icmbio-uc', 'UC Federal / ICMBio', listAreas(protectedAreaRecords)),
      buildLayer('funai-ti', 'Terra Indígena / FUNAI', listAreas(indigenousLandRecords)),
      buildLayer('ibama-embargo', 'Embargo IBAMA', listAreas(embargoRecords)),
      buildLayer('prodes-desmatamento', 'PRODES — Desmatamento', listAreas(clearingRecords)),
    ],
  },
  iterpa: {
    layers: [buildLayer('iterpa-glebas', 'ITERPA — Glebas estaduais', listAreas(glebaRecords))],
    indexed: { codes: { 'iterpa-glebas': ['processo'] }, names: ['nome'] },
  },
  basemap: {
    layers: [
      buildLayer(
        'basemap-limites',
        'Limites municipais',
        listNames([{ ...boundary, name: municipality.name }, ...neighbourMunicipalities], polygonOf),
      ),
      buildLayer('basemap-massa-dagua', "Massas d'água", listNames([river], polygonOf)),
      buildLayer('basemap-hidro', 'Hidrografia', listWays(['stream'])),
      buildLayer('basemap-vias', 'Vias', listWays(['road', 'track'])),
      buildLayer(
        'basemap-localidades',
        'Localidades',
        listNames(localities, ({ position }) => ({ type: 'Point', coordinates: position })),
      ),
    ],
  },
};

export function publishedData({ path, edition }: Ask): Answer | undefined {
  const [, name = '', ...rest] = path.split('/');
  const content = findFile(name, rest.join('/'), edition);
  return content && { body: JSON.stringify(content) };
}

function findFile(name: string, file: string, edition: number): object | undefined {
  if (name === 'conab') return file === 'armazens.json' ? warehouses : undefined;
  const dataset = Object.hasOwn(datasets, name) ? datasets[name] : undefined;
  if (!dataset) return undefined;
  const publishedAt = new Date(Date.UTC(lastYear, 10, 3 + edition, 6)).toISOString();
  if (file === 'manifest.json') return writeManifest(dataset, publishedAt);
  if (!dataset.indexed || !file.startsWith(`${name}-lookup-index`)) return writeChunk(dataset, file);
  const shards = builtShards.get(name) ?? buildShards(dataset.layers, dataset.indexed);
  builtShards.set(name, shards);
  const [, shard] = /\/(\w+)\.json$/.exec(file) ?? [];
  return shard ? readShard(shards, shard) : writeIndexManifest(dataset.layers, shards, publishedAt);
}

/** The look-up indexes by their dataset, each built when it is first asked for. */
const builtShards = new Map<string, ReturnType<typeof buildShards>>();

const writeManifest = ({ layers }: Dataset, publishedAt: string) => ({
  generatedAt: publishedAt,
  layers: layers.map(({ chunks, ...layer }) => ({
    ...layer,
    chunks: chunks.map(({ records: _, ...chunk }) => chunk),
  })),
});

function writeChunk({ layers }: Dataset, file: string) {
  const chunk = layers.flatMap(({ chunks }) => chunks).find((each) => each.file === file);
  const features = chunk?.records.map(({ geometry, properties }) => ({
    type: 'Feature',
    geometry,
    properties,
  }));
  return features && { type: 'FeatureCollection', features };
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

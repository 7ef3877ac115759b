/*
 * Answers requests for registry data by path, out of tables kept in memory. On import the records
 * are grouped into layers, and each layer is cut into chunks by map cell; publishedData then picks
 * a dataset by the path's second piece and hands the rest to the manifest, index or chunk writer.
 * Look-up shards are built at the first request for an index file and kept on the dataset. Their
 * rows point to a record by chunk id and position, so the chunks must exist before the shards and
 * keep their order afterwards.
 */
import {
  boundary,
  lastYear,
  municipality,
  neighbourMunicipalities,
  river,
  townCentre,
  villages,
  ways,
} from './municipality.mjs';
import { boxOf } from './outlines.mjs';
import {
  carRecords,
  clearingRecords,
  embargoRecords,
  glebaRecords,
  indigenousLandRecords,
  oldCertificateRecords,
  parcelRecords,
  protectedAreaRecords,
  settlementRecords,
} from './records.mjs';

/** The product's published registry data: a manifest, chunk files and a look-up index for each dataset. */

const chunkDegrees = 0.1;
/**
 * The index manifest tells this number to readers, who need it to find a code's shard; changing it
 * moves codes to other shards.
 */
const bucketCount = 64;

const polygon = ({ ring }) => ({ type: 'Polygon', coordinates: [ring] });
const point = (position) => ({ type: 'Point', coordinates: position });

/**
 * What more holds overrides the defaults before it, while records comes last and cannot be
 * replaced.
 */
const layer = (id, label, records, more) => ({
  id,
  label,
  confidenceLevel: 'reference',
  usableAsProject: false,
  warning: 'Camada de referência. Confirme na fonte oficial.',
  ...more,
  records,
});
/**
 * Cuts the properties down to the name and adds a geometry, which writeChunk prefers to a polygon
 * of the ring. The record's box stays, since cutIntoChunks needs it.
 */
const named = (records, geometryOf) =>
  records.map((record) => ({ ...record, properties: { nome: record.name }, geometry: geometryOf(record) }));
const wayLayer = (kinds) =>
  named(
    ways.filter(({ kind }) => kinds.includes(kind)),
    ({ line }) => ({ type: 'LineString', coordinates: line }),
  );

/**
 * The keys are the second piece of the requested path. In a dataset with an index, codes needs an
 * entry for every layer id, or buildShards fails on the missing list. The order of the layers
 * counts too, because index rows name a layer by its position.
 */
const datasets = {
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
      layer('basemap-hidro', 'Hidrografia', wayLayer(['stream'])),
      layer('basemap-vias', 'Vias', wayLayer(['road', 'track'])),
      layer(
        'basemap-localidades',
        'Localidades',
        named(
          [{ name: municipality.name, position: townCentre }, ...villages].map((place) => ({
            ...place,
            box: [...place.position, ...place.position],
          })),
          ({ position }) => point(position),
        ),
      ),
    ],
  },
};

/** Records by the cell of a grid that their middle lies in; a large one gives its chunk a large box. */
function cutIntoChunks(layerId, records) {
  const cells = new Map();
  for (const record of records) {
    const [west, south, east, north] = record.box;
    // Floor rounds downwards for negative degrees too: a box whose middle is -48.23, -1.93 falls
    // into column -483 and row -20, so its id is "-483_-20".
    const column = Math.floor((west + east) / 2 / chunkDegrees);
    const row = Math.floor((south + north) / 2 / chunkDegrees);
    const id = `${column}_${row}`;
    if (!cells.has(id)) cells.set(id, []);
    cells.get(id).push(record);
  }
  // Sorted by id as text, not as numbers, so the order of the chunks doesn't depend on which
  // record came first. The box is drawn around whole records and can reach beyond the cell.
  return [...cells]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([id, content]) => ({
      id,
      file: `chunks/${layerId}/${id}.geojson`,
      bbox: boxOf(
        content.flatMap(({ box: [west, south, east, north] }) => [
          [west, south],
          [east, north],
        ]),
      ),
      count: content.length,
      records: content,
    }));
}

// Must run before the first request: the manifest, the chunk files and the shards all read chunks
// from the layers.
for (const dataset of Object.values(datasets)) {
  for (const each of dataset.layers) each.chunks = cutIntoChunks(each.id, each.records);
}

/**
 * Months count from zero, so edition 0 is 3 November of lastYear at 06:00 UTC, and each further
 * edition is a day later; Date.UTC carries days past the 30th into December.
 */
const publishedAt = (edition) => new Date(Date.UTC(lastYear, 10, 3 + edition, 6)).toISOString();

/**
 * Leaves out the records themselves; a reader picks chunks by their bbox and asks for them by
 * file.
 */
function writeManifest({ layers }, edition) {
  return {
    generatedAt: publishedAt(edition),
    layers: layers.map(({ records, chunks, ...rest }) => ({
      ...rest,
      chunks: chunks.map(({ records: _, ...chunk }) => chunk),
    })),
  };
}

/**
 * Compares the whole file name with those of the chunks, so an unknown one gives undefined.
 * Records without a geometry of their own are drawn as a polygon of their ring.
 */
function writeChunk({ layers }, file) {
  const chunk = layers.flatMap(({ chunks }) => chunks).find((each) => each.file === file);
  return (
    chunk && {
      type: 'FeatureCollection',
      features: chunk.records.map((record) => ({
        type: 'Feature',
        geometry: record.geometry ?? polygon(record),
        properties: record.properties,
      })),
    }
  );
}

// -- The look-up index -----------------------------------------------------------------------------------------------

const removeAccents = (text) => text.normalize('NFD').replace(/\p{M}/gu, '').toUpperCase();
/**
 * Makes spellings of one code equal: "54100.000042/2008-11" becomes "54100000042200811".
 */
const compactCode = (text) => removeAccents(text).replace(/[^A-Z0-9]/g, '');

/**
 * The 32-bit FNV-1a hash of the compacted code. Math.imul keeps the product within 32 bits, and
 * the unsigned shift keeps the remainder from being negative, so the result runs from 0 to 63.
 */
function bucketOf(code) {
  let hash = 2_166_136_261;
  for (let i = 0; i < code.length; i++) hash = Math.imul(hash ^ code.charCodeAt(i), 16_777_619);
  return (hash >>> 0) % bucketCount;
}

/** Shards by name: one a bucket of codes, one a first letter of a name, municipality or state. */
function buildShards({ layers, index }) {
  const shards = new Map();
  const add = (name, row) => {
    if (!shards.has(name)) shards.set(name, []);
    shards.get(name).push(row);
  };
  // In a row, s is the layer's position, c the chunk's id and i the record's position in that
  // chunk, which together lead back to the record; k is the compacted code.
  layers.forEach(({ id, chunks }, s) => {
    for (const chunk of chunks) {
      chunk.records.forEach(({ properties }, i) => {
        // The first name field that is filled in wins, since the layers of a dataset call their
        // columns differently; the same holds for municipality and state below.
        const n = index.names.map((field) => properties[field]).find(Boolean);
        const m = properties.municipio ?? properties.municipio_;
        const u = properties.uf ?? properties.uf_id ?? properties.uf_municip;
        const words = removeAccents(`${n} ${m} ${u}`).split(/[^A-Z0-9]+/);
        // Words that begin with a digit share the letter "0": "Lote 12" goes under L and 0. The
        // set keeps a record from entering one shard twice for two words with the same initial.
        const letters = new Set(words.filter(Boolean).map((word) => (/\d/.test(word[0]) ? '0' : word[0])));
        const codes = new Set(index.codes[id].map((field) => compactCode(String(properties[field] ?? ''))));
        // One row for each different code; missing codes have become empty text and drop out here.
        const rows = [...codes].filter(Boolean).map((k) => ({ s, k, c: chunk.id, i, n, m, u }));
        for (const row of rows) add(String(bucketOf(row.k)), row);
        // Name shards take just the first row, so a record with several codes is listed once under
        // a letter.
        for (const letter of letters) add(`name_${letter}`, rows[0]);
      });
    }
  });
  return shards;
}

function readIndex(dataset, file, edition) {
  const { prefix } = dataset.index;
  // Built once for all editions, as the edition changes the dates in the index manifest but no
  // rows.
  dataset.shards ??= buildShards(dataset);
  if (file === `${prefix}.json`) {
    return {
      generatedAt: publishedAt(edition),
      datasetGeneratedAt: publishedAt(edition),
      buckets: bucketCount,
      layers: dataset.layers.map(({ id }) => id),
      hasNameIndex: true,
      nameShards: [...dataset.shards.keys()]
        .filter((name) => name.startsWith('name_'))
        .map((name) => name.slice(5)),
    };
  }
  // With the prefix "car-lookup-index", the file "car-lookup-index/12.json" gives "12".
  const shard = file.slice(prefix.length + 1, -'.json'.length);
  // A bucket that no code fell into answers an empty list, while a number from 64 upwards or an
  // unknown letter gives undefined.
  return dataset.shards.get(shard) ?? (/^\d+$/.test(shard) && Number(shard) < bucketCount ? [] : undefined);
}

/**
 * Positions come longitude first and are taken apart into lo and la. villages must have at least
 * five entries, or the import fails.
 */
const warehouses = [
  ['Armazém Beira-Rio', municipality.name, townCentre, 12_000],
  ['Cooperativa Três Marcos', municipality.name, villages[4].position, 5400],
  ['Silos da Aurora', municipality.name, villages[0].position, 30_000],
  ['Armazém Alto da Serra', 'Alto da Serra Azul', [-48.2, -1.9], 8000],
].map(([n, m, [lo, la], c]) => ({ n, m, uf: municipality.uf, la, lo, c }));

/**
 * The piece before the first slash is dropped: "/car/manifest.json" gives the name "car" and the
 * file "manifest.json". Undefined means that there is nothing under the path.
 */
export function publishedData({ path, edition }) {
  const [, name, ...rest] = path.split('/');
  const file = rest.join('/');
  if (name === 'conab') return file === 'armazens.json' ? { body: JSON.stringify(warehouses) } : undefined;
  // Looks at own keys alone, so that a path such as "/constructor/" doesn't find what objects
  // inherit.
  const dataset = Object.hasOwn(datasets, name) ? datasets[name] : undefined;
  if (!dataset) return undefined;
  const isIndex = dataset.index && file.startsWith(dataset.index.prefix);
  const content =
    file === 'manifest.json'
      ? writeManifest(dataset, edition)
      : isIndex
        ? readIndex(dataset, file, edition)
        : writeChunk(dataset, file);
  return content && { body: JSON.stringify(content) };
}

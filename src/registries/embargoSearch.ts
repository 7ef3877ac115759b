import { removeAccents } from '../core/format';
import { isRecord } from '../core/isRecord';
import { limitTime } from '../platform/limitTime';
import type { PropertySearchHit } from './propertySearch';
import { ibamaEmbargoLayerUrl } from './publicSources';
import { readJsonObject } from './publishedFiles';
import { normalizeNameText } from './searchText';
import { addQuery } from './wmsOverlays';

const embargoQueryFields = [
  'num_tad',
  'nome_embargado',
  'municipio',
  'uf',
  'num_auto_infracao',
  'num_processo',
  'des_tipo_bioma',
  'qtd_area_embargada',
  'qtd_area_desmatada',
  'des_tad',
];
/** Shorter texts would match half of all embargoes, and are not asked for. */
export const minEmbargoText = 3;
/** The service is asked for no more: a list of this length may go on. */
export const embargoMaxHits = 12;
const embargoTimeoutMs = 12_000;

/** For a text between single quotes. */
function quoteQueryText(text: string): string {
  return text.replaceAll("'", "''");
}

function buildEmbargoCondition(text: string): string {
  const capitals = text.toUpperCase();
  // A name may have been entered without its accents.
  const parts = [...new Set([capitals, removeAccents(capitals)])].map(quoteQueryText);
  const conditions = parts.flatMap((part) =>
    ['nome_embargado', 'municipio'].map((field) => `UPPER(${field}) LIKE '%${part}%'`),
  );
  if (/^\d{2,}$/.test(text)) conditions.push(`num_tad = '${text}'`, `num_auto_infracao = '${text}'`);
  return conditions.join(' OR ');
}

/** Embargoes by the name of who answers for them, by municipality or by number; none when they can't be read. */
export async function searchEmbargoes(
  text: string,
  signal?: AbortSignal,
): Promise<PropertySearchHit[] | undefined> {
  const trimmed = text.trim();
  if (trimmed.length < minEmbargoText) return [];
  const url = addQuery(`${ibamaEmbargoLayerUrl}/query`, {
    where: buildEmbargoCondition(trimmed),
    outFields: embargoQueryFields.join(','),
    returnCentroid: 'true',
    returnGeometry: 'false',
    resultRecordCount: embargoMaxHits,
    outSR: 4326,
    f: 'json',
  });
  try {
    const { error, features } = await readJsonObject(
      await fetch(url, { signal: limitTime(embargoTimeoutMs, signal) }),
    );
    if (error || !Array.isArray(features)) return undefined;
    return features
      .filter(isRecord)
      .slice(0, embargoMaxHits)
      .map((feature) => readEmbargo(feature, trimmed));
  } catch {
    return undefined;
  }
}

function readEmbargo(
  { attributes: given, centroid }: Record<string, unknown>,
  searched: string,
): PropertySearchHit {
  const attributes = isRecord(given) ? given : {};
  const readText = (field: string) => (attributes[field] == null ? undefined : String(attributes[field]));
  const key = readText('num_tad') ?? '';
  const name = readText('nome_embargado') ?? '';
  // A search by place or number shows nobody's name: only who was searched for is named.
  const isSearchedFor = normalizeNameText(name).includes(normalizeNameText(searched));
  const { x, y } = isRecord(centroid) ? centroid : {};
  // The service gives the centroid of a missing area as zero.
  const hasPlace = Math.abs(Number(x)) > 0.0001 && Math.abs(Number(y)) > 0.0001;
  return {
    source: 'ibama-embargo',
    key,
    chunkId: '',
    featureIndex: 0,
    nome: name && isSearchedFor ? name : `TAD ${key}`,
    municipio: readText('municipio'),
    uf: readText('uf'),
    ...(hasPlace && { lat: Number(y), lon: Number(x) }),
    attributes,
  };
}

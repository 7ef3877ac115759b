import { isRecord } from '../core/isRecord';
import { limitTime } from '../platform/limitTime';
import { buildEmbargoCondition, readEmbargoQuery } from './embargoCondition';
import type { PropertySearchHit } from './propertySearch';
import { ibamaEmbargoLayerUrl } from './publicSources';
import { readJsonObject } from './publishedFiles';
import { classifySearchIntent, normalizeNameText } from './searchIntent';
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
/** Shorter texts would match half of all embargoes. */
const minEmbargoText = 3;
/** The service is asked for no more: a list of this length may go on. */
export const embargoMaxHits = 12;
const embargoTimeoutMs = 12_000;

/** The codes of properties, which no embargo carries. */
const propertyCodes = ['car_code', 'sigef_parcela', 'sigef_art'];

/** What the service is asked for; none for a text that it knows nothing of. */
export function readEmbargoCondition(text: string): string | undefined {
  if (text.trim().length < minEmbargoText || propertyCodes.includes(classifySearchIntent(text)))
    return undefined;
  return buildEmbargoCondition(readEmbargoQuery(text));
}

/**
 * Embargoes by the name of who answers for them, by place or by number, in any order of the words; none when they can't
 * be read or the text can't be asked for.
 */
export async function searchEmbargoes(
  text: string,
  signal?: AbortSignal,
): Promise<PropertySearchHit[] | undefined> {
  const condition = readEmbargoCondition(text);
  if (!condition) return undefined;
  const url = addQuery(`${ibamaEmbargoLayerUrl}/query`, {
    where: condition,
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
      .map((feature) => readEmbargo(feature, text));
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
  const place = `${readText('municipio') ?? ''} ${readText('uf') ?? ''}`;
  const { x, y } = isRecord(centroid) ? centroid : {};
  // The service gives the centroid of a missing area as zero.
  const hasPlace = Math.abs(Number(x)) > 0.0001 && Math.abs(Number(y)) > 0.0001;
  return {
    source: 'ibama-embargo',
    key,
    chunkId: '',
    featureIndex: 0,
    nome: name && isNamedBy(searched, name, place) ? name : `TAD ${key}`,
    municipio: readText('municipio'),
    uf: readText('uf'),
    ...(hasPlace && { lat: Number(y), lon: Number(x) }),
    attributes,
  };
}

/** A search by place or number shows nobody's name: only who was searched for is named. */
function isNamedBy(searched: string, name: string, place: string): boolean {
  const { words } = readEmbargoQuery(searched);
  const [inName, inPlace] = [name, place].map((text) => {
    const normalized = normalizeNameText(text);
    return (word: string) => normalized.includes(word);
  });
  const personal = words.filter((word) => !inPlace!(word));
  return words.length > 0 && (personal.length > 0 ? personal : words).every(inName!);
}

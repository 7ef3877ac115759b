import { isRecord } from '../../core/checks';
import { limitTime } from '../../platform/network/limitTime';
import { findText } from '../attributes';
import { readJsonObject } from '../datasets/publishedFiles';
import { ibamaEmbargoLayerUrl } from '../governmentMaps/publicSources';
import { addQuery } from '../governmentMaps/wmsRequests';
import {
  buildEmbargoCondition,
  type EmbargoQuery,
  hasShortWord,
  matchEmbargo,
  readEmbargoQuery,
} from './embargoQuery';
import type { EmbargoHit } from './searchHits';
import { classifySearchIntent, isPropertyCode, leastSearchedLetters } from './searchIntent';
import { leaveOutPersonNumbers } from './searchText';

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
/** So many are shown; there may be more. */
export const embargoMaxHits = 12;
/** More are asked for than are shown: with a letter left open the service also finds other names, which are dropped. */
const embargoMaxAnswers = 60;
const embargoTimeoutMs = 12_000;

/** What the service can be asked for; none for a text that it knows nothing of. */
export function readEmbargoSearch(typed: string): EmbargoQuery | undefined {
  const text = leaveOutPersonNumbers(typed);
  if (text.trim().length < leastSearchedLetters || isPropertyCode(classifySearchIntent(text)))
    return undefined;
  return readEmbargoQuery(text);
}

/**
 * Embargoes by the name of who answers for them, by place or by number, in any order of the words; none when they can't
 * be read or the text can't be asked for.
 */
export async function searchEmbargoes(text: string, signal?: AbortSignal): Promise<EmbargoHit[] | undefined> {
  const query = readEmbargoSearch(text);
  if (!query) return undefined;
  const limited = limitTime(embargoTimeoutMs, signal);
  try {
    const found = await askForEmbargoes(query, buildEmbargoCondition(query), limited);
    if (!found.isFull) return found.embargoes;
    if (hasShortWord(query)) {
      const whole = buildEmbargoCondition(query, { areShortWhole: true });
      const exact = await askForEmbargoes(query, whole, limited).catch(() => undefined);
      if (exact?.embargoes.length) return exact.embargoes;
    }
    // The service cut its answer off, so an empty list doesn't mean that there is nothing.
    return found.embargoes.length > 0 ? found.embargoes : undefined;
  } catch {
    return undefined;
  }
}

async function askForEmbargoes(
  searched: EmbargoQuery,
  where: string,
  signal: AbortSignal,
): Promise<{ embargoes: EmbargoHit[]; isFull: boolean }> {
  const url = addQuery(`${ibamaEmbargoLayerUrl}/query`, {
    where,
    outFields: embargoQueryFields.join(','),
    returnCentroid: 'true',
    returnGeometry: 'false',
    resultRecordCount: embargoMaxAnswers,
    outSR: 4326,
    f: 'json',
  });
  const { error, features } = await readJsonObject(await fetch(url, { signal }));
  if (error || !Array.isArray(features)) throw new Error('no answer');
  const embargoes = features.filter(isRecord).flatMap((feature) => readEmbargo(feature, searched) ?? []);
  return { embargoes: embargoes.slice(0, embargoMaxHits), isFull: features.length >= embargoMaxAnswers };
}

function readEmbargo(
  { attributes: given, centroid }: Record<string, unknown>,
  searched: EmbargoQuery,
): EmbargoHit | undefined {
  const attributes = isRecord(given) ? given : {};
  const read = (field: string) => findText(attributes, [field]);
  const key = read('num_tad') ?? '';
  const [name = '', municipio, uf] = ['nome_embargado', 'municipio', 'uf'].map(read);
  const { isMeant, isNamed } = matchEmbargo(searched, {
    name,
    municipality: municipio ?? '',
    state: uf ?? '',
  });
  if (!isMeant) return undefined;
  const { x, y } = isRecord(centroid) ? centroid : {};
  // The service gives the centroid of a missing area as zero.
  const hasPlace = Math.abs(Number(x)) > 0.0001 && Math.abs(Number(y)) > 0.0001;
  return {
    source: 'ibama-embargo',
    key,
    // A search by place or number shows nobody's name: only who was searched for is named.
    nome: name && isNamed ? name : `TAD ${key}`,
    municipio,
    uf,
    ...(hasPlace && { center: { lat: Number(y), lon: Number(x) } }),
    attributes,
  };
}

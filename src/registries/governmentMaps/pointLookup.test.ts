/*
 * Checks how a point lookup turns the answers of map services into one result, with the network
 * replaced by a TestWeb that maps addresses to canned answers. Before each test every PRODES layer
 * is set to find nothing; a test then replaces the answer of the one address it is about and
 * compares what queryActiveSources returns. The last test builds a request address alone and asks
 * no service.
 */
import { beforeEach, expect, it } from 'vitest';
import { TestWeb } from '../datasets/datasets.testkit';
import { buildFeatureInfoUrl, queryActiveSources } from './pointLookup';
import { type FeatureInfoSource, findPublicSource, ibamaEmbargoLayerUrl } from './publicSources';

const point = { lat: -13.05, lon: -47.05, zoom: 14 };
const query = (...ids: string[]) => queryActiveSources(ids, point);
const prodes = findPublicSource('prodes-desmatamento') as FeatureInfoSource;
const prodesAddress = prodes.visualLayerConfig.wmsUrl;
/**
 * The order counts: after the source's own layer, the lookup asks these in turn, so the first is
 * reached before the other biomes.
 */
const [cerradoAddress, ...otherBiomes] = prodes.featureInfoLayers!.map(({ wmsUrl }) => wmsUrl);
const nothing = { type: 'FeatureCollection', features: [] };
const found = {
  type: 'FeatureCollection',
  features: [
    { type: 'Feature', geometry: { type: 'Point' }, properties: { year: 2024, state: 'null', cpf: '1' } },
  ],
};
/**
 * The content type matters, since a body is parsed as JSON only when its type contains "json".
 */
const answerText = (text: string, type: string) => new Response(text, { headers: { 'content-type': type } });

let web: TestWeb;
beforeEach(() => {
  web = new TestWeb();
  for (const address of [prodesAddress, cerradoAddress!, ...otherBiomes]) web.files.set(address, nothing);
});

// With no clickable source the lookup returns before it builds a request. An unknown id matches
// nothing in the catalogue, so it ends like a source that is neither clickable nor a picture.
it.each([
  ['ana-hidrografia', 'visual-only'],
  ['no-such-source', 'no-clickable'],
  ['sigef-wfs-future', 'no-clickable'],
])('asks nobody about %s', async (id, type) => {
  expect((await query(id)).type).toBe(type);
  expect(web.asked).toEqual([]);
});

it('answers with the first biome that knows the place, without personal data', async () => {
  web.files.set(cerradoAddress!, found);
  const answer = await query('prodes-desmatamento');
  expect(answer).toMatchObject({
    type: 'attributes-only',
    feature: { sanitizedProperties: { 'Ano do desmatamento': 2024 }, isUsableAsProject: false },
  });
});

// The other layers still answer with an empty collection, so these rows also show that a later
// "nothing" doesn't replace an earlier failure. Broken JSON gets the general message because the
// parser throws, not the service's own error check.
it.each([
  ['an HTTP error', 500, 'Servidor retornou HTTP 500.'],
  [
    'an exception in XML',
    answerText('<ServiceExceptionReport/>', 'text/xml'),
    'Servidor retornou erro na consulta.',
  ],
  [
    'an exception in JSON',
    answerText('{"version":"1.1.1","exceptions":[{}]}', 'application/json'),
    'Servidor retornou erro na consulta.',
  ],
  [
    'an error page',
    answerText('<!DOCTYPE html><p>Indisponível', 'text/html'),
    'Servidor retornou erro na consulta.',
  ],
  ['broken JSON', answerText('{"type":', 'application/json'), 'Falha na consulta ao servidor.'],
])('takes %s for an error, neither for a feature nor for an empty place', async (_, answer, message) => {
  web.files.set(cerradoAddress!, answer);
  expect(await query('prodes-desmatamento')).toEqual({ type: 'error', message });
});

it('says that nothing is there only when every source answered', async () => {
  web.files.set(`${ibamaEmbargoLayerUrl}/query`, { features: [] });
  const empty = { type: 'no-features', message: 'Nenhum imóvel encontrado neste ponto.' };
  expect(await query('prodes-desmatamento', 'ibama-embargo')).toEqual(empty);
  // This failure comes as a JSON body, so it is the error field that must turn the result from
  // empty to failed.
  web.files.set(`${ibamaEmbargoLayerUrl}/query`, { error: { code: 500 } });
  expect((await query('prodes-desmatamento', 'ibama-embargo')).type).toBe('error');
});

it('reads the attributes of an embargo', async () => {
  const attributes = { num_tad: 'A1', nome_embargado: 'Ana', qtd_area_embargada: 12 };
  web.files.set(`${ibamaEmbargoLayerUrl}/query`, { features: [{ attributes }] });
  const answer = await query('ibama-embargo');
  // The comparison is exact: the name in nome_embargado must be gone, not merely relabelled.
  expect(answer.type === 'attributes-only' && answer.feature.sanitizedProperties).toEqual({
    'Termo de Embargo (TAD)': 'A1',
    'Área embargada (ha)': 12,
  });
});

it('asks for the pixel under the point', () => {
  const url = new URL(
    buildFeatureInfoUrl(
      { wmsUrl: 'https://x/wms?map=a', wmsLayer: 'l', wmsSrs: 'EPSG:4326' },
      'application/json',
      {
        lat: 0,
        lon: 0,
        zoom: 1,
      },
    ),
  );
  // At zoom 1 the point 0,0 has tile position 1,1, the top left corner of the south-eastern tile.
  // Its box therefore runs from longitude 0 to 180 and up to latitude 0, and the pixel is 0,0. The
  // map parameter already in the address must survive.
  expect(Object.fromEntries(url.searchParams)).toMatchObject({
    map: 'a',
    BBOX: '0,-85.05112877980659,180,0',
    X: '0',
    Y: '0',
  });
});

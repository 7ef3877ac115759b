/*
 * Checks that the modelled municipality and the map services built on it agree with each other.
 * Some tests read the geometry, heights and drawn ground directly; the others put a request to
 * answerService and compare what comes back with the same modules or with a second service.
 * askJson covers requests that need only a path and query, while tests that send a body, headers
 * or an edition call answerService themselves. Nothing is changed along the way, so the tests
 * don't depend on their order.
 */
import { assert, expect, test } from 'vitest';
import { isInLonLatRing } from '../../src/core/earth/featureGeometry.ts';
import { type Area, describeArea, middleOf } from './areas.ts';
import { clearings } from './clearings.ts';
import { drawGround } from './ground.ts';
import { cornersOf, municipality, town } from './layout.ts';
import { firstOf, pairsOf } from './lists.ts';
import type { IndexRow } from './lookUpIndex.ts';
import { boundary, indigenousLands, protectedAreas, river } from './municipality.ts';
import { outline } from './outlines.ts';
import type { Position } from './plane.ts';
import { properties } from './properties.ts';
import type { Layer } from './publishedLayer.ts';
import { answerService } from './server.ts';
import type { Feature } from './service.ts';
import { heightAt } from './terrain.ts';
import { shareOf } from './tiles.ts';

interface FeatureCollection {
  features: Feature[];
}
/** A state's outline. */
interface State {
  properties: { codarea: string };
  geometry: { coordinates: [ring: Position[]] };
}

async function askJson<Content>(name: string, address: string): Promise<Content> {
  const url = new URL(address, 'http://localhost');
  const answer = await answerService(name, {
    path: decodeURIComponent(url.pathname),
    query: url.searchParams,
  });
  // A missing answer becomes the text "undefined", which JSON.parse rejects, so a service that
  // doesn't respond fails the test here instead of passing an empty value on.
  return JSON.parse(String(answer?.body));
}

test('the properties fill the municipality edge to edge', () => {
  expect(properties.length).toBeGreaterThan(5000);
  const townArea = describeArea(outline(cornersOf(town)));
  const others = [river, townArea, ...protectedAreas, ...indigenousLands];
  const sum = (areas: Area[]) => areas.reduce((total, { areaHa }) => total + areaHa, 0);
  // A precision of 0 allows a difference of less than half a hectare. Equal sums alone don't prove
  // a fit, since an overlap could make up for a gap; the sides below are compared for that reason.
  expect(sum(properties) + sum(others)).toBeCloseTo(boundary.areaHa, 0);

  const sides = new Set<string>();
  for (const { ring } of [...properties, ...others]) {
    for (const [from, to] of pairsOf(ring)) sides.add(`${from} ${to}`);
  }
  // A side shared by two areas is walked once in each direction, so "A B" finds "B A" in the set.
  // What has no counterpart lies on the outside, and both its ends must be corners of the
  // boundary.
  const alone = [...sides].filter((side) => !sides.has(side.split(' ').reverse().join(' ')));
  const border = new Set(boundary.ring.map(String));
  expect(alone.filter((side) => !side.split(' ').every((end) => border.has(end)))).toEqual([]);
});

test('place search finds what has every word, whatever the accents', async () => {
  const search = async (text: string) =>
    (await askJson<{ name: string }[]>('nominatim', `/search?q=${encodeURIComponent(text)}&limit=5`)).map(
      ({ name }) => name,
    );
  expect(await search('vila sao bento')).toEqual(['Vila São Bento']);
  expect((await search(municipality.name))[0]).toBe(municipality.name);
  expect(await search('Atlântida')).toEqual([]);
});

test('land rises from the river', () => {
  // A box runs west, south, east, north, so this is the middle of the river's southern edge, and
  // subtracting 0.1 from the latitude moves further south, away from the water.
  const [lon, lat] = [(river.box[0] + river.box[2]) / 2, river.box[1]];
  expect(heightAt(lon, lat)).toBeLessThan(heightAt(lon, lat - 0.1));
});

test('the look-up index leads to the property that the map server shows at that place', async () => {
  const farm = firstOf(properties);
  // The index holds codes without hyphens, while cod_imovel in the features keeps them, hence the
  // two spellings compared in this test.
  const code = farm.carCode.replaceAll('-', '');
  const index = await askJson<{ datasetGeneratedAt: string; buckets: number }>(
    'publishedData',
    '/car/car-lookup-index.json',
  );
  const manifest = await askJson<{ generatedAt: string; layers: Layer[] }>(
    'publishedData',
    '/car/manifest.json',
  );
  // Rows point to places within the chunks, so an index is of use only with the manifest of the
  // same generation.
  expect(index.datasetGeneratedAt).toBe(manifest.generatedAt);

  // Shards are numbered from 0 to buckets - 1. Reading them all spares the test from knowing which
  // bucket a code falls into.
  const shards = await Promise.all(
    Array.from({ length: index.buckets }, (_, bucket) =>
      askJson<IndexRow[]>('publishedData', `/car/car-lookup-index/${bucket}.json`),
    ),
  );
  const row = shards.flat().find(({ k }) => k === code);
  assert(row, 'the code is in the index');
  // The row is followed step by step: to a layer by its position in the manifest, to a chunk by
  // its id, and then to a feature by its position in the chunk's file.
  const chunk = manifest.layers[row.s]?.chunks.find(({ id }) => id === row.c);
  assert(chunk, 'the manifest has the chunk');
  const { features } = await askJson<FeatureCollection>('publishedData', `/car/${chunk.file}`);
  expect(features).toHaveLength(chunk.count);
  expect(features[row.i]?.properties.cod_imovel).toBe(farm.carCode);

  // The first property has to lie at this place. Pixel 128, 128 of a 256-pixel picture is the
  // middle of the box, so the map server is asked about exactly this longitude and latitude.
  const [lon, lat] = [-48.4861, -2.4788];
  const box = [lon - 0.01, lat - 0.01, lon + 0.01, lat + 0.01].join(',');
  const info = await askJson<FeatureCollection>(
    'car',
    `/geoserver/wms?REQUEST=GetFeatureInfo&LAYERS=SICAR:AREA_IMOVEL&SRS=EPSG:4326&BBOX=${box}&WIDTH=256&HEIGHT=256&X=128&Y=128`,
  );
  expect(firstOf(info.features).geometry).toEqual(features[row.i]?.geometry);
});

test('each state has its capital', async () => {
  const { features } = await askJson<{ features: State[] }>('ibgeData', '/api/v3/malhas/paises/BR');
  const stateAt = (position: Position) =>
    features.find(({ geometry }) => isInLonLatRing(...position, geometry.coordinates[0]))?.properties.codarea;
  expect(features).toHaveLength(27);
  // Positions are longitude first. The expected values are the IBGE codes of Pará, São Paulo, the
  // Federal District and Amazonas, in the order of the points.
  expect([
    stateAt([-48.4861, -2.4788]),
    stateAt([-46.63, -23.55]),
    stateAt([-47.88, -15.79]),
    stateAt([-60.02, -3.1]),
  ]).toEqual(['15', '35', '53', '13']);
});

test('embargoes are found by a part of the name, and a wrong condition is refused', async () => {
  const path = '/server/rest/services/SISCOM/embargos_a/FeatureServer/8/query?f=json&where=';
  const { features } = await askJson<{ features: { attributes: { nome_embargado: string } }[] }>(
    'ibama',
    path + encodeURIComponent("UPPER(nome_embargado) LIKE '%ROCHA%'"),
  );
  // Without this, an empty answer would pass the next check, because filtering nothing also gives
  // an empty list.
  expect(features.length).toBeGreaterThan(0);
  expect(features.filter(({ attributes }) => !attributes.nome_embargado.includes('ROCHA'))).toEqual([]);
  // The apostrophe inside the name ends the quoted text early, so the condition can't be parsed.
  // The refusal must come as JSON with an error, not as an exception.
  expect(await askJson('ibama', path + encodeURIComponent("nome = 'D'ÁVILA'"))).toHaveProperty('error');
});

test('a clearing shows from its year on', () => {
  const { year, box } = firstOf(clearings);
  const { x, y } = shareOf(middleOf(box));
  // A tiny window around the middle of the clearing, so that its surroundings hardly count in the
  // mean. Here y grows downwards, which makes the top the smaller value.
  const extent = { left: x - 1e-6, top: y - 1e-6, right: x + 1e-6, bottom: y + 1e-6 };
  const brightness = (shownYear: number) => {
    const pixels = drawGround(extent, 32, 32, { year: shownYear });
    return pixels.reduce((sum, value) => sum + value, 0) / pixels.length;
  };
  // The clearing must brighten the picture by more than 20 in its own year, while the two earlier
  // years may differ by less than 0.5. The change therefore belongs to that year and not to a
  // gradual drift.
  expect(brightness(year)).toBeGreaterThan(brightness(year - 1) + 20);
  expect(brightness(year - 1)).toBeCloseTo(brightness(year - 5), 0);
});

test('old releases lead to their tiles, and December shows the picture of June', async () => {
  const releases = Object.entries(
    await askJson<Record<string, { itemURL: string }>>(
      'waybackCatalogue',
      '/config.maptiles.arcgis.com/waybackconfig.json',
    ),
  );
  expect(releases.length).toBeGreaterThanOrEqual(12);
  // Release numbers are integer keys, which JavaScript lists in ascending order whatever their
  // order in the file. The first two entries are thus the lowest numbers.
  const [[june, { itemURL }], [december]] = [firstOf(releases), firstOf(releases.slice(1))];
  const address = itemURL.slice(itemURL.indexOf('/wayback') + '/wayback'.length);
  // Keeps the start of the published tile address and replaces the rest with a question about one
  // tile in the given release.
  const tilemap = (release: string) =>
    askJson<{ select: number[]; size: number[] }>(
      'wayback',
      address.replace(/tile\/.*/, `tilemap/${release}/14/8305/5985`),
    );
  const [first, second] = [await tilemap(june), await tilemap(december)];
  // The later release names the earlier one as the source of its picture, so a client can tell
  // that nothing new was taken.
  expect(second).toMatchObject({ select: [Number(june)], size: first.size });
});

test('a second edition has news of the farm', async () => {
  const path = '/arcgis/rest/services/SIGMINE/dados_anm/FeatureServer/0/query';
  const geometry = JSON.stringify({ rings: [firstOf(properties).ring] });
  const body = String(new URLSearchParams({ geometry, geometryType: 'esriGeometryPolygon' }));
  // Both requests are the same but for the edition, so the one additional feature can only come
  // from there.
  const ask = (edition: number) =>
    answerService('anm', { path, query: new URLSearchParams(), body, edition });
  const [before, after] = (await Promise.all([ask(1), ask(2)])).map(
    (answer) => JSON.parse(String(answer?.body)).features.length,
  );
  expect(after).toBe(before + 1);
});

test('alerts are listed from the day on that is asked for', async () => {
  const ask = async (query: string, variables: object, authorization?: string) => {
    const body = JSON.stringify({ query, variables });
    const answer = await answerService('mapbiomas', {
      path: '/api/v2/graphql',
      body,
      headers: { authorization },
    });
    return JSON.parse(String(answer?.body)).data;
  };
  const { signIn } = await ask('signIn', { email: 'ana@x.example', password: 'certa' });
  const [west, south, east, north] = boundary.box;
  const listDays = async (startDate: string): Promise<string[]> => {
    // The query wants latitude before longitude, so the box is reordered from west, south, east,
    // north.
    const variables = { bb: [south, west, north, east], startDate, limit: 5000 };
    const { alerts } = await ask('alerts', variables, `Bearer ${signIn.token}`);
    return alerts.collection.map(({ publishedAt }: { publishedAt: string }) => publishedAt).sort();
  };
  const all = await listDays('2000-01-01');
  const middle = all[Math.floor(all.length / 2)]!;
  expect(middle > firstOf(all)).toBe(true);
  // The starting day itself is included. The check above makes sure that at least one earlier day
  // exists to be left out; days are compared as text.
  expect(await listDays(middle)).toEqual(all.filter((day) => day >= middle));
});

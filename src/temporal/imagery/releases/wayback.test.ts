/*
 * Runs the search for releases and the lookups of scenes against a stubbed `fetch` that answers by
 * address. A test loads fresh modules, installs its answers and then reads the result, or the
 * addresses gathered in `asked`. Catalogue, retries and search are the real code, so the order and
 * number of requests count as well.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WaybackRelease } from './releases';

const base = 'https://tiles/MapServer';
/** Newest first: 6, 5 … 1. */
const config = Object.fromEntries(
  [1, 2, 3, 4, 5, 6].map((number) => [
    number,
    {
      itemID: `item${number}`,
      itemTitle: `World Imagery (Wayback 201${number}-01-10)`,
      itemURL: `${base}/tile/${number}/{level}/{row}/{col}`,
      metadataLayerUrl: `https://meta/${number}`,
      layerIdentifier: `WB_${number}`,
    },
  ]),
);

type Answer = (address: string) => unknown;
let wayback: typeof import('./wayback');
let asked: string[];

/**
 * The catalogue is answered here without asking `by`, so only the other requests can be made to
 * fail. An undefined body becomes a 503, which is tried up to three times.
 */
function answer(by: Answer) {
  asked = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    const body = address.includes('waybackconfig') ? config : by(address);
    if (body === undefined) return { ok: false, status: 503 };
    return { ok: true, json: async () => body };
  });
}

// The module keeps the catalogue once it is read. Without the reset a test would get the list of
// an earlier one and never ask for its own.
beforeEach(async () => {
  vi.resetModules();
  wayback = await import('./wayback');
});
afterEach(() => vi.unstubAllGlobals());

const place = { lat: -2.48, lon: -48.49 };
/**
 * A release without an entry gives undefined, and so a 503 that makes the search fail; a list must
 * end with data 0 or with the oldest release.
 */
const tilemap =
  (tiles: Record<number, { data?: number[]; select?: number[]; size?: number[] }>): Answer =>
  (address) =>
    tiles[Number(/tilemap\/(\d+)/.exec(address)?.[1])];
/**
 * Leaves out the Landsat mosaics, whose release numbers are negative.
 */
const recentOf = (releases: readonly WaybackRelease[]) =>
  releases.flatMap(({ releaseNumber }) => (releaseNumber > 0 ? [releaseNumber] : []));

// In the first row the sizes from release 6 down are 50, 50, 40, 40, 40, 60; one is kept where the
// next differs, which leaves 5, 2 and 1. In the second, 6 points to 4, so the search goes on at 3
// and never asks for 5. In the circle, 5 points back to 6, whose next release 5 was already
// visited, and the search ends.
test.each<[string, Parameters<typeof tilemap>[0], number[]]>([
  [
    'only where the picture changed, the oldest of each run',
    Object.fromEntries([50, 50, 40, 40, 40, 60].map((size, i) => [6 - i, { data: [1], size: [size] }])),
    [5, 2, 1],
  ],
  [
    'from an older release that a picture belongs to, on below it',
    { 6: { data: [1], select: [4], size: [9] }, 3: { data: [1], size: [8] }, 2: { data: [0] } },
    [4, 3],
  ],
  [
    'all of them where the archive tells no sizes',
    { 6: { data: [1] }, 5: { data: [1] }, 4: { data: [1] }, 3: { data: [0] } },
    [6, 5, 4],
  ],
  ['none where the archive has no picture', { 6: { data: [0] } }, []],
  [
    'each once when the archive leads in a circle',
    { 6: { data: [1], size: [1] }, 5: { data: [1], select: [6], size: [2] } },
    [6],
  ],
])('lists releases: %s', async (_, tiles, expected) => {
  answer(tilemap(tiles));
  const releases = await wayback.loadImageryTimeline(place, 16, new AbortController().signal);
  expect(recentOf(releases)).toEqual(expected);
  // The nine others are the Landsat mosaics, one for each of the `landsatYears`.
  expect(releases).toHaveLength(expected.length + 9);
});

test('an answer that a weak line lost is asked for again', async () => {
  const tiles = tilemap({ 6: { data: [1], size: [9] }, 5: { data: [1], size: [8] }, 4: { data: [0] } });
  // The address is already in `asked` when this runs, so a count of 1 means the first try.
  const isFirst = (address: string) => asked.filter((other) => other === address).length === 1;
  answer((address) => (isFirst(address) ? undefined : tiles(address)));
  expect(recentOf(await wayback.loadImageryTimeline(place, 16))).toEqual([6, 5]);
});

test('what the archive refuses is asked for once', async () => {
  // The catalogue itself gets the 404, which isn't tried again, and without a catalogue no tilemap
  // is asked for.
  const fetch = vi.fn(async () => ({ ok: false, status: 404 }));
  vi.stubGlobal('fetch', fetch);
  await wayback.loadImageryTimeline(place, 16);
  expect(fetch).toHaveBeenCalledTimes(1);
});

test('shows the newest picture at once, and keeps it when the rest can not be read', async () => {
  answer(() => undefined);
  const partial: number[][] = [];
  const messages: string[] = [];
  const releases = await wayback.loadImageryTimeline(place, 16, undefined, {
    onPartial: (list) => partial.push(recentOf(list)),
    onError: (message) => messages.push(message),
  });
  // The mosaics come first, alone; release 6 follows straight from the catalogue, before the
  // tilemap request that fails.
  expect(partial).toEqual([[], [6]]);
  expect(recentOf(releases)).toEqual([6]);
  expect(messages[0]).toMatch(/^A consulta completa das imagens recentes falhou/);
});

test('an abort ends the search instead of being told as a failure', async () => {
  const control = new AbortController();
  answer((address) => {
    // This runs during the first tilemap request, since the catalogue doesn't pass through here.
    // The answer still arrives, and the search stops at the check before its next request.
    control.abort(new Error('moved on'));
    return address.includes('tilemap') ? { data: [1], size: [asked.length] } : {};
  });
  const onError = vi.fn();
  const search = wayback.loadImageryTimeline(place, 16, control.signal, { onError });
  await expect(search).rejects.toThrow('moved on');
  expect(onError).not.toHaveBeenCalled();
  expect(asked.filter((address) => address.includes('tilemap'))).toHaveLength(1);
});

test('names the makers as plain text, and asks once', async () => {
  const { releaseAttribution } = await import('./releaseScenes');
  answer((address) => ({
    accessInformation: address.includes('item1') ? '<b>Acervo</b>,&nbsp;Leste &amp; &COPY; 2026' : '<i></i>',
  }));
  expect(await releaseAttribution('item1')).toBe('Powered by Esri · Acervo , Leste & © 2026');
  expect(await releaseAttribution('item2')).toBe('Powered by Esri');
  await releaseAttribution('item1');
  await releaseAttribution(' ');
  // One request each for item1 and item2; the second call for item1 and the blank id add none.
  expect(asked).toHaveLength(2);
});

test('accepts a picture as evidence only when one scene covers the property', async () => {
  const { validateReleaseUniformity } = await import('./releaseScenes');
  answer((address) => {
    const { x } = JSON.parse(new URL(address).searchParams.get('geometry')!);
    if (x > -47) return { features: [] };
    // Months count from 0: west of -48.4 the scene is of 2 April 2015, and from there to -47 of 2
    // May.
    return { features: [{ attributes: { SRC_DATE2: Date.UTC(2015, x < -48.4 ? 3 : 4, 2), SAMP_RES: 0.5 } }] };
  });
  // The item has only its number, which leaves the release without a date, so one is set by hand.
  const release = {
    ...wayback.releaseFromWaybackItem({ releaseNum: 5 } as never),
    releaseDate: '2015-01-10',
  };
  const check = (...lons: number[]) =>
    validateReleaseUniformity(
      release,
      lons.map((lon) => ({ lat: -2, lon })),
      17,
    );
  expect(await check(-48.5, -48.6)).toMatchObject({
    release: { acquisitionDate: '2015-04-02', resolutionM: 0.5 },
    sampleCount: 2,
  });
  expect(asked.at(-1)).toContain('https://meta/5/6/query?');
  await expect(check(-48.5, -48.3)).rejects.toThrow(/reúne datas ou fontes diferentes/);
  await expect(check(-46)).rejects.toThrow('A release 5 não retornou metadados neste ponto.');
  await expect(check()).rejects.toThrow(/não forneceu um ponto interno/);
});

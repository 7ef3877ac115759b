/*
 * Runs downloading, offline reading, renewal and deletion of packages against an in-memory
 * IndexedDB and a test web whose files each test can replace, break or take down. Each test starts
 * with an empty database and one 'car' layer published in two files. restart() plays a new start
 * of the program: the modules are loaded afresh while the database and the web stay. Tests
 * therefore change the web first, restart, and then read, so that nothing remembered in a module
 * can answer for the store or the network.
 */
import type { LonLatBox } from '../../core/records';
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, it, vi } from 'vitest';
import { datasetFolder } from '../datasets/datasets';
import { TestWeb } from '../datasets/datasets.testkit';
import type { ParcelHit } from '../search/searchHits';
import { validatePackageBbox } from './offlineRecords';
import { formatCoverageMessage, packageDoneMessage } from './packageTexts';

const layerId = 'car-area-imovel';
/**
 * West, south, east, north: a box 0.1° wide and high.
 */
const area: LonLatBox = [-47.1, -13.1, -47, -13];
/**
 * Lies in the western half of the area and is the one with a name and a place, which the search
 * test relies on.
 */
const west = {
  code: 'GO-1',
  lon: -47.09,
  lat: -13.05,
  attributes: { nome_imovel: 'Fazenda Bom Sucesso', municipio: 'Goiânia', uf: 'GO' },
};
/**
 * Lies in the eastern half and has no attributes of its own.
 */
const east = { code: 'GO-2', lon: -47.02, lat: -13.05 };

let web: TestWeb;
/**
 * The exports of three modules merged into one object, so that one assignment in restart() renews
 * them together.
 */
let packages: typeof import('./offlinePackages') &
  typeof import('./downloadPackage') &
  typeof import('./packageEstimate');
let datasets: typeof import('../datasets/staticDatasets');
let store: import('./offlineStore').OfflineStore;

/**
 * Replaces packages, datasets and store. A function or instance taken from them before a restart
 * still belongs to the old modules.
 */
async function restart() {
  // Without this, the imports below would return the modules already loaded, with whatever state
  // they keep.
  vi.resetModules();
  packages = {
    ...(await import('./offlinePackages')),
    ...(await import('./downloadPackage')),
    ...(await import('./packageEstimate')),
  };
  datasets = await import('../datasets/staticDatasets');
  // Taken from the same fresh modules as the functions above, so that a spy set on it reaches the
  // instance they use.
  store = (await import('./offlineStore')).getOfflineStore();
}

beforeEach(async () => {
  // A new factory means an empty database. It has to be in place before restart() loads the
  // modules.
  vi.stubGlobal('indexedDB', new IDBFactory());
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  web = new TestWeb();
  // Each list becomes one file, so west and east can be lost or replaced separately.
  web.publish('car', layerId, 'v1', [west], [east]);
  await restart();
});

/**
 * Reads datasets when called, not when defined, and so follows each restart.
 */
const readOffline = (box = area) => datasets.loadFeaturesInView('car', layerId, box, { offline: true });
const codes = ({ features }: { features: { properties: Record<string, unknown> }[] }) =>
  features.map(({ properties }) => properties.cod_imovel);

// One row for each refusal: a coordinate that isn't a number, a box of no width, and a box 1.1°
// wide where only the width breaks the limit of 1.0°.
it.each([
  [[0, 0, Number.NaN, 1], 'Área inválida: coordenadas não numéricas.'],
  [[0, 0, 0, 1], 'Área inválida: limites fora de ordem.'],
  [
    [0, 0, 1.1, 1],
    'Área grande demais para download (1,10° × 1,00°). O limite atual é 1,0° × 1,0° — aproxime o zoom.',
  ],
])('refuses the area %j', (box, message) => {
  expect(() => validatePackageBbox(box as unknown as LonLatBox)).toThrow(message);
});

it('estimates from the manifests alone, and says when there is nothing to download from', async () => {
  // Exactly 1.0° by 1.0°: the limit itself is still allowed, and a throw here would fail the test.
  validatePackageBbox([-47.5, -13.5, -46.5, -12.5]);
  expect(await packages.estimatePackage(area)).toMatchObject({
    totalChunks: 2,
    totalFeatures: 2,
    estimatedSizeBytes: 2400,
  });
  // The counts came without a single data file being fetched.
  expect(web.countAsked('.geojson')).toBe(0);
  web.isDown = true;
  await restart();
  await expect(packages.downloadPackage(area)).rejects.toThrow(
    'Nenhuma base de dados (CAR/SIGEF) disponível',
  );
  // The download was refused before any record was written, so no empty package stays behind.
  expect(await packages.listOfflinePackages()).toEqual([]);
});

it('calls an area empty only when every dataset was read', async () => {
  const elsewhere: LonLatBox = [-57.1, -13.1, -57, -13];
  expect((await packages.estimatePackage(elsewhere)).totalChunks).toBe(0);
  // A failing manifest differs from one that was never published. Until here 'sigef' was simply
  // absent and the area counted as empty; with a 503 nobody can say so, and the estimate rejects.
  // Where 'car' has files, the estimate is still given.
  web.files.set(`${datasetFolder('sigef')}/manifest.json`, 503);
  await restart();
  await expect(packages.estimatePackage(elsewhere)).rejects.toThrow('Parte das bases não pôde ser lida');
  expect((await packages.estimatePackage(area)).totalChunks).toBe(2);
});

it('makes an area readable without a network, and says where it ends', async () => {
  const steps: number[] = [];
  const done = await packages.downloadPackage(area, {
    label: ' Serra ',
    onProgress: ({ downloadedChunks }) => steps.push(downloadedChunks),
  });
  expect(done).toMatchObject({
    label: 'Serra',
    status: 'complete',
    counts: { chunks: 2, features: 2 },
    lookupEntries: 2,
  });
  // One call for each file, with the running total.
  expect(steps).toEqual([1, 2]);
  web.isDown = true;
  await restart();
  const asked = web.asked.length;
  const answer = await readOffline();
  expect([answer.state, codes(answer)]).toEqual(['complete', ['GO-1', 'GO-2']]);
  // The box runs from -47.05 to -46.9 while the package ends at -47, so only part of it is
  // covered. The next box doesn't touch the package at all.
  expect((await readOffline([-47.05, -13.1, -46.9, -13])).state).toBe('partial');
  expect((await readOffline([-46, -13.1, -45.9, -13])).state).toBe('offline');
  // Also with a network, what is on the device is not asked for.
  expect((await datasets.loadFeaturesInView('car', layerId, area)).state).toBe('complete');
  // Counts requests of every kind, so not even a manifest was asked for.
  expect(web.asked.length).toBe(asked);
});

const middle = -47.05;
/**
 * The two boxes share the edge at -47.05 and together make up the area exactly.
 */
const halves: LonLatBox[] = [
  [area[0], area[1], middle, area[3]],
  [middle, area[1], area[2], area[3]],
];

it('knows no seam between two packages side by side', async () => {
  await packages.downloadPackage(halves[0]!);
  const { id } = await packages.downloadPackage(halves[1]!);
  web.isDown = true;
  await restart();
  // Sorted, because the order in which two packages contribute isn't what is tested.
  const answer = await readOffline();
  expect([answer.state, codes(answer).sort()]).toEqual(['complete', ['GO-1', 'GO-2']]);
  expect(await packages.getPackageCoverage(area)).toEqual({ kind: 'full', partialPackage: false });

  // Removes the eastern half, so the same area is now covered only in part.
  await packages.deletePackage(id);
  expect((await readOffline()).state).toBe('partial');
  expect(await packages.getPackageCoverage(area)).toEqual({ kind: 'edge', partialPackage: false });
});

it('draws a road once that two packages of different ages hold', async () => {
  // The index serves as the version: v0 goes into the western package and v1 into the eastern one.
  // Both roads sit in a single published file.
  for (const [age, half] of halves.entries()) {
    web.publish('basemap', 'basemap-vias', `v${age}`, [west, east]);
    await restart();
    await packages.downloadPackage(half);
  }
  // Imported after the last restart, so that it works with the current modules.
  const { loadBasemapFeaturesInView } = await import('../ibge/basemap');
  const answer = await loadBasemapFeaturesInView('basemap-vias', area, { offline: true });
  // Two features, not four, although the versions come from different packages.
  expect([answer.state, answer.features.length]).toEqual(['complete', 2]);
});

it('counts once what two packages of different ages tell differently, as the newer one has it', async () => {
  // The uid joins position and version, so '1/0' and '1/1' are the same clearing as told by two
  // versions. The middle one lies at -47.055, only 0.005° west of the seam.
  const clearings = (age: number) =>
    [-47.09, middle - 0.005, -47.02].map((lon, i) => ({
      code: '',
      lon,
      lat: -13.05,
      attributes: { uid: `${i}/${age}` },
    }));
  for (const [age, half] of halves.entries()) {
    web.publish('ambiental', 'prodes-desmatamento', `v${age}`, clearings(age));
    await restart();
    await packages.downloadPackage(half);
  }
  const read = (box: LonLatBox) =>
    datasets.loadAllFeaturesInBbox('ambiental', 'prodes-desmatamento', box, { offline: true });
  const whole = await read(area);
  // Reaches 0.1° further west than the packages do. The features must be the same; only the state
  // turns 'partial'.
  const beyond = await read([area[0] - 0.1, area[1], area[2], area[3]]);
  for (const { features } of [whole, beyond]) {
    // The clearing beside the seam appears once, in its newer form '1/1', while the far western
    // one still comes from the older package.
    expect(features.map(({ properties }) => properties.uid).sort()).toEqual(['0/0', '1/1', '2/1']);
  }
  // An answer put together from v0 and v1 carries the older of the two versions.
  expect([whole.state, whole.generatedAt, beyond.state]).toEqual(['complete', 'v0', 'partial']);
});

it('counts a download with a missing file as incomplete, and completes it with the missing file alone', async () => {
  const file = [...web.files.keys()].find((address) => address.endsWith('c1.geojson'))!;
  const content = web.files.get(file);
  // A login page in place of the data: the response itself succeeds, yet its content must count as
  // a missing file.
  web.files.set(file, new Response('<html>Entrar</html>'));
  const broken = await packages.downloadPackage(area);
  expect(broken).toMatchObject({ status: 'partial', sources: [{ incomplete: true }] });
  // Coverage goes by the area, which the package spans in full; the missing file shows only in
  // partialPackage.
  expect(await packages.getPackageCoverage(area)).toEqual({ kind: 'full', partialPackage: true });
  await restart();
  const answer = await readOffline();
  expect([answer.state, codes(answer)]).toEqual(['partial', ['GO-1']]);

  web.files.set(file, content);
  const asked = web.countAsked('.geojson');
  const renewed = await packages.redownloadPackage(broken.id);
  // Exactly one more request: the file that arrived the first time is taken from the device.
  expect(web.countAsked('.geojson')).toBe(asked + 1);
  expect(renewed!.status).toBe('complete');
  // The renewal was complete, so the broken package gave way to it.
  expect((await packages.listOfflinePackages()).map(({ id }) => id)).toEqual([renewed!.id]);
});

it('is not whole without a dataset that could not be read', async () => {
  const manifest = `${datasetFolder('sigef')}/manifest.json`;
  web.files.set(manifest, 503);
  await restart();
  const done = await packages.downloadPackage(area);
  expect(done.status).toBe('partial');
  expect(packageDoneMessage(done)).toContain('parte dos imóveis não baixou');
  // Removing the entry makes 'sigef' unpublished again, and an unpublished dataset doesn't keep a
  // package from being complete.
  web.files.delete(manifest);
  await restart();
  expect((await packages.redownloadPackage(done.id))!.status).toBe('complete');
});

it('says which of the data are there, and nothing of a background map that is not published', async () => {
  expect(packageDoneMessage(await packages.downloadPackage(area))).toMatch(/^Pacote baixado — 2 imóveis \(/);
  web.publish('basemap', 'basemap-vias', 'v1', [west]);
  // The environmental layers now exist but can't be read, so the message has to name them as
  // lacking instead of passing over them.
  web.files.set(`${datasetFolder('ambiental')}/manifest.json`, 503);
  await restart();
  const message = packageDoneMessage(await packages.downloadPackage(area));
  expect(message).toMatch(/^Imóveis CAR\/SIGEF baixados \(2\)\. As camadas ambientais/);
  web.files.delete(`${datasetFolder('ambiental')}/manifest.json`);
  await restart();
  expect(packageDoneMessage(await packages.downloadPackage(area))).toContain('2 imóveis + mapa base');
});

it('keeps the old package until the new one is complete, whatever is published meanwhile', async () => {
  const old = await packages.downloadPackage(area);
  // Newly published: the same file names with other content.
  web.publish('car', layerId, 'v2', [east], [{ ...west, code: 'GO-3' }]);
  await restart();
  expect(await packages.findOutdatedPackages()).toEqual(new Set([old.id]));
  // A copy of the addresses and contents, needed to put the files back after they are overwritten
  // with errors.
  const files = new Map(web.files);
  // Only the data files fail. The manifests stay readable, so the renewal starts and ends
  // 'partial' instead of being refused.
  for (const address of files.keys()) if (address.endsWith('.geojson')) web.files.set(address, 500);
  expect((await packages.redownloadPackage(old.id))!.status).toBe('partial');
  // The old package is complete and the new one isn't, so the old one stays and its data are still
  // read.
  expect(codes(await readOffline())).toEqual(['GO-1', 'GO-2']);

  for (const [address, content] of files) web.files.set(address, content);
  const renewed = await packages.redownloadPackage(old.id);
  expect(renewed!.status).toBe('complete');
  // Both the old package and the failed attempt for the same box are gone.
  expect((await packages.listOfflinePackages()).map(({ id }) => id)).toEqual([renewed!.id]);
  expect(codes(await readOffline())).toEqual(['GO-2', 'GO-3']);
  expect(await packages.findOutdatedPackages()).toEqual(new Set());
});

it('tells a paper what is published now, and what an older package holds only when that is out of reach', async () => {
  await packages.downloadPackage(area);
  web.publish('car', layerId, 'v2', [west], [{ ...east, code: 'GO-3' }]);
  await restart();
  // With isStrict the published version is preferred to the package. First v2 answers with GO-3;
  // once the web is down, v1 from the device answers with GO-2.
  const read = () => datasets.loadAllFeaturesInBbox('car', layerId, area, { isStrict: true });
  const now = await read();
  expect([now.state, now.generatedAt, codes(now)]).toEqual(['complete', 'v2', ['GO-1', 'GO-3']]);
  web.isDown = true;
  await restart();
  const before = await read();
  expect([before.state, before.generatedAt, codes(before)]).toEqual(['complete', 'v1', ['GO-1', 'GO-2']]);
});

it('asks for a layer that was not published yet when the package was downloaded', async () => {
  web.publish('ambiental', 'ibama-embargo', 'v1', [west]);
  await packages.downloadPackage(area);
  web.publish('ambiental', 'funai-ti', 'v2', [west]);
  await restart();
  const read = (offline: boolean) => datasets.loadFeaturesInView('ambiental', 'funai-ti', area, { offline });
  // The package covers the area but knows nothing of this layer, so the state must not claim that
  // the layer is empty there.
  expect(await read(true)).toMatchObject({ state: 'offline', features: [] });
  expect(await read(false)).toMatchObject({ state: 'complete', features: [{ sourceId: 'funai-ti' }] });
});

it('keeps a file as long as one package needs it', async () => {
  // The elements are awaited in order, so the second download starts when the first is done and
  // finds both files on the device. That is why two requests serve two packages.
  const [first, second] = [await packages.downloadPackage(area), await packages.downloadPackage(area)];
  expect(web.countAsked('.geojson')).toBe(2);
  await packages.deletePackage(first.id);
  expect((await readOffline()).features.length).toBe(2);
  await packages.deletePackage(second.id);
  // With the last package gone, its files are gone too.
  expect(await store.hasAnyEntries()).toBe(false);
  expect(await packages.redownloadPackage(second.id)).toBeUndefined();
});

it('stops when it is told to, and leaves what it has', async () => {
  const cancel = new AbortController();
  // Fifty files with one property each, from -47.09 eastwards in steps of 0.001° to -47.041, which
  // keeps them inside the area.
  const many = Array.from({ length: 50 }, (_, i) => [
    { code: `GO-${i}`, lon: -47.09 + i / 1000, lat: -13.05 },
  ]);
  web.publish('car', layerId, 'v3', ...many);
  await restart();
  const done = await packages.downloadPackage(area, {
    signal: cancel.signal,
    // Aborts once the tenth file has arrived.
    onProgress: ({ downloadedChunks }) => downloadedChunks === 10 && cancel.abort(),
  });
  expect(done.status).toBe('partial');
  // Not exactly 10, because requests already under way at the abort still count.
  expect(web.countAsked('.geojson')).toBeLessThan(16);
});

it('says when the device is full, and forgets a package that was deleted meanwhile', async () => {
  const full = Object.assign(new Error('full'), { name: 'QuotaExceededError' });
  // Here the very first write fails, so no record remains from this attempt.
  const put = vi.spyOn(store, 'putPackage').mockRejectedValue(full);
  await expect(packages.downloadPackage(area)).rejects.toThrow('O aparelho está sem espaço');
  put.mockRestore();
  // Now the record can be written but no file can. The call rejects all the same, yet closes the
  // package as 'partial' first.
  const hold = vi.spyOn(store, 'holdEntry').mockRejectedValue(full);
  await expect(packages.downloadPackage(area)).rejects.toThrow('O aparelho está sem espaço');
  expect(await packages.listOfflinePackages()).toMatchObject([{ status: 'partial' }]);
  hold.mockRestore();
  // Deletes the package while it is still being downloaded. At the end the download finds its
  // record gone, clears away what it had stored and rejects.
  const onProgress = async () => {
    for (const { id } of await packages.listOfflinePackages()) await packages.deletePackage(id);
  };
  await expect(packages.downloadPackage(area, { onProgress })).rejects.toThrow('apagado durante o download');
  expect(await store.hasAnyEntries()).toBe(false);
});

it('keeps what found room when the device is full in the middle of a download', async () => {
  const full = Object.assign(new Error('full'), { name: 'QuotaExceededError' });
  // The original method has to be bound before the spy replaces it; otherwise the mock would call
  // itself.
  const hold = store.holdEntry.bind(store);
  vi.spyOn(store, 'holdEntry').mockImplementation((key, ...rest) =>
    key.endsWith('c1.geojson') ? Promise.reject(full) : hold(key, ...rest),
  );
  await expect(packages.downloadPackage(area)).rejects.toThrow('O aparelho está sem espaço');
  vi.restoreAllMocks();
  // What fitted is counted and entered in the lookup index, although the call rejected.
  expect(await packages.listOfflinePackages()).toMatchObject([
    { status: 'partial', counts: { chunks: 1, features: 1 }, lookupEntries: 1 },
  ]);
  expect(codes(await readOffline())).toEqual(['GO-1']);
});

it('keeps what it downloaded when the device can not be read for a moment', async () => {
  const onProgress = ({
    downloadedChunks,
    totalChunks,
  }: {
    downloadedChunks: number;
    totalChunks: number;
  }) => {
    // Waits for the last file, so that the failing reads fall into the closing of the package.
    if (downloadedChunks < totalChunks) return;
    // Each method throws once. The check for a deletion then can't read the records, and a failed
    // read must not be taken for a deleted package.
    for (const method of ['get', 'getAll'] as const) {
      vi.spyOn(IDBObjectStore.prototype, method).mockImplementationOnce(() => {
        throw new DOMException('The connection is closing.', 'InvalidStateError');
      });
    }
  };
  expect((await packages.downloadPackage(area, { onProgress })).status).toBe('complete');
  vi.restoreAllMocks();
  expect(codes(await readOffline())).toEqual(['GO-1', 'GO-2']);
});

it('says of an area that nobody knows what is held of it when the device can not be read', async () => {
  await packages.downloadPackage(area);
  // Fails on each call until restored, unlike a single lost read.
  vi.spyOn(IDBObjectStore.prototype, 'getAll').mockImplementation(() => {
    throw new DOMException('The connection is closing.', 'InvalidStateError');
  });
  const coverage = await packages.getPackageCoverage(area);
  vi.restoreAllMocks();
  // 'unknown' rather than 'none': a store that can't be read says nothing about what it holds.
  expect(coverage).toEqual({ kind: 'unknown', partialPackage: false });
  expect(formatCoverageMessage(coverage, 15)).toContain('Não foi possível ler os pacotes deste aparelho');
});

it('calls a download broken off that a dead program left, and puts aside what it can not read', async () => {
  const done = await packages.downloadPackage(area);
  // A record still marked 'downloading' with no running download behind it is listed as
  // 'interrupted'.
  await store.putPackage({ ...done, id: 'left', status: 'downloading' });
  // Three ways to be unreadable: fields missing, a different version number, and a box that is
  // null.
  for (const record of [{ id: 'x' }, { ...done, id: 'newer', version: 2 }, { ...done, id: 'y', bbox: null }])
    await store.putPackage(record as never);
  const statuses = (await packages.listOfflinePackages()).map(({ id, status }) => [id, status]);
  expect(Object.fromEntries(statuses)).toEqual({ [done.id]: 'complete', left: 'interrupted' });
  // The unreadable records don't disturb reading the good package.
  expect(codes(await readOffline())).toEqual(['GO-1', 'GO-2']);
  expect((await packages.readHeldPackages()).unreadableIds.sort()).toEqual(['newer', 'x', 'y']);
  // Deleting works by id alone, so a record that can't be read can still be removed.
  await packages.deletePackage('x');
  expect((await packages.readHeldPackages()).unreadableIds).toHaveLength(2);
});

it('does not take a file for whole that has fewer properties than were published', async () => {
  // Keeps the first file as it was, with one property. Publishing again makes the manifest promise
  // two in it, and putting the old content back makes the file fall short of that.
  const file = [...web.files.keys()].find((address) => address.endsWith('c0.geojson'))!;
  const content = web.files.get(file) as { features: unknown[] };
  web.publish('car', layerId, 'v1', [west, { ...east, code: 'GO-5' }], [east]);
  web.files.set(file, content);
  await restart();
  const shown = await datasets.loadFeaturesInView('car', layerId, area);
  // The file was readable, but one property fewer than announced is enough for 'partial'.
  expect([shown.state, codes(shown)]).toEqual(['partial', ['GO-1', 'GO-2']]);
  const strict = await datasets.loadAllFeaturesInBbox('car', layerId, area, { isStrict: true });
  expect(strict.state).toBe('partial');
  expect((await packages.downloadPackage(area)).status).toBe('partial');
});

it('offers a package anew whose files an earlier version kept under other names', async () => {
  const { id } = await packages.downloadPackage(area);
  const database = (await store.openDb())!;
  // Drops the version from each key, so that the package no longer finds its files under the names
  // it expects.
  for (const entry of await database.getAll('entries')) {
    await database.delete('entries', entry.key);
    await database.put('entries', { ...entry, key: entry.key.replace('/v1/', '/') });
  }
  await restart();
  expect(await packages.listOfflinePackages()).toMatchObject([{ id, status: 'partial' }]);
  expect(await packages.getPackageCoverage(area)).toMatchObject({ partialPackage: true });
  await packages.redownloadPackage(id);
  const renewed = await packages.listOfflinePackages();
  expect(renewed).toMatchObject([{ status: 'complete' }]);
  // The old files went with the old package.
  const entries = await database.getAll('entries');
  // The text of a list with one id equals that id. An entry left over from the old package, or one
  // with two owners, would fail here.
  expect(entries.every(({ packageIds }) => String(packageIds) === renewed[0]!.id)).toBe(true);
});

it('works without an object database, except for storing and deleting', async () => {
  vi.stubGlobal('indexedDB', undefined);
  await restart();
  // Data from the web don't need the database.
  expect((await datasets.loadFeaturesInView('car', layerId, area)).state).toBe('complete');
  expect(await packages.getPackageCoverage(area)).toEqual({ kind: 'none', partialPackage: false });
  await expect(packages.readHeldPackages()).rejects.toThrow('OfflineStore indisponível neste ambiente.');
  await expect(packages.downloadPackage(area)).rejects.toThrow('OfflineStore indisponível neste ambiente.');
  await expect(packages.deletePackage('x')).rejects.toThrow('OfflineStore indisponível neste ambiente.');
});

it('finds properties by code, name and place without a network, and says what it did not search', async () => {
  await packages.downloadPackage(area);
  web.isDown = true;
  const { searchEverywhere } = await import('../search/searchEverywhere');
  const { resolveSearchHit } = await import('../search/resolveSearchHit');
  // A code, two beginnings of words from the name, the name with a place written without its
  // accent, and the name with the state.
  for (const text of ['GO-1', 'bom suc', 'bom goia', 'sucesso go']) {
    const found = await searchEverywhere(text, 'all', { offline: true });
    expect(found).toMatchObject({ status: 'ok', unread: ['embargo', 'iterpa'], isFromPackages: true });
    expect(
      (await resolveSearchHit(found.items[0] as ParcelHit, { offline: true }))?.properties.cod_imovel,
    ).toBe('GO-1');
  }
  // An unknown code is searched and not found. A blank text is refused, and so is 'Fazenda' alone,
  // although the stored name contains it.
  const statuses = ['GO-99', ' ', 'Fazenda'].map((text) => searchEverywhere(text, 'all', { offline: true }));
  expect((await Promise.all(statuses)).map(({ status }) => status)).toEqual([
    'not_found',
    'invalid',
    'invalid',
  ]);
  // A connection that brings nothing counts as none.
  expect(await searchEverywhere('GO-1', 'all', { offline: false })).toMatchObject({
    status: 'ok',
    isFromPackages: true,
  });
  // Nothing of these sources is on the device, so the answer is 'unavailable' and not 'not_found'.
  expect((await searchEverywhere('GO-1', 'sigef', { offline: true })).status).toBe('unavailable');
  expect((await searchEverywhere('GO-1', 'embargo', { offline: true })).status).toBe('unavailable');
});

it('sees what another page of the program has downloaded', async () => {
  const { OfflineStore } = await import('./offlineStore');
  // A second instance stands for the other page. It is asked before the download, so that its
  // first, empty answer has to be given up later.
  const other = new OfflineStore();
  expect(await other.hasAnyEntries()).toBe(false);
  await packages.downloadPackage(area);
  // Polled, because the other instance may learn of the change a little after the download has
  // ended.
  await expect.poll(() => other.hasAnyEntries()).toBe(true);
});

it('finds each property once that packages of different ages list at different places', async () => {
  const { searchEverywhere } = await import('../search/searchEverywhere');
  await packages.downloadPackage(area);
  // The same two properties in reverse order and in one file, so GO-1 moves from first to second
  // place.
  web.publish('car', layerId, 'v2', [east, west]);
  await restart();
  await packages.downloadPackage(area);
  for (const text of ['GO-1', 'Bom Sucesso']) {
    const { items } = await searchEverywhere(text, 'all', { offline: true });
    // The list must hold exactly one item, taken from the newer package.
    expect(items).toMatchObject([{ key: 'GO1', version: 'v2' }]);
  }
});

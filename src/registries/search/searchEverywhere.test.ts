/*
 * Checks the search from the typed text to the opened feature, against small registries that a
 * fake web publishes anew for each test. Tests publish again or overwrite entries of web.files to
 * change what is answered, then search online, in a downloaded package, or both, and compare
 * status, hits and unread registries. The searched modules keep state between calls, so it matters
 * whether a test goes on with the modules it has or resets and imports them again.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, it, vi } from 'vitest';
import { TestWeb } from '../datasets/datasets.testkit';

const identifier = 'ABCDEF0123456789ABCDEF0123456789';
/**
 * Tests swap the first two letters with slice(2), which gives "MT-5220454-…": a code of the same
 * form that the data published before each test does not have.
 */
const carCode = `GO-5220454-${identifier}`;
const parcelCode = 'a1b2c3d4-1234-4321-9876-0123456789ab';
const carLayer = 'car-area-imovel';
/**
 * "boa flor" finds this parcel only across two fields: "Boa" is in the name, and "flor" begins the
 * municipality.
 */
const carParcel = {
  code: carCode,
  lon: -47.09,
  lat: -13.05,
  attributes: { nome_imovel: 'Boa Vista', municipio: 'Flores' },
};

let web: TestWeb;
let search: typeof import('./searchEverywhere') & typeof import('./resolveSearchHit');

beforeEach(async () => {
  // A new factory is an empty database, so no test finds the packages that an earlier one
  // downloaded.
  vi.stubGlobal('indexedDB', new IDBFactory());
  // Has to come before the imports below. Without it they would return the modules of the previous
  // test with all they remember, such as the package rows in lastRead.
  vi.resetModules();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  web = new TestWeb();
  web.publish('car', carLayer, 'v1', [carParcel]);
  web.publish('sigef', 'sigef-parcela', 'v1', [
    { code: parcelCode, lon: -47.08, lat: -13.05, attributes: { nome_area: 'Boa Vista' } },
    { code: 'x', lon: -47.07, lat: -13.05, attributes: { parcela_co: '1234' } },
  ]);
  web.publish('iterpa', 'iterpa-glebas', 'v1', [
    { code: '77', lon: -47, lat: -3, attributes: { nome_imovel: 'Gleba Boa' } },
  ]);
  search = { ...(await import('./searchEverywhere')), ...(await import('./resolveSearchHit')) };
});

// The order of the layers counts. askIndexes joins its lists in the order of the ids, sigef before
// car, and the stable sort by name keeps that order where two names fit equally well, as both "Boa
// Vista" do.
it.each([
  [carCode, [carLayer]],
  [`Código ${carCode} do vizinho`, [carLayer]],
  [parcelCode, ['sigef-parcela']],
  ['boa vista', ['sigef-parcela', carLayer]],
  ['boa flor', [carLayer]],
])('finds %s', async (text, sources) => {
  const found = await search.searchProperties(text);
  expect(found).toMatchObject({ status: 'ok', unread: [] });
  expect(found.items.map(({ source }) => source)).toEqual(sources);
  const feature = await search.resolveSearchHit(found.items[0]!);
  expect(feature?.sourceId).toBe(sources[0]);
});

it.each([
  ['Matrícula 66.114', ['BOA VISTA']],
  ['Matrícula 12.345', []],
  // A number may be a part of the name, and many parcels share a short one.
  ['Sítio Boa Esperança Km 140', ['BOA ESPERANCA KM 140']],
  ['Sítio Esperança 140', ['BOA ESPERANCA KM 140']],
  ['Sítio de Outra 140', ['Fazenda de outra pessoa']],
  ['Fazenda Boa Vista matrícula 66114', ['BOA VISTA']],
  ['Fazenda Boa Vista Pará', ['BOA VISTA']],
  ['Faz. Boa Vista do Pará', ['BOA VISTA']],
  ['Fazenda Boa Vista Paraná', []],
  ["Olho d'Água", ['OLHO D AGUA', 'OLHO DAGUA']],
  ['Sta. Rita', ['Fazenda Santa Rita', 'SITIO STA RITA']],
  ['Lote nº 415', ['Lote 415']],
  // What is called just so stands first.
  ['Sítio Santa Rita', ['SITIO STA RITA', 'Fazenda Santa Rita']],
  ['Primavera', ['Fazenda Primavera', 'Fazenda Primavera II']],
  ['Fazenda Primavera II', ['Fazenda Primavera II']],
])('finds who is meant by "%s"', async (text, names) => {
  // Chosen to mislead: 345 would answer if "12.345" were split at its dot, and 140 is a code as
  // well as the end of a name. Integer keys are listed in ascending order, so "Fazenda Primavera
  // II" stands before "Fazenda Primavera" in the file, and only the ranking can turn them round:
  // for "Primavera" the plain name fits with 9 letters, the other with 0.
  const parcels = Object.entries({
    140: 'Fazenda de outra pessoa',
    345: 'Outra fazenda de outra pessoa',
    66114: 'BOA VISTA',
    98765: 'BOA ESPERANCA KM 140',
    98766: 'OLHO DAGUA',
    98767: 'OLHO D AGUA',
    98768: 'Fazenda Santa Rita',
    98769: 'SITIO STA RITA',
    98770: 'Fazenda Primavera II',
    98771: 'Fazenda Primavera',
    98772: 'Lote 415',
  }).map(([code, nome_area]) => ({ code, lon: -47.05, lat: -13.05, attributes: { nome_area, uf: 'PA' } }));
  web.publish('sigef', 'sigef-parcela', 'v2', parcels);
  const found = await search.searchProperties(text, 'sigef');
  expect(found.items.map(({ nome }) => nome)).toEqual(names);
  const { downloadPackage } = await import('../offline/downloadPackage');
  // The box takes in the parcels at -47.05, -13.05. Online and offline searches both rank through
  // findHits, so the package has to give the same names in the same order.
  await downloadPackage([-47.1, -13.1, -47, -13]);
  const held = await search.searchEverywhere(text, 'sigef', { offline: true });
  expect(held.items.map(({ nome }) => nome)).toEqual(names);
});

it('says what it could not read instead of "nothing found", and asks again', async () => {
  expect((await search.searchProperties('GO-9')).status).toBe('not_found');
  // The slash at the end of the pattern leaves out car-lookup-index.json. The manifest stays
  // readable, so it is the lookup itself that fails and puts "car" into unread through the catch
  // in askIndexes.
  const shard = [...web.files.keys()].filter((address) => /car-lookup-index\//.test(address));
  const contents = shard.map((address) => web.files.get(address));
  for (const address of shard) web.files.set(address, 503);
  const unsure = await search.searchProperties(carCode);
  expect([unsure.status, unsure.unread]).toEqual(['unavailable', ['car']]);
  for (const [index, address] of shard.entries()) web.files.set(address, contents[index]);
  // The modules are still the same, so this would fail if the refused reads were remembered as an
  // answer.
  expect((await search.searchProperties(carCode)).status).toBe('ok');
});

it('takes an error that was sent as an index for none', async () => {
  const index = [...web.files.keys()].find((address) => address.endsWith('car-lookup-index.json'))!;
  // An object arrives, but not a manifest. As car is the only index asked, unread then has as many
  // entries as ids, and the search counts as unanswered.
  web.files.set(index, { message: 'Service unavailable' });
  expect(await search.searchProperties('GO-9', 'car')).toMatchObject({ status: 'unavailable' });
});

it('misses nothing in a dataset that is not published', async () => {
  for (const address of web.files.keys()) if (address.includes('/iterpa/')) web.files.delete(address);
  expect(await search.searchProperties('GO-9')).toMatchObject({ status: 'not_found', unread: [] });
  // An unpublished index is not put into unread, so among three it does no harm. Asked alone it
  // leaves no manifest at all, and isAnswered is false although unread is empty.
  expect((await search.searchProperties('GO-9', 'iterpa')).status).toBe('unavailable');
});

it('does not trust an index of another publication, and takes up the new pair within seconds', async () => {
  // Only Date is faked: the test can jump ahead in time while real timers go on running.
  vi.useFakeTimers({ toFake: ['Date'] });
  const index = [...web.files.keys()].find((address) => address.endsWith('car-lookup-index.json'))!;
  // The index now claims to belong to v0 while the dataset is at v1. Its places could point at
  // other parcels, so the whole index has to count as unread.
  web.files.set(index, { ...(web.files.get(index) as object), datasetGeneratedAt: 'v0' });
  expect(await search.searchProperties(carCode, 'car')).toMatchObject({
    status: 'unavailable',
    unread: ['car'],
  });
  web.publish('car', carLayer, 'v2', [carParcel]);
  vi.setSystemTime(Date.now() + 5001);
  expect((await search.searchProperties(carCode, 'car')).status).toBe('ok');
  vi.useRealTimers();
});

it('finds a property on the device as soon as the device reads its packages again', async () => {
  const { downloadPackage } = await import('../offline/downloadPackage');
  const { OfflineStore } = await import('../offline/offlineStore');
  await downloadPackage([-47.1, -13.1, -47, -13]);
  const readIndex = vi.spyOn(OfflineStore.prototype, 'openDb');
  // The argument is evaluated while the spy still passes calls through, so the first value is a
  // real database. Listing the packages gets that one, reading their rows gets none, and later
  // calls reach the real method again.
  readIndex.mockResolvedValueOnce(await new OfflineStore().openDb()).mockResolvedValueOnce(undefined);
  expect((await search.searchEverywhere('boa vista', 'car', { offline: true })).status).toBe('unavailable');
  // Works because listHeldEntries fills lastRead only when every index could be read. Had it kept
  // the empty list, the unchanged packages would go on giving "unavailable".
  expect((await search.searchEverywhere('boa vista', 'car', { offline: true })).status).toBe('ok');
});

it('is not held up by an outdated package', async () => {
  const { downloadPackage } = await import('../offline/downloadPackage');
  await downloadPackage([-47.1, -13.1, -47, -13]);
  web.publish('car', carLayer, 'v2', [{ ...carParcel, code: `MT${carCode.slice(2)}` }]);
  // Drops what the modules remember of v1 but leaves the package in the database. The new code is
  // only in v2, so it is found only if the old package does not answer in place of the web.
  vi.resetModules();
  const { searchProperties } = await import('./searchEverywhere');
  expect((await searchProperties(`MT${carCode.slice(2)}`)).status).toBe('ok');
});

it('cuts long lists, and resolves a hit whose place has moved by its code', async () => {
  const many = Array.from({ length: 60 }, (_, i) => ({ ...carParcel, code: `GO-${i}` }));
  web.publish('car', carLayer, 'v1', many);
  const found = await search.searchProperties('boa vista', 'car');
  expect([found.status, found.items.length, found.capped]).toEqual(['too_many', 50, true]);
  // Place 40 now holds GO-40, which does not carry the key GO-3. findCarrier therefore turns to
  // the one feature in the chunk that does; for GO-99 there is none.
  const moved = { ...found.items[3]!, featureIndex: 40 };
  expect((await search.resolveSearchHit(moved))?.properties.cod_imovel).toBe('GO-3');
  expect(await search.resolveSearchHit({ ...moved, key: 'GO-99' })).toBeUndefined();
});

it('tells parcels of one registration apart by their place, but only in the same publication', async () => {
  const twins = ['Norte', 'Sul'].map((nome, i) => ({
    code: `p${i}`,
    lon: -47.08,
    lat: -13.05 - i / 10,
    attributes: { nome_area: nome, parcela_co: '9001' },
  }));
  web.publish('sigef', 'sigef-parcela', 'v1', twins);
  const found = (await search.searchProperties('sul', 'sigef')).items[0]!;
  // Both twins carry 9001, so the code alone cannot decide and the place has to.
  const hit = { ...found, key: '9001' };
  expect((await search.resolveSearchHit(hit))?.properties.nome_area).toBe('Sul');
  // With another version the place is ignored, two features carry the code, and onlyOne gives none
  // rather than a guess.
  expect(await search.resolveSearchHit({ ...hit, version: 'v0' })).toBeUndefined();
});

it('counts places as the file does, also those of features that have no polygon', async () => {
  const names = ['Sem contorno', 'Norte', 'Sul'];
  const parcels = names.map((nome_area, i) => ({
    code: '9001',
    lon: -47.08,
    lat: -13.05 - i / 10,
    attributes: { nome_area },
  }));
  web.publish('sigef', 'sigef-parcela', 'v1', parcels);
  const file = [...web.files].find(
    ([address]) => address.endsWith('c0.geojson') && address.includes('sigef'),
  )!;
  // Changed after publishing, so the index still lists three rows. The feature without a polygon
  // must keep place 0: if it were left out of the count, place 1 would open "Sul" instead of
  // "Norte".
  (file[1] as { features: { geometry: unknown }[] }).features[0]!.geometry = null;
  const { items } = await search.searchProperties('9001', 'sigef');
  const opened = await Promise.all(items.map((hit) => search.resolveSearchHit(hit)));
  expect(items.map(({ nome }) => nome)).toEqual(names);
  expect(opened.map((feature) => feature?.properties.nome_area)).toEqual([undefined, 'Norte', 'Sul']);
});

it('opens the gleba that it named, also when another one stands in its place now', async () => {
  const gleba = (name: string) => ({ code: name, lon: -47, lat: -3, attributes: { nome_imovel: name } });
  const hit = (await search.searchProperties('77', 'iterpa')).items[0]!;
  // Place 0, where the hit points, now has another name, and "Gleba Boa" has moved to place 1.
  // findNamed rejects the first and takes the only feature with the wanted name; a name that is
  // gone opens nothing.
  web.publish('iterpa', 'iterpa-glebas', 'v2', [gleba('Gleba de Outro Dono'), gleba('Gleba Boa')]);
  vi.resetModules();
  const { resolveSearchHit } = await import('./resolveSearchHit');
  expect((await resolveSearchHit(hit))?.properties.nome_imovel).toBe('Gleba Boa');
  expect(await resolveSearchHit({ ...hit, nome: 'Gleba Sumida' })).toBeUndefined();
});

const embargoAddress = async () =>
  `${(await import('../governmentMaps/publicSources')).ibamaEmbargoLayerUrl}/query`;

it('searches embargoes beside the properties, with safe quotes', async () => {
  const embargo = (attributes: object, x = 0) => ({
    attributes: { municipio: "Dias d'Ávila", ...attributes },
    centroid: { x, y: x },
  });
  web.files.set(await embargoAddress(), {
    features: [embargo({ num_tad: 4567 }), embargo({ num_tad: 'A', nome_embargado: "D'Ávila" }, -12)],
  });
  const found = await search.searchEverywhere("d'ávila", 'all', { offline: false });
  expect(found).toMatchObject({ status: 'ok' });
  // Embargoes come after the properties in a mixed list, hence the last two.
  expect(found.items.slice(-2)).toMatchObject([
    { source: 'ibama-embargo', key: '4567', nome: 'TAD 4567' },
    { nome: "D'Ávila", center: { lat: -12, lon: -12 } },
  ]);
  // This one kept the default centroid 0, 0, which counts as no known place, while -12, -12
  // becomes a center.
  expect(found.items.at(-2)).not.toHaveProperty('center');
  // Who is not searched for is not named.
  const byPlace = await search.searchEverywhere('dias', 'embargo', { offline: false });
  expect(byPlace.items.map(({ nome }) => nome)).toEqual(['TAD 4567', 'TAD A']);
  await search.searchEverywhere("o'1'", 'embargo', { offline: false });
  const asked = new URL(web.asked.findLast((url) => url.includes('FeatureServer'))!);
  // SQL writes a quote inside a string twice. A single one after the O would end the string there.
  expect(asked.searchParams.get('where')).toContain("num_tad = 'O''1'");
});

it('does not deny an embargo to who asks by the code of a property', async () => {
  web.files.set(await embargoAddress(), { features: [] });
  const found = await search.searchEverywhere(`MT${carCode.slice(2)}`, 'all', { offline: false });
  const { describeUnread } = await import('./searchLabels');
  expect(describeUnread(found, 'MT')).toContain('Embargos não têm este código');
  // No request was made, so the embargoes must be reported as unread. An empty list would read as
  // "checked, none found".
  expect(web.countAsked('FeatureServer')).toBe(0);
});

it('says when a list leaves out embargoes, or properties for their sake', async () => {
  const municipio = 'BOA FLORES';
  const embargoes = Array.from({ length: 11 }, (_, i) => ({ attributes: { num_tad: i, municipio } }));
  web.files.set(await embargoAddress(), { features: embargoes });
  const found = (count: number) =>
    web.publish(
      'car',
      carLayer,
      'v1',
      Array.from({ length: count }, (_, i) => ({ ...carParcel, code: `GO-${i}` })),
    );
  const { describeSearchResult } = await import('./searchLabels');
  // 18 properties and 11 embargoes make 29, which fits into the 30 of maxMixedHits. With 20
  // properties only 19 have room, so one is dropped and the list is capped.
  found(18);
  const few = await search.searchEverywhere('boa flor', 'all', { offline: false });
  expect([few.items.length, describeSearchResult(few, '')]).toEqual([29, undefined]);
  // The next publication is called v1 again, so its version does not tell the loaded modules that
  // the files have changed.
  vi.resetModules();
  found(20);
  const again = await import('./searchEverywhere');
  const many = await again.searchEverywhere('boa flor', 'all', { offline: false });
  expect([many.status, many.items.length]).toEqual(['ok', 30]);
  expect(describeSearchResult(many, '')).toContain('Muitos resultados');
  // The twelfth embargo reaches embargoMaxHits. From there on more may exist, so capped is set
  // although the list itself left none out.
  embargoes.push({ attributes: { num_tad: 11, municipio } });
  web.files.set(await embargoAddress(), { features: embargoes });
  expect((await search.searchEverywhere('flores', 'embargo', { offline: false })).capped).toBe(true);
});

it.each([
  ['Fazenda', /^“Fazenda” está em muitos nomes/],
  ['xy', /texto muito curto/],
])('says why "%s" can’t be searched for', async (text, message) => {
  const { describeSearchResult } = await import('./searchLabels');
  expect(describeSearchResult(await search.searchEverywhere(text, 'all', { offline: false }), text)).toMatch(
    message,
  );
});

it.each([
  ['529.982.247-25', ['CPF e CNPJ não são buscados: use o nome, o município ou o nº do TAD.']],
  [
    'Lia 12.345.678/0001-90',
    [
      'Nenhum imóvel encontrado para “Lia”.',
      'CPF e CNPJ não são buscados: use o nome, o município ou o nº do TAD.',
    ],
  ],
  // The certificate of a property has as many digits.
  ['151232614233-75', ['Nenhum imóvel encontrado para “151232614233-75”.']],
])('denies nothing for the number of a person or a company: %s', async (searched, texts) => {
  web.files.set(await embargoAddress(), { features: [] });
  const { listSearchNotices } = await import('./searchLabels');
  // In the first row nothing remains without the number, so the typed text is searched after all;
  // in the second "Lia" remains and gets its own notice. Both filters must lead to the same texts.
  for (const filter of ['all', 'embargo'] as const) {
    const result = await search.searchEverywhere(searched, filter, { offline: false });
    expect(listSearchNotices({ answer: { searched, result } }, false).map(({ text }) => text)).toEqual(texts);
  }
});

it('does not say that there is no embargo for a text too short to be asked for', async () => {
  expect((await search.searchEverywhere('ab', 'embargo', { offline: false })).status).toBe('invalid');
  // The text is turned down before any request, so 'invalid' does not rest on an answer of the
  // service.
  expect(web.countAsked('FeatureServer')).toBe(0);
});

it.each([
  ['FeatureServer', { unread: ['embargo'] }],
  ['', { isFromPackages: true }],
])('holds nothing back that it found for a service that hangs: "%s"', async (hanging, expected) => {
  const { downloadPackage } = await import('../offline/downloadPackage');
  await downloadPackage([-47.1, -13.1, -47, -13]);
  const answer = fetch;
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    // Every address includes the empty string, so the second row makes the whole network hang, the
    // first only the embargo service.
    if (!url.includes(hanging)) return answer(url, init);
    // Settles only when the caller aborts, as a connection without an answer would. A request
    // without a signal would throw here.
    return new Promise((_, reject) => init.signal!.addEventListener('abort', reject));
  });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const found = search.searchEverywhere(carCode, 'all', { offline: false });
  let isDone = false;
  void found.then(() => {
    isDone = true;
  });
  // Seven seconds cover both limits: embargoes are given up 3 seconds after properties were found,
  // and a silent network is left for the packages after 6.
  for (let seconds = 0; !isDone && seconds < 7; seconds++) {
    await vi.advanceTimersByTimeAsync(1000);
    // Moving the faked clock does not finish real asynchronous work such as database reads.
    // setImmediate is not faked, so these turns let it catch up before the next second.
    for (let turn = 0; turn < 50; turn++) await new Promise((resolve) => setImmediate(resolve));
  }
  vi.useRealTimers();
  expect(isDone).toBe(true);
  expect(await found).toMatchObject({ status: 'ok', ...expected });
});

it.each([
  ['a refusal', 500],
  ['an error sent as an answer', { error: { code: 400 } }],
])('says that embargoes were not checked after %s', async (_, answer) => {
  web.files.set(await embargoAddress(), answer);
  // The property that was found keeps the status "ok", and the failure shows only in unread.
  // Searched alone, as below, the embargoes leave nothing to show, and the same failure makes the
  // whole result "unavailable".
  expect(await search.searchEverywhere(carCode, 'all', { offline: false })).toMatchObject({
    status: 'ok',
    unread: ['embargo'],
  });
  expect(await search.searchEverywhere('4567', 'embargo', { offline: false })).toMatchObject({
    status: 'unavailable',
    unread: ['embargo'],
  });
});

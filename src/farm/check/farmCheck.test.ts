/*
 * Takes watched farms through whole checks: `watchFarm` stores a farm, `checkAllWatchedFarms` asks
 * the sources about it, and what is new lands in the stored alerts, from which `farmRiskScore` and
 * `judgeFarm` draw a verdict. Tests steer this through the `services` object, the faked date and
 * sources of their own. The order matters: a farm has to be watched first, and for mining or
 * clearings an earlier answer decides what a later one counts as news. The tests after the
 * `describe` block go without a check and try the risk rules, the stored lists, the map features
 * and the vegetation series directly.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { setFieldMode } from '../../platform/network/fieldMode';
import { setUserScope } from '../../platform/store/userScope';
import { resolveSearchHit } from '../../registries/search/resolveSearchHit';
import { searchProperties } from '../../registries/search/searchEverywhere';
import { identifyProperty } from '../../temporal/reportParts/reportProperty';
import { temporalSurveyKey } from '../../temporal/review/record/surveyKey';
import { farmMapFeatures } from '../farmFeatures';
import { fetchFarmMining } from '../farmMining';
import type { FarmAlert, WatchedFarm } from '../farmRecords';
import type { DeforestationAlert } from '../mapbiomas/mapbiomasAlerts';
import { exampleLot, startServices } from '../services.testkit';
import { fetchNdviSeries } from '../sources/ndvi';
import { watchFarm } from '../watchFarm';
import {
  countUnseenAlerts,
  isFarmWatched,
  lastFarmCheckAt,
  loadFarmAlerts,
  loadWatchedFarms,
  markAllAlertsSeen,
  saveFarmAlerts,
  saveWatchedFarms,
  unwatchFarm,
} from '../watchlist';
import { checkAllWatchedFarms } from './farmCheck';
import { type FarmVerdict, farmRiskScore, isFarmChecked, judgeFarm } from './farmRisk';
import { buildMonitorSources, type MonitorSources } from './monitorSources';

/**
 * `edition` chooses which data the services tell, `failing` names those that are to fail, and
 * `requests` collects what was asked. A new object before each test keeps such settings from
 * reaching the next one.
 */
let services: ReturnType<typeof startServices>;
beforeEach(() => {
  services = startServices();
  // Just `Date` is faked: it stands still until a test moves it, while promises, timeouts and
  // `performance.now` run for real. Faking the timers too could leave a check waiting for a
  // timeout that nobody advances.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-10T12:00:00Z') });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * `codigo` is empty, so this farm can't be looked up in its registry by code. Tests that need a
 * code, a second farm or another outline spread this object and override the field.
 */
const farmRequest = {
  id: 'car_1',
  titulo: 'Fazenda Boa Vista',
  codigo: '',
  sourceLabel: 'CAR',
  areaHa: 120.5,
  geometry: exampleLot,
};
/**
 * The default date lies five days before the start of a test, recent enough for even a first
 * answer to raise it. The `id` decides whether a clearing is already known.
 */
const clearing = (id: string, facts: Partial<DeforestationAlert> = {}): DeforestationAlert => ({
  id,
  areaHa: 3.25,
  data: '2027-01-05T00:00:00Z',
  classe: 'Desmatamento validado (MapBiomas Alerta)',
  emTerraIndigena: false,
  emUnidadeConservacao: false,
  emAreaEmbargada: false,
  ...facts,
});

/** The next day's check, when nothing is young any more. */
async function checkNextDay(sources?: MonitorSources) {
  // The step is added to the faked present, so calls add up: after a first check on 10 January the
  // next two run on 12 and 14 January.
  vi.setSystemTime(Date.now() + 2 * 86_400_000);
  return checkAllWatchedFarms(sources);
}
const titles = (alerts: FarmAlert[]) => alerts.map(({ titulo }) => titulo);

describe('a check', () => {
  test('takes old entries in silence at first, and raises what is new after it', async () => {
    watchFarm(farmRequest);
    const first = await checkAllWatchedFarms();
    expect(first).toMatchObject({ farms: 1, semResposta: [] });
    // Fires are left out of this comparison because a first answer does raise them; silence at
    // first holds for old mining and clearing entries.
    expect(first.novos.filter(({ kind }) => kind !== 'queimada')).toEqual([]);
    services.edition = 2;
    const { novos } = await checkNextDay();
    expect(titles(novos)).toContainEqual(expect.stringMatching(/^Novo processo minerário: /));
    expect(titles(novos)).toContainEqual(expect.stringMatching(/^\d+ foco\(s\) de calor em 48h$/));
    expect(novos.find(({ kind }) => kind === 'queimada')!.severity).toBe('critico');
    // New alerts are appended in the order raised, with the same ids as in the summary, so the
    // tail of the stored list must equal `novos`.
    expect(loadFarmAlerts().slice(-novos.length)).toEqual(novos);
    expect((await checkNextDay()).novos.filter(({ kind }) => kind === 'mineracao')).toEqual([]);
  });

  test('a source that fails is named, and its first answer later is silent too', async () => {
    watchFarm(farmRequest);
    services.failing = ['anm'];
    // The farm still counts as done, because one source that answers is enough. The failed one is
    // reported by name beside it.
    expect(await checkAllWatchedFarms()).toMatchObject({ farms: 1, semResposta: ['ANM/SIGMINE'] });
    expect(loadWatchedFarms().map(isFarmChecked)).toEqual([false]);
    services.failing = [];
    // This is the first answer about clearings and also the first from ANM. The clearing is dated
    // seven months back, so it becomes known without an alert.
    const later = await checkNextDay({
      fetchDeter: async () => ({ alerts: [clearing('1', { data: '2026-06-05' })] }),
    });
    expect(loadWatchedFarms().map(isFarmChecked)).toEqual([true]);
    expect(later.novos.filter(({ kind }) => kind === 'mineracao' || kind === 'desmatamento')).toEqual([]);
    // Clearing 1 is known from the check before, so just clearing 2 is raised. Its 3.25 ha are
    // shown as 3,3.
    const next = await checkNextDay({ fetchDeter: async () => ({ alerts: [clearing('2'), clearing('1')] }) });
    expect(next.novos.find(({ kind }) => kind === 'desmatamento')).toMatchObject({
      titulo: 'Desmatamento detectado: 3,3 ha',
      detalhe: 'Desmatamento validado (MapBiomas Alerta) · publicado em 05/01/2027',
    });
  });

  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10);
  const raisedClearings = async (...days: (number | null)[]) => {
    // Day and position make up the id, so the same day at the same position is the same clearing
    // in a later call. `null` stands for a clearing that the service gives no date.
    const alerts = days.map((ago, index) =>
      clearing(`${daysAgo(ago ?? 0)}/${index}`, { data: ago === null ? null : daysAgo(ago) }),
    );
    const { novos } = await checkAllWatchedFarms({ fetchDeter: async () => ({ alerts }) });
    return novos.filter(({ kind }) => kind === 'desmatamento').map(({ publicadoEm }) => publicadoEm);
  };

  test('counts a clearing that the first answer dates within the days of the risk', async () => {
    watchFarm(farmRequest);
    // Of a first answer, the clearing of 20 days ago is raised. The one of 45 days is past the 30
    // days that the risk looks back, and one without a date can't be placed within them.
    expect(await raisedClearings(20, 45, null)).toEqual([daysAgo(20)]);
    const [farm] = loadWatchedFarms();
    expect(judgeFarm(farm!, farmRiskScore('car_1', loadFarmAlerts()))).toBe('alto');
    expect(farmRiskScore('car_1', loadFarmAlerts()).motivos).toContain(
      '1 alerta(s) de desmatamento em 30 dias',
    );
    // Noticed for less than 30 days, but published for longer.
    vi.setSystemTime(Date.now() + 15 * 86_400_000);
    // On 25 January the clearing was detected 15 days ago but published 35 days ago, on 21
    // December. The reason then names that date and no longer says "em 30 dias".
    expect(farmRiskScore('car_1', loadFarmAlerts()).motivos).toContain(
      '1 alerta(s) de desmatamento, o último publicado em 21/12/2026',
    );
  });

  test('raises no old clearing that the service sends late, but all that came while nobody asked', async () => {
    watchFarm(farmRequest);
    // An empty answer is an answer too: after it, clearings are compared with what was heard
    // before and are no longer a first answer.
    await raisedClearings();
    expect(await raisedClearings(45, 29)).toEqual([daysAgo(29)]);
    vi.setSystemTime(Date.now() + 60 * 86_400_000);
    // After 60 days without a check, the clearing of 50 days ago is raised although it is older
    // than 30 days, since nobody could have heard of it. The one of 61 days ago dates from before
    // the last answer and stays silent.
    expect(await raisedClearings(61, 50, 10)).toEqual([daysAgo(50), daysAgo(10)]);
  });

  test('raises a clearing once, also when the service leaves it out for a while', async () => {
    watchFarm(farmRequest);
    const raised: number[] = [];
    // Clearing 1 is missing from the second answer and returns in the third. If the snapshot held
    // just the ids of the latest answer, the counts would end in 1 instead of 0.
    for (const ids of [['1', '2'], ['2'], ['1', '2']]) {
      const sources = { fetchDeter: async () => ({ alerts: ids.map((id) => clearing(id)) }) };
      const { novos } = await checkAllWatchedFarms(sources);
      raised.push(novos.filter(({ kind }) => kind === 'desmatamento').length);
    }
    expect(raised).toEqual([2, 0, 0]);
  });

  test('raises once what an older version has raised or kept back', async () => {
    watchFarm(farmRequest);
    await raisedClearings(20);
    const [farm] = loadWatchedFarms();
    // Taking `deterVistoEm` out gives the record the shape it had before that field existed. The
    // ids already heard must still count, or the clearing of 20 days ago would be raised twice.
    saveWatchedFarms([{ ...farm!, snapshot: { ...farm!.snapshot, deterVistoEm: undefined } }]);
    expect(await raisedClearings(20, 10)).toEqual([daysAgo(10)]);
  });

  test('counts a mining request of these days in the first answer', async () => {
    const answer = globalThis.fetch;
    const filed = (PROCESSO: string, ANO: number, day: string) => ({
      attributes: {
        PROCESSO,
        ANO,
        ULT_EVENTO: `100 - REQ PESQ/REQUERIMENTO PESQUISA PROTOCOLIZADO EM ${day}`,
      },
    });
    // Request 1 was filed 21 days ago and is raised. Request 2 is 40 days old, and request 3 has a
    // recent event but the year 1999, so a fresh date alone doesn't make a request new.
    const features = [
      filed('1', 2026, '20/12/2026'),
      filed('2', 2026, '01/12/2026'),
      filed('3', 1999, '20/12/2026'),
    ];
    // Just the mining service is answered here; other addresses go on to the `fetch` found before
    // the stub, so the remaining sources still work.
    vi.stubGlobal('fetch', async (address: string, options?: RequestInit) =>
      address.includes('/SIGMINE/') ? Response.json({ features }) : answer(address, options),
    );
    watchFarm(farmRequest);
    const { novos } = await checkAllWatchedFarms();
    expect(novos.filter(({ kind }) => kind === 'mineracao').map(({ detalhe }) => detalhe)).toEqual([
      expect.stringContaining('(ANM 1)'),
    ]);
  });

  test('asks a source that keeps silent for one farm only, also when the user asks meanwhile', async () => {
    for (const id of ['car_1', 'car_2', 'car_3']) watchFarm({ ...farmRequest, id });
    let nowMs = 0;
    // Silence is measured with `performance.now`, not with `Date`. Each call of `fetchNdvi` moves
    // this clock by 45 seconds, well over the 10 seconds after which a failing source is given up.
    vi.spyOn(performance, 'now').mockImplementation(() => nowMs);
    const fetchNdvi = vi.fn(async () => {
      nowMs += 45_000;
      return null;
    });
    const fetchDeter = vi.fn(async () => null);
    const onProgress = vi.fn();
    // A check of due farms alone doesn't cover the user's request for all farms. The second call
    // therefore can't share its summary: it waits for the first to end and takes over the list of
    // silent sources.
    const atStart = checkAllWatchedFarms({ fetchNdvi, fetchDeter }, { onlyDue: true });
    expect(await checkAllWatchedFarms({ fetchNdvi, fetchDeter }, { onProgress })).toMatchObject({
      farms: 3,
      semResposta: ['MapBiomas Alerta', 'INPE Brazil Data Cube'],
    });
    // Progress is told before each farm, so the last call says 2 of 3 and none says 3 of 3.
    expect(onProgress.mock.calls).toEqual([
      [0, 3],
      [1, 3],
      [2, 3],
    ]);
    expect(await atStart).toMatchObject({ farms: 3 });
    // The vegetation source is asked for the first farm of the first check and then skipped in
    // both. The clearing source fails at once, which isn't silence, so it is asked for 3 farms in
    // each of 2 checks.
    expect([fetchNdvi.mock.calls.length, fetchDeter.mock.calls.length]).toEqual([1, 6]);
  });

  test('without a network none runs, and none counts', async () => {
    watchFarm(farmRequest);
    vi.stubGlobal('navigator', { onLine: false });
    await expect(checkAllWatchedFarms()).rejects.toThrow();
    expect(services.requests).toEqual([]);
    vi.stubGlobal('navigator', { onLine: true });
    // Now there is a network, but no source answers. Such a check rejects as well and must leave
    // `lastCheckAt` at null, or the farm would pass for checked.
    services.failing = ['anm', 'inpe'];
    await expect(checkAllWatchedFarms()).rejects.toThrow();
    expect([lastFarmCheckAt(loadWatchedFarms()), loadWatchedFarms()[0]?.lastCheckAt]).toEqual([null, null]);
  });

  test('what a source said before is no answer when it keeps silent now', async () => {
    watchFarm(farmRequest);
    // The same sources serve all three checks, so whatever they remember from the first is there
    // when the services fail in the later ones.
    const sources = buildMonitorSources();
    expect(await checkAllWatchedFarms(sources)).toMatchObject({ farms: 1 });
    const lastCheckAt = loadWatchedFarms()[0]?.lastCheckAt;
    expect(lastCheckAt).toEqual(expect.any(Number));
    // Without this minute a wrongly written `lastCheckAt` would equal the old one, and the
    // comparison after the failed check would prove nothing.
    vi.setSystemTime(Date.now() + 60_000);
    services.failing = ['anm', 'inpe', 'brazilDataCube'];
    await expect(checkAllWatchedFarms(sources)).rejects.toThrow();
    expect(loadWatchedFarms()[0]?.lastCheckAt).toBe(lastCheckAt);
    services.failing = ['anm'];
    expect(await checkAllWatchedFarms(sources)).toMatchObject({ farms: 1, semResposta: ['ANM/SIGMINE'] });
    expect(loadWatchedFarms()[0]?.semResposta).toEqual(['ANM/SIGMINE']);
  });

  test('the one at the start leaves out farms that were heard of within the hour', async () => {
    watchFarm(farmRequest);
    await checkAllWatchedFarms();
    const asked = services.requests.length;
    // With no farm due the check resolves with zero farms instead of failing, as no source kept
    // silent either.
    await checkAllWatchedFarms({}, { onlyDue: true });
    expect(services.requests).toHaveLength(asked);
    // A farm is due again after one hour, so 61 minutes are just past the limit.
    vi.setSystemTime(Date.now() + 61 * 60_000);
    await checkAllWatchedFarms({}, { onlyDue: true });
    expect(services.requests.length).toBeGreaterThan(asked);
  });

  test('news without room are raised again as soon as there is some', async () => {
    watchFarm(farmRequest);
    await checkAllWatchedFarms();
    services.edition = 2;
    const before = JSON.stringify(localStorage);
    // Each write fails as on a full device. Snapshot and alerts must then both stay as they were:
    // a snapshot stored without its alerts would turn the news into something known, and nobody
    // would hear of it.
    const refusal = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    const full = await checkNextDay();
    expect(full).toMatchObject({ semEspaco: true });
    expect(JSON.stringify(localStorage)).toBe(before);
    refusal.mockRestore();
    const { novos } = await checkAllWatchedFarms();
    // Titles are compared instead of whole alerts, because the repeated check gives its alerts new
    // ids.
    expect(titles(novos)).toEqual(titles(full.novos));
    expect(loadFarmAlerts().slice(-novos.length)).toEqual(novos);
  });

  const [north, east, south, west] = [
    [-48.49, -2.45],
    [-48.48, -2.46],
    [-48.49, -2.47],
    [-48.5, -2.46],
  ] as const;
  /** How many alerts a check raises while the service tells of fires at these places. */
  const countFireNews = async (...places: (readonly number[])[]) => {
    // Repeated calls wrap one another, and the outermost stub answers for fires, so the places of
    // the latest call win.
    const answer = globalThis.fetch;
    vi.stubGlobal('fetch', async (address: string, options?: RequestInit) =>
      address.includes('/queimadas/')
        ? Response.json({ features: places.map((coordinates) => ({ geometry: { coordinates } })) })
        : answer(address, options),
    );
    const { novos } = await checkAllWatchedFarms();
    return novos.filter(({ kind }) => kind === 'queimada').length;
  };

  test('raises fires when there are more, fewer or others, as long as there are any', async () => {
    watchFarm(farmRequest);
    // However many fires there are, a check raises one alert for them. The same three in another
    // order are no news, one in the west instead of the north is, and none at all raises nothing.
    expect(await countFireNews(north, east, south)).toBe(1);
    expect(await countFireNews(south, north, east)).toBe(0);
    expect(await countFireNews(north)).toBe(1);
    expect(await countFireNews(west)).toBe(1);
    expect(await countFireNews()).toBe(0);
    expect(await countFireNews(west, north)).toBe(1);
  });

  test.each([
    ['the same fires', [north, east], 0],
    ['as many others', [south, west], 1],
    ['one more', [north, east, west], 1],
  ])('compares %s with what an older version stored', async (_, places, count) => {
    const farm = watchFarm(farmRequest)!;
    // Of the places it kept but one number for all.
    saveWatchedFarms([{ ...farm, snapshot: { focos48h: 2, focosLocais: 1_872_774_441 } }]);
    // The stored count is 2, so it can't tell the first two rows apart: both have two fires. That
    // has to come from the stored number for the places.
    expect(await countFireNews(...places)).toBe(count);
  });

  test('ends with its user: the next one hears nothing of it', async () => {
    setUserScope('ana');
    watchFarm(farmRequest);
    await checkAllWatchedFarms();
    services.edition = 2;
    // Vegetation is asked last, so the user changes when mining and fires have already answered.
    // The check must drop these answers instead of writing them for the next user, who watches a
    // farm with the same id.
    const check = checkNextDay({
      fetchNdvi: async () => {
        setUserScope('bia');
        watchFarm(farmRequest);
        return { ultimo: 0.5 };
      },
    });
    expect(await check).toMatchObject({ farms: 0, novos: [] });
    expect([loadWatchedFarms()[0]?.lastCheckAt, loadFarmAlerts()]).toEqual([null, []]);
    setUserScope('ana');
    expect(loadWatchedFarms()[0]?.lastCheckAt).toEqual(expect.any(Number));
    // Nothing of the interrupted check was kept for the first user either, so the news is still
    // new and is raised on return.
    expect((await checkAllWatchedFarms()).novos).not.toEqual([]);
  });

  test('two at once raise the same news once; a farm that leaves meanwhile does not come back', async () => {
    watchFarm(farmRequest);
    await checkAllWatchedFarms();
    services.edition = 2;
    // Both calls start before anything is awaited. The second finds the first one running for the
    // same user and gets its promise, hence the very same summary object.
    const checks = [checkNextDay(), checkAllWatchedFarms()];
    unwatchFarm('car_1');
    const [one, other] = await Promise.all(checks);
    expect(one).toBe(other);
    expect(isFarmWatched('car_1')).toBe(false);
    expect(new Set(loadFarmAlerts().map(({ titulo }) => titulo)).size).toBe(loadFarmAlerts().length);
  });

  test('another window raises nothing that this one has just raised', async () => {
    // This lock queue starts each piece of work when the one before has ended, as the browser's
    // locks do between windows for one name.
    let turn: Promise<unknown> = Promise.resolve();
    const request = (_name: string, _options: unknown, work: (lock: object) => Promise<void>) => {
      turn = turn.then(() => work({}));
      return turn;
    };
    vi.stubGlobal('navigator', { onLine: true, locks: { request } });
    watchFarm(farmRequest);
    watchFarm({ ...farmRequest, id: 'car_2' });
    await checkAllWatchedFarms();
    services.edition = 2;
    // A module loaded anew has its own `running`, so the two checks don't know of each other, as
    // in separate windows. They share just the stored records and the lock, under which a check
    // reads the farm again before asking.
    vi.resetModules();
    const otherWindow = await import('./farmCheck');
    await Promise.all([checkNextDay(), otherWindow.checkAllWatchedFarms()]);
    const news = loadFarmAlerts().map(({ farmId, titulo, detalhe }) => `${farmId} ${titulo} ${detalhe}`);
    // More than one mining alert must exist, or the comparison for duplicates would pass on an
    // almost empty list.
    expect(news.filter((text) => text.includes('Novo processo')).length).toBeGreaterThan(1);
    expect(new Set(news).size).toBe(news.length);
  });

  test('asks for a farm whose long outline was once thinned by the one that its registry has', async () => {
    const found = await searchProperties('Fazenda Boa Vista', 'car');
    const { geometry, sanitizedProperties } = (await resolveSearchHit(found.items[0]!))!;
    const codigo = String(sanitizedProperties.cod_imovel);
    watchFarm({ ...farmRequest, codigo, geometry });
    watchFarm({ ...farmRequest, id: 'car_2', geometry });
    // As records were before they had an outline.
    const farms = loadWatchedFarms();
    // Both farms are cut down to the first four points. Just `car_1` has a registry code to fetch
    // its outline by, so `car_2` stays without one and its mining news must speak of the region
    // and a possible neighbour.
    saveWatchedFarms(farms.map((farm) => ({ ...farm, outline: undefined, ring: farm.ring?.slice(0, 4) })));
    await checkAllWatchedFarms();
    expect(loadWatchedFarms().map(({ outline }) => outline)).toEqual([farms[0]?.outline, undefined]);
    expect(farms[0]?.outline).toBeDefined();
    services.edition = 2;
    const { novos } = await checkNextDay();
    const mining = novos.filter(({ kind }) => kind === 'mineracao');
    expect(mining.filter(({ farmId }) => farmId === 'car_1')).not.toHaveLength(0);
    for (const { farmId, titulo, detalhe } of mining) {
      const isAround = farmId === 'car_2';
      expect([titulo.includes('na região'), detalhe.includes('vizinho')]).toEqual([isAround, isAround]);
    }
  });

  test('asks no registry for an old record’s outline in field mode', async () => {
    watchFarm({ ...farmRequest, codigo: 'PA-1500107-0123456789ABCDEF0123456789ABCDEF' });
    const [farm] = loadWatchedFarms();
    // Emptying the log here keeps requests made while setting up from being counted.
    services.requests.length = 0;
    setFieldMode(true);
    // Field mode is undone even when an expectation fails; `afterEach` doesn't reset it, and later
    // tests would find the network closed.
    onTestFinished(() => setFieldMode(false));
    expect(await fetchFarmMining({ ...farm!, outline: undefined, ring: undefined })).toBeNull();
    expect(services.requests).toEqual([]);
  });

  test('says of a clearing in the box around a farm that it may be a neighbour’s', async () => {
    watchFarm(farmRequest);
    await checkAllWatchedFarms({ fetchDeter: async () => ({ alerts: [], emVolta: true }) });
    const { novos } = await checkNextDay({
      fetchDeter: async () => ({ alerts: [clearing('7')], emVolta: true }),
    });
    expect(novos.find(({ kind }) => kind === 'desmatamento')).toMatchObject({
      titulo: 'Desmatamento na região: 3,3 ha',
      detalhe: expect.stringContaining('pode estar num imóvel vizinho'),
    });
  });

  test('knows whether clearings were looked for', async () => {
    watchFarm(farmRequest);
    // `undefined` means that clearings weren't looked for, unlike `null`, which counts as a source
    // that failed. The stored flag goes back to false with the first real answer, even an empty
    // one.
    expect(await checkAllWatchedFarms({ fetchDeter: async () => undefined })).toMatchObject({
      semDesmatamento: true,
    });
    expect(loadWatchedFarms()).toMatchObject([{ semDesmatamento: true }]);
    await checkNextDay({ fetchDeter: async () => ({ alerts: [] }) });
    expect(loadWatchedFarms()).toMatchObject([{ semDesmatamento: false }]);
  });

  // From 0.5, a fall to 0.34 raises an alert and one to 0.35 just doesn't. From 0.4 even a fall to
  // 0.1 stays silent, so the value before counts as well as the size of the fall.
  test.each([
    [0.5, 0.34, 1],
    [0.5, 0.35, 0],
    [0.4, 0.1, 0],
  ])('a vegetation index that goes from %d to %d raises %d alerts', async (before, now, count) => {
    watchFarm(farmRequest);
    await checkAllWatchedFarms({ fetchNdvi: async () => ({ ultimo: before }) });
    const { novos } = await checkNextDay({ fetchNdvi: async () => ({ ultimo: now }) });
    expect(novos.filter(({ kind }) => kind === 'ndvi')).toHaveLength(count);
  });
});

/**
 * The date is read at the call, so an alert is as new as the faked present. There is no
 * `publicadoEm` unless a test gives one.
 */
const alert = (kind: FarmAlert['kind'], facts: Partial<FarmAlert> = {}): FarmAlert => ({
  id: `al_${Math.random()}`,
  farmId: 'car_1',
  kind,
  severity: 'atencao',
  titulo: '',
  detalhe: '',
  detectedAt: Date.now(),
  seen: false,
  ...facts,
});

// The severity is the same in all rows, so the score follows from the kinds. Two mining alerts
// make 24, but three clearings make 60 and not three times 40: repeats of a kind are capped. A
// single clearing is enough for "alto".
test.each<[FarmAlert['kind'][], number, string]>([
  [[], 0, 'tranquilo'],
  [['queimada'], 15, 'atencao'],
  [['mineracao', 'mineracao'], 24, 'atencao'],
  [['desmatamento'], 40, 'alto'],
  [['desmatamento', 'desmatamento', 'desmatamento'], 60, 'alto'],
  [['desmatamento', 'queimada', 'mineracao', 'ndvi', 'info'], 79, 'alto'],
])('%j are a risk of %d', (kinds, score, nivel) => {
  expect(
    farmRiskScore(
      'car_1',
      kinds.map((kind) => alert(kind)),
    ),
  ).toMatchObject({ score, nivel });
});

// Each row changes one thing about a farm that was heard of everywhere just now. The last row sets
// the order of precedence: an alert outweighs a silent source.
test.each<[string, Partial<WatchedFarm>, FarmAlert['kind'][], FarmVerdict]>([
  ['never checked', { lastCheckAt: null, snapshot: {} }, [], 'nao-verificada'],
  ['of which ANM never answered', { snapshot: { focos48h: 0 } }, [], 'em-parte'],
  ['that was heard of everywhere', {}, [], 'tranquilo'],
  ['on which nobody looked for clearings', { semDesmatamento: true }, [], 'sem-desmatamento'],
  ['that one source kept silent about', { semResposta: ['ANM/SIGMINE'] }, [], 'em-parte'],
  ['last checked long ago', { lastCheckAt: Date.parse('2026-12-20') }, [], 'antiga'],
  ['with an alert, whoever kept silent', { semResposta: ['ANM/SIGMINE'] }, ['desmatamento'], 'alto'],
])('a farm %s', (_, facts, kinds, verdict) => {
  const snapshot = { anmProcessos: [], focos48h: 0 };
  // The present is read inside the test because the rows above are built while the module loads,
  // before the date is faked. For the same reason the "long ago" row has a fixed date, 21 days
  // before the faked one.
  const farm = { id: 'car_1', lastCheckAt: Date.now(), snapshot, ...facts } as WatchedFarm;
  const alerts = kinds.map((kind) => alert(kind));
  expect(judgeFarm(farm, farmRiskScore('car_1', alerts))).toBe(verdict);
});

test('old alerts and those of other farms are no risk', () => {
  // Exactly 30 days is already too old; an alert counts while it is younger than that.
  const alerts = [
    alert('desmatamento', { detectedAt: Date.now() - 30 * 86_400_000 }),
    alert('queimada', { farmId: 'x' }),
  ];
  expect(farmRiskScore('car_1', alerts).motivos).toEqual(['Nenhuma ocorrência nos últimos 30 dias']);
});

test('the lists keep the newest 200 alerts and survive anything stored', () => {
  // The newest alerts stand at the end, so 205 of them lose the first five and the list begins
  // with `al_5`.
  saveFarmAlerts(Array.from({ length: 205 }, (_, i) => alert('info', { id: `al_${i}` })));
  expect([loadFarmAlerts().length, loadFarmAlerts()[0]?.id, countUnseenAlerts()]).toEqual([200, 'al_5', 200]);
  markAllAlertsSeen();
  expect(countUnseenAlerts()).toBe(0);
  // Entries that can't be read as a farm are skipped one by one, and text that isn't JSON gives an
  // empty list. Neither may throw, as a check begins by loading this list.
  localStorage.setItem(
    'velunor:watchlist:farms:v1',
    '[null, 3, {"id": 4}, {"id": "a"}, {"id": "b", "bbox": {}}]',
  );
  expect(loadWatchedFarms()).toEqual([]);
  localStorage.setItem('velunor:watchlist:farms:v1', '{');
  expect(loadWatchedFarms()).toEqual([]);
});

test('the fires of many farms drive no clearing out of the list: it counts for a month', () => {
  // One clearing and ten days of 50 fires make 501 alerts for 200 places. Dropping simply the
  // oldest would lose the clearing first, and with it the "alto" of `car_1`.
  saveFarmAlerts([alert('desmatamento')]);
  for (let day = 0; day < 10; day++) {
    const fires = Array.from({ length: 50 }, (_, farm) => alert('queimada', { farmId: `car_${farm}` }));
    saveFarmAlerts([...loadFarmAlerts(), ...fires]);
  }
  expect(loadFarmAlerts()).toHaveLength(200);
  expect(farmRiskScore('car_1', loadFarmAlerts()).nivel).toBe('alto');
});

test('only the latest fires of a farm keep their places', () => {
  const local: FarmAlert['local'] = {
    type: 'Polygon',
    coordinates: [
      [
        [-50, -10],
        [-50, -9],
        [-49, -9],
        [-50, -10],
      ],
    ],
  };
  // No alert is dropped here. The first one of `car_1` loses its `local` to the later one of the
  // same farm, while `car_2` keeps its own.
  saveFarmAlerts(['car_1', 'car_2', 'car_1'].map((farmId) => alert('queimada', { farmId, local })));
  expect(loadFarmAlerts().map((stored) => stored.local !== undefined)).toEqual([false, true, true]);
});

test('a damaged field costs a farm or an alert that field, and an unreadable farm stays stored', () => {
  const farm = watchFarm(farmRequest)!;
  // The damage is limited to single fields: box and centre come back as they were, the area
  // becomes null, and the snapshot loses its mining list but keeps the count of fires.
  const damaged = {
    ...farm,
    bbox: { minLon: 'x' },
    center: null,
    areaHa: {},
    semResposta: 'ANM',
    snapshot: { focos48h: 2, anmProcessos: [{}] },
  };
  const foreign = { id: 'car_9', place: 'elsewhere' };
  localStorage.setItem('velunor:watchlist:farms:v1', JSON.stringify([foreign, damaged]));
  const { bbox, center, titulo } = farm;
  expect(loadWatchedFarms()).toEqual([
    { ...farm, bbox, center, titulo, areaHa: null, snapshot: { focos48h: 2 } },
  ]);
  // Watching another farm rewrites the whole list. The entry that can't be read has to survive
  // this, although loading doesn't show it.
  watchFarm({ ...farmRequest, id: 'car_2' });
  expect(JSON.parse(localStorage.getItem('velunor:watchlist:farms:v1')!)).toContainEqual(foreign);

  // `seen` is true, unlike the default, to show that intact fields survive. The unreadable
  // detection time becomes the present, which can be compared exactly because the faked date
  // stands still.
  const clearingAlert = alert('desmatamento', { seen: true });
  const broken = {
    ...clearingAlert,
    titulo: {},
    imagens: { antes: 3, depois: 'a.png' },
    local: [],
    detectedAt: 'x',
  };
  localStorage.setItem('velunor:watchlist:alerts:v1', JSON.stringify([null, broken]));
  expect(loadFarmAlerts()).toEqual([
    { ...clearingAlert, titulo: 'Alerta', imagens: { depois: 'a.png' }, detectedAt: Date.now() },
  ]);
});

test('a farm watched again starts anew at the end; a place that is none is not watched', () => {
  watchFarm(farmRequest);
  watchFarm({ ...farmRequest, id: 'car_2' });
  // Watching a farm again replaces its record instead of adding a second one, so `car_1` moves
  // behind `car_2`.
  watchFarm(farmRequest);
  expect(loadWatchedFarms().map(({ id }) => id)).toEqual(['car_2', 'car_1']);
  expect(watchFarm({ ...farmRequest, id: 'x', geometry: { type: 'Polygon', coordinates: [] } })).toBeNull();
  expect(loadWatchedFarms()).toHaveLength(2);
});

test('on the map a farm has name, code and place, by which its reports and files call it', () => {
  const request = { ...farmRequest, codigo: 'PA-1', municipio: 'Porto Sereno', uf: 'PA' };
  const farm = watchFarm(request)!;
  const identify = (as: WatchedFarm) => farmMapFeatures(as, []).map((feature) => identifyProperty(feature));
  expect(identify(farm)).toEqual([
    {
      code: 'PA-1',
      label: 'Fazenda Boa Vista',
      municipio: 'Porto Sereno',
      uf: 'PA',
      sourceLabel: 'CAR',
    },
  ]);
  // A registry without names called it by its own label.
  expect(identify({ ...farm, titulo: 'CAR' })).toMatchObject([{ label: 'PA-1' }]);
  // Earlier versions wrote the name of the surveyor's own project there.
  const own = { ...farm, titulo: 'Sítio Ana', sourceLabel: 'Sítio Ana', codigo: '' };
  // As in the case before, title and source label are equal, but here there is no code to fall
  // back on, so the title stays the label.
  expect(identify(own)).toMatchObject([{ label: 'Sítio Ana' }]);
});

test('a farm has the review that its property has in the search, also where its outline is kept with fewer corners', () => {
  // The 200 points lie on one slanted straight line, so nearly all of them can be left out without
  // changing the shape. That makes the stored outline differ from the given one.
  const river = Array.from({ length: 200 }, (_, i): [number, number] => [-48 + i * 1e-6, -2 + i * 1e-4]);
  const geometry: FeatureGeometry = { type: 'Polygon', coordinates: [[...river, [-48.1, -2], river[0]!]] };
  watchFarm({ ...farmRequest, geometry });
  const [onMap] = farmMapFeatures(loadWatchedFarms()[0]!, []);
  expect(onMap!.geometry).not.toEqual(geometry);
  // The key has to come from the full outline. Computed from the thinned one it could differ from
  // the key in the search, and the farm would lose its review.
  expect(onMap!.surveyKey).toBe(temporalSurveyKey(geometry));
});

test('neighbouring lots with the same first corner have series of their own', async () => {
  const neighbour = structuredClone(exampleLot);
  // The third corner is replaced and the first stays, in a copy, as `exampleLot` is shared by the
  // other tests.
  neighbour.coordinates[0]?.splice(2, 1, [-48.47, -2.45]);
  await fetchNdviSeries(exampleLot);
  await fetchNdviSeries(neighbour);
  await fetchNdviSeries(exampleLot);
  // Two requests for three calls: the third is answered from what the first one fetched, and the
  // neighbour didn't get the series of the first lot.
  expect(services.requests.map(({ name }) => name)).toEqual(['brazilDataCube', 'brazilDataCube']);
});

/*
 * Exercises the account and alert modules together, from signing in and storing to querying and
 * merging alerts. The protected store runs for real on a keychain held in memory, and only the
 * log, the keychain plugin and the platform check are mocked. Requests go to the services that
 * startServices sets up, unless a test stubs fetch for an answer of its own. Accounts are kept per
 * user scope and outlive a test, so the current scope's account is removed after each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logClientError } from '../../platform/logs/errorLog';
import { setUserScope } from '../../platform/store/userScope';
import { buildMonitorSources } from '../check/monitorSources';
import { geometryBbox, type WatchedFarm } from '../farmRecords';
import { exampleLot, startServices } from '../services.testkit';
import { connectMapbiomasAccount, loadMapbiomasAccount, saveMapbiomasAccount } from './mapbiomasAccount';
import { fetchDeforestationAlerts, looksLikeCarCode } from './mapbiomasAlerts';

vi.mock('../../platform/logs/errorLog');
/** The phone's keychain. */
const keychain = vi.hoisted(() => {
  const secrets = new Map<string, string>();
  return {
    get: async (name: string) => secrets.get(name) ?? null,
    set: async (name: string, text: string) => void secrets.set(name, text),
    remove: vi.fn(async (name: string) => secrets.delete(name)),
  };
});
vi.mock('@aparajita/capacitor-secure-storage', () => ({ SecureStorage: keychain }));
vi.mock('../../platform/native', () => ({ isNativeApp: () => true }));

let services: ReturnType<typeof startServices>;
beforeEach(() => {
  services = startServices();
});
afterEach(async () => {
  vi.unstubAllGlobals();
  await saveMapbiomasAccount(null);
});

const bbox = geometryBbox(exampleLot)!;
const farm = { codigo: '', bbox } as WatchedFarm;

test('without an account nobody is asked; with one the alerts come with their pictures', async () => {
  const { fetchDeter } = buildMonitorSources();
  expect(await fetchDeter!(farm)).toBeUndefined();
  expect(services.requests).toEqual([]);
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' });
  services.edition = 2;
  expect(await fetchDeter!(farm)).toMatchObject({
    alerts: expect.arrayContaining([
      expect.objectContaining({ areaHa: 7.42, imagemAntes: expect.any(String) }),
    ]),
  });
  // The sign-in precedes the alert queries, so the last request is always an alert query, however
  // many requests came before it.
  const askedFor = () => JSON.parse(services.requests.at(-1)?.body ?? '').variables;
  expect(askedFor().bb).toEqual([-2.47, -48.5, -2.45, -48.48]);
  await fetchDeter!({ ...farm, codigo: 'PA-1501782-00AA11BB22CC33DD44EE55FF66AA77BB' });
  expect(askedFor().codes).toEqual(['PA-1501782-00AA11BB22CC33DD44EE55FF66AA77BB']);
});

test('only a login that the service takes is connected', async () => {
  const connect = (senha: string) => connectMapbiomasAccount({ email: 'ana@exemplo.br', senha });
  expect(await connect('errada')).toBe('refused');
  services.failing = ['mapbiomas'];
  expect(await connect('x1')).toBe('failed');
  // Checked after both failures: neither the refused nor the unanswered try may leave an account
  // behind.
  expect(await loadMapbiomasAccount()).toBeNull();
  services.failing = [];
  expect(await connect('x1')).toBe('connected');
  expect(await loadMapbiomasAccount()).toEqual({ email: 'ana@exemplo.br', senha: 'x1' });
});

test('a sign-in that nobody answers ends when the user cancels, and connects nothing later', async () => {
  const cancel = new AbortController();
  // This fetch settles only through its signal, so the test would hang if the caller's cancel
  // didn't reach the request through limitTime.
  vi.stubGlobal(
    'fetch',
    (_: string, { signal }: RequestInit) =>
      new Promise((_answer, fail) => signal!.addEventListener('abort', () => fail(signal!.reason))),
  );
  const answer = connectMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' }, cancel.signal);
  // Everything down to fetch runs before the first await, so the abort listener is already in
  // place here.
  cancel.abort();
  expect(await answer).toBe('canceled');
  expect(await loadMapbiomasAccount()).toBeNull();
});

// Each case fails at a different step: unreadable JSON, data without signIn, a complaint whose
// words match ownTrouble, and status 429. The last is thrown before the body is read; with status
// 200, "Slow down" would count as a refused login. Taking any of these for a refusal would tell
// the user that a good password is wrong.
test.each([
  ['a login page', '<html>Entrar</html>', 200],
  ['something else', '{"data":{}}', 200],
  ['its own trouble', '{"errors":[{"message":"Internal server error"}]}', 200],
  ['too many questions', '{"errors":[{"message":"Slow down"}]}', 429],
])('a service that answers %s refuses no login', async (_, body, status) => {
  vi.stubGlobal('fetch', async () => new Response(body, { status }));
  expect(await connectMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' })).toBe('failed');
});

test('a login that has ended is noted until the service takes it again', async () => {
  // Saving doesn't ask the service, so a wrong password can be stored here as if it had stopped
  // working later.
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'errada' });
  expect(await fetchDeforestationAlerts({ bbox })).toBe('login-refused');
  expect(await loadMapbiomasAccount()).toMatchObject({ isRefused: true });
  // The mark doesn't keep the account from being tried: fetching signs in anyway, and success
  // writes the account back without it.
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1', isRefused: true });
  expect(await fetchDeforestationAlerts({ bbox })).toMatchObject({ alerts: expect.any(Array) });
  expect((await loadMapbiomasAccount())!.isRefused).toBeUndefined();
});

test('an account that the phone does not give up stays connected', async () => {
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' });
  // Rejects just the next removal; the second one below works again and shows that a failed
  // removal can be repeated.
  keychain.remove.mockRejectedValueOnce(new Error('keychain locked'));
  expect(await saveMapbiomasAccount(null)).toBe(false);
  expect(await loadMapbiomasAccount()).toMatchObject({ email: 'ana@exemplo.br' });
  expect(await saveMapbiomasAccount(null)).toBe(true);
  expect(await loadMapbiomasAccount()).toBeNull();
});

test('who signs in next has no account of his own yet, and the first finds his again', async () => {
  setUserScope('ana');
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' });
  setUserScope('bia');
  expect(await loadMapbiomasAccount()).toBeNull();
  // Ending on 'ana' also lets the cleanup after the test find the account saved here, since it
  // removes that of the current scope only.
  setUserScope('ana');
  expect(await loadMapbiomasAccount()).toMatchObject({ email: 'ana@exemplo.br' });
});

test('nothing that the service says reaches the log: it may repeat login and token', async () => {
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'segredo' });
  let calls = 0;
  // The first call is the sign-in and gets a token; the second is the alert query. A complaint
  // there isn't a refused login, so the result is null and the account gets no refusal mark.
  vi.stubGlobal('fetch', async () => {
    calls += 1;
    return Response.json(
      calls === 1
        ? { data: { signIn: { token: 'TOK-123' } } }
        : { errors: [{ message: 'Invalid session Bearer TOK-123 of ana@exemplo.br, segredo' }] },
    );
  });
  // The mock still holds the calls of earlier tests, which would break the count of exactly one.
  vi.mocked(logClientError).mockClear();
  expect(await fetchDeforestationAlerts({ bbox })).toBeNull();
  expect(logClientError).toHaveBeenCalledExactlyOnceWith('mapbiomas: alertas falharam (pedido recusado)');
});

// The period halves from 365 days until fewer than 50 alerts come. With 70 in 350 days, 365 gives
// the 50 oldest, 350 to 105 days old; 182 gives the 36 from 180 days on, and that ends it. With
// 200 in 100 days it goes down to 22 days, which gives 44. Alerts 46 to 66 days old are then in no
// answer, so only the last month is expected whole.
test.each([
  [70, 350],
  [70, 88],
  [200, 100],
])(
  'of %i alerts in %i days none of the last month is missed, though 50 come at once',
  async (count, days) => {
    await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' });
    const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10);
    // Codes start at 0, which must count as a code: only a missing or empty one drops the alert.
    const oldestFirst = Array.from({ length: count }, (_, i) => ({
      alertCode: i,
      publishedAt: daysAgo(Math.round((days * (count - i)) / count)),
    }));
    // Answers sign-in and alert queries alike. A sign-in sends no startDate, so its comparison is
    // false throughout and its collection empty, which nobody reads.
    vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
      const { startDate, limit } = JSON.parse(String(body)).variables;
      // ISO days compare correctly as text. Cutting after the filter keeps the oldest of the
      // period, the hardest case for the caller.
      const collection = oldestFirst.filter(({ publishedAt }) => publishedAt >= startDate).slice(0, limit);
      return Response.json({ data: { signIn: { token: 't' }, alerts: { collection } } });
    });
    const answer = await fetchDeforestationAlerts({ bbox });
    const ids = (answer as { alerts: { id: string }[] }).alerts.map(({ id }) => id);
    const ofLastMonth = oldestFirst.filter(({ publishedAt }) => publishedAt >= daysAgo(30));
    expect(ids).toEqual(expect.arrayContaining(ofLastMonth.map(({ alertCode }) => String(alertCode))));
    // Periods overlap, so the same alert comes more than once; merging by id must leave one of
    // each.
    expect(new Set(ids).size).toBe(ids.length);
  },
);

// The third case has a collection, but its one alert has no code and is dropped. Nothing readable
// out of something received must give null, as an empty list would tell the user that there was no
// clearing.
test.each([[null], [{ collection: null }], [{ collection: [{ areaHa: 3 }] }]])(
  'alerts that read %j are no answer',
  async (alerts) => {
    await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' });
    vi.stubGlobal('fetch', async () => Response.json({ data: { signIn: { token: 't' }, alerts } }));
    expect(await fetchDeforestationAlerts({ bbox })).toBeNull();
  },
);

// The last case fails on its letters: X, Y and Z aren't hex digits. The second has the seven
// digits but no state letters before them.
test.each([
  ['pa-1501782-00aa11', true],
  ['1501782', false],
  ['PA-1501782-XYZ111', false],
])('%s is a CAR code: %s', (code, isOne) => {
  expect(looksLikeCarCode(code)).toBe(isOne);
});

/*
 * Runs alert fetching from a saved account to the parsed alerts, with the error log mocked and the
 * protected store replaced by a map in memory. A test that expects requests saves an account
 * first, because without one no request goes out. The map outlives each test, so the account is
 * removed after every one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logClientError } from '../platform/errorLog';
import { geometryBbox } from './farmGeometry';
import { fetchDeforestationAlerts, looksLikeCarCode, saveMapbiomasAccount } from './mapbiomas';
import { buildMonitorSources } from './monitorSources';
import { exampleLot, startServices } from './testServices';
import type { WatchedFarm } from './watchlist';

vi.mock('../platform/errorLog');
vi.mock('../platform/protectedStore', () => {
  const secrets = new Map<string, string>();
  return {
    readSecret: async (name: string) => secrets.get(name),
    // Map.set returns the map itself, so Boolean turns it into true: this store accepts whatever
    // is written.
    writeSecret: async (name: string, text: string) => Boolean(secrets.set(name, text)),
    removeSecret: async (name: string) => void secrets.delete(name),
  };
});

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
  const { alerts } = (await fetchDeter!(farm))!;
  expect(alerts.at(-1)).toMatchObject({ areaHa: 7.42, imagemAntes: expect.any(String) });
  // Each fetch signs in first and then asks for alerts, so 0 and 2 are sign-ins, and 1 and 3 are
  // alert queries. The box goes out as south, west, north, east.
  expect(JSON.parse(services.requests[1]!.body).variables.bb).toEqual([-2.47, -48.5, -2.45, -48.48]);
  await fetchDeter!({ ...farm, codigo: 'PA-1501782-00AA11BB22CC33DD44EE55FF66AA77BB' });
  expect(JSON.parse(services.requests[3]!.body).variables.codes).toEqual([
    'PA-1501782-00AA11BB22CC33DD44EE55FF66AA77BB',
  ]);
});

test('a complaint is logged without the e-mail and password that it repeats', async () => {
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'se$nha(1' });
  vi.stubGlobal('fetch', async () =>
    Response.json({ errors: [{ message: 'No user ANA@exemplo.br with "se$nha(1" (se%24nha(1)' }] }),
  );
  expect(await fetchDeforestationAlerts({ bbox })).toBeNull();
  expect(logClientError).toHaveBeenCalledExactlyOnceWith(
    'mapbiomas: alertas falharam (No user … with "…" (…))',
  );
});

test('an answer without a list of alerts is none', async () => {
  await saveMapbiomasAccount({ email: 'ana@exemplo.br', senha: 'x1' });
  // One body answers both requests: the sign-in finds its token in it, and the alert query then
  // finds null where its collection should be.
  vi.stubGlobal('fetch', async () => Response.json({ data: { signIn: { token: 't' }, alerts: null } }));
  expect(await fetchDeforestationAlerts({ bbox })).toBeNull();
});

// Two letters, seven digits and six hex digits are enough, in either case; what follows them isn't
// checked.
test.each([
  ['pa-1501782-00aa11', true],
  ['1501782', false],
  ['PA-1501782-XYZ111', false],
])('%s is a CAR code: %s', (code, isOne) => {
  expect(looksLikeCarCode(code)).toBe(isOne);
});

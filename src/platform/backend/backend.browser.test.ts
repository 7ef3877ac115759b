/*
 * Checks that the client is created only after the store is restored, so that it reads the renewed
 * session and sends no renewal with the old one. The test holds `restored` open, lets getBackend
 * run up to that wait, swaps the stored session and only then lets it go on.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { settings } from '../settings';
import { getBackend } from './backend';

const { promise: restored, resolve: restore } = Promise.withResolvers<void>();
vi.mock('../store/restoreWrites', async (load) => ({
  ...(await load<object>()),
  whenRestored: () => restored,
}));

test('after a flat battery the client asks for nothing with a session that was renewed since', async () => {
  const key = `sb-${new URL(settings.backendUrl, location.href).hostname.split('.')[0]}-auth-token`;
  const store = (refreshToken: string, endsInS: number) => {
    const endsAt = Math.round(Date.now() / 1000) + endsInS;
    const token = { access_token: 'a', token_type: 'bearer', expires_in: 3600, expires_at: endsAt };
    localStorage.setItem(key, JSON.stringify({ ...token, refresh_token: refreshToken, user: { id: 'ana' } }));
  };
  const ask = vi.fn(async () => Response.json({ error_code: 'refresh_token_already_used' }, { status: 400 }));
  vi.stubGlobal('fetch', ask);
  onTestFinished(() => {
    vi.unstubAllGlobals();
    localStorage.clear();
  });
  // Loaded beforehand so that the 100 ms below need not cover loading the library. A client
  // created too early would find the session that ended two hours ago, and ask.
  await import('@supabase/supabase-js');
  store('old', -7200);
  const loading = getBackend()!;
  await new Promise((resolve) => setTimeout(resolve, 100));
  store('renewed', 3600);
  restore();
  const { data } = await (await loading).auth.getSession();
  expect(data.session?.refresh_token).toBe('renewed');
  expect(ask).not.toHaveBeenCalled();
});

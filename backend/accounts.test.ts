/*
 * Runs the account routes end to end: one backend is started for all tests, and both the program's
 * own operations and bare clients talk to it over HTTP. Since they share its database, the tests
 * that sign up use addresses of their own, and a mailed link is read with `lastLink` right after
 * the request that caused it. `startDevice` loads the program's modules anew, so that one test can
 * play several devices. The restart test replaces the shared backend, and what runs after it uses
 * the new one.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { onlyRow, openDatabase } from './database.ts';
import { startTestBackend, type TestBackend } from './startTestBackend.testkit.ts';
import { signToken } from './tokens.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
}, 60_000);
// Reads the variable only when it runs, so it closes the backend that the restart test put there.
afterAll(() => backend.close());

/** The program's own account operations, as on a device that was just started. */
async function startDevice() {
  // Without this the imports below would give the modules of the device before, and two devices
  // would share one client and its session.
  vi.resetModules();
  // Set before the imports, since a module may read its environment while it loads.
  vi.stubEnv('VITE_BACKEND_URL', backend.url);
  vi.stubEnv('VITE_SITE_URL', `${backend.origin}/`);
  const operations = {
    ...(await import('../src/account/accountOperations')),
    ...(await import('../src/account/profile/saveUserProfile')),
    ...(await import('../src/account/authSession')),
    ...(await import('../src/account/profile/userProfile')),
  };
  // Comes from the same fresh modules as the operations, so a session set on this client counts
  // for them too.
  const { getBackend } = await import('../src/platform/backend/backend');
  const client = await getBackend();
  if (!client) throw new Error('The build has no backend.');
  return { ...operations, client };
}

/** What a browser finds in its address after following a mailed link. */
async function followLink(link: string) {
  // `manual` gives the redirect itself; a followed one would end at the site, without the
  // `location` header that is read here.
  const response = await fetch(link, { redirect: 'manual' });
  const [address, fragment] = (response.headers.get('location') ?? '').split('#');
  return { address, answer: Object.fromEntries(new URLSearchParams(fragment)) };
}

test('an account is created, signed in to, described and left', async () => {
  const phone = await startDevice();
  // The e-mail ends up trimmed and in lower case, but the leading space belongs to the password:
  // further down `sete 7` is refused and ` sete 7` accepted.
  const credentials = { name: ' Ana Lúcia ', email: ' Ana@Topografia.example ', password: ' sete 7' };
  expect(await phone.signUpWithEmail(credentials)).toMatchObject({ ok: true, hasSession: true });
  expect(await phone.fetchCurrentUser()).toMatchObject({ email: 'ana@topografia.example' });
  const profile = { name: 'Ana', company: 'Topo Sul', phone: '', role: '', city: 'Jataí', uf: 'GO' };
  expect(await phone.saveUserProfile(profile)).toMatchObject({ ok: true });

  // The phone's functions keep the modules they came from, so both devices go on side by side.
  const tablet = await startDevice();
  expect(await tablet.signUpWithEmail(credentials)).toMatchObject({
    ok: false,
    message: 'Este e-mail já está cadastrado. Faça login ou recupere a senha.',
  });
  expect(await tablet.signInWithEmail('ana@topografia.example', 'sete 7')).toMatchObject({
    ok: false,
    message: 'E-mail ou senha incorretos. Verifique e tente novamente.',
  });
  expect(await tablet.signInWithEmail('ana@topografia.example', ' sete 7')).toMatchObject({ ok: true });
  // Read on another device than the one that saved it, so the profile must have come through the
  // server.
  expect(await tablet.fetchUserProfile()).toEqual(profile);

  await tablet.signOutUser();
  expect(await tablet.fetchCurrentUser()).toBeNull();
  // Signing out on one device must leave the session of the other in place.
  expect(await phone.fetchCurrentUser()).not.toBeNull();
});

test('the database refuses a profile as long as a book, and stays open to one that it has', async () => {
  // Long enough to be refused as a profile, yet the answer is still `too long` and not the 413
  // that a body of 300,000 letters gets in the last test.
  const book = 'x'.repeat(190_000);
  await expect(backend.signUp('livro@x.example', { full_name: book })).rejects.toThrow('too long');
  const { client } = await backend.signUp('conto@x.example', { full_name: 'Conto' });
  const { error } = await client.auth.updateUser({ data: { city: book } });
  expect(error?.message).toContain('too long');
  expect((await client.auth.updateUser({ data: { city: 'Jataí' } })).error).toBeNull();
});

test('a reset link works once and shuts the other devices out', async () => {
  // This client keeps the session from the sign-up, which the new password has to end.
  const { client: stolen } = await backend.signUp('rui@x.example');
  const phone = await startDevice();
  const answer = await phone.requestPasswordReset('rui@x.example');
  const link = backend.lastLink();
  // An unknown address gets the same answer but no mail, so the last link is still the one for the
  // known account.
  expect(await phone.requestPasswordReset('ninguem@x.example')).toEqual(answer);
  expect(backend.lastLink()).toBe(link);

  const followed = await followLink(link);
  expect(followed).toMatchObject({ address: phone.passwordResetUrl, answer: { type: 'recovery' } });
  const { access_token = '', refresh_token = '' } = followed.answer;
  // Takes over the session from the fragment: the phone is now signed in without having known a
  // password.
  await phone.client.auth.setSession({ access_token, refresh_token });
  // The refusal doesn't use up the session, so the next try succeeds with it.
  expect(await phone.updatePassword('curta')).toMatchObject({ ok: false });
  expect(await phone.updatePassword('uma frase longa')).toMatchObject({ ok: true });
  expect(await phone.signInWithEmail('rui@x.example', 'uma frase longa')).toMatchObject({ ok: true });
  expect((await stolen.auth.refreshSession()).error).not.toBeNull();

  // Following the link deleted its token, so a second visit finds none and brings an error instead
  // of a session.
  expect((await followLink(link)).answer).toMatchObject({ error_code: 'otp_expired' });
  await phone.signOutUser();
  expect(await phone.updatePassword('outra frase longa')).toMatchObject({ ok: false, isLinkRefused: true });
});

test('a mailed link never carries its session to a foreign address', async () => {
  const { client } = await backend.signUp('eva@x.example');
  // The last address begins with the site's origin as text, but what stands before the `@` is only
  // user information and its host is `evil.example`. Comparing prefixes would accept it; comparing
  // parsed origins doesn't.
  for (const redirectTo of [
    'https://evil.example/',
    'javascript:alert(1)',
    `${backend.origin}@evil.example/`,
  ]) {
    await client.auth.resetPasswordForEmail('eva@x.example', { redirectTo });
    expect((await followLink(backend.lastLink())).address).toBe(`${backend.origin}/`);
  }
});

test('tokens that are expired, forged or of an ended session open nothing', async () => {
  const { client, id } = await backend.signUp('leo@x.example');
  // With the server's own key the test can sign claims itself, so that a refused token differs
  // from a good one in one chosen point.
  const secret = readFileSync(join(backend.dataDir, 'token-secret'));
  const session = (await client.auth.getSession()).data.session;
  const now = Math.floor(Date.now() / 1000);
  const claims = { sub: id, role: 'authenticated' as const, exp: now + 600 };
  const [, body] = signToken(secret, claims).split('.');
  // The header of a token that says it has no signature. It is joined to a valid body and an empty
  // third part.
  const unsigned = Buffer.from('{"alg":"none","typ":"JWT"}').toString('base64url');

  // Gives the statuses in the order of the calls: the data route first, then the account route.
  const status = async (token: string) => {
    const headers = { authorization: `Bearer ${token}`, apikey: 'k' };
    const calls = [
      fetch(`${backend.url}/rest/v1/rpc/list_user_projects_rpc`, { method: 'POST', headers, body: '{}' }),
      fetch(`${backend.url}/auth/v1/user`, { headers }),
    ];
    return (await Promise.all(calls)).map((response) => response.status);
  };
  expect(await status(session?.access_token ?? '')).toEqual([200, 200]);
  // One second past its end is enough for a refusal.
  expect(await status(signToken(secret, { ...claims, exp: now - 1 }))).toEqual([401, 401]);
  expect(await status(signToken(Buffer.from('guess'), claims))).toEqual([401, 401]);
  expect(await status(`${unsigned}.${body}.`)).toEqual([401, 401]);
  expect(await status('k')).toEqual([401, 401]);
  await client.auth.signOut({ scope: 'local' });
  // The token is still signed and unexpired, but its session has ended, which the account route
  // answers with 403 instead of 401.
  expect((await status(session?.access_token ?? ''))[1]).toBe(403);
});

test('guessing a password ends after ten tries', async () => {
  await backend.signUp('ivo@x.example');
  const client = backend.connect();
  const guess = (password: string) => client.auth.signInWithPassword({ email: 'ivo@x.example', password });
  // All are sent at once. The limit counts a guess before it checks the password, so overlapping
  // guesses count too: of 12, ten are checked and two get 429.
  const guesses = await Promise.all(Array.from({ length: 12 }, (_, index) => guess(`chute ${index}`)));
  expect(guesses.filter(({ error }) => error?.status === 429)).toHaveLength(2);
  // Even the right password is refused now, because the count is looked at before the password.
  expect((await guess('senha segura 1')).error?.status).toBe(429);
});

test('a device reckons the end of its session by its own clock', async () => {
  const { client } = await backend.signUp('gil@x.example');
  const phone = await startDevice();
  const hour = 3600_000;
  // Only `Date` is moved, a day ahead; timers stay real for the requests below.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * hour });
  try {
    await phone.signInWithEmail('gil@x.example', 'senha segura 1');
    const { session } = (await phone.client.auth.getSession()).data;
    // `expires_at` is in seconds. For a session of one hour, an end reckoned by a clock a day
    // behind would lie 23 hours in the past here.
    expect(Number(session?.expires_at) * 1000 - Date.now()).toBeGreaterThan(0.9 * hour);
  } finally {
    // Also after a failure, or the later tests would run with the wrong date.
    vi.useRealTimers();
  }
  await client.auth.signOut({ scope: 'local' });
});

test('a restarted backend knows its accounts and keeps their secrets hashed', async () => {
  const { client } = await backend.signUp('bia@x.example');
  const first = (await client.auth.getSession()).data.session?.refresh_token ?? '';
  // Each refresh uses a new client, so only the token passed in decides the answer.
  const refresh = (token: string) => backend.connect().auth.refreshSession({ refresh_token: token });
  const next = (await refresh(first)).data.session?.refresh_token ?? '';
  // The answer to a refresh can be lost on the way: the same token gets another one.
  const last = (await refresh(first)).data.session?.refresh_token ?? '';
  expect(new Set([first, next, last]).size).toBe(3);
  expect((await refresh(last)).error).toBeNull();
  const { dataDir } = backend;
  // The folder stays locked while its server runs, so the test opens the database itself only
  // after the close.
  await expect(startTestBackend(dataDir)).rejects.toThrow('Another running server');
  await backend.close({ keepData: true });

  const database = await openDatabase(join(dataDir, 'database'));
  const { text: secrets } = onlyRow(
    await database.query<{ text: string }>(
      `select string_agg(u::text || t::text, ' ') as text from auth.users u, auth.refresh_tokens t`,
    ),
  );
  // Shows that the text really holds the stored rows, without which the next check would prove
  // nothing.
  expect(secrets).toContain('scrypt$');
  expect(secrets).not.toMatch(new RegExp(`senha segura 1|${first}|${next}`));
  // Lists the ordinary tables that lack row level security or on which one of the roles holds a
  // right. With several rights named, `has_table_privilege` is true as soon as one is held.
  const { rows: open } = await database.query(`
    select relname from pg_class, unnest(array['anon', 'authenticated']) role
    where relnamespace = 'public'::regnamespace and relkind = 'r' and (
      not relrowsecurity or has_table_privilege(role, oid, 'select, insert, update, delete, truncate')
    )`);
  expect(open).toEqual([]);
  // Ages the used tokens by a minute: a repeated refresh was answered right after the first use,
  // but must be refused later. The renamed entries have to be recognized at the next start, or
  // their files would run twice.
  await database.exec(`
    update auth.refresh_tokens set used_at = used_at - interval '1 minute';
    -- As a former version left its data.
    update local_server.applied_files set name = replace(name, 'localOnly', 'hosted');
  `);
  await database.close();

  backend = await startTestBackend(dataDir, { needsConfirmation: true });
  // Somebody else went on with the session meanwhile: neither of the two keeps it.
  expect((await refresh(first)).error).not.toBeNull();
  // This token was not used before. It fails because the late reuse of `first` ended the session
  // of both, so the order of these two checks matters.
  expect((await refresh(next)).error).not.toBeNull();

  const phone = await startDevice();
  // Confirmed when it was created, under the former setting, so the account needs no link now.
  expect(await phone.signInWithEmail('bia@x.example', 'senha segura 1')).toMatchObject({ ok: true });
  const request = { name: 'Caio', email: 'caio@x.example', password: 'senha segura 2' };
  expect(await phone.signUpWithEmail(request)).toMatchObject({ ok: true, hasSession: false });
  expect(await phone.signInWithEmail(request.email, request.password)).toMatchObject({
    message: 'Confirme seu e-mail antes de entrar — verifique sua caixa de entrada.',
  });
  // The address is Caio's, whoever signed up with it first.
  const own = { ...request, password: 'senha do Caio' };
  expect(await phone.signUpWithEmail(own)).toMatchObject({ ok: true, hasSession: false });
  // The second sign-up replaced the first one's link, and this one carries the second password to
  // the account.
  await followLink(backend.lastLink());
  expect(await phone.signInWithEmail(request.email, request.password)).toMatchObject({ ok: false });
  expect(await phone.signInWithEmail(own.email, own.password)).toMatchObject({ ok: true });
}, 60_000);

test('requests made to upset the server are refused, and the next one is served', async () => {
  const send = async (path: string, body: string) =>
    (await fetch(`${backend.url}${path}`, { method: 'POST', headers: { apikey: 'k' }, body })).status;
  const rpc = '/rest/v1/rpc/log_client_error';
  // Valid JSON of 240,006 bytes, but nested 120,000 deep.
  expect(await send(rpc, `{"p":${'['.repeat(120_000)}${']'.repeat(120_000)}}`)).toBe(400);
  // The other function is named only in the query, which doesn't keep 300,002 bytes from being too
  // large.
  expect(await send(`${rpc}?/rpc/upsert_user_project_rpc`, `"${'x'.repeat(300_000)}"`)).toBe(413);
  // Half of a surrogate pair. `JSON.stringify` writes it as an escape, so it reaches the server
  // intact and appears only when the body is parsed.
  const half = JSON.stringify({ email: 'a\ud800@x.example', password: 'senha segura 1' });
  expect(await send('/auth/v1/signup', half)).toBe(400);
  // PostgreSQL can't store the character zero in text or `jsonb`, not even in a key.
  const odd = { email: 'a@x.example', password: 'senha segura 1', data: { 'a\0': 1 } };
  expect(await send('/auth/v1/signup', JSON.stringify(odd))).toBe(400);
  expect(await send('/auth/v1/recover', '{"email":"a\\u0000@x.example"}')).toBe(400);
  expect((await fetch(`${backend.url}/auth/v1/verify?token=x&type=%00`)).status).toBe(400);
  expect(await send('/auth/v1/recover', '{"email":"ninguem@x.example"}')).toBe(200);
});

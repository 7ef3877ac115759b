import type { SupabaseClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestBackend, type TestBackend } from './startTestBackend.testkit.ts';

let backend: TestBackend;
let admin: SupabaseClient;
beforeAll(async () => {
  backend = await startTestBackend(undefined, { adminEmail: 'Dona@x.example' });
  // The link that the server prints is the only way into the administrator's account.
  await expect(backend.signUp('dona@x.example')).rejects.toThrow('already registered');
  const response = await fetch(backend.lastLink(), { redirect: 'manual' });
  const answer = new URLSearchParams(response.headers.get('location')?.split('#')[1]);
  admin = backend.connect();
  await admin.auth.setSession({
    access_token: answer.get('access_token') ?? '',
    refresh_token: answer.get('refresh_token') ?? '',
  });
}, 60_000);
afterAll(() => backend.close());

async function call(client: SupabaseClient, procedure: string, args?: object) {
  const { data, error } = await client.rpc(procedure, args);
  if (error) throw new Error(error.code);
  return data;
}

function save(client: SupabaseClient, id: string, data: object, revision: number | null) {
  return call(client, 'upsert_user_project_rpc', {
    p_client_project_id: id,
    p_name: 'Fazenda São João',
    p_data: data,
    p_schema_version: 1,
    p_expected_revision: revision,
  });
}

function remove(client: SupabaseClient, id: string, revision: number | null) {
  return call(client, 'delete_user_project_rpc', { p_client_project_id: id, p_expected_revision: revision });
}

test('a project moves from revision to revision and a stale device gets the version it missed', async () => {
  const { client } = await backend.signUp('ana@x.example');
  const data = { schemaVersion: 1, project: { e: 779338.5390000001, text: 'Confrontação; "aspas" \\ 🌎' } };
  expect(await save(client, 'p1', data, null)).toMatchObject({ status: 'success', revision: 1 });
  expect(await save(client, 'p1', { schemaVersion: 1 }, 1)).toMatchObject({ status: 'success', revision: 2 });
  expect(await save(client, 'p1', data, 1)).toMatchObject({
    status: 'conflict',
    client_project_id: 'p1',
    revision: 2,
    data: { schemaVersion: 1 },
  });
  expect(await save(client, 'p1', data, 2)).toMatchObject({ status: 'success', revision: 3 });
  // Sent again because the answer was lost, and sent by a device that knows nothing of the row.
  expect(await save(client, 'p1', data, null)).toMatchObject({ status: 'success', revision: 3 });
  expect(await save(client, 'p1', {}, null)).toMatchObject({ status: 'conflict', revision: 3, data });

  expect(await remove(client, 'p1', 2)).toMatchObject({ status: 'conflict', revision: 3, data });
  expect(await remove(client, 'p1', 3)).toMatchObject({ status: 'deleted', revision: 4 });
  expect(await remove(client, 'p1', 3)).toMatchObject({ status: 'deleted', revision: 4 });
  expect(await remove(client, 'p2', null)).toMatchObject({ status: 'not_found' });
  // Who had it hears of it, whoever never did doesn't, and nothing of what it held is left.
  for (const args of [undefined, { p_known_revisions: { p1: 3 } }, { p_known_revisions: { p1: 0 } }]) {
    expect(await call(client, 'list_user_projects_rpc', args)).toMatchObject([
      { client_project_id: 'p1', name: '', revision: 4, deleted_at: expect.any(String), data: null },
    ]);
  }
  expect(await call(client, 'list_user_projects_rpc', { p_known_revisions: {} })).toEqual([]);
  expect(await save(client, 'p1', data, 3)).toMatchObject({ status: 'conflict' });
  expect(await save(client, 'p1', data, null)).toMatchObject({ status: 'success', deleted_at: null });
  const list = (revision: number) =>
    call(client, 'list_user_projects_rpc', { p_known_revisions: { p1: revision } });
  expect(await list(5)).toMatchObject([{ revision: 5, data: null }]);
  expect(await list(3)).toMatchObject([{ revision: 5, data }]);
});

test('a list of projects arrives whole, however many there are', async () => {
  const { client } = await backend.signUp('loteador@x.example');
  for (let done = 0; done < 1050; done += 50) {
    await Promise.all(
      Array.from({ length: 50 }, (_, index) => save(client, `lote ${done + index}`, {}, null)),
    );
  }
  expect(await call(client, 'list_user_projects_rpc', { p_known_revisions: {} })).toHaveLength(1050);
}, 60_000);

test('nobody reaches the projects of another user', async () => {
  const { client: owner } = await backend.signUp('dono@x.example');
  const { client: other } = await backend.signUp('outro@x.example');
  await save(owner, 'shared id', { of: 'owner' }, null);
  expect(await call(other, 'list_user_projects_rpc')).toEqual([]);
  expect(await remove(other, 'shared id', null)).toMatchObject({ status: 'not_found' });
  expect(await save(other, 'shared id', { of: 'other' }, 1)).toMatchObject({
    status: 'success',
    revision: 1,
  });
  expect(await call(owner, 'list_user_projects_rpc')).toMatchObject([{ revision: 1, data: { of: 'owner' } }]);

  const nobody = backend.connect();
  await expect(call(nobody, 'list_user_projects_rpc')).rejects.toThrow('42501');
  await expect(save(nobody, 'shared id', {}, null)).rejects.toThrow('42501');
  await expect(remove(nobody, 'shared id', null)).rejects.toThrow('42501');
});

const adminCalls: [string, object?][] = [
  ['admin_overview'],
  ['admin_list_accounts', { search_text: null }],
  ['admin_set_account_blocked', { p_user: crypto.randomUUID(), p_blocked: true, p_reason: null }],
  ['admin_delete_account', { target_user_id: crypto.randomUUID() }],
  ['admin_list_client_errors', { search_text: null, limit_count: 100 }],
  ['admin_tool_usage_overview', { p_days: 30 }],
  ['admin_tool_usage_summary', { p_days: 30, search_text: null, limit_count: 120 }],
  ['admin_tool_usage_users', { p_days: 30, p_tool_id: null, search_text: null, limit_count: 80 }],
  ['admin_tool_usage_daily', { p_days: 30, p_tool_id: null, limit_count: 120 }],
];

test('administration is refused to everybody else', async () => {
  const { client } = await backend.signUp('curioso@x.example', { role: 'admin', is_admin: 'true' });
  expect(await call(client, 'is_admin')).toBe(false);
  expect(await call(admin, 'is_admin')).toBe(true);
  for (const [procedure, args] of adminCalls) {
    await expect(call(client, procedure, args), procedure).rejects.toThrow('42501');
    await expect(call(backend.connect(), procedure, args), procedure).rejects.toThrow('42501');
  }
  // Neither what the procedures use themselves nor what does not exist can be called.
  await expect(call(client, 'require_admin')).rejects.toThrow('PGRST202');
  await expect(call(admin, 'admin_overview', { unknown: 1 })).rejects.toThrow('PGRST202');
});

test('an administrator finds, blocks and deletes accounts', async () => {
  const profile = { full_name: 'João Conceição', city: 'Goiânia', uf: 'GO' };
  const { client, id } = await backend.signUp('joao@x.example', profile);
  await save(client, 'p', {}, null);
  await call(client, 'log_tool_usage_event', { p_area: 'cad', p_tool_id: 'trim' });
  expect(await call(client, 'my_account_status')).toEqual([{ blocked: false, blocked_reason: null }]);

  const find = (text: string) => call(admin, 'admin_list_accounts', { search_text: text });
  expect(await find('joao conceicao')).toMatchObject([
    { ...profile, user_id: id, email: 'joao@x.example', blocked: false, last_ip_masked: '127.0.x.x' },
  ]);
  expect(await find('%')).toEqual([]);

  const block = (user: string, blocked: boolean) =>
    call(admin, 'admin_set_account_blocked', { p_user: user, p_blocked: blocked, p_reason: 'Fatura' });
  await block(id, true);
  expect(await call(client, 'my_account_status')).toEqual([{ blocked: true, blocked_reason: 'Fatura' }]);
  await block(id, false);
  expect(await call(client, 'my_account_status')).toEqual([{ blocked: false, blocked_reason: null }]);
  await expect(block(crypto.randomUUID(), true)).rejects.toThrow();

  const { total_users: before } = await call(admin, 'admin_overview');
  const erase = (user: string) => call(admin, 'admin_delete_account', { target_user_id: user });
  const { data } = await admin.auth.getUser();
  expect(await erase(data.user?.id ?? '')).toEqual({ ok: false, reason: 'cannot_delete_self' });
  expect(await erase(id)).toEqual({ ok: true });
  expect(await erase(id)).toEqual({ ok: false, reason: 'not_found' });
  expect(await call(admin, 'admin_overview')).toEqual({ total_users: before - 1 });
  expect((await client.auth.refreshSession()).error).not.toBeNull();
  // The old access token is still within its hour, yet brings nothing back.
  await expect(save(client, 'p', {}, null)).rejects.toThrow();
});

test('devices report errors and use, within limits', async () => {
  const { client } = await backend.signUp('uso@x.example', { full_name: 'Uma Só' });
  const long = 'é'.repeat(9000);
  await call(backend.connect(), 'log_client_error', {
    p_version: '2.12.3',
    p_platform: long,
    p_message: `storage: ${long}`,
    p_stack: long,
    p_trace: Array.from({ length: 50 }, () => long.slice(0, 100)),
    p_occurred_at: '2999-01-01T00:00:00.000Z',
  });
  const [error] = await call(admin, 'admin_list_client_errors', { search_text: 'STORAGE', limit_count: 5 });
  expect(error).toMatchObject({ version: '2.12.3', email: null });
  expect([error.message.length, error.stack.length, error.trace.length, error.trace[0].length]).toEqual([
    500, 4000, 30, 80,
  ]);
  expect(Date.parse(error.occurred_at)).toBeLessThan(Date.now() + 60_000);

  const use = (tool: string, at: string) =>
    call(client, 'log_tool_usage_event', {
      p_area: 'export',
      p_tool_id: tool,
      p_action: 'download',
      p_label: tool.toUpperCase(),
      p_metadata: { pages: 3, text: long },
      p_app_version: '2.12.3',
      p_platform: 'pwa',
      p_session_id: 's_1',
      p_occurred_at: at,
    });
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  for (const at of [daysAgo(1), daysAgo(2), daysAgo(40)]) await use('memorial', at);
  await use('planta', daysAgo(2));
  await expect(
    call(backend.connect(), 'log_tool_usage_event', { p_area: 'a', p_tool_id: 'b' }),
  ).rejects.toThrow('42501');

  const search = { search_text: 'uso@x', limit_count: 10 };
  expect(await call(admin, 'admin_tool_usage_summary', { p_days: 30, ...search })).toMatchObject([
    {
      area: 'export',
      tool_id: 'memorial',
      label: 'MEMORIAL',
      total_events: 2,
      unique_users: 1,
      active_days: 2,
    },
    { tool_id: 'planta', total_events: 1 },
  ]);
  expect(
    await call(admin, 'admin_tool_usage_users', { p_days: 90, p_tool_id: 'memorial', ...search }),
  ).toMatchObject([{ full_name: 'Uma Só', email: 'uso@x.example', total_events: 3 }]);
  const daily = await call(admin, 'admin_tool_usage_daily', {
    p_days: 30,
    p_tool_id: 'memorial',
    limit_count: 9,
  });
  expect(daily).toMatchObject([{ total_events: 1 }, { total_events: 1 }]);
  expect(daily[0].usage_day > daily[1].usage_day).toBe(true);
  expect(await call(admin, 'admin_tool_usage_overview', { p_days: 30 })).toMatchObject({
    unique_tools: expect.any(Number),
    last_event_at: expect.any(String),
  });
});

test('a flood of errors from strangers leaves room for those of users, and one user has no more than a share', async () => {
  const { client } = await backend.signUp('inundado@x.example');
  const stored = async (text: string) =>
    (await call(admin, 'admin_list_client_errors', { search_text: text, limit_count: 500 })).length;
  const log = (from: SupabaseClient, message: string) =>
    call(from, 'log_client_error', { p_message: message });
  const stranger = backend.connect();
  for (let done = 0; done < 520; done += 40) {
    await Promise.all(Array.from({ length: 40 }, () => log(stranger, 'enchente')));
  }
  await log(stranger, 'a mais');
  expect(await stored('a mais')).toBe(0);
  for (let count = 0; count < 60; count += 1) await log(client, 'erro de verdade');
  expect(await stored('erro de verdade')).toBe(50);
  await log((await backend.signUp('outra@x.example')).client, 'erro de outra');
  expect(await stored('erro de outra')).toBe(1);
}, 60_000);

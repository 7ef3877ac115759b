import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../src/platform/store/memoryStorage.testkit';
import { buildTestProject } from '../src/project/savedProject.testkit';
import { startTestBackend, type TestBackend } from './startTestBackend.testkit.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
}, 60_000);
afterAll(() => backend.close());

/** A device of one user: its own storage, its own run of the program, its own session. */
async function startDevice(email: string) {
  vi.resetModules();
  vi.stubEnv('VITE_BACKEND_URL', backend.url);
  const storage = new MemoryStorage({ characters: 50_000_000 });
  const use = () => vi.stubGlobal('localStorage', storage);
  use();
  const { signInWithEmail } = await import('../src/account/accountOperations');
  const { fetchCurrentUser } = await import('../src/account/authSession');
  const store = await import('../src/project/projectStore');
  const { setUserScope } = await import('../src/platform/store/userScope');
  const { syncProjects } = await import('../src/project/sync/cloudSync');
  await signInWithEmail(email, 'senha segura 1');
  const userId = (await fetchCurrentUser())?.id ?? '';
  setUserScope(userId);
  return {
    ...store,
    use,
    sync: () => {
      use();
      return syncProjects(userId);
    },
    names: () => {
      use();
      return store
        .listProjects()
        .map((project) => project.name.replace(/ — conflito .*/, ' — conflito'))
        .sort();
    },
  };
}

test('two devices that edited one project without a network both keep their work', async () => {
  await backend.signUp('ana@x.example');
  const phone = await startDevice('ana@x.example');
  phone.saveProject(buildTestProject('p', { name: 'Sede', autoName: false }));
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 1 });
  const tablet = await startDevice('ana@x.example');
  expect(await tablet.sync()).toMatchObject({ ok: true, downloaded: 1 });
  const points = tablet.loadProject('p')?.snapshot.parsedData.points;
  expect(points).toEqual(buildTestProject('p').snapshot.parsedData.points);

  tablet.saveProject(buildTestProject('p', { name: 'Do tablet', autoName: false, updatedAt: 3000 }));
  phone.use();
  phone.saveProject(buildTestProject('p', { name: 'Do telefone', autoName: false, updatedAt: 4000 }));
  expect(await tablet.sync()).toMatchObject({ ok: true, uploaded: 1 });
  expect(await phone.sync()).toMatchObject({ status: 'partial', conflicts: 1, errors: 0 });
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 0, downloaded: 0 });
  expect(await tablet.sync()).toMatchObject({ ok: true, downloaded: 2 });
  const both = ['Do tablet — conflito', 'Do telefone'];
  expect(phone.names()).toEqual(both);
  expect(tablet.names()).toEqual(both);

  tablet.deleteProject('p');
  expect(await tablet.sync()).toMatchObject({ ok: true, deleted: 1 });
  expect(await phone.sync()).toMatchObject({ ok: true, deleted: 1 });
  expect(phone.names()).toEqual(both.slice(0, 1));
});

test('two hundred projects reach another device, whatever their texts hold', async () => {
  await backend.signUp('rui@x.example');
  const phone = await startDevice('rui@x.example');
  const text = 'C:\\u0000 "aspas" \u0000 🌎 \ud83c';
  for (let index = 0; index < 200; index += 1) {
    phone.saveProject(buildTestProject(`p${index}`, { name: `${index} ${text}`, autoName: false }));
  }
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 200 });
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 0 });
  const tablet = await startDevice('rui@x.example');
  expect(await tablet.sync()).toMatchObject({ ok: true, downloaded: 200 });
  expect(tablet.loadProject('p7')?.name).toBe('7 C:\\u0000 "aspas" \ufffd 🌎 \ufffd');
}, 60_000);

/*
 * Runs the real project sync on simulated devices against a backend held in memory, and checks
 * what each side has in the end. A device is a fresh import of the program's modules with its own
 * storage; the backend keeps rows with revisions and can lose a request or its answer, or let
 * something happen while an answer is on its way. Devices share the globals of one process, so a
 * device has to be put in use before its store is touched directly. The backend is replaced before
 * each test, and the hooks that a test sets on it hold until the test resets them.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import type { SavedProject } from '../savedProject';
import { buildTestProject } from '../savedProject.testkit';

/**
 * A deleted project keeps its row: `deleted_at` is set, `data` is emptied and the revision goes on
 * counting, so that other devices can learn of the deletion.
 */
interface Row {
  id: string;
  client_project_id: string;
  name: string;
  schema_version: number;
  revision: number;
  created_at: string;
  updated_at: string;
  deleted_at: string | null;
  /**
   * Left open because tests also store the earlier bare form and a plain string here.
   */
  data: unknown;
}

/** What the procedures are asked, each a part of it. */
interface Args {
  /**
   * Revisions that the device already has, by project id. The plain call leaves this out and gets
   * all rows with their data.
   */
  p_known_revisions?: Record<string, number>;
  p_client_project_id: string;
  p_data: { project: SavedProject };
  /**
   * Null stands for a caller that knows no revision. An upload then passes only if there is no row
   * or the row holds the same data; a deletion isn't checked at all.
   */
  p_expected_revision: number | null;
}

class UnknownProcedure extends Error {}

/** The three procedures over rows in memory. */
class Cloud {
  /**
   * Keyed by `client_project_id`, not by the row's own `id`, which shows up in the ids of conflict
   * copies.
   */
  rows = new Map<string, Row>();
  /**
   * A name is noted before `cut` is asked, so inside `cut` the current call is `calls.at(-1)` and
   * the first call has number 1. Emptying the list starts the numbering again.
   */
  calls: string[] = [];
  /** Called with each call's number: "before" loses the request, "after" its answer. */
  cut: (call: number) => 'before' | 'after' | undefined = () => undefined;
  /** Runs while a request is on its way back. */
  meanwhile: (name: string) => void = () => {};
  userId = 'ana';
  /** Of a version that doesn't know what a device may tell. */
  isOld = false;
  /** Projects whose data went out with a listing. */
  sentWhole: string[] = [];

  /**
   * Stands both for an accepted upload and for work that a test lets appear from elsewhere. It
   * checks no revision, and a deleted row that is put again lives again unless `fields` says
   * otherwise.
   */
  put(project: SavedProject, fields: Partial<Row> = {}) {
    const before = this.rows.get(project.id);
    // A new row starts at 1. The revision also becomes the seconds of `updated_at`, which is built
    // in local time: revision 2 gives 09:05:02 on 24 December in whatever zone the tests run, and
    // a conflict copy's name shows that time.
    const revision = (before?.revision ?? 0) + 1;
    this.rows.set(project.id, {
      id: `row-${project.id}`,
      client_project_id: project.id,
      name: project.name,
      schema_version: 1,
      revision,
      created_at: '2026-12-01T10:00:00Z',
      updated_at: new Date(2026, 11, 24, 9, 5, revision).toISOString(),
      deleted_at: null,
      data: { schemaVersion: 1, project },
      ...fields,
    });
  }

  readonly #procedures: Record<string, (args: Args) => unknown> = {
    list_user_projects_rpc: ({ p_known_revisions: known }) => {
      if (known && this.isOld) throw new UnknownProcedure();
      // With known revisions, a deleted row is listed only to a device that still has the project
      // on its list; others have nothing to remove.
      const listed = [...this.rows.values()].filter(
        (row) => !known || !row.deleted_at || row.client_project_id in known,
      );
      return listed.map((row) => {
        // A revision that matches exactly sends the row without its data. In the plain call
        // `known` is undefined, so no row matches and each goes out as it is stored.
        const isKnown = known?.[row.client_project_id] === row.revision;
        if (!isKnown && !row.deleted_at) this.sentWhole.push(row.client_project_id);
        return isKnown ? { ...row, data: null } : row;
      });
    },
    upsert_user_project_rpc: ({ p_client_project_id: id, p_data: data, p_expected_revision: expected }) => {
      const row = this.rows.get(id);
      // The same data sent again without a revision is taken for a retry after a lost answer: it
      // succeeds and the revision stays. With no row there is nothing to equal, so the upload
      // creates one.
      const isRepeated = expected === null && JSON.stringify(row?.data) === JSON.stringify(data);
      // A refusal carries the whole row, so the caller gets the version that stands in its way. An
      // upload based on revision 1 is refused once the row is at 2, also when a deletion made it
      // 2.
      if (row && row.revision !== expected && !isRepeated) return { ...row, status: 'conflict' };
      if (!isRepeated) this.put(data.project);
      // The answer leaves out the data, which the caller has just sent, and tells the revision now
      // in force.
      return { ...this.rows.get(id), data: undefined, status: 'success' };
    },
    delete_user_project_rpc: ({ p_client_project_id: id, p_expected_revision: expected }) => {
      const row = this.rows.get(id);
      if (!row) return { status: 'not_found' };
      // Null skips the check, so a caller that sends it would delete whatever is there, another
      // device's work included.
      if (expected !== null && row.revision !== expected) return { ...row, status: 'conflict' };
      // The deletion counts as a revision of its own: a row deleted at 1 is at 2 afterwards, and
      // an upload that still expects 1 meets a conflict.
      row.revision += 1;
      row.deleted_at = '2026-12-24T12:00:00Z';
      row.data = null;
      return { status: 'deleted', client_project_id: id, revision: row.revision };
    },
  };

  /**
   * The order matters: note the call, ask for the cut, act, run `meanwhile`, answer. With "before"
   * the rows stay as they were; with "after" they have changed although the caller gets nothing,
   * which is the case that a device can't tell from the first.
   */
  async #answer<Answer>(name: string, act: () => Answer): Promise<Answer | undefined> {
    this.calls.push(name);
    const cut = this.cut(this.calls.length);
    await Promise.resolve();
    // As over a network: what is sent and what comes back share no objects.
    const answer = cut === 'before' ? undefined : structuredClone(act());
    // The answer has been copied by now, so what the hook changes in the rows is not seen by the
    // call under way. The hook runs for lost calls too.
    this.meanwhile(name);
    return cut ? undefined : answer;
  }

  client = {
    auth: {
      // A lost call gives an error along with the empty user, so that an unreachable backend can
      // be told from a user who isn't signed in.
      getUser: async () => {
        const user = await this.#answer('getUser', () => ({ id: this.userId }));
        return user ? { data: { user }, error: null } : { data: { user: null }, error: {} };
      },
    },
    rpc: async (name: string, args: unknown) => {
      const text = JSON.stringify(args ?? {});
      // The database takes no half of an emoji, which JSON writes as a code.
      if (/\\ud[89a-f]/.test(text)) return { data: null, error: {} };
      // The procedures work on what survives JSON: properties that are undefined are gone, and
      // later changes to the device's objects don't reach the rows.
      const sent = JSON.parse(text);
      let data: unknown;
      try {
        data = await this.#answer(name, () => this.#procedures[name]!(sent));
      } catch (error) {
        if (!(error instanceof UnknownProcedure)) throw error;
        return { data: null, error: { code: 'PGRST202' } };
      }
      // An empty listing is an array and therefore truthy, so it counts as an answer; only a cut
      // call ends in the error.
      return data ? { data, error: null } : { data: null, error: {} };
    },
  };

  /**
   * Counts requests, including those that were refused or whose answer was lost.
   */
  uploads() {
    return this.calls.filter((name) => name === 'upsert_user_project_rpc').length;
  }
}

let cloud: Cloud;
let hasBackend = true;
// `vi.mock` is lifted above the imports, so the factory may not read `cloud` or `hasBackend`
// itself. The functions read them when called, and a replaced cloud thus reaches devices that are
// already running.
vi.mock(import('../../platform/backend/backend'), async (original) => ({
  ...(await original()),
  hasBackend: () => hasBackend,
  getBackend: async () => cloud.client as never,
}));

/** A device of Ana's: its own store and its own run of the program. */
async function startDevice(storage = new MemoryStorage()) {
  // Without the reset the imports below would return the modules of the device before, along with
  // what these hold in memory. Passing the storage of an earlier device makes this a restart of
  // it: the saved state stays, the memory is gone.
  vi.resetModules();
  const store = await import('../projectStore');
  const sync = await import('./cloudSync');
  const { setUserScope } = await import('../../platform/store/userScope');
  const { listPendingCloudDeletions } = await import('../syncState');
  // All devices read the one global `localStorage`, and the last one put in use wins. The helpers
  // below switch by themselves; a test that calls `store` directly after another device has run
  // must call this first.
  const use = () => vi.stubGlobal('localStorage', storage);
  use();
  setUserScope('ana');
  return {
    store,
    setUserScope,
    storage,
    use,
    listPendingCloudDeletions,
    ...sync,
    sync: () => {
      use();
      return sync.syncProjects('ana');
    },
    // The project must already be on the device. The name goes into the property's details as well
    // as the project, and `updatedAt` is free, so a test can let an edit look older than the save
    // before it.
    edit: (id: string, name: string, updatedAt: number) => {
      use();
      const { snapshot, createdAt } = store.loadProject(id)!;
      const propertyInfo = { ...snapshot.propertyInfo, nomeImovel: name };
      return store.saveProject({
        ...buildTestProject(id, { name, createdAt, updatedAt }),
        snapshot: { ...snapshot, propertyInfo },
      });
    },
    projects: () => {
      use();
      return Object.fromEntries(store.listProjects().map((project) => [project.id, project]));
    },
  };
}

type Device = Awaited<ReturnType<typeof startDevice>>;

beforeEach(() => {
  cloud = new Cloud();
  hasBackend = true;
  vi.stubGlobal('navigator', { onLine: true });
  // Hides the database that the first import installs. Tests with photos put an empty one in its
  // place.
  vi.stubGlobal('indexedDB', undefined);
});

afterEach(() => vi.unstubAllGlobals());

test('without backend, network or the right user nothing is sent', async () => {
  const device = await startDevice();
  device.store.saveProject(buildTestProject('a'));
  const failure = { ok: false, errors: 1, uploaded: 0, projectIdReplacements: {} };
  // A blank user, no backend and no network are each settled without a call, as the empty list
  // further down shows.
  expect(await device.syncProjects('  ')).toMatchObject({ ...failure, status: 'unauthenticated' });
  hasBackend = false;
  expect(await device.sync()).toMatchObject({ ...failure, status: 'disabled' });
  hasBackend = true;
  vi.stubGlobal('navigator', { onLine: false });
  expect(await device.sync()).toMatchObject({ ...failure, status: 'offline' });
  vi.stubGlobal('navigator', { onLine: true });
  expect(cloud.calls).toEqual([]);
  // The session belongs to someone other than the user the sync was asked for, so it ends after
  // the one question and no project is listed or sent.
  cloud.userId = 'bia';
  expect(await device.sync()).toMatchObject({ ...failure, status: 'unauthenticated' });
  expect(cloud.calls).toEqual(['getUser']);
  cloud.cut = () => 'before';
  const unreachable = expect.stringContaining('Confira a internet');
  expect(await device.sync()).toMatchObject({ ...failure, status: 'error', message: unreachable });
  expect(device.loadLastProjectSyncTime('ana')).toBeUndefined();
});

test('two hundred projects reach another device, and a pass over projects in step costs one listing', async () => {
  const phone = await startDevice();
  const logo = 'data:image/png;base64,AAAA';
  for (let index = 0; index < 200; index += 1) {
    const project = buildTestProject(`p${index}`, { updatedAt: index });
    project.snapshot.companyInfo.logoDataUrl = logo;
    phone.store.saveProject(project);
  }
  expect(await phone.sync()).toMatchObject({ ok: true, status: 'synced', uploaded: 200, errors: 0 });
  // Neither the logo nor the device's own notes on the sync may travel with a project.
  expect(JSON.stringify([...cloud.rows.values()])).not.toMatch(/AAAA|syncStatus|cloudRevision/);

  const tablet = await startDevice();
  expect(await tablet.sync()).toMatchObject({ ok: true, downloaded: 200 });
  const received = tablet.projects();
  expect(Object.keys(received)).toHaveLength(200);
  expect(received.p7).toMatchObject({ syncStatus: 'synced', cloudRevision: 1, updatedAt: 7 });

  cloud.calls = [];
  const write = vi.spyOn(phone.storage, 'setItem');
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 0, downloaded: 0 });
  expect(cloud.calls).toEqual(['getUser', 'list_user_projects_rpc']);
  // The journal notes by its own clock how far it is.
  const written = write.mock.calls.map(([key]) => key).filter((key) => !key.startsWith('velunor:journal:'));
  // Rewriting projects that are in step would cost a write for each; the time of the sync is the
  // one thing saved.
  expect(written).toEqual(['velunor:projects:last-sync:v1:ana']);
  expect(phone.loadLastProjectSyncTime()).toBeGreaterThan(0);

  cloud.sentWhole = [];
  phone.edit('p7', 'Sítio', 9000);
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 1 });
  // The phone told the revisions that it has, and all of them matched, so the listing before its
  // upload brought no data.
  expect(cloud.sentWhole).toEqual([]);
  expect(await tablet.sync()).toMatchObject({ ok: true, downloaded: 1 });
  expect(tablet.projects().p7).toMatchObject({ name: 'Sítio', cloudRevision: 2 });
  phone.use();
  // The cloud's version has no logo, so the device must go on with its own copy of it after an
  // upload.
  expect(phone.store.loadProject('p7')?.snapshot.companyInfo.logoDataUrl).toBe(logo);
  expect(cloud.sentWhole).toEqual(['p7']);
});

test('a backend of an earlier version gets the plain call', async () => {
  cloud.isOld = true;
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('p'));
  await phone.sync();
  phone.edit('p', 'Sítio', 9000);
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 1 });
  cloud.calls = [];
  expect(await phone.sync()).toMatchObject({ ok: true });
  // The refusal is remembered: trying the known revisions again would show up as a second listing
  // here.
  expect(cloud.calls).toEqual(['getUser', 'list_user_projects_rpc']);
});

test('an edit is uploaded whatever the clock says', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('a', { updatedAt: 5000 }));
  await phone.sync();
  // The edit is dated 3000, before the save at 5000, as after a clock was set back. Comparing
  // times would take it for old and lose it.
  phone.edit('a', 'Relógio atrasado', 3000);
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 1, conflicts: 0 });
  expect(cloud.rows.get('a')).toMatchObject({ name: 'Relógio atrasado', revision: 2 });
});

test('two devices that edit the same project offline both keep their work', async () => {
  const phone = await startDevice();
  // Its emojis stand where the copy's name and the name of the cloud's row are cut.
  const longName = `${'n'.repeat(189)}🌳${'n'.repeat(48)}🌳${'n'.repeat(60)}`;
  // The trees fill the code units 189–190 and 239–240. A cut between the two units of either would
  // leave half an emoji, and the backend refuses a request that contains one.
  phone.store.saveProject(buildTestProject('a', { name: longName }));
  await phone.sync();
  const tablet = await startDevice();
  await tablet.sync();
  phone.edit('a', `${longName} no telefone`, 8000);
  tablet.edit('a', 'No tablet', 9000);
  await phone.sync();
  const result = await tablet.sync();
  // The phone's upload made revision 2 while the tablet still built on 1. The tablet sends its own
  // version over it as revision 3 and the phone's as a new project, hence two uploads; the result
  // is partial though nothing failed.
  expect(result).toMatchObject({ ok: false, status: 'partial', conflicts: 1, uploaded: 2, errors: 0 });
  expect(result.message).toBe('Projetos preservados; existe uma cópia de conflito para revisão.');

  expect(await phone.sync()).toMatchObject({ ok: true, downloaded: 2 });
  // Made of the row's id and the revision that was displaced, so it doesn't depend on which device
  // works it out.
  const copyId = 'conflict:row-a:remote:2';
  for (const device of [phone, tablet]) {
    const projects = device.projects();
    expect(Object.keys(projects).sort()).toEqual(['a', copyId]);
    expect(projects.a).toMatchObject({ name: 'No tablet', syncStatus: 'synced', cloudRevision: 3 });
    expect(projects[copyId]?.name).toBe(`${'n'.repeat(189)} — conflito 24/12, 09:05`);
    expect(projects[copyId]?.snapshot.propertyInfo.nomeImovel).toBe(`${longName} no telefone`);
    // Another pass finds nothing to do; a copy that was taken for a new difference would multiply.
    expect(await device.sync()).toMatchObject({ ok: true, uploaded: 0, downloaded: 0 });
  }
});

test('two devices that rename a project which a fast clock saved both keep their name', async () => {
  const phone = await startDevice();
  // The saved time lies a day ahead, so both renames below happen before it by the clock. Times
  // can't tell which rename is whose.
  phone.store.saveProject(buildTestProject('a', { updatedAt: Date.now() + 86_400_000 }));
  await phone.sync();
  const tablet = await startDevice();
  await tablet.sync();
  // Only the date is faked. Faked timers could leave the sync waiting for one that doesn't fire.
  vi.useFakeTimers({ toFake: ['Date'] });
  tablet.store.renameProject('a', 'No tablet');
  // The tablet has tried to send its name, but the cloud never got it. The phone's later upload
  // must not be mistaken for that attempt.
  cloud.cut = () => (cloud.calls.at(-1) === 'upsert_user_project_rpc' ? 'before' : undefined);
  await tablet.sync();
  cloud.cut = () => undefined;
  vi.setSystemTime(Date.now() + 5000);
  phone.use();
  phone.store.renameProject('a', 'No telefone');
  vi.useRealTimers();
  await phone.sync();
  expect(await tablet.sync()).toMatchObject({ conflicts: 1 });
  const names = Object.values(tablet.projects()).map(({ name }) => name.replace(/ — .*/, ''));
  expect(names.sort()).toEqual(['No tablet', 'No telefone']);
});

test('deletions travel both ways and never take unseen work with them', async () => {
  const phone = await startDevice();
  for (const id of ['clean', 'edited', 'newer']) phone.store.saveProject(buildTestProject(id));
  await phone.sync();
  const tablet = await startDevice();
  await tablet.sync();
  for (const id of ['clean', 'edited', 'newer']) tablet.store.deleteProject(id);
  phone.edit('newer', 'Mais novo', 8000);
  await phone.sync();
  // "clean" and "edited" are still at revision 1 and go. "newer" is at 2 since the phone's edit,
  // so its deletion is refused and the project comes back to the tablet.
  expect(await tablet.sync()).toMatchObject({ deleted: 2, downloaded: 1, conflicts: 1, status: 'partial' });
  expect(tablet.projects().newer?.name).toBe('Mais novo');
  // The refused deletion is dropped as well; kept, it could remove the phone's work in a later
  // pass.
  expect(tablet.listPendingCloudDeletions()).toEqual([]);
  cloud.sentWhole = [];
  await tablet.sync();
  expect(cloud.sentWhole).toEqual([]);

  phone.edit('edited', 'Editado', 8000);
  const copyId = 'conflict:row-edited:deleted:2';
  const result = await phone.sync();
  expect(result).toMatchObject({ deleted: 1, uploaded: 1, conflicts: 1 });
  // Tells a caller that has the project open under which id it goes on.
  expect(result.projectIdReplacements).toEqual({ edited: copyId });
  expect(Object.keys(phone.projects()).sort()).toEqual([copyId, 'newer']);
  expect(phone.projects()[copyId]).toMatchObject({
    name: expect.stringMatching(/^Editado — conflito/),
    syncStatus: 'synced',
  });
});

/** The phone alone has the project's photos. */
async function editWhatWasDeletedElsewhere() {
  vi.stubGlobal('indexedDB', new IDBFactory());
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('a'));
  await phone.sync();
  // Imported before the tablet starts, so these functions belong to the phone's modules and not to
  // the next device's.
  const { savePhotos, loadPhotos, dropOrphanedPhotos } = await import('../photoStore');
  const photos = new Map([['p_0', { pointId: 'p_0', dataUrl: 'data:,marco', note: '' }]]);
  await savePhotos('a', new Map(), photos);
  const tablet = await startDevice();
  await tablet.sync();
  tablet.store.deleteProject('a');
  await tablet.sync();
  phone.edit('a', 'Editado', 8000);
  return { phone, photos, loadPhotos, dropOrphanedPhotos };
}

test('photos that only this device has go on with what was edited here and deleted elsewhere', async () => {
  const { phone, photos, loadPhotos, dropOrphanedPhotos } = await editWhatWasDeletedElsewhere();
  const { projectIdReplacements } = await phone.sync();
  // The clean-up runs after the sync, so the photos must be under the copy's id by then to outlast
  // it.
  await dropOrphanedPhotos();
  expect(await loadPhotos(projectIdReplacements.a!)).toEqual(photos);
  expect(await loadPhotos('a')).toEqual(new Map());
});

test('an edited project that was deleted elsewhere stays until its photos can be read', async () => {
  const { phone, photos, loadPhotos, dropOrphanedPhotos } = await editWhatWasDeletedElsewhere();
  const reading = vi.spyOn(IDBObjectStore.prototype, 'getAllKeys').mockImplementation(() => {
    throw new Error('The database is closing.');
  });
  // Going on without the photos would leave them behind under an id that no project has any more.
  // The sync reports an error and keeps the project as it is, for the next pass to finish.
  expect(await phone.sync()).toMatchObject({ errors: 1, uploaded: 0 });
  reading.mockRestore();
  await dropOrphanedPhotos();
  expect(Object.keys(phone.projects())).toEqual(['a']);
  const { projectIdReplacements } = await phone.sync();
  expect(await loadPhotos(projectIdReplacements.a!)).toEqual(photos);
});

test('photos that only this device has outlast a deletion elsewhere, and stand in no edit’s way', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory());
  const phone = await startDevice();
  for (const id of ['a', 'b', 'bare', 'old']) phone.store.saveProject(buildTestProject(id));
  await phone.sync();
  const { savePhotos, loadPhotos } = await import('../photoStore');
  const photos = new Map([['p_0', { pointId: 'p_0', dataUrl: 'data:,marco', note: '' }]]);
  await savePhotos('old', new Map(), photos);
  // "old" has its photos through another pass before the deletion, "a" and "b" get theirs after
  // the last one, and "bare" has none. The first two must survive alike.
  await phone.sync();
  for (const id of ['a', 'b']) await savePhotos(id, new Map(), photos);
  const tablet = await startDevice();
  await tablet.sync();
  for (const id of ['a', 'bare', 'old']) tablet.store.deleteProject(id);
  tablet.edit('b', 'Editado', 8000);
  await tablet.sync();
  const { projectIdReplacements } = await phone.sync();
  // "bare" has nothing that exists here alone, so it follows the deletion. "b" wasn't deleted, and
  // its photos don't turn the tablet's edit into a conflict.
  expect(Object.keys(projectIdReplacements)).toEqual(['a', 'old']);
  for (const id of Object.values(projectIdReplacements)) expect(await loadPhotos(id)).toEqual(photos);
  const { b, ...others } = phone.projects();
  expect(b!.name).toBe('Editado');
  expect(Object.keys(others)).toEqual(Object.values(projectIdReplacements));
});

test('a deletion leaves what another device made of an upload whose answer was lost', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('a'));
  // The row is stored as revision 1, but the phone doesn't learn that. The tablet then makes it 2.
  cloud.cut = () => (cloud.calls.at(-1) === 'upsert_user_project_rpc' ? 'after' : undefined);
  await phone.sync();
  cloud.cut = () => undefined;
  const tablet = await startDevice();
  await tablet.sync();
  tablet.edit('a', 'No tablet', 8000);
  await tablet.sync();
  phone.use();
  phone.store.deleteProject('a');
  // The phone has no revision to base its deletion on, so it must notice that the row no longer
  // holds what it sent. The tablet's version comes down instead.
  expect(await phone.sync()).toMatchObject({ deleted: 0, downloaded: 1, conflicts: 1 });
  expect(phone.projects().a?.name).toBe('No tablet');
});

test('two devices that edited a deleted project keep a copy each', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('a'));
  await phone.sync();
  const tablet = await startDevice();
  const laptop = await startDevice();
  for (const device of [tablet, laptop]) await device.sync();
  phone.use();
  phone.store.deleteProject('a');
  await phone.sync();
  tablet.edit('a', 'No tablet', 8000);
  for (const device of [tablet, laptop]) await device.sync();
  // It was still open there.
  laptop.store.saveProject(buildTestProject('a', { name: 'No laptop', updatedAt: 9000 }));
  // Both copies stem from the same deleted row at the same revision, so an id made from these
  // alone would be the same for both. The one sent second must not replace the first.
  for (const device of [laptop, phone]) await device.sync();
  const names = Object.values(phone.projects()).map(({ name }) => name.replace(/ — .*/, ''));
  expect(names.sort()).toEqual(['No laptop', 'No tablet']);
});

test('a project that another window sent and this one deleted during the listing stays deleted', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('a'));
  cloud.meanwhile = (name) => {
    if (name !== 'list_user_projects_rpc') return;
    // Disarmed before it acts, so this happens during the first listing alone. That listing was
    // answered without the row, and the deletion has to be kept until the second pass finds it.
    cloud.meanwhile = () => {};
    cloud.put(buildTestProject('a'));
    phone.store.deleteProject('a');
  };
  await phone.sync();
  await phone.sync();
  expect(cloud.rows.get('a')?.deleted_at).toBeTruthy();
  expect(phone.projects()).toEqual({});
});

test('a project deleted while the pass sends another one stays deleted', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('late'));
  await phone.sync();
  phone.edit('late', 'Sem resposta', 3000);
  cloud.cut = () => (cloud.calls.at(-1) === 'upsert_user_project_rpc' ? 'after' : undefined);
  await phone.sync();
  cloud.cut = () => undefined;
  phone.store.saveProject(buildTestProject('first', { updatedAt: 9000 }));
  // "late" is deleted while the pass is busy with an upload, so what the pass read of it earlier
  // is out of date. Saving its state again afterwards would bring it back.
  cloud.meanwhile = (name) => {
    if (name === 'upsert_user_project_rpc') phone.store.deleteProject('late');
  };
  await phone.sync();
  await phone.sync();
  expect(Object.keys(phone.projects())).toEqual(['first']);
  expect(cloud.rows.get('late')?.deleted_at).toBeTruthy();
});

test('work that goes on during its own upload follows it, without a conflict', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('a'));
  phone.store.saveProject(buildTestProject('b'));
  cloud.meanwhile = (name) => {
    if (name !== 'upsert_user_project_rpc') return;
    // Without this, each upload would cause a new edit and the project would not come to rest.
    cloud.meanwhile = () => {};
    phone.edit('a', 'Continuado', 9000);
    phone.edit('b', 'Continuado', 9000);
  };
  expect(await phone.sync()).toMatchObject({ ok: true, status: 'synced', conflicts: 0 });
  // Both edits reach the cloud within the same pass. What the upload confirmed is the earlier
  // state, so the project may not be marked as in step before the later one is sent as well.
  expect([...cloud.rows.values()].map((row) => row.name)).toEqual(['Continuado', 'Continuado']);
  expect(phone.projects().a).toMatchObject({ name: 'Continuado', syncStatus: 'synced' });

  phone.edit('a', 'Apagado a caminho', 9500);
  cloud.meanwhile = (name) => {
    if (name === 'upsert_user_project_rpc') phone.store.deleteProject('a');
  };
  await phone.sync();
  expect(cloud.rows.get('a')?.deleted_at).toBeTruthy();
  expect(Object.keys(phone.projects())).toEqual(['b']);
});

test.each([false, true])(
  'an upload whose answer was lost is no other device (restarts: %s)',
  async (restarts) => {
    let phone = await startDevice();
    const goOn = async () => {
      // After a restart only the storage can tell what had been sent, so the note of an unanswered
      // upload must be there and not just in memory.
      if (restarts) phone = await startDevice(phone.storage);
    };
    const cutUploads = (place: 'before' | 'after') => {
      cloud.cut = () => (cloud.calls.at(-1) === 'upsert_user_project_rpc' ? place : undefined);
    };
    for (const id of ['a', 'b']) phone.store.saveProject(buildTestProject(id));
    await phone.sync();
    for (const id of ['a', 'b']) phone.edit(id, 'Sem resposta', 8000);
    cutUploads('after');
    // The cloud has both projects at revision 2, while the phone still knows 1.
    expect(await phone.sync()).toMatchObject({ status: 'partial', errors: 2, conflicts: 0 });
    await goOn();
    phone.edit('a', 'Sem rede', 8500);
    cutUploads('before');
    // Only "a" fails now. "b" is recognised in the cloud as the phone's own upload and needs no
    // second one.
    expect(await phone.sync()).toMatchObject({ status: 'partial', errors: 1, conflicts: 0 });
    await goOn();
    cloud.cut = () => undefined;
    phone.edit('a', 'Continuado', 9000);
    phone.store.deleteProject('b');
    expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 1, deleted: 1, conflicts: 0 });
    // The first upload made 1 and the one with the lost answer 2. The request cut on its way out
    // left no trace, so the last edit makes 3.
    expect(cloud.rows.get('a')).toMatchObject({ name: 'Continuado', revision: 3 });
    expect(Object.keys(phone.projects())).toEqual(['a']);
  },
);

test('requests during a sync share its result and cause one more pass', async () => {
  const phone = await startDevice();
  const results = await Promise.all([phone.sync(), phone.sync(), phone.sync()]);
  // The first request starts a pass; the other two, made while it runs, are served by a single
  // further pass, not by one each.
  expect(cloud.calls.filter((name) => name === 'list_user_projects_rpc')).toHaveLength(2);
  expect(results[1]).toBe(results[0]);
  expect(results[2]).toBe(results[0]);
});

test('a sync stops when the user changes, and leaves the other user alone', async () => {
  const phone = await startDevice();
  for (const id of ['a', 'b', 'c']) phone.store.saveProject(buildTestProject(id));
  cloud.meanwhile = (name) => {
    if (name !== 'upsert_user_project_rpc') return;
    phone.cancelProjectSync();
    phone.setUserScope('bia');
  };
  expect(await phone.sync()).toMatchObject({ ok: false, status: 'cancelled' });
  // The answer to the first upload arrives for a user who has left, so the other two projects
  // aren't sent and nothing is written into the new user's store.
  expect(cloud.uploads()).toBe(1);
  expect(phone.projects()).toEqual({});
  expect(phone.loadLastProjectSyncTime('ana')).toBeUndefined();
  cloud.meanwhile = () => {};
  phone.setUserScope('ana');
  // Two are left of three: the upload that was under way had reached the cloud and isn't repeated.
  expect(await phone.sync()).toMatchObject({ ok: true, uploaded: 2 });
});

test('rows of other versions: the first form is read, a newer one is left alone', async () => {
  const phone = await startDevice();
  phone.store.saveProject(buildTestProject('newer'));
  cloud.put(buildTestProject('newer'), { schema_version: 2, data: 'unknown' });
  cloud.put(buildTestProject('old'), {
    schema_version: 0,
    name: 'Antigo',
    data: { ...buildTestProject('old').snapshot, orderedVertices: [] },
  });
  cloud.put(buildTestProject('broken'), { data: { schemaVersion: 1, project: {} } });
  cloud.put(buildTestProject('nameless'), { id: '' });
  // Nothing is uploaded: the device's own "newer" would overwrite a version that this program
  // can't read, so it is marked with an error and stays on both sides as it was.
  expect(await phone.sync()).toMatchObject({ status: 'partial', downloaded: 1, errors: 2, uploaded: 0 });
  expect(phone.projects()).toEqual({
    newer: expect.objectContaining({
      syncStatus: 'error',
      syncError: 'Atualize o Velunor para abrir a versão salva na nuvem.',
    }),
    old: expect.objectContaining({
      name: 'Antigo',
      origin: 'import',
      autoName: false,
      pointCount: 4,
      createdAt: Date.parse('2026-12-01T10:00:00Z'),
    }),
  });
  expect(cloud.rows.get('newer')?.data).toBe('unknown');
});

test('a full device store ends the sync instead of repeating it', async () => {
  const limit = { characters: 5_000_000 };
  const phone = await startDevice(new MemoryStorage(limit));
  phone.store.saveProject(buildTestProject('a'));
  cloud.put(buildTestProject('b'));
  // The storage was given this object, so lowering its limit to what is in use makes it refuse any
  // growth from here on.
  limit.characters = phone.storage.usedCharacters();
  expect(await phone.sync()).toMatchObject({ status: 'partial', errors: 2 });
  // The project is still as it was first saved, and nothing half received from "b" is listed.
  expect(phone.projects()).toEqual({ a: buildTestProject('a') });
});

test('a project whose survey is damaged on the device keeps no other from the cloud', async () => {
  const phone = await startDevice();
  for (const id of ['a', 'b', 'c']) phone.store.saveProject(buildTestProject(id));
  for (let index = 0; index < phone.storage.length; index++) {
    const key = phone.storage.key(index)!;
    const text = phone.storage.getItem(key)!;
    // Breaks the JSON of the one entry that holds the survey of "b" and puts it back under the
    // same key.
    if (text.includes('"id":"b"')) phone.storage.setItem(key, text.replace('{"parsedData"', '["parsedData"'));
  }
  expect(await phone.sync()).toMatchObject({ status: 'partial', uploaded: 2, errors: 1 });
  expect([...cloud.rows.keys()]).toEqual(['a', 'c']);
});

/** One project for every way in which device and cloud can differ. */
async function startWithDifferences(): Promise<Device> {
  cloud = new Cloud();
  const phone = await startDevice();
  // All of these start at revision 1 on both sides. The changes below then touch one side, the
  // other or both, as the ids say.
  const shared = ['same', 'edited', 'both', 'goneClean', 'goneEdited', 'deleted', 'deletedNewer', 'newer'];
  for (const id of shared) phone.store.saveProject(buildTestProject(id));
  await phone.sync();
  for (const id of ['edited', 'both', 'goneEdited']) phone.edit(id, `${id} aqui`, 8000);
  phone.store.deleteProject('deleted');
  phone.store.deleteProject('deletedNewer');
  phone.store.saveProject(buildTestProject('new'));
  for (const id of ['both', 'newer', 'deletedNewer', 'cloudOnly']) {
    cloud.put(buildTestProject(id, { name: `${id} lá`, updatedAt: 7000 }));
  }
  for (const id of ['goneClean', 'goneEdited']) {
    // The revision rises with the mark, as in a real deletion, so the phone's known 1 no longer
    // matches.
    Object.assign(cloud.rows.get(id)!, { revision: 2, deleted_at: '2026-12-24T12:00:00Z' });
  }
  // Makes the sync's first call number 1 for `cut`; the calls of the preparation would shift the
  // count.
  cloud.calls = [];
  return phone;
}

/** What counts in the end: which versions exist where, and that both sides agree. */
function describeEnd(device: Device) {
  const projects = Object.values(device.projects()).map((project) => {
    const row = cloud.rows.get(project.id);
    // Compares the revision with the row's and leaves the number itself out: an interrupted run
    // may end right without the same count.
    return [project.id, project.name, project.syncStatus, project.cloudRevision === row?.revision];
  });
  const rows = [...cloud.rows.values()].map((row) => [row.client_project_id, row.name, !!row.deleted_at]);
  return {
    projects: projects.sort(),
    rows: rows.sort(),
    deletions: device.listPendingCloudDeletions(),
  };
}

test('a connection cut at any call loses and doubles nothing', async () => {
  const whole = await startWithDifferences();
  await whole.sync();
  const callCount = cloud.calls.length;
  const end = describeEnd(whole);
  // Of the ten ids, "goneClean" and "deleted" are gone and "goneEdited" lives on as a copy, which
  // makes eight; the copy from "both" is the ninth.
  expect(end.projects).toHaveLength(9);
  expect(end.projects.every(([, , status, inStep]) => status === 'synced' && inStep)).toBe(true);
  // Fixed so that a change in the number of calls is noticed; the loop below cuts each of these.
  expect(callCount).toBe(9);

  // Nine calls, two places, and two choices each for the connection and the restart make 72 runs,
  // each from a new start. One undisturbed pass afterwards has to reach the same end as a run
  // without a cut.
  for (let call = 1; call <= callCount; call += 1) {
    for (const place of ['before', 'after'] as const) {
      for (const comesBack of [true, false]) {
        for (const restarts of [true, false]) {
          let phone = await startWithDifferences();
          cloud.cut = (number) => {
            if (number === call) return place;
            // If the connection doesn't come back, the later requests of this pass are lost before
            // they reach the cloud.
            return number > call && !comesBack ? 'before' : undefined;
          };
          await phone.sync();
          cloud.cut = () => undefined;
          if (restarts) phone = await startDevice(phone.storage);
          await phone.sync();
          expect(describeEnd(phone), `call ${call} cut ${place}, ${comesBack}, ${restarts}`).toEqual(end);
        }
      }
    }
  }
});

/*
 * Runs the project store against an in-memory localStorage and checks both what callers get back
 * and, in many places, the raw keys and texts left behind. Each test begins with a fresh storage
 * and no user scope, so it sees just the records it saved itself. Projects come from
 * buildTestProject, whose untouched record is at version 2000, the number that the patch tests
 * rely on. Within a test the order of calls matters, since later steps work on what earlier ones
 * left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';
import { setUserScope } from '../platform/store/userScope';
import { loadCompanyProfile, normalizeCompanyInfo, saveCompanyProfile } from './companyProfile';
import { projectsChangedEvent } from './projectChanges';
import { defaultProjectName, projectDisplayName } from './projectNames';
import * as store from './projectStore';
import { isValidProjectSnapshot, isValidSavedProject, type SavedProject } from './savedProject';
import { buildTestProject } from './savedProject.testkit';
import { addPendingCloudDeletion, clearPendingCloudDeletion, listPendingCloudDeletions } from './syncState';

/**
 * Shared with the storage by reference: a test changes the room halfway by assigning characters,
 * and what is stored stays.
 */
let limit: { characters: number };
let storage: MemoryStorage;
const keys = () => Array.from({ length: storage.length }, (_, index) => storage.key(index)!);
const contents = () => Object.fromEntries(keys().map((key) => [key, storage.getItem(key)]));
const imageCount = () => keys().filter((key) => key.includes(':image:')).length;
const withImages = (id: string, images: Partial<SavedProject['snapshot']['companyInfo']>): SavedProject => {
  const project = buildTestProject(id);
  const companyInfo = { ...project.snapshot.companyInfo, ...images };
  return { ...project, snapshot: { ...project.snapshot, companyInfo } };
};

beforeEach(() => {
  limit = { characters: 5_000_000 };
  storage = new MemoryStorage(limit);
  vi.stubGlobal('localStorage', storage);
  setUserScope(null);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a project comes back as it was saved, whatever its points look like', () => {
  const plain = buildTestProject('a', {
    parentId: 'mãe',
    parcel: { index: 0, label: 'Lote 1', areaM2: 1.5 },
  });
  // A null among the points and a number among the vertices make packPoints and packVertices
  // return their lists unpacked. Reading knows such lists by Array.isArray and must hand them back
  // untouched.
  const odd = buildTestProject(
    'b',
    {},
    {
      parsedData: { ...plain.snapshot.parsedData, points: [null, [1], { id: 'x', h: null }] as never },
      orderedVertices: [5, 'texto', { id: 'x' }] as never,
      temporalSurveys: { t2_abc: { vectors: [1] } },
    },
  );
  const empty = buildTestProject('c', {}, { orderedVertices: [], selectedIds: [] });
  empty.snapshot.parsedData.points = [];
  for (const project of [plain, odd, empty]) {
    expect(store.saveProject(project)).toBe(true);
    expect(store.loadProject(project.id)).toEqual(project);
    // A newly loaded project has getters for its survey and company info. Here JSON.stringify is
    // their first reader, and it would leave these fields out if they were not enumerable.
    expect(JSON.parse(JSON.stringify(store.loadProject(project.id)))).toEqual(project);
  }
});

test('sync fields that a save does not carry stay, and one without news of the sync is an edit', () => {
  const synced = {
    cloudRevision: 5,
    syncStatus: 'synced',
    syncError: 'antigo',
    lastSyncedProjectUpdatedAt: 9000,
  } as const;
  store.saveProject(buildTestProject('a', synced));
  // The clock of this device went back: only the status tells that there is something to upload.
  const { syncStatus, ...withoutStatus } = synced;
  // The record is put back to synced before each case. A carried revision 4 replaces the stored 5,
  // while a field that is absent keeps its stored value. Repeating the stored sync fields, as the
  // last case does, is no news either, so the status still turns to pending.
  for (const carried of [{ ...withoutStatus, cloudRevision: 4 }, {}, { syncStatus: undefined }, synced]) {
    store.saveProject(buildTestProject('a', synced));
    store.saveProject(buildTestProject('a', { updatedAt: 8000, ...carried }));
    expect(store.loadProject('a')).toMatchObject({
      ...synced,
      ...carried,
      updatedAt: 8000,
      syncStatus: 'pending',
    });
  }
  // The loop left the record pending, so synced is news here and is kept. Revision 5 is not
  // carried and stays; syncError is carried without a value, which removes it.
  store.saveProject(buildTestProject('a', { syncStatus: 'synced', syncError: undefined }));
  const cleared = store.loadProject('a');
  expect(cleared).toMatchObject({ cloudRevision: 5, syncStatus: 'synced' });
  expect(cleared).not.toHaveProperty('syncError');
});

test('a patch applies only to the version that was read', () => {
  store.saveProject(buildTestProject('a', { syncError: 'antigo' }));
  const before = contents();
  expect(store.patchProjectIfUnchanged('a', 1999, { syncStatus: 'synced' })).toBe('changed');
  expect(store.patchProjectIfUnchanged('b', 2000, { syncStatus: 'synced' })).toBe('missing');
  expect(contents()).toEqual(before);
  // The patch is spread over the head, so syncError becomes undefined and JSON.stringify leaves it
  // out. The version stays 2000, because a patch cannot carry updatedAt.
  expect(store.patchProjectIfUnchanged('a', 2000, { syncStatus: 'synced', syncError: undefined })).toBe(
    'updated',
  );
  expect(store.loadProject('a')).toEqual(buildTestProject('a', { syncStatus: 'synced' }));
});

test('a new name stays, and an upload that carried the old one no longer confirms the record', () => {
  store.saveProject(buildTestProject('a', { updatedAt: 2000, cloudRevision: 1, syncStatus: 'syncing' }));
  store.renameProject('a', '  Sítio Novo ');
  store.renameProject('a', '   ');
  const renamed = store.loadProject('a')!;
  expect(renamed).toMatchObject({ name: 'Sítio Novo', autoName: false, syncStatus: 'pending' });
  expect(projectDisplayName(renamed, 'Fazenda a')).toBe('Sítio Novo');
  // Renaming moved updatedAt from 2000 to the present time, so an upload that began with 2000
  // cannot mark the new name as synced.
  expect(store.patchProjectIfUnchanged('a', 2000, { syncStatus: 'synced' })).toBe('changed');
});

// With equal times the order falls to the parcel index, and a project without a parcel counts as
// -1: d is -1, c 0, b 1 and a 9. The ids run the other way, so sorting by id could not give this
// result.
test('a tract stands before its lots, and these by their number, though all were saved in one moment', () => {
  const lot = (index: number) => ({ parcel: { index, label: `Lote ${index + 1}`, areaM2: 1 } });
  const projects = [
    buildTestProject('a', lot(9)),
    buildTestProject('b', lot(1)),
    buildTestProject('c', lot(0)),
    buildTestProject('d'),
  ];
  for (const project of projects) store.saveProject(project);
  expect(store.listProjects().map(({ id }) => id)).toEqual(['d', 'c', 'b', 'a']);
});

test('lists are ordered: projects by their last save, lots by their number', () => {
  // Indexes 10 and 2 show that numbers are compared: as text, 10 would stand before 2, but d must
  // come before c.
  const lot = (index: number) => ({
    parentId: 'b',
    parcel: { index, label: `Lote ${index + 1}`, areaM2: 1 },
  });
  store.saveProject(buildTestProject('a', { updatedAt: 10 }));
  store.saveProject(buildTestProject('b', { updatedAt: 30 }));
  store.saveProject(buildTestProject('c', { updatedAt: 20, ...lot(10) }));
  store.saveProject(buildTestProject('d', { updatedAt: 5, ...lot(2) }));
  expect(store.listProjects().map((project) => project.id)).toEqual(['b', 'c', 'a', 'd']);
  expect(store.listChildProjects('b').map((project) => project.id)).toEqual(['d', 'c']);
  expect(store.listChildProjects('a')).toEqual([]);
  expect(store.countProjects()).toBe(4);
});

test('a deletion waits for the cloud with the revision the project had', () => {
  store.saveProject(buildTestProject('a', { cloudRevision: 7 }));
  store.saveProject(buildTestProject('b'));
  store.deleteProject('a');
  store.deleteProject('b');
  expect(store.listProjects()).toEqual([]);
  expect(listPendingCloudDeletions()).toEqual([{ id: 'a', expectedRevision: 7 }, { id: 'b' }]);
  addPendingCloudDeletion('b', 2);
  expect(listPendingCloudDeletions()).toHaveLength(2);
  expect([clearPendingCloudDeletion('b'), clearPendingCloudDeletion('b')]).toEqual([true, false]);
  expect(store.removeProjectLocally('a')).toBe(false);
});

test('every user sees the own projects, deletions and profile, also after a restart', async () => {
  const info = buildTestProject('a').snapshot.companyInfo;
  store.saveProject(buildTestProject('local'));
  saveCompanyProfile(info);
  // If a colon were written as %3A in a key and the percent sign left alone, the last two names
  // would share their records. The spaces put around them must not count.
  for (const user of ['ana', 'ana:b', 'ana%3Ab']) {
    setUserScope(` ${user} `);
    expect([store.countProjects(), loadCompanyProfile()]).toEqual([0, undefined]);
    store.saveProject(buildTestProject(user));
    store.deleteProject(user);
    store.saveProject(buildTestProject(`${user} 2`));
    expect(listPendingCloudDeletions()).toEqual([{ id: user }]);
  }
  // The modules imported next start without state in memory, as after a reload, so the scope has
  // to come from what was stored.
  vi.resetModules();
  const restarted = await import('./projectStore');
  expect((await import('../platform/store/userScope')).getUserScope()).toBe('ana%3Ab');
  expect(restarted.listProjects().map((project) => project.id)).toEqual(['ana%3Ab 2']);
  setUserScope(null);
  expect(store.listProjects().map((project) => project.id)).toEqual(['local']);
  expect(loadCompanyProfile()).toEqual(info);
});

test('an image is stored once, for as long as a record shows it', () => {
  const logo = `data:image/png;base64,${'A'.repeat(50_000)}`;
  const stamp = `data:image/png;base64,${'B'.repeat(50_000)}`;
  for (let index = 0; index < 20; index += 1)
    store.saveProject(withImages(`${index}`, { logoDataUrl: logo }));
  store.saveProject(withImages('x', { logoDataUrl: logo, carimboDataUrl: stamp }));
  expect(imageCount()).toBe(2);
  // Two images of 50,022 characters take 100,044, which leaves less than 30,000 for 21 records. A
  // logo stored with each record would need over a million.
  expect(storage.usedCharacters()).toBeLessThan(130_000);
  expect(store.listProjects().every((project) => project.snapshot.companyInfo.logoDataUrl === logo)).toBe(
    true,
  );

  store.saveProject(withImages('x', { logoDataUrl: logo }));
  expect(imageCount()).toBe(1);
  saveCompanyProfile({ ...buildTestProject('a').snapshot.companyInfo, logoDataUrl: logo });
  // The profile holds the logo too, so the image must survive the last project and go once the
  // profile is saved without it.
  for (const { id } of store.listProjects()) store.deleteProject(id);
  expect(loadCompanyProfile()?.logoDataUrl).toBe(logo);
  saveCompanyProfile(buildTestProject('a').snapshot.companyInfo);
  expect(imageCount()).toBe(0);
});

test('images whose hashes agree are told apart', () => {
  // The hash looks at every hundredth character of a text this long.
  const one = 'A'.repeat(100_000);
  // Has the same length, 1 + 50 + 99,949 = 100,000, and differs just at positions 1 to 50. A look
  // at 0, 100, 200 and so on meets the same letters in both.
  const other = `A${'B'.repeat(50)}${'A'.repeat(99_949)}`;
  store.saveProject(withImages('a', { logoDataUrl: one, carimboDataUrl: other }));
  store.saveProject(withImages('b', { logoDataUrl: other }));
  expect(imageCount()).toBe(2);
  expect(store.loadProject('a')?.snapshot.companyInfo).toMatchObject({
    logoDataUrl: one,
    carimboDataUrl: other,
  });
  expect(store.loadProject('b')?.snapshot.companyInfo.logoDataUrl).toBe(other);
});

test('a full store refuses new work and keeps what it holds', () => {
  store.saveProject(withImages('a', { logoDataUrl: 'L'.repeat(1000) }));
  saveCompanyProfile(buildTestProject('a').snapshot.companyInfo);
  const before = contents();
  const larger = withImages('a', { logoDataUrl: 'M'.repeat(900), carimboDataUrl: 'N'.repeat(900) });
  // Room for one image, for both, or for all but the last characters of the record.
  for (const room of [100, 1100, 2100, 2200]) {
    limit.characters = storage.usedCharacters() + room;
    expect(store.saveProject({ ...larger, name: 'x'.repeat(500) })).toBe(false);
    expect(saveCompanyProfile({ ...larger.snapshot.companyInfo, nomeEmpresa: 'x'.repeat(9000) })).toBe(false);
    // This covers images written before the record itself was refused: if they stayed, there would
    // be more keys than before.
    expect(contents()).toEqual(before);
  }
  // Without room the first note of the deletion is refused. deleteProject then removes the record
  // and notes the deletion again in the space gained, so both results hold.
  limit.characters = storage.usedCharacters();
  store.deleteProject('a');
  expect([store.countProjects(), listPendingCloudDeletions()]).toEqual([0, [{ id: 'a' }]]);
});

test('records that cannot be read are passed over, and kept when their place is needed', () => {
  store.saveProject(buildTestProject('a'));
  const key = keys()[0]!;
  const whole = storage.getItem(key)!;
  // The third text states its length correctly, 8 for "newer v2", and fails by its mark. The last
  // has the right mark but is five characters shorter than it says.
  for (const text of ['{"id":"a"}', '', 'velunor-project:2:8\nnewer v2', whole.slice(0, -5)]) {
    storage.clear();
    storage.setItem(key, text);
    expect([store.listProjects(), store.countProjects(), store.loadProject('a')]).toEqual([[], 0, undefined]);
    // Without a readable head deleteProject returns at once, so it neither removes the text nor
    // notes a deletion.
    store.deleteProject('a');
    expect(contents()).toEqual({ [key]: text });
    expect(store.saveProject(buildTestProject('a', { name: 'Novo' }))).toBe(true);
    expect(store.loadProject('a')?.name).toBe('Novo');
    expect(Object.values(contents())).toContain(text);
  }
});

test('every change to the saved projects is announced', () => {
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  const heard = vi.fn();
  page.addEventListener(projectsChangedEvent, heard);
  store.saveProject(buildTestProject('a'));
  store.patchProjectIfUnchanged('a', 2000, { syncStatus: 'pending' });
  store.renameProject('a', 'Novo');
  store.removeProjectLocally('a');
  expect(heard).toHaveBeenCalledTimes(4);
  // Nothing is stored under this id any more, so both calls return before they reach
  // announceChange.
  store.removeProjectLocally('a');
  store.patchProjectIfUnchanged('a', 2000, {});
  expect(heard).toHaveBeenCalledTimes(4);
});

test('a project without images opens with those of the profile', () => {
  const profile = {
    ...buildTestProject('a').snapshot.companyInfo,
    logoDataUrl: 'logo',
    carimboDataUrl: 'stamp',
  };
  saveCompanyProfile(profile);
  expect(normalizeCompanyInfo({ nomeEmpresa: 'Outra', logoDataUrl: '', carimboDataUrl: 'own' })).toEqual({
    nomeEmpresa: 'Outra',
    usarLogoNosDocumentos: false,
    mostrarNomeComLogo: false,
    logoDataUrl: 'logo',
    carimboDataUrl: 'own',
    assinaturaDataUrl: '',
    timbreA4DataUrl: '',
  });
});

test('a project without a property name is called by its origin and time', () => {
  // Built from local parts and shown in local time, so the expected text does not depend on the
  // time zone. Month 0 is January.
  const createdAt = new Date(2027, 0, 1, 9, 5).getTime();
  expect(defaultProjectName('satellite', createdAt)).toBe('Área no mapa — 01/01/2027, 09:05');
  const project = buildTestProject('a', { name: '', createdAt });
  expect(projectDisplayName(project, ' Sítio ')).toBe('Sítio');
  expect(projectDisplayName(project, ' ')).toBe('Levantamento importado — 01/01/2027, 09:05');
});

test('record checks look at what the program relies on', () => {
  const { snapshot, ...project } = buildTestProject('a');
  const bare = { ...snapshot, sigefProvided: undefined, temporalSurveys: undefined };
  expect(isValidSavedProject({ ...project, origin: 'outro', snapshot: bare })).toBe(true);
  const broken = [
    { ...snapshot, step: 3 },
    { ...snapshot, parsedData: { points: [] } },
    { ...snapshot, parsedData: { points: {}, info: {} } },
    { ...snapshot, companyInfo: null },
    { ...snapshot, confrontantes: 'x' },
  ];
  // The filter keeps those snapshots that wrongly pass, so a failure shows which of the damages
  // went unnoticed.
  expect(broken.filter(isValidProjectSnapshot)).toEqual([]);
  expect(isValidSavedProject({ ...project, pointCount: '3', snapshot })).toBe(false);
  expect(store.saveProject({ ...project, snapshot: broken[1] as never })).toBe(false);
});

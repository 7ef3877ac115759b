/*
 * Covers opening the example when the user taps twice, comes back to it or goes elsewhere
 * meanwhile. Each test runs loadExampleProject on the state from openHome, which also collects
 * project ids; the tests about earlier examples put a storage in memory in place of localStorage
 * and save the example there themselves.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { reopenProject, toSavedProject } from '../../../project/openProject';
import { loadProject, saveProject } from '../../../project/projectStore';
import type { SavedProject } from '../../../project/savedProject';
import { openHome } from '../../openHome.testkit';
import { loadExampleProject } from './loadExampleProject';
// Loaded beforehand: on a busy machine the test runner may give up on a module that is asked for late.
import './exampleProject';

test('two taps on the example begin one project', async () => {
  const app = openHome();
  // Both calls start before either is awaited. The first sets isOpening before its first await, so
  // the second finds it set and returns.
  await Promise.all([loadExampleProject(app), loadExampleProject(app)]);
  expect(app.latest()).toMatchObject({ step: 'result', project: { propertyInfo: { uf: 'PA' } } });
  expect(app.projectIds.size).toBe(1);
  expect(app.latest().isOpening).toBe(false);
});

test('another look takes the place of an example that was left as it was, never of one that was edited', async () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  // Starts from a fresh home screen each time, so an id that comes back can only have come from
  // the stored project.
  const look = async () => {
    const app = openHome();
    await loadExampleProject(app);
    return toSavedProject(app.latest().project, app.latest().companyInfo, 'result')!;
  };
  const first = await look();
  saveProject(first);
  expect((await look()).id).toBe(first.id);
  // Stores the first example again with the given changes under the same id, then looks once more.
  // The changes do not add up, since each call starts from first.
  const isReplacedAfter = async (left: Partial<SavedProject>) => {
    saveProject({ ...first, ...left });
    return (await look()).id === first.id;
  };
  const { snapshot } = first;
  // Seen on another screen a minute later, and opened again from the list.
  const updatedAt = first.createdAt + 60_000;
  // The step is left out when snapshots are compared, so being on another screen is no edit.
  expect(await isReplacedAfter({ updatedAt, snapshot: { ...snapshot, step: 'diagnosis' } })).toBe(true);
  const reopened = reopenProject(loadProject(first.id)!);
  expect(await isReplacedAfter(toSavedProject(reopened.project, reopened.companyInfo, 'export')!)).toBe(true);

  // A name given by the user clears autoName, which rules the project out before its snapshot is
  // compared.
  expect(await isReplacedAfter({ name: 'Sítio', autoName: false })).toBe(false);
  // with returns a changed copy, so the snapshot in first stays as it was for the next check.
  const confrontantes = snapshot.confrontantes.with(0, 'João');
  expect(await isReplacedAfter({ snapshot: { ...snapshot, confrontantes } })).toBe(false);
  const propertyInfo = { ...snapshot.propertyInfo, municipio: 'Altamira' };
  expect(await isReplacedAfter({ snapshot: { ...snapshot, propertyInfo } })).toBe(false);
});

test('photos of an example that is still open outlast another look at it', async () => {
  vi.stubGlobal('localStorage', new MemoryStorage({ characters: 5_000_000 }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const app = openHome();
  await loadExampleProject(app);
  const { project, companyInfo } = app.latest();
  saveProject(toSavedProject(project, companyInfo, 'result')!);
  const photos = new Map([['p1', { pointId: 'p1', dataUrl: 'data:image/jpeg;base64,AA==', note: '' }]]);
  app.update((state) => ({ ...state, photos, step: 'home' }));
  await loadExampleProject(app);
  expect(app.latest().project.meta?.id).toBe(project.meta?.id);
  // Compares the map itself, not its content: the second look must leave the very same object in
  // the state.
  expect(app.latest().photos).toBe(photos);
});

test('the example stays away when another way was taken while it was loaded', async () => {
  const app = openHome();
  // Not awaited yet: the call has already noted the step it started from, so the change on the
  // next line happens while it is loading.
  const loading = loadExampleProject(app);
  app.update((state) => ({ ...state, step: 'import' }));
  await loading;
  expect(app.latest()).toMatchObject({ step: 'import', project: { meta: null } });
});

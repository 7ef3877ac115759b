/*
 * Renders useAutoSave with real app state and localStorage in a browser, and checks what ends up
 * stored and what the screen shows. The tests start from cleared storage, put a project on the
 * screen, then change the app state or the store behind it. Some poll until the delayed save has
 * happened, others call saveNow so as not to wait for it. Spies on Storage.prototype stand for a
 * full device and have to be restored before later writes can succeed.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { beginProject } from '../../../project/openProject';
import {
  deleteProject,
  listProjects,
  loadProject,
  removeProjectLocally,
  saveProject,
} from '../../../project/projectStore';
import { buildTestProject } from '../../../project/savedProject.testkit';
import { hasUnsyncedChanges } from '../../../project/syncState';
import { useLatestState } from '../../../ui/hooks/useLatestState';
import { changePhotos, emptyAppState } from '../../appState';
import { useAutoSave } from './useAutoSave';

test('deleting an old project makes room for the open one, which is then stored', async () => {
  localStorage.clear();
  saveProject(buildTestProject('old'));
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return { app, autoSave: useAutoSave(app) };
  });
  const fullStore = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  const project = beginProject(buildTestProject('new').snapshot.parsedData, 'manual');
  await act(() => result.current.app.update((state) => ({ ...state, project, step: 'points-list' })));
  await expect.poll(() => result.current.autoSave.isSaveRefused).toBe(true);

  // Writes have to work again before the deletion, because the deletion is the change that sets
  // off the second try. The refused project was never stored, so it doesn't count as deleted and
  // decideOnStoreChange answers 'save again'.
  fullStore.mockRestore();
  await act(() => deleteProject('old'));
  await expect.poll(() => listProjects().map(({ id }) => id)).toEqual([project.meta?.id]);
  await expect.poll(() => result.current.autoSave.isSaveRefused).toBe(false);
});

test('looking through the steps of a project leaves nothing for the cloud, an edit does', async () => {
  localStorage.clear();
  const saved = buildTestProject('seen');
  const { updatedAt } = saved;
  saveProject({ ...saved, cloudRevision: 3, syncStatus: 'synced', lastSyncedProjectUpdatedAt: updatedAt });
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return { app, autoSave: useAutoSave(app) };
  });
  await act(() => result.current.autoSave.keeper.openSavedProject(loadProject('seen')!));
  // Only the step changes, while project and companyInfo stay the same objects. hasEdits is then
  // false, and the record is written with saveProjectScreen instead of saveProject.
  await act(() => result.current.app.update((state) => ({ ...state, step: 'select-perimeter' })));
  await expect.poll(() => loadProject('seen')?.snapshot.step).toBe('select-perimeter');
  expect(hasUnsyncedChanges(loadProject('seen')!)).toBe(false);

  // Edits are recognised by object identity, so the update has to build a new project object;
  // changing the old one in place would go unnoticed.
  await act(() =>
    result.current.app.update((state) => ({
      ...state,
      project: { ...state.project, propertyInfo: { ...state.project.propertyInfo, nomeImovel: 'Boa Vista' } },
    })),
  );
  await expect.poll(() => loadProject('seen')?.snapshot.propertyInfo.nomeImovel).toBe('Boa Vista');
  expect(hasUnsyncedChanges(loadProject('seen')!)).toBe(true);
});

/** A synced project of which another step was looked at a moment ago. */
async function lookAtProject() {
  localStorage.clear();
  const saved = buildTestProject('seen');
  const synced = { ...saved, syncStatus: 'synced', lastSyncedProjectUpdatedAt: saved.updatedAt } as const;
  saveProject({ ...synced, cloudRevision: 3 });
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return { app, autoSave: useAutoSave(app) };
  });
  await act(() => result.current.autoSave.keeper.openSavedProject(loadProject('seen')!));
  await act(() => result.current.app.update((state) => ({ ...state, step: 'select-perimeter' })));
  // The new step still waits for the timer, so a test can change or block the store before it is
  // written.
  expect(result.current.autoSave.keeper.isPending()).toBe(true);
  return { result, act, synced };
}

test("another device's version takes the place of one that was only looked at", async () => {
  const { result, act, synced } = await lookAtProject();
  const { snapshot, updatedAt } = synced;
  const propertyInfo = { ...snapshot.propertyInfo, nomeImovel: 'Boa Vista' };
  const newer = { ...synced, cloudRevision: 4, updatedAt: updatedAt + 60_000 };
  // A waiting look is not a waiting edit: followStore passes on isPending only if hasEdits is true
  // as well. So the newer version is taken over, and no copy appears in the list.
  await act(() => saveProject({ ...newer, snapshot: { ...snapshot, propertyInfo } }));
  await act(() => result.current.autoSave.saveNow());
  expect(listProjects().map(({ id }) => id)).toEqual(['seen']);
  expect(result.current.app.value.project.propertyInfo.nomeImovel).toBe('Boa Vista');
});

test('a look does not bring back what was deleted on another device', async () => {
  const { result, act } = await lookAtProject();
  await act(() => removeProjectLocally('seen'));
  // The store has no version any more while the window still knows one, and there are no edits, so
  // ProjectRecord.decideSave answers 'nothing'.
  await act(() => result.current.autoSave.saveNow());
  expect(listProjects()).toEqual([]);
});

test('a photo is no edit for the cloud, but brings back a project that was deleted on another device', async () => {
  const { result, act } = await lookAtProject();
  const photo = { pointId: 'p_0', dataUrl: 'data:image/jpeg;base64,AAAA', note: '' };
  // Gives one flag for each stored project, so the expected lists also prove that exactly one
  // project is stored; an empty list would mean that it was not brought back.
  const addPhoto = async () => {
    await act(() => changePhotos(result.current.app, new Map([['p_0', photo]])));
    await act(() => result.current.autoSave.saveNow());
    return listProjects().map(hasUnsyncedChanges);
  };
  expect(await addPhoto()).toEqual([false]);
  await act(() => removeProjectLocally('seen'));
  expect(await addPhoto()).toEqual([true]);
});

test('a full device that does not note the step that was looked at is no reason to fear for the project', async () => {
  const { result, act } = await lookAtProject();
  const fullStore = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // The write fails, but it concerned only the screen, so ProjectRecord.write returns before it
  // notes a refusal.
  await act(() => result.current.autoSave.saveNow());
  fullStore.mockRestore();
  expect(result.current.autoSave.isSaveRefused).toBe(false);
});

test('an edit outlives another window that notes the end of an upload on the version before it', async () => {
  localStorage.clear();
  saveProject(buildTestProject('shared'));
  const key = Object.keys(localStorage).find((name) => name.endsWith('shared'))!;
  // The raw text of the first version, with its old updatedAt, to be written over later ones.
  const before = localStorage.getItem(key)!;
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return { app, autoSave: useAutoSave(app) };
  });
  const name = () => result.current.app.value.project.propertyInfo.nomeImovel;
  const rename = (nomeImovel: string) =>
    act(() =>
      result.current.app.update((state) => ({
        ...state,
        project: { ...state.project, propertyInfo: { ...state.project.propertyInfo, nomeImovel } },
      })),
    );
  const putBefore = () =>
    act(() => {
      localStorage.setItem(key, before);
      // Browsers send storage events only to other documents, so a write from this page has to
      // dispatch its own to pass for another window's.
      window.dispatchEvent(new StorageEvent('storage', { key }));
    });
  await act(() => result.current.autoSave.keeper.openSavedProject(loadProject('shared')!));
  await rename('Boa Vista');
  await act(() => result.current.autoSave.saveNow());
  // Nothing waits here now, and the version that came back is one that this window has written
  // over, so the answer is 'put back' and the renamed version is written again.
  await putBefore();
  expect(loadProject('shared')?.snapshot.propertyInfo.nomeImovel).toBe('Boa Vista');

  // The same while more is being typed.
  await rename('Boa Vista II');
  // This time an edit waits, so followStore leaves the store as it is. The save that follows finds
  // a version listed in the replaced ones and writes under the same id; without that list it would
  // differ from the known version and the edit would go on as a copy.
  await putBefore();
  await act(() => result.current.autoSave.saveNow());
  expect(loadProject('shared')?.snapshot.propertyInfo.nomeImovel).toBe('Boa Vista II');
  expect(name()).toBe('Boa Vista II');
  expect(listProjects()).toHaveLength(1);
});

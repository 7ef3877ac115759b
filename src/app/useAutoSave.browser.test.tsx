/*
 * Runs `useAutoSave` in a real browser against the project store, with `useLatestState` holding
 * the app state. Each test changes that state through `update` or opens a saved project, then
 * polls, because a save lands only after the hook's 600 ms delay. Both tests share one
 * localStorage, so each clears it first.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { beginProject } from '../project/openProject';
import {
  deleteProject,
  hasUnsyncedChanges,
  listProjects,
  loadProject,
  saveProject,
} from '../project/projectStore';
import { buildTestProject } from '../project/savedProject.testkit';
import { useLatestState } from '../ui/hooks/useLatestState';
import { emptyAppState } from './appState';
import { useAutoSave } from './useAutoSave';

test('deleting an old project makes room for the open one, which is then stored', async () => {
  localStorage.clear();
  saveProject(buildTestProject('old'));
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return { app, autoSave: useAutoSave(app) };
  });
  // From here each `setItem` throws as a full store would; 'old' was saved before, so it stays
  // listed.
  const fullStore = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  const project = beginProject(buildTestProject('new').snapshot.parsedData, 'manual');
  await act(() => result.current.app.update((state) => ({ ...state, project, step: 'points-list' })));
  await expect.poll(() => result.current.autoSave.isSaveRefused).toBe(true);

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
  await act(() => result.current.autoSave.openSavedProject(loadProject('seen')!));
  // Opening in an `act` of its own uses up the hook's `asOpened` mark. This step change therefore
  // starts the save timer, though the project object is the same.
  await act(() => result.current.app.update((state) => ({ ...state, step: 'select-perimeter' })));
  await expect.poll(() => loadProject('seen')?.snapshot.step).toBe('select-perimeter');
  // Checked only after the poll has seen the new step stored; before that save it would hold
  // without proving anything.
  expect(hasUnsyncedChanges(loadProject('seen')!)).toBe(false);

  await act(() =>
    result.current.app.update((state) => ({
      ...state,
      project: { ...state.project, propertyInfo: { ...state.project.propertyInfo, nomeImovel: 'Boa Vista' } },
    })),
  );
  await expect.poll(() => loadProject('seen')?.snapshot.propertyInfo.nomeImovel).toBe('Boa Vista');
  expect(hasUnsyncedChanges(loadProject('seen')!)).toBe(true);
});

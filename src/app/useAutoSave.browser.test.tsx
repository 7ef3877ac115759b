import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { beginProject } from '../project/openProject';
import { deleteProject, listProjects, saveProject } from '../project/projectStore';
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

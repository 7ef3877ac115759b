/*
 * Checks that useKeptPhotos reports a refused save and tries again after the stored projects have
 * changed. The photo store is the real one, except for a single save that is made to fail.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { PhotoEntry } from '../../../core/records';
import { beginProject } from '../../../project/openProject';
import { loadPhotos, savePhotos } from '../../../project/photoStore';
import { saveProject } from '../../../project/projectStore';
import { buildTestProject } from '../../../project/savedProject.testkit';
import { useLatestState } from '../../../ui/hooks/useLatestState';
import { type AppState, emptyAppState } from '../../appState';
import { useKeptPhotos } from './useKeptPhotos';

// With spy the real functions still run, but their calls are recorded and single results can be
// replaced.
vi.mock('../../../project/photoStore', { spy: true });

test('photos that the device refused are kept once there is room', async () => {
  localStorage.clear();
  const project = beginProject(buildTestProject('new').snapshot.parsedData, 'import');
  const { result, act } = await renderHook(() => {
    const app = useLatestState((): AppState => ({ ...emptyAppState, project }));
    return { app, keeping: useKeptPhotos(app) };
  });
  // The first load must be over before a photo is added, so that the refusal prepared next meets
  // the save of that photo.
  await expect.poll(() => vi.mocked(loadPhotos).mock.settledResults.length).toBe(1);
  vi.mocked(savePhotos).mockResolvedValueOnce(false);
  const photo: PhotoEntry = { pointId: 'p_0', dataUrl: 'data:image/jpeg;base64,AAAA', note: '' };
  await act(() => result.current.app.update((state) => ({ ...state, photos: new Map([['p_0', photo]]) })));
  await expect.poll(() => result.current.keeping).toBe('refused');

  // Any change of the stored projects starts the retry timer; this save gets a real answer.
  await act(() => saveProject(buildTestProject('any')));
  await expect.poll(() => result.current.keeping).toBe('kept');
  expect((await loadPhotos(project.meta.id)).size).toBe(1);
});

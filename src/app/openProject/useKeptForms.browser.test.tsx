/*
 * Runs useKeptForms on a real app state and browser storage, through a full device and back. Both
 * typed forms are edited while writes fail, and both must be reported as refused. Once room
 * returns, they must be stored without being typed again.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { emptyManualDraft, loadManualDraft } from '../../manual/manualDraft';
import { useRefusedWrites } from '../../platform/refusedWrites';
import { loadCompanyProfile } from '../../project/companyProfile';
import { saveDraft } from '../../project/draftStore';
import { deleteProject, saveProject } from '../../project/projectStore';
import { buildTestProject } from '../../project/savedProject.testkit';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { emptyAppState } from '../appState';
import { useKeptForms } from './useKeptForms';

test('what a full device refuses of the typed forms is named, and kept once there is room', async () => {
  localStorage.clear();
  saveProject(buildTestProject('old'));
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    useKeptForms(app);
    return { app, refused: useRefusedWrites() };
  });
  // Spying on the prototype makes localStorage writes from every module throw, while reads go on
  // working. It comes after the first project is saved, as that write would fail too.
  const fullStore = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  const vertices = [{ e: 700_000, n: 8_000_000 }];
  await act(() =>
    result.current.app.update((state) => ({
      ...state,
      manualDraft: { ...state.manualDraft, vertices },
      companyProfile: { ...state.companyProfile, nomeEmpresa: 'Topo Sul' },
    })),
  );
  // The company's data wait a moment for the next letter.
  await expect.poll(() => result.current.refused).toEqual(['os vértices digitados', 'os dados da empresa']);

  fullStore.mockRestore();
  await act(() => deleteProject('old'));
  await expect.poll(() => result.current.refused).toEqual([]);
  expect(loadManualDraft().vertices).toEqual(vertices);
  expect(loadCompanyProfile()?.nomeEmpresa).toBe('Topo Sul');

  // Another window has made a project of them.
  saveDraft(emptyManualDraft);
  // The draft was emptied in the store alone, so this hook's state still holds the typed vertex.
  // Saving the project must not make the hook write that vertex back.
  await act(() => saveProject(buildTestProject('new')));
  expect(loadManualDraft().vertices).toEqual([]);
});

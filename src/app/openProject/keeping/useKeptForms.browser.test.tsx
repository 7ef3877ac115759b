/*
 * Runs useKeptForms in a real browser against localStorage and checks what it stores of the typed
 * draft and the company data. The screen's state is changed through the app's update, and another
 * window is imitated by writing to the store directly. Draft changes are stored in an effect
 * within act, so they can be read right after it; company data pass through a timer and have to be
 * polled for.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { emptyCompanyInfo } from '../../../core/records';
import { emptyManualDraft, loadManualDraft, type ManualDraft } from '../../../manual/manualDraft';
import { useRefusedWrites } from '../../../platform/store/refusedWrites';
import { loadCompanyProfile, saveCompanyProfile } from '../../../project/companyProfile';
import { saveDraft } from '../../../project/draftStore';
import { keyPrefix } from '../../../project/projectChanges';
import { deleteProject, saveProject } from '../../../project/projectStore';
import { buildTestProject } from '../../../project/savedProject.testkit';
import { useLatestState } from '../../../ui/hooks/useLatestState';
import { emptyAppState } from '../../appState';
import { useKeptForms } from './useKeptForms';

const renderKeptForms = () =>
  renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    useKeptForms(app);
    return app;
  });

test('what a full device refuses of the typed forms is named, and kept once there is room', async () => {
  localStorage.clear();
  // Something must be there to delete later: the deletion is the change of projects that sets off
  // the next try.
  saveProject(buildTestProject('old'));
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    useKeptForms(app);
    return { app, refused: useRefusedWrites() };
  });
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

  // Room has to be back before the deletion, because the waiting saves try again when the projects
  // change.
  fullStore.mockRestore();
  await act(() => deleteProject('old'));
  await expect.poll(() => result.current.refused).toEqual([]);
  expect(loadManualDraft().vertices).toEqual(vertices);
  expect(loadCompanyProfile()?.nomeEmpresa).toBe('Topo Sul');

  // Another window has made a project of them.
  saveDraft(emptyManualDraft);
  // Saving a project is one more change of the projects. A save of the draft that still waited
  // would run now and bring the old vertices back over the emptied draft.
  await act(() => saveProject(buildTestProject('new')));
  expect(loadManualDraft().vertices).toEqual([]);
});

test('a form that begins empty is stored as it is typed, and as it is emptied again', async () => {
  localStorage.clear();
  const { result, act } = await renderKeptForms();
  const show = (manualDraft: ManualDraft) =>
    act(() => result.current.update((state) => ({ ...state, manualDraft })));
  await show({ ...emptyManualDraft, eastText: '500' });
  expect(loadManualDraft().eastText).toBe('500');
  // The hook compares with the draft it stored last, here the one with '500', not with the one it
  // began with. So the empty draft counts as a change and is written.
  await show(emptyManualDraft);
  expect(loadManualDraft().eastText).toBe('');
});

test('vertices taken over from another window are not written over what is typed there meanwhile', async () => {
  localStorage.clear();
  const { result, act } = await renderKeptForms();
  // All three steps share one act, so the newer text is in the store before the effects of the
  // takeover run. The browser sends storage events only to other windows, hence the one dispatched
  // by hand.
  await act(() => {
    saveDraft({ ...emptyManualDraft, eastText: '50' });
    window.dispatchEvent(new StorageEvent('storage', { key: keyPrefix('draft') }));
    saveDraft({ ...emptyManualDraft, eastText: '500' });
  });
  // The screen took over '50'. As that very draft is noted as already stored, the effect that
  // follows writes nothing and '500' survives.
  expect(result.current.value.manualDraft.eastText).toBe('50');
  expect(loadManualDraft().eastText).toBe('500');
});

test('a change of the company leaves what another window has changed of it', async () => {
  localStorage.clear();
  const { result, act } = await renderKeptForms();
  const logoDataUrl = 'data:image/png;base64,AAAA';
  // Written after the hook has noted the profile it started with, so the logo is unknown to this
  // window. Saving passes that earlier profile along, and only the name differs from it.
  saveCompanyProfile({ ...emptyCompanyInfo, logoDataUrl });
  await act(() =>
    result.current.update((state) => ({
      ...state,
      companyProfile: { ...state.companyProfile, nomeEmpresa: 'Topo Sul' },
    })),
  );
  await expect.poll(() => loadCompanyProfile()?.nomeEmpresa).toBe('Topo Sul');
  expect(loadCompanyProfile()?.logoDataUrl).toBe(logoDataUrl);
});

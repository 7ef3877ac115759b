/*
 * Checks through the hooks that a rejected sync ends as a failed result with a message for the
 * user, and that the syncing flag falls again.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { setUserScope } from '../../platform/userScope';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { emptyAppState } from '../appState';
import { useAutoSave } from './useAutoSave';
import { useSyncSchedule } from './useSyncSchedule';

vi.mock('../../project/cloudSync', () => ({
  syncProjects: () => Promise.reject(new TypeError('Failed to fetch dynamically imported module')),
  loadLastProjectSyncTime: () => undefined,
}));

test('a sync whose code hasn’t arrived says that nothing was synced', async () => {
  // The scope must match the user given to setSyncUser: runCloudSync records a failure and clears
  // syncing only while both are the same.
  setUserScope('ana');
  const { result, act } = await renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return useSyncSchedule(useAutoSave(app));
  });
  await act(() => result.current.setSyncUser('ana'));
  await act(() => result.current.runCloudSync());
  expect(result.current).toMatchObject({
    syncing: false,
    lastSync: { ok: false, message: expect.stringContaining('Não foi possível') },
  });
  setUserScope(null);
});

/*
 * Runs useSyncSchedule on top of a real useAutoSave, with syncProjects replaced, to check what the
 * screen is told when a pass fails or outlives its sign-in.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import * as cloudSync from '../../../project/sync/cloudSync';
import { makeSyncFailure, type SyncResult, startResult } from '../../../project/syncState';
import { useLatestState } from '../../../ui/hooks/useLatestState';
import { emptyAppState } from '../../appState';
import { useAutoSave } from './useAutoSave';
import { useSyncSchedule } from './useSyncSchedule';

vi.mock('../../../project/sync/cloudSync', { spy: true });

const renderSchedule = () =>
  renderHook(() => {
    const app = useLatestState(() => emptyAppState);
    return useSyncSchedule(useAutoSave(app));
  });

// Signing in already starts a pass and the explicit call makes another, so the rejection is set
// for every call. It lands in the same catch as a failed import would.
test('a sync whose code hasn’t arrived says that nothing was synced', async () => {
  vi.mocked(cloudSync.syncProjects).mockRejectedValue(
    new TypeError('Failed to fetch dynamically imported module'),
  );
  const { result, act } = await renderSchedule();
  await act(() => result.current.setSyncUser('ana'));
  await act(() => result.current.runCloudSync());
  expect(result.current).toMatchObject({
    syncing: false,
    lastSync: { ok: false, message: expect.stringContaining('Não foi possível') },
  });
});

test('a sync that ends after its user signed out and in again says nothing', async () => {
  // Holds the resolver of each pass, so the test decides when and in which order they end.
  const ends: ((result: SyncResult) => void)[] = [];
  vi.mocked(cloudSync.syncProjects).mockImplementation(() => new Promise((end) => void ends.push(end)));
  const { result, act } = await renderSchedule();
  await act(() => result.current.setSyncUser('ana'));
  await expect.poll(() => ends.length).toBe(1);
  await act(() => result.current.setSyncUser(null));
  await act(() => result.current.setSyncUser('ana'));
  await expect.poll(() => ends.length).toBe(2);

  // The first pass ends under an older sign-in record. Though the user is 'ana' both times, its
  // result is dropped and the second pass still counts as running.
  await act(async () => ends[0]!(makeSyncFailure('cancelled', 'Sincronização cancelada.')));
  expect(result.current).toMatchObject({ syncing: true, lastSync: null });
  await act(async () => ends[1]!(startResult()));
  expect(result.current).toMatchObject({ syncing: false, lastSync: { ok: true } });
});

/*
 * Checks that imported areas reach the store although the hook holds back its writing until the
 * stored ones are read.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { useKeptFeatures } from './keptContents';

test('areas imported while the stored ones are still being read are stored too', async () => {
  const imported = [{ id: 'a' } as PublicFeature];
  const reopenMap = (bringBack: (features: readonly PublicFeature[]) => void) =>
    renderHook(() => useKeptFeatures({ imported, bringBack }, { isContinued: true, onRestored: () => {} }));
  await reopenMap(() => {});
  const bringBack = vi.fn();
  await expect
    .poll(async () => {
      // Each try mounts the hook anew, because it reads the store just once, on mounting.
      await reopenMap(bringBack);
      return bringBack.mock.lastCall;
    })
    .toEqual([imported]);
});

/*
 * Mounts useIbgeLayer switched on and offline, with a real surface and silent notices, and checks
 * the message the user gets.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createSurface } from '../../surface/surface';
import type { ReferenceGroups } from '../baseGroups';
import { useIbgeLayer } from './useIbgeLayer';

test('a map that is opened without a network for the limits says why it has none', async () => {
  const groups = {
    surface: createSurface({ lat: 0, lon: 0, zoom: 10, width: 390, height: 844 }, { min: 4, max: 20 }),
    notices: { tell: () => {}, clear: () => {} },
    isOffline: true,
  } as unknown as ReferenceGroups;
  const { result } = await renderHook(() => useIbgeLayer(groups, true));
  // Polled because the message is set by delayed work, not by the first render.
  await expect.poll(() => result.current.message).toBe('Os limites do IBGE precisam de internet.');
});

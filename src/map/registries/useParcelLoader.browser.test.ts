/*
 * Runs the parcel loader in a rendered hook over a real surface, with the registries mocked and
 * the notices reduced to one string. openMap leaves each test two seconds into its first load, and
 * the test then lets that load fail or moves the map and reads the string again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { askRegistries } from '../../registries/askRegistries';
import { createSurface } from '../../surface/surface';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { RegistryState } from './registryState';
import { noLoads } from './sigefDebug';
import { type RegistryGroups, useParcelLoader } from './useParcelLoader';

vi.mock('../../registries/askRegistries', () => ({ askRegistries: vi.fn() }));

afterEach(() => vi.useRealTimers());

/** A map with the CAR's parcels switched on, and the notice that it shows of them. */
async function openMap({ isOffline = false } = {}) {
  const surface = createSurface({ lat: 0, lon: 0, zoom: 16, width: 390, height: 844 }, { min: 4, max: 20 });
  const map = { surface, isCardOpen: false, notice: '' };
  const groups = {
    surface,
    isOffline,
    features: { isCardOpen: () => map.isCardOpen },
    notices: {
      tell: (_: string, text: string) => {
        map.notice = text;
      },
      clear: () => {
        map.notice = '';
      },
    },
  } as unknown as RegistryGroups;
  const { result } = await renderHook(() => {
    const state = useLatestState<RegistryState>(() => ({
      datasets: {},
      on: new Set(['car-area-imovel']),
      features: new Map(),
      counters: noLoads,
    }));
    return useParcelLoader(groups, state);
  });
  vi.useFakeTimers();
  result.current();
  // Long enough for the 250 ms delay and the 1200 ms after which a slow load is told: 1450 in all.
  await vi.advanceTimersByTimeAsync(2000);
  return map;
}

test('loading comes to an end when the packages on the device can’t be read', async () => {
  let fail = () => {};
  vi.mocked(askRegistries).mockImplementation((async (question: string) => {
    // Parcels answer at once, so only the question about coverage keeps the load open until the
    // test calls fail.
    if (question === 'packageCoverage') await new Promise<void>((_, reject) => (fail = reject));
    return { features: [], state: 'offline', tooManyFeatures: false };
  }) as unknown as typeof askRegistries);
  const map = await openMap({ isOffline: true });
  expect(map.notice).toBe('Carregando imóveis…');
  fail();
  // Moves no time, but lets the rejection pass through the loader's awaits.
  await vi.advanceTimersByTimeAsync(0);
  expect(map.notice).toBe('Não foi possível ler os imóveis desta área.');
});

test('loading comes to an end when a card moves the map too far away for parcels', async () => {
  // Never settles, so no answer can replace the notice.
  vi.mocked(askRegistries).mockReturnValue(new Promise(() => {}));
  const map = await openMap();
  expect(map.notice).toBe('Carregando imóveis…');
  map.isCardOpen = true;
  // With the card open, the loader clears its notice here instead of asking the user to come
  // nearer.
  map.surface.show({ lat: 0, lon: 0 }, 5);
  await vi.advanceTimersByTimeAsync(2000);
  expect(map.notice).toBe('');
});

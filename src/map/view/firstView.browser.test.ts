/*
 * Checks that hiding the page stores the map's place, and that it is read back without the
 * window's size.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createSurface } from '../../surface/surface';
import { loadLastView, useKeptView } from './firstView';

test('the map’s place is kept when the program is put aside, which a phone may end without another word', async () => {
  const place = { lat: -15, lon: -48, zoom: 16 };
  const surface = createSurface({ ...place, width: 390, height: 844 }, { min: 4, max: 20 });
  await renderHook(() => useKeptView(surface));
  // The page isn't really hidden in the test, so its state is replaced before the event is sent.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  expect(loadLastView()).toEqual(place);
});

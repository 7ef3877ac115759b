import { afterEach, expect, test, vi } from 'vitest';
import { mapFlyToKey, requestMapFlyTo } from '../../farm/mapFlyTo';
import { takeFlyToRequest } from './useMapOpening';

afterEach(() => vi.useRealTimers());

test('a place that another screen asks for is shown once, and only within a minute', () => {
  vi.useFakeTimers();
  requestMapFlyTo({ lat: -2, lon: -48 }, 16);
  expect(takeFlyToRequest()).toEqual({ lat: -2, lon: -48, zoom: 16 });
  expect(takeFlyToRequest()).toBeUndefined();
  requestMapFlyTo({ lat: -2, lon: -48 });
  vi.advanceTimersByTime(61_000);
  expect(takeFlyToRequest()).toBeUndefined();
});

test.each(['{', 'null', '{"lat":"x","lon":-48}'])('a damaged request, %s, moves nothing', (text) => {
  localStorage.setItem(mapFlyToKey, text);
  expect(takeFlyToRequest()).toBeUndefined();
});

/*
 * Checks which failures of the vegetation service are worth a second request.
 */
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { exampleLot } from '../services.testkit';
import { fetchNdviSeries } from './ndvi';

afterEach(() => {
  vi.unstubAllGlobals();
});

// There are two coverages: a network error moves on to the second, a timeout ends the search.
test.each([
  ['NetworkError', 2],
  ['TimeoutError', 1],
])('after a %s the vegetation service is asked %i time(s)', async (name, times) => {
  const ask = vi.fn().mockRejectedValue(new DOMException('', name));
  vi.stubGlobal('fetch', ask);
  expect(await fetchNdviSeries(exampleLot)).toBeNull();
  expect(ask).toHaveBeenCalledTimes(times);
});

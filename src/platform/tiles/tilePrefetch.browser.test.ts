/*
 * Runs the prefetch against the browser's own cache with scripted answers: a picture, a refusal
 * and a web page. It checks the counts, the index of stored tiles, and that a second run asks the
 * network for nothing.
 */
import { expect, test, vi } from 'vitest';
import { prefetchTileUrls } from './tilePrefetch';
import { isTileCached, loadTileCacheIndex } from './tileStore';

test('only pictures are kept for later; everything else counts as failed', async () => {
  // The index has to exist first: until then `isTileCached` answers undefined, and newly kept
  // tiles are not added to it.
  await loadTileCacheIndex();
  const picture = new Blob(['pixels'], { type: 'image/png' });
  const answers: Record<string, () => Response> = {
    good: () => new Response(picture),
    missing: () => new Response(picture, { status: 404 }),
    page: () => new Response('<p>Login</p>', { headers: { 'content-type': 'text/html' } }),
  };
  // The last part of the address picks the answer.
  const fetching = vi
    .spyOn(window, 'fetch')
    .mockImplementation(
      async (address) => answers[String(address).replace(/.*\//, '')]?.() ?? Response.error(),
    );
  const addresses = Object.keys(answers).map((name) => `${location.origin}/prefetch/${name}`);
  const progress = vi.fn();
  expect(await prefetchTileUrls(addresses, progress)).toEqual({ ok: 1, fail: 2 });
  expect(progress).toHaveBeenLastCalledWith(3, 3);
  expect(addresses.map(isTileCached)).toEqual([true, false, false]);
  fetching.mockClear();
  expect(await prefetchTileUrls(addresses.slice(0, 1))).toEqual({ ok: 1, fail: 0 });
  expect(fetching).not.toHaveBeenCalled();
  fetching.mockRestore();
});

/*
 * Checks how an awaited tile overtakes the queue, and when it is given up. `fetch` is replaced by
 * requests that stay open until the test ends them by name, so it decides what arrives and when,
 * while `asked` shows what is under way.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { downloadFirst } from './tileDownloads';
import { loadCachedTile } from './tileStore';

/** Requests under way, by the last word of their address; each ends when it is told to. */
const underWay = new Map<string, () => void>();
const asked = () => [...underWay.keys()].join(' ');

beforeEach(() => {
  underWay.clear();
  // The watch for silence runs on these alone, so the test can move it forward; other timers stay
  // real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  vi.spyOn(window, 'fetch').mockImplementation((address, init) => {
    const name = String(address).split('/').at(-1)!;
    return new Promise((resolve, reject) => {
      init?.signal?.addEventListener('abort', () => reject(init.signal!.reason));
      underWay.set(name, () => {
        underWay.delete(name);
        resolve(new Response('tile', { headers: { 'content-type': 'image/png' } }));
      });
    });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The random part makes each address new, so no earlier tile in the cache can answer.
 */
const load = (name: string, isAwaited = false) =>
  loadCachedTile(`https://tiles.example/${crypto.randomUUID()}/${name}`, { isAwaited });

test('a tile that somebody waits for goes before the others, and is given up once the line brings nothing', async () => {
  const ground = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i'].map((name) => load(name));
  // The queue runs six at once; `g`, `h` and `i` wait.
  await expect.poll(asked).toBe('a b c d e f');
  const heights = load('heights', true);
  await expect.poll(asked).toBe('a b c d e f heights');

  // What is under way comes late, but it comes.
  vi.advanceTimersByTime(14_000);
  for (const name of ['a', 'b', 'c', 'd', 'e']) underWay.get(name)!();
  await Promise.all(ground.slice(0, 5));
  vi.advanceTimersByTime(14_000);
  // 28 s have passed, but only 14 s since the last arrival, so `heights` is still waited for. `g`
  // has not begun, because the limit is 1 and `f` fills it.
  expect(asked()).toBe('f heights');
  underWay.get('heights')!();
  expect(await heights).toBeDefined();
  // With nobody waiting the limit is six again, and the rest of the queue starts.
  await expect.poll(asked).toBe('f g h i');

  const silent = load('silent', true);
  await expect.poll(asked).toContain('silent');
  // The watch looks every 500 ms and gives up at 15.5 s, the first look beyond 15 s.
  vi.advanceTimersByTime(16_000);
  await expect(silent).rejects.toThrow('silent');
  // The entry of `silent` is still in the map; resolving its rejected promise changes nothing.
  for (const end of underWay.values()) end();
  await Promise.all(ground);
});

test('a tile that nobody waits for any more is not asked for', async () => {
  const download = vi.fn(async () => {});
  const left = AbortSignal.abort(new Error('left the screen'));
  await expect(downloadFirst(download, left)).rejects.toThrow('left the screen');
  expect(download).not.toHaveBeenCalled();
});

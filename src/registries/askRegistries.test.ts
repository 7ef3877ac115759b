/*
 * Checks that `askRegistries` still answers when its worker stays silent: the stub swallows each
 * message, faked timers run out the wait, and two waiting requests and a later one all get the
 * empty answer.
 */
import 'fake-indexeddb/auto';
import { afterEach, expect, it, vi } from 'vitest';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('does the work itself when the worker never comes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const terminate = vi.fn();
  vi.stubGlobal(
    'Worker',
    class extends EventTarget {
      terminate = terminate;
      postMessage() {}
    },
  );
  // Imported only here, so that the module loads with the stub and the faked timers already in
  // place.
  const { askRegistries } = await import('./askRegistries');
  const asked = [askRegistries('heldPackages'), askRegistries('heldPackages')];
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  const none = { packages: [], unreadableIds: [] };
  expect(await Promise.all(asked)).toEqual([none, none]);
  expect(terminate).toHaveBeenCalled();
  expect(await askRegistries('heldPackages')).toEqual(none);
});

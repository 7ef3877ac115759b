/*
 * Follows a fake registration through an installation and checks that the new version counts as
 * outdating the page only after the rest time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  // The waiting worker is kept in a module variable, so each case imports a new copy of the
  // module.
  vi.resetModules();
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { serviceWorker: { controller: {} } });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['before', false],
  ['after', true],
])(
  'a version whose installation the browser told of %s it was followed is noted once',
  async (_, isToldOf) => {
    const { followNewVersions, isOutdated } = await import('./newVersion');
    const next = Object.assign(new EventTarget(), { state: 'installing' });
    const registration = Object.assign(new EventTarget(), { active: {}, waiting: null, installing: next });
    followNewVersions(registration as unknown as ServiceWorkerRegistration, 1000);
    if (isToldOf) registration.dispatchEvent(new Event('updatefound'));
    next.state = 'installed';
    next.dispatchEvent(new Event('statechange'));
    // Two timers here would mean that 'updatefound' had added a second listener to the same
    // worker.
    expect(vi.getTimerCount()).toBe(1);
    expect(isOutdated()).toBe(false);
    await vi.advanceTimersByTimeAsync(1000);
    expect(isOutdated()).toBe(true);
  },
);

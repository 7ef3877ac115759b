/*
 * Runs the page's side and the worker's side in one process, so that real requests and answers
 * pass between them. `createWorkClient` starts a `TestWorker`, whose constructor calls
 * `serveWorks` on a scope of its own; replies come back on the port that is sent along with a
 * request. `mood` is read while a worker starts and again at each request, so a test sets it
 * first. The counters show whether workers are shared and ended.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { serveWorks } from './serveWorks';
import { createWorkClient } from './workAside';

const works = {
  double: (value: number) => value * 2,
  fail: () => {
    throw new RangeError('Fora do limite');
  },
  count: async (to: number, { onStep }: { onStep: (step: number) => void }) => {
    for (let step = 1; step <= to; step++) onStep(step);
    return 'done';
  },
  // A row is about 1,017 characters of JSON, so 99 rows pass the 100,000 at which `sendItems`
  // sends a piece: 250 rows leave as 99, 99 and 52.
  list: (length: number) => ({
    state: 'ok',
    rows: Array.from({ length }, (_, i) => ({ i, text: 'x'.repeat(999) })),
  }),
  // The worker's own signal is aborted without a reason, so the "parado" that a test expects can
  // only come from the page's signal.
  untilStopped: ({ signal }: { signal: AbortSignal }) =>
    new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
};

/** How the worker of a test behaves: it works, or something keeps it from it. */
let mood: 'works' | 'never comes' | 'breaks down' | 'falls silent';
let started = 0;
let running = 0;

/** What the worker's own file sees as `self`. */
class Scope {
  onmessage?: (event: unknown) => void;
  readonly postMessage: () => void;
  constructor(tellPage: () => void) {
    this.postMessage = tellPage;
  }
}

class TestWorker {
  onmessage?: () => void;
  onerror?: (event: Event) => void;
  /**
   * `serveWorks` reports ready while the constructor still runs, when nobody can have set
   * `onmessage` yet; the microtask puts the call off.
   */
  private readonly scope = new Scope(() => {
    if (mood !== 'never comes') queueMicrotask(() => this.onmessage?.());
  });

  constructor() {
    started += 1;
    running += 1;
    // Queued before `serveWorks` queues its ready message, so the error comes first.
    if (mood === 'breaks down') queueMicrotask(() => this.onerror?.(new Event('error')));
    // Must come before `serveWorks`, which returns at once unless `self` is a `Scope`. Its handler
    // stays on that scope when a later worker replaces the global.
    vi.stubGlobal('self', this.scope);
    serveWorks(works, 'rows');
  }

  postMessage(data: unknown, ports: unknown[]) {
    // The clone throws on functions, so a request with progress functions passes only because
    // `takeLiveOptions` took them out. In other moods the request is dropped.
    if (mood === 'works') this.scope.onmessage?.({ data: structuredClone(data), ports });
  }

  terminate() {
    running -= 1;
  }
}

beforeEach(() => {
  mood = 'works';
  started = 0;
  running = 0;
  vi.stubGlobal('Worker', TestWorker);
  vi.stubGlobal('DedicatedWorkerGlobalScope', Scope);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const start = () => new TestWorker() as unknown as Worker;
const limits = { startMs: 10_000, silenceMs: 30_000 };

test('a worker answers, fails and tells of its progress as the work itself would', async () => {
  const ask = createWorkClient<typeof works>({ start });
  expect(await ask('double', 21)).toBe(42);
  await expect(ask('fail')).rejects.toMatchObject({ name: 'RangeError', message: 'Fora do limite' });
  const steps: number[] = [];
  expect(await ask('count', 3, { onStep: (step) => steps.push(step) })).toBe('done');
  expect(steps).toEqual([1, 2, 3]);
  // Without `isKept` each of the three requests opens its own worker and ends it, also after a
  // failure.
  expect([started, running]).toEqual([3, 0]);
});

test('a long list comes in pieces, each seen before the answer', async () => {
  const pieces: number[] = [];
  const ask = createWorkClient<typeof works>({ start, takeItems: (items) => pieces.push(items.length) });
  expect(await ask('list', 250)).toEqual(works.list(250));
  expect(pieces.length).toBeGreaterThan(2);
  expect(await ask('list', 0)).toEqual({ state: 'ok', rows: [] });
});

test('a kept worker serves all requests at once, and a signal stops one of them', async () => {
  const ask = createWorkClient<typeof works>({ start, isKept: true });
  const stop = new AbortController();
  const stopped = expect(ask('untilStopped', { signal: stop.signal })).rejects.toThrow('parado');
  expect(await Promise.all([ask('double', 1), ask('double', 2)])).toEqual([2, 4]);
  stop.abort(new Error('parado'));
  await stopped;
  // `ask` stores the worker before it first waits, so all three requests share one, and none of
  // them ends it.
  expect([started, running]).toEqual([1, 1]);
});

test.each<[typeof mood, number, RegExp]>([
  ['never comes', 10_000, /não chegou/],
  ['breaks down', 0, /não chegou/],
  ['falls silent', 30_000, /não terminou/],
])('a worker that %s is ended and named, or the page does its work', async (how, afterMs, text) => {
  // Only these two are faked: microtasks and message ports must go on by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  mood = how;
  const alone = createWorkClient<typeof works>({ start, limits });
  const failed = expect(alone('double', 4)).rejects.toThrow(text);
  await vi.advanceTimersByTimeAsync(afterMs);
  await failed;
  const helped = createWorkClient<typeof works>({ start, limits, loadWorks: async () => works });
  const answer = helped('double', 4).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(afterMs);
  // What kept a worker busy for so long would freeze the page.
  if (how === 'falls silent') expect(await answer).toMatch(text);
  else expect(await answer).toBe(8);
  expect(running).toBe(0);
  expect(vi.getTimerCount()).toBe(0);
});

test('where the browser refuses workers the page does their work', async () => {
  const refuse = () => {
    throw new DOMException('denied', 'SecurityError');
  };
  // `Worker` is still stubbed, so the client really calls `start` and turns to the page only after
  // that fails.
  for (const isKept of [true, false]) {
    const ask = createWorkClient<typeof works>({ start: refuse, isKept, loadWorks: async () => works });
    expect(await ask('double', 4)).toBe(8);
  }
  await expect(createWorkClient<typeof works>({ start: refuse })('double', 4)).rejects.toThrow('não chegou');
});

test.each<[string, () => Promise<typeof works>]>([
  ['hangs', () => new Promise(() => {})],
  ['fails', () => Promise.reject(new TypeError('Failed to fetch dynamically imported module'))],
])('where the file %s that the page has for the work, it says so in time', async (_, loadWorks) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  mood = 'never comes';
  const failed = expect(
    createWorkClient<typeof works>({ start, limits, loadWorks })('double', 4),
  ).rejects.toThrow('não chegou');
  // The worker has 10,000 ms to come and the page's file another 10,000, one after the other.
  await vi.advanceTimersByTimeAsync(20_000);
  await failed;
});

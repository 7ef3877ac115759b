/*
 * Checks the queue of `createWorkerHost` against a stub that answers through the request's port,
 * or not at all for 0. Jobs wait for the one before them, so a stuck one holds up the rest until
 * the silence limit ends its worker.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createWorkerHost, silenceMs } from './workerHost';

afterEach(() => {
  vi.useRealTimers();
});

/** Answers each request with its one fact as its one byte, but never "0". */
class TestWorker {
  static running = 0;
  onerror: unknown = null;
  onmessage?: () => void;
  constructor() {
    TestWorker.running += 1;
    queueMicrotask(() => this.onmessage?.());
  }
  postMessage({ facts: [value] }: { facts: number[] }, [port]: MessagePort[]) {
    if (value! > 0) port!.postMessage({ answer: Uint8Array.of(value!) });
  }
  terminate() {
    TestWorker.running -= 1;
  }
}

const job = (message: number) => async () => ({ message });

test('a worker that answers nothing is ended, and the jobs behind it go to a new one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const ask = createWorkerHost(() => new TestWorker() as never);
  expect(await ask(job(1))).toEqual(Uint8Array.of(1));
  const stuck = expect(ask(job(0))).rejects.toThrow('Sem resposta em 3 minutos');
  const next = ask(job(2));
  // `setImmediate` stays real: one turn of the event loop lets the stuck job reach its worker
  // before the clock jumps.
  await new Promise(setImmediate);
  await vi.advanceTimersByTimeAsync(silenceMs);
  await stuck;
  expect(await next).toEqual(Uint8Array.of(2));
  expect(TestWorker.running).toBe(1);
});

test('a worker ends before it holds more than a small phone can spare', async () => {
  const started: TestWorker[] = [];
  const ask = createWorkerHost(() => {
    const worker = new TestWorker();
    started.push(worker);
    return worker as never;
  });
  // The test above leaves its last worker running.
  TestWorker.running = 0;
  // The third 0.4 would make 1.2, so a second worker starts; 3 needs a third, which ends after its
  // answer, and 0.1 gets a fourth.
  for (const wear of [0.4, 0.4, 0.4, 3, 0.1]) {
    await ask(async (takeRoom) => {
      takeRoom(wear);
      // While a large request is put together, no worn worker takes memory.
      if (wear > 0.4) expect(TestWorker.running).toBe(0);
      return { message: 1 };
    });
  }
  expect(started).toHaveLength(4);
  expect(TestWorker.running).toBe(1);
});

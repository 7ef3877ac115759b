/*
 * Drives a limiter with hand-ended tasks to pin down the order of beginning and what an abort
 * does. `run` queues a task that notes its name in `begun` and stays open until `end` is called
 * with that name. A task begins only some microtasks after `run`, so the tests let `settle` pass
 * before they end one or read `begun`.
 */
import { expect, test } from 'vitest';
import { createTaskLimiter } from './taskLimiter';

const settle = () => new Promise((resolve) => setTimeout(resolve));

/** Tasks that end when they are told to, and the order in which they began. */
function makeTasks(limit: number) {
  const limiter = createTaskLimiter(limit);
  const begun: string[] = [];
  const ends = new Map<string, () => void>();
  const run = (name: string, priority?: number, signal = new AbortController().signal) =>
    limiter.run(
      () => {
        begun.push(name);
        return new Promise<string>((resolve) => ends.set(name, () => resolve(name)));
      },
      signal,
      priority,
    );
  return { limiter, begun, run, end: (name: string) => ends.get(name)!() };
}

test('the most wanted begins first, equals in their order', async () => {
  const { begun, run, end } = makeTasks(1);
  const first = run('first');
  for (const [name, priority] of [
    ['a', 0],
    ['b', 1],
    ['c', 0],
    ['d', Number.NaN],
  ] as const) {
    // The only place is taken, so these four queue up. NaN counts as priority 0, which puts d
    // behind c.
    void run(name, priority);
  }
  await settle();
  end('first');
  expect(await first).toBe('first');
  for (const name of ['b', 'a', 'c']) {
    await settle();
    end(name);
  }
  await settle();
  expect(begun).toEqual(['first', 'b', 'a', 'c', 'd']);
});

test('who stops waiting leaves the queue, who has begun keeps its place until it ends', async () => {
  // A limit of 0 is raised to 1.
  const { limiter, begun, run, end } = makeTasks(0);
  const cancel = new AbortController();
  void run('running', 0, cancel.signal);
  const waiting = run('waiting', 0, cancel.signal);
  void run('next');
  cancel.abort(new Error('left'));
  await expect(waiting).rejects.toThrow('left');
  await expect(run('late', 0, cancel.signal)).rejects.toThrow('left');
  await settle();
  expect(begun).toEqual(['running']);
  // Rounded down to 2, which lets one more begin.
  limiter.setLimit(2.9);
  await settle();
  expect(begun).toEqual(['running', 'next']);
  end('running');
});

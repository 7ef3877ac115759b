/*
 * Checks when a slow or broken line is given up, on a fake clock that makes the long waits pass at
 * once. `answerAt` scripts when the head and the pieces of an answer arrive, and `load` runs the
 * real loading against it, turning a rejection into a plain value.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answerRequests } from '../workers/answerRequests.testkit';
import { fetchInPieces, isLineSilent, loadUntilSilence } from './lineSilence';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** An answer whose head and pieces come at these moments; it ends with the last one, or never. */
function answerAt(momentsMs: number[]) {
  answerRequests((_, { signal }) => {
    const [headMs, ...piecesMs] = momentsMs;
    return new Promise<Response>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
      // Without any moment the request hangs until it is aborted.
      if (headMs === undefined) return;
      const body = new ReadableStream({
        start(controller) {
          signal.addEventListener('abort', () => controller.error(signal.reason));
          // The stream starts as soon as it is built, so these moments count from the request, not
          // from the head.
          piecesMs.forEach((ms, i) => {
            setTimeout(() => {
              controller.enqueue(new TextEncoder().encode('ab'));
              if (i === piecesMs.length - 1) controller.close();
            }, ms);
          });
        },
      });
      setTimeout(() => resolve(new Response(body)), headMs);
    });
  });
}

const load = () =>
  loadUntilSilence((line) =>
    fetchInPieces('https://tiles.example', line).then(
      (picture) => picture?.size,
      () => 'given up',
    ),
  );

test('a slow line keeps its time as long as something comes', async () => {
  // The gaps are 10 s each, below the 15 s of silence, though the whole takes 40 s. Three pieces
  // of two bytes make the size 6.
  answerAt([10_000, 20_000, 30_000, 40_000]);
  const picture = load();
  await vi.advanceTimersByTimeAsync(41_000);
  expect(await picture).toBe(6);
  expect(isLineSilent()).toBe(false);
});

// The end is 15 s after the last sign of life: 0 + 15 s, and 9 + 15 s.
test.each([
  ['answers nothing', [], 15_000],
  ['breaks off in the middle', [2_000, 9_000], 24_000],
])('a line that %s is given up, and a moment later nothing waits for it', async (_, momentsMs, endMs) => {
  // The last piece closes the stream, so a far later one is added to keep the answer unfinished
  // after 9 s.
  answerAt(momentsMs.length > 0 ? [...momentsMs, 99_000] : []);
  const done = vi.fn();
  void load().then(done);
  await vi.advanceTimersByTimeAsync(endMs - 100);
  expect(done).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(done).toHaveBeenCalledWith('given up');
  expect(isLineSilent()).toBe(true);
  // The silence was found 100 ms ago, so this passes the 20 s for which it is remembered.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(isLineSilent()).toBe(false);
});

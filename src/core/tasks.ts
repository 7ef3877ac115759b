/** Lets waiting work go first, such as a frame that answers a tap. */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}

const longestFrameMs = 100;

/**
 * Waits until a frame was drawn, so that two pieces of work don't fall into the same one. A hidden page draws none:
 * there a tenth of a second passes.
 */
export function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, longestFrameMs);
    requestAnimationFrame(() => {
      clearTimeout(timer);
      setTimeout(resolve);
    });
  });
}

/** Runs the worker over every item, never more than `limit` at once; the results stand in the items' order. */
export async function runWithConcurrency<Item, Result>(
  items: readonly Item[],
  limit: number,
  worker: (item: Item, index: number) => Promise<Result>,
): Promise<Result[]> {
  const results = new Array<Result>(items.length);
  // One iterator for all: each run takes the next item from it.
  const waiting = items.entries();
  const workThroughItems = async () => {
    for (const [index, item] of waiting) results[index] = await worker(item, index);
  };
  await Promise.all(Array.from({ length: Math.min(limit, items.length) }, workThroughItems));
  return results;
}

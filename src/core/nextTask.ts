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

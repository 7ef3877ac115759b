/** Lets whatever waits go first: a frame that answers a tap, another finger. */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}

const longestFrameMs = 100;

/** Until a frame has been shown, so that two pieces of work don't share one; a page that nobody sees shows none. */
export function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, longestFrameMs);
    requestAnimationFrame(() => {
      clearTimeout(timer);
      setTimeout(resolve);
    });
  });
}

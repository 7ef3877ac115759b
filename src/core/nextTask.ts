/** Lets whatever waits go first: a frame that answers a tap, another finger. */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}

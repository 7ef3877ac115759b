import type { Measurement } from '../index';

declare global {
  function startMemoryWatch(): Promise<void>;
  /** The most megabytes since the start. */
  function stopMemoryWatch(): Promise<number>;
}

/** What the page and its workers take at most: a cheap phone ends a page that asks for more. */
export async function measurePeak(name: string, work: () => Promise<unknown>): Promise<Measurement[]> {
  await startMemoryWatch();
  await work();
  return [{ name: `${name}, memory`, value: await stopMemoryWatch(), unit: 'MB', limit: 400 }];
}

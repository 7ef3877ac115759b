import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import type { Browser } from 'playwright-core';

/** Watches how much memory the browser's pages take, their workers included, in megabytes. */
export async function createMemoryWatch(browser: Browser) {
  const session = await browser.newBrowserCDPSession();
  let isWatching = false;
  let peak = 0;

  async function read() {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    const pages = processInfo.filter(({ type }) => type === 'renderer');
    return Math.max(0, ...pages.map(({ id }) => readKilobytes(id))) / 1024;
  }

  async function watch() {
    while (isWatching) {
      peak = Math.max(peak, await read().catch(() => 0));
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }

  return {
    start() {
      peak = 0;
      isWatching = true;
      void watch();
    },
    stop() {
      isWatching = false;
      return peak;
    },
  };
}

/**
 * What a process has for itself, as the browser's own task manager counts it: the browser's program, some 120 MB that
 * all pages share, is left out where the system tells it apart.
 */
function readKilobytes(id: number) {
  const status = `/proc/${id}/status`;
  if (!existsSync(status))
    return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(id)], { encoding: 'utf8' }));
  const own = readFileSync(status, 'utf8').matchAll(/^(?:RssAnon|RssShmem|VmSwap):\s*(\d+)/gm);
  return [...own].reduce((sum, [, size]) => sum + Number(size), 0);
}

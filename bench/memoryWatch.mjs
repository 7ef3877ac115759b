import { execFileSync } from 'node:child_process';

/** Watches how much memory the browser's pages take, their workers included, in megabytes. */
export async function createMemoryWatch(browser) {
  const session = await browser.newBrowserCDPSession();
  let timer;
  let peak = 0;

  async function read() {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    const ids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
    if (ids.length === 0) return 0;
    const sizes = execFileSync('ps', ['-o', 'rss=', '-p', ids.join(',')], { encoding: 'utf8' });
    return Math.max(...sizes.trim().split(/\s+/).map(Number)) / 1024;
  }

  async function watch() {
    peak = Math.max(peak, await read().catch(() => 0));
    timer = setTimeout(watch, 100);
  }

  return {
    start() {
      peak = 0;
      clearTimeout(timer);
      return watch();
    },
    stop() {
      clearTimeout(timer);
      return peak;
    },
  };
}

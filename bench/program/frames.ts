import type { CDPSession, Page } from 'playwright-core';
import { quantile } from '../measuring/quantile';

/** The longest time between two frames while the action runs, on a slowed processor. */
export async function longestFrame(page: Page, action: () => Promise<void>) {
  const watch = await page.evaluateHandle(() => {
    const watch = { longestMs: 0, request: 0 };
    let last = performance.now();
    const tick = (now: number) => {
      watch.longestMs = Math.max(watch.longestMs, now - last);
      last = now;
      watch.request = requestAnimationFrame(tick);
    };
    watch.request = requestAnimationFrame(tick);
    return watch;
  });
  await action();
  return watch.evaluate(({ longestMs, request }) => {
    cancelAnimationFrame(request);
    return longestMs;
  });
}

/** Times between frames while the action runs, and how many drawn shapes it touched. */
export async function watchFrames(page: Page, action: () => Promise<void>) {
  const watch = await page.evaluateHandle(() => {
    const frames: number[] = [];
    const observer = new MutationObserver((changes) => {
      // Pictures of the ground come and go while it moves, some of them as pieces in an SVG. Of a shape that goes its
      // parent tells.
      watch.touched += changes.filter(
        ({ target }) =>
          target.isConnected &&
          target instanceof Element &&
          target.closest('svg') &&
          !target.closest('[data-tile-source]'),
      ).length;
    });
    const watch = { frames, touched: 0, request: 0, observer };
    observer.observe(document.body, { attributes: true, childList: true, subtree: true });
    let last = performance.now();
    const tick = (now: number) => {
      frames.push(now - last);
      last = now;
      watch.request = requestAnimationFrame(tick);
    };
    watch.request = requestAnimationFrame(tick);
    return watch;
  });
  await action();
  const { frames, touched } = await watch.evaluate(({ frames, touched, observer, request }) => {
    cancelAnimationFrame(request);
    observer.disconnect();
    return { frames, touched };
  });
  return { median: quantile(frames, 0.5), late: quantile(frames, 0.95), touched };
}

interface Finger {
  x: number;
  y: number;
}

/** Moves fingers on the map; answers how to lift them. */
export async function moveFingers(
  page: Page,
  devtools: CDPSession,
  steps: number,
  placesAt: (step: number) => Finger[],
) {
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: Finger[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  await send('touchStart', placesAt(0));
  for (let step = 1; step <= steps; step++) {
    await send('touchMove', placesAt(step));
    await page.waitForTimeout(12);
  }
  return async () => {
    await send('touchEnd', []);
  };
}

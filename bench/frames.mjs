/** The longest time between two frames while the action runs, on a slowed processor. */
export async function longestFrame(page, action) {
  await page.evaluate(() => {
    window.longestFrameMs = 0;
    let last = performance.now();
    const tick = (now) => {
      window.longestFrameMs = Math.max(window.longestFrameMs, now - last);
      last = now;
      window.frameRequest = requestAnimationFrame(tick);
    };
    window.frameRequest = requestAnimationFrame(tick);
  });
  await action();
  return page.evaluate(() => {
    cancelAnimationFrame(window.frameRequest);
    return window.longestFrameMs;
  });
}

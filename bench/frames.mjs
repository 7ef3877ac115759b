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

/** Times between frames while the action runs, and how many drawn shapes it touched. */
export async function watchFrames(page, action) {
  await page.evaluate(() => {
    const watch = { frames: [], touched: 0 };
    window.watch = watch;
    watch.observer = new MutationObserver((changes) => {
      // Pictures of the ground come and go while it moves, some of them as pieces in an SVG. Of a shape that goes its
      // parent tells.
      watch.touched += changes.filter(
        ({ target }) => target.isConnected && target.closest('svg') && !target.closest('[data-tile-source]'),
      ).length;
    });
    watch.observer.observe(document.body, { attributes: true, childList: true, subtree: true });
    let last = performance.now();
    const tick = (now) => {
      watch.frames.push(now - last);
      last = now;
      watch.request = requestAnimationFrame(tick);
    };
    watch.request = requestAnimationFrame(tick);
  });
  await action();
  return page.evaluate(() => {
    const { frames, touched, observer, request } = window.watch;
    cancelAnimationFrame(request);
    observer.disconnect();
    frames.sort((a, b) => a - b);
    return { median: frames[frames.length >> 1], late: frames[Math.floor(frames.length * 0.95)], touched };
  });
}

/** Moves fingers on the map; answers how to lift them. */
export async function moveFingers(page, devtools, steps, placesAt) {
  const send = (type, touchPoints) => devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  await send('touchStart', placesAt(0));
  for (let step = 1; step <= steps; step++) {
    await send('touchMove', placesAt(step));
    await page.waitForTimeout(12);
  }
  return () => send('touchEnd', []);
}

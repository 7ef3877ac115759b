/*
 * Scrolls a long list whose estimated row height, 40, is far below the real 100, and checks the
 * spacer above the rows. Its height comes out right only if measured heights have replaced the
 * estimates.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { WindowedList } from './WindowedList';

const rowHeightPx = 100;

test('rows that have left the screen leave a gap of their own height, not of the estimated one', async () => {
  const items = Array.from({ length: 300 }, (_, index) => `row ${index}`);
  const screen = await render(
    <WindowedList
      items={items}
      idOf={(item) => item}
      estimateHeight={() => 40}
      renderItem={(item) => <div style={{ height: rowHeightPx, margin: 0 }}>{item}</div>}
    />,
  );
  const list = () => screen.container.firstElementChild!;
  // The first and last children are spacers, not rows.
  const shownRows = () => [...list().children].slice(1, -1).map((row) => row.textContent);

  // Slowly, so that each row is seen once.
  for (let top = 0; top <= 5000; top += 200) {
    scrollTo(0, top);
    // Two frames let the list react to the scroll and render before the next step.
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
  }
  await vi.waitFor(() => expect(shownRows()).not.toContain('row 0'));
  const [before, first] = list().children;
  // The index of the first row present is also the number of rows missing above it: if `row 40`
  // comes first, 40 are missing.
  const missing = items.indexOf(first!.textContent!);
  expect(before!.getBoundingClientRect().height).toBe(missing * first!.getBoundingClientRect().height);
});

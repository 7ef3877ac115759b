/*
 * Renders three number cards in a 300-pixel box at 1.5 zoom and measures the boxes the browser
 * lays out.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StatCard, StatRow } from './Card';

test('numbers in large type go below each other rather than being torn or cut', async () => {
  await render(
    <div style={{ width: 300, zoom: 1.5 }}>
      <StatRow>
        <StatCard label="Vértices" value="300" />
        <StatCard label="Área" value="254,0042\u00a0ha (2.540.042,19\u00a0m²)" />
        <StatCard label="Perímetro" value="40.753,15\u00a0m" />
      </StatRow>
    </div>,
  );
  const heightOf = (text: string) => page.getByText(text).element().getBoundingClientRect().height;
  // "300" fits on one line, so an equal height means the perimeter wasn't broken in two.
  expect(heightOf('40.753,15')).toBe(heightOf('300'));
  const area = page.getByText('254,0042').element();
  expect(area.scrollWidth).toBeLessThanOrEqual(area.clientWidth);
  // The area, the longest text, may break once: up to two lines pass, a third fails.
  expect(heightOf('254,0042')).toBeLessThanOrEqual(2 * heightOf('300'));
});

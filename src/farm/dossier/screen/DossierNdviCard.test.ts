/*
 * Pins how `placeVigour` spreads a series over the chart.
 */
import { expect, test } from 'vitest';
import { placeVigour } from './DossierNdviCard';

test('the line of the vegetation goes from the least value to the greatest, in equal steps', () => {
  const serie = [
    { date: '2026-01-01', ndvi: 0.4 },
    { date: '2026-01-11', ndvi: 0.8 },
    { date: '2026-04-11', ndvi: 0.6 },
  ];
  // Gaps of 10 and 90 days take equal steps; 0.6 lies halfway: 48 - 40 × 0.5.
  expect(placeVigour(serie)).toEqual([
    { x: 0, y: 48 },
    { x: 150, y: 8 },
    { x: 300, y: expect.closeTo(28) },
  ]);
});

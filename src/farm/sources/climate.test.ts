/*
 * Checks how climate answers become daily rows, 30-day figures and a CSV. The first test goes
 * through `fetchClimate` with a stubbed network, the second hands made-up days straight to the
 * summary.
 */
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { buildClimateCsv, type ClimateDay, fetchClimate, summarizeClimate } from './climate';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('rain is told also of days without a temperature', async () => {
  // The first of January appears under rain alone, yet must get a row; the total is 12 + 3 = 15.
  const parameter = { T2M_MAX: { 20270102: 31 }, PRECTOTCORR: { 20270101: 12, 20270102: 3 } };
  vi.stubGlobal('fetch', async () => Response.json({ properties: { parameter } }));
  const { dias, chuvaTotalMm } = (await fetchClimate(-2.46, -48.49))!.data;
  expect(dias.map(({ date, tMax }) => [date, tMax])).toEqual([
    ['2027-01-01', null],
    ['2027-01-02', 31],
  ]);
  expect(chuvaTotalMm).toBe(15);
});

test('figures of 30 days cover 30 days, the list all of them', () => {
  const day = (index: number, facts: Partial<ClimateDay> = {}): ClimateDay => ({
    date: `2026-12-${String(index + 1).padStart(2, '0')}`,
    tMax: 30,
    tMin: 20,
    chuvaMm: 2,
    ...facts,
  });
  const days = Array.from({ length: 33 }, (_, index) => day(index));
  // With 33 days the figures start at index 3, so these extremes may show only in the list.
  days[1] = day(1, { tMax: 44, tMin: 2, chuvaMm: 500 });
  // Unknown rain counts neither in the sum nor as a rainy day: 29 days of 2 mm make 58.
  days[10] = day(10, { tMax: 35.5, tMin: null, chuvaMm: null });
  const summary = summarizeClimate(days);
  expect(summary).toMatchObject({ tMaxAbs: 35.5, tMinAbs: 20, chuvaTotalMm: 58, diasComChuva: 29 });
  const lines = buildClimateCsv(summary).split('\n');
  // A heading, 33 rows and the empty text after the last line break.
  expect(lines).toHaveLength(35);
  expect([lines[2], lines[11]]).toEqual(['2026-12-02;44,0;2,0;500,0', '2026-12-11;35,5;;']);
  expect(summarizeClimate([])).toEqual({
    dias: [],
    tMaxAbs: null,
    tMinAbs: null,
    chuvaTotalMm: 0,
    diasComChuva: 0,
  });
});

/*
 * Answers a request for a vegetation time series with generated NDVI means, one every 8 or 16 days
 * depending on the coverage in the path. Any other path or coverage gives undefined.
 */
import { dayMs } from '../../src/core/dates.ts';
import { chance } from './chance.ts';
import { dateText } from './days.ts';
import type { Ask } from './service.ts';

/** How green the land is through the years; in the second edition it has just lost its vegetation. */

const stepsByCoverage = new Map([
  ['CBERS-WFI-8D-1', 8],
  ['mod13q1-6.1', 16],
]);

export function brazilDataCube({ path, body, edition }: Ask) {
  const [, coverage = ''] = /^\/bdc\/wtss\/v4\/([^/]+)\/summarize$/.exec(path) ?? [];
  const stepDays = stepsByCoverage.get(coverage);
  if (!stepDays) return undefined;
  const { geom, start_date: from, end_date: to } = JSON.parse(body || '{}');
  const [lon, lat] = geom?.coordinates?.[0]?.[0] ?? [];
  if (!Number.isFinite(lon)) return { status: 400, body: '{"description":"geom is invalid"}' };
  // chance() drops fractions, so degrees become whole ten-thousandths: -48.49 turns into -484,900.
  const place = [Math.round(lon * 1e4), Math.round(lat * 1e4)];
  const timeline: string[] = [];
  const mean: number[] = [];
  for (let day = Date.parse(from) / dayMs; day <= Date.parse(to) / dayMs; day += stepDays) {
    // Each round of 365 days starts at 0.74 and sinks to 0.50 halfway, before chance adds up to
    // 0.08.
    const season = Math.cos(((day % 365) / 365) * 2 * Math.PI);
    timeline.push(dateText(day));
    mean.push(Math.round((0.62 + 0.12 * season + 0.08 * chance(...place, day)) * 10_000) / 10_000);
  }
  // No other value falls below 0.50, so this one stands out as a sudden loss.
  if (edition > 1) mean[mean.length - 1] = 0.21;
  return { body: JSON.stringify({ results: { timeline, values: { NDVI: { mean } } } }) };
}

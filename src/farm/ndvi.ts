/*
 * Asks for a year of mean NDVI over a farm's largest outer ring and keeps the result in the
 * key-value store for three days. A bare ring is first wrapped as a polygon, so both entry points
 * share one path: look in the store, then ask each coverage in turn until one gives a usable
 * value. Failures are logged and end in null, which is never stored, so the next call asks again.
 */
import { hashText } from '../core/hashText';
import type { FeatureGeometry, LonLatRing } from '../core/publicFeature';
import { logClientError } from '../platform/errorLog';
import { readJson, writeJson } from '../platform/keyValueStore';
import { limitTime } from '../platform/limitTime';
import { serviceUrl } from '../platform/settings';
import { isYoungerThan } from './dossierCache';
import { decimateRing, largestOuterRing } from './farmGeometry';

/** The vegetation index over a farm in the last year: 0 is bare ground, 1 thriving forest. */
export interface NdviSeries {
  serie: { date: string; ndvi: number }[];
  /**
   * The mean of the last entry in `serie`.
   */
  ultimo: number;
  coverage: string;
  fetchedAt: number;
}

const dayMs = 86_400_000;
const ndviCacheTtlMs = 3 * dayMs;
const limitMs = 45_000;

/** The second one answers where the first has no pictures. */
const wtssCoverages = ['CBERS-WFI-8D-1', 'mod13q1-6.1'];

/** Of the whole outline: neighbouring lots begin at the same corner. */
function ndviCacheKey(ring: LonLatRing): string {
  // Six decimals absorb rounding noise in the coordinates, but the same outline started at another
  // corner gets another key.
  const outline = ring.map(([lon, lat]) => `${lon.toFixed(6)},${lat.toFixed(6)}`).join(' ');
  // Hashing keeps the key short however many corners the ring has.
  const name = [hashText(outline), hashText(`${ring.length} ${outline}`)].map((hash) => hash.toString(36));
  return `velunor:ndvi:v1:${name.join('')}`;
}

function readSeries(key: string): NdviSeries | undefined {
  const kept = readJson(key) as NdviSeries | null | undefined;
  // Only the list and its age are checked here, not the entries in it.
  return Array.isArray(kept?.serie) && isYoungerThan(ndviCacheTtlMs, kept.fetchedAt) ? kept : undefined;
}

interface WtssAnswer {
  results?: { timeline?: string[]; values?: { NDVI?: { mean?: unknown[] } } };
}

async function summarize(coverage: string, ring: LonLatRing): Promise<NdviSeries['serie']> {
  const dateText = (time: number) => new Date(time).toISOString().slice(0, 10);
  const answer = await fetch(serviceUrl('brazilDataCube', `/bdc/wtss/v4/${coverage}/summarize`), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    signal: limitTime(limitMs),
    body: JSON.stringify({
      attributes: ['NDVI'],
      geom: { type: 'Polygon', coordinates: [decimateRing(ring)] },
      start_date: dateText(Date.now() - 365 * dayMs),
      end_date: dateText(Date.now()),
      applyAttributeScale: true,
      masked: true,
      aggregations: ['mean'],
    }),
  });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  const { results }: WtssAnswer = await answer.json();
  const means = results?.values?.NDVI?.mean ?? [];
  // Dates and means belong together by index. A date whose mean is missing, null or out of range
  // drops out: three dates with means 0.61, null and 0.58 leave two points.
  return (results?.timeline ?? []).flatMap((date, index) => {
    const ndvi = means[index];
    return typeof ndvi === 'number' && ndvi > -1 && ndvi <= 1 ? [{ date, ndvi }] : [];
  });
}

export async function fetchNdviSeries(geometry: FeatureGeometry): Promise<NdviSeries | null> {
  const ring = largestOuterRing(geometry);
  // A closed ring repeats its first corner, so even a triangle has four points.
  if (!ring || ring.length < 4) return null;
  const key = ndviCacheKey(ring);
  const kept = readSeries(key);
  if (kept) return kept;
  for (const coverage of wtssCoverages) {
    try {
      const serie = await summarize(coverage, ring);
      const last = serie.at(-1);
      // No usable value isn't a failure: the next coverage gets its turn without a log entry.
      if (!last) continue;
      const series: NdviSeries = { serie, ultimo: last.ndvi, coverage, fetchedAt: Date.now() };
      writeJson(key, series);
      return series;
    } catch (error) {
      logClientError(`ndvi: ${coverage} falhou (${(error as Error)?.message ?? error})`);
    }
  }
  return null;
}

export function fetchNdviForRing(ring: LonLatRing): Promise<NdviSeries | null> {
  return fetchNdviSeries({ type: 'Polygon', coordinates: [ring] });
}

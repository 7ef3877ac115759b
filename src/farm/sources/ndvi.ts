/*
 * Fetches a year of vegetation index values for the largest outer ring of a farm and keeps them in
 * the key-value store for three days. A kept series is looked for first, so it is still served in
 * field mode, where no request goes out. Otherwise the coverages are asked one after the other,
 * and the first that yields a usable value is stored and returned. Failures are logged and end in
 * null; they are not stored, so the next call asks again.
 */
import { dayMs, isYoungerThan, toIsoDay } from '../../core/dates';
import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import { isFiniteNumber } from '../../core/numbers';
import { logClientError } from '../../platform/logs/errorLog';
import { failureText } from '../../platform/logs/failureText';
import { isFieldMode } from '../../platform/network/fieldMode';
import { isTimeout, limitTime } from '../../platform/network/limitTime';
import { serviceUrl } from '../../platform/settings';
import { readJson, writeJson } from '../../platform/store/keyValueStore';
import { type Asking, outlineKey } from '../dossierCache';
import { decimateRing, largestOuterRing } from '../farmOutline';
import { isText, listOf, recordOf } from '../recordForms';

/** The vegetation index over a farm in the last year: 0 is bare ground, 1 thriving forest. */
export interface NdviSeries {
  serie: { date: string; ndvi: number }[];
  /**
   * The value of the last entry in the series, so a series is never built from an empty list.
   */
  ultimo: number;
  coverage: string;
  fetchedAt: number;
}

/**
 * Counted from fetchedAt, the moment of the answer, not from the date of the last picture.
 */
const ndviCacheTtlMs = 3 * dayMs;
const limitMs = 45_000;

/** The second one answers where the first has no pictures. */
const wtssCoverages = ['CBERS-WFI-8D-1', 'mod13q1-6.1'];

export const fetchNdviForRing = (ring: LonLatRing, asking?: Asking) =>
  fetchNdviSeries({ type: 'Polygon', coordinates: [ring] }, asking);

export async function fetchNdviSeries(
  geometry: FeatureGeometry,
  { isAnew = false }: Asking = {},
): Promise<NdviSeries | null> {
  const ring = largestOuterRing(geometry);
  // A closed ring repeats its first position, so even a triangle has four; anything shorter
  // encloses no ground.
  if (!ring || ring.length < 4) return null;
  // Of the whole outline: neighbouring lots begin at the same corner.
  const key = `velunor:ndvi:v1:${outlineKey([ring])}`;
  // Asking anew skips only the reading: the new series still replaces the kept one under the same
  // key.
  const kept = isAnew ? undefined : readSeries(key);
  if (kept) return kept;
  if (isFieldMode()) return null;
  for (const coverage of wtssCoverages) {
    try {
      const serie = await summarize(coverage, ring);
      const last = serie.at(-1);
      // No usable value is not an error: nothing is logged and the next coverage gets its turn.
      if (!last) continue;
      const series: NdviSeries = { serie, ultimo: last.ndvi, coverage, fetchedAt: Date.now() };
      writeJson(key, series);
      return series;
    } catch (error) {
      logClientError(`ndvi: ${coverage} falhou (${failureText(error)})`);
      // It is the same service: asked for the other coverage, it would keep silent as well.
      if (isTimeout(error)) return null;
    }
  }
  return null;
}

const isSeries = recordOf<NdviSeries>({
  serie: listOf(recordOf<NdviSeries['serie'][number]>({ date: isText, ndvi: isFiniteNumber })),
  ultimo: isFiniteNumber,
  coverage: isText,
  fetchedAt: isFiniteNumber,
});

/**
 * An entry of another shape counts as missing, as does one that is too old, and is fetched again.
 */
function readSeries(key: string): NdviSeries | undefined {
  const kept = readJson(key);
  return isSeries(kept) && isYoungerThan(ndviCacheTtlMs, kept.fetchedAt) ? kept : undefined;
}

interface WtssAnswer {
  results?: { timeline?: string[]; values?: { NDVI?: { mean?: unknown[] } } };
}

async function summarize(coverage: string, ring: LonLatRing): Promise<NdviSeries['serie']> {
  const answer = await fetch(serviceUrl('brazilDataCube', `/bdc/wtss/v4/${coverage}/summarize`), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    signal: limitTime(limitMs),
    body: JSON.stringify({
      attributes: ['NDVI'],
      geom: { type: 'Polygon', coordinates: [decimateRing(ring)] },
      start_date: toIsoDay(Date.now() - 365 * dayMs),
      end_date: toIsoDay(Date.now()),
      applyAttributeScale: true,
      masked: true,
      aggregations: ['mean'],
    }),
  });
  // fetch doesn't reject on an HTTP error; thrown here, it is logged and leads to the next
  // coverage.
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  const { results }: WtssAnswer = await answer.json();
  const means = results?.values?.NDVI?.mean ?? [];
  // Dates and means are matched by their index, so unusable values are dropped only after the
  // pairing. Means of 0.42, null and -1 leave just the first date; filtering the means beforehand
  // would shift later values to wrong dates.
  return (results?.timeline ?? []).flatMap((date, index) => {
    const ndvi = means[index];
    return typeof ndvi === 'number' && ndvi > -1 && ndvi <= 1 ? [{ date, ndvi }] : [];
  });
}

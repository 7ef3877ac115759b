import { dayMs, toIsoDay } from '../../core/dates';
import { isFiniteNumber } from '../../core/numbers';
import { serviceUrl } from '../../platform/settings';
import {
  cachedDossierFetch,
  type DossierFetchResult,
  fetchServiceJson,
  pointCacheKey,
} from '../dossierCache';
import { isText, listOf, orNull, recordOf } from '../recordForms';

export interface ClimateDay {
  /** YYYY-MM-DD. */
  date: string;
  tMax: number | null;
  tMin: number | null;
  chuvaMm: number | null;
}

/** The figures cover the last 30 days that the service has; the list may reach further back. */
export interface ClimateSummary {
  /** Oldest first. */
  dias: ClimateDay[];
  tMaxAbs: number | null;
  tMinAbs: number | null;
  chuvaTotalMm: number;
  diasComChuva: number;
}

const isClimate = recordOf<ClimateSummary>({
  dias: listOf(
    recordOf<ClimateDay>({
      date: isText,
      tMax: orNull(isFiniteNumber),
      tMin: orNull(isFiniteNumber),
      chuvaMm: orNull(isFiniteNumber),
    }),
  ),
  tMaxAbs: orNull(isFiniteNumber),
  tMinAbs: orNull(isFiniteNumber),
  chuvaTotalMm: isFiniteNumber,
  diasComChuva: isFiniteNumber,
});

/** Day, as YYYYMMDD, to value. */
type DailyValues = Record<string, unknown>;

interface ClimateAnswer {
  properties: { parameter: { T2M_MAX?: DailyValues; T2M_MIN?: DailyValues; PRECTOTCORR?: DailyValues } };
}

export const climateFigureDays = 30;
const requestedDays = 35;

/** Rain of a day that counts as one with rain. */
export const rainyDayMm = 1;

export const powerDateText = (time: number) => toIsoDay(time).replaceAll('-', '');

/** The days that the figures cover. */
export const listFigureDays = ({ dias }: Pick<ClimateSummary, 'dias'>): ClimateDay[] =>
  dias.slice(-climateFigureDays);

export function summarizeClimate(dias: ClimateDay[]): ClimateSummary {
  const recent = listFigureDays({ dias });
  const known = (values: (number | null)[]) => values.filter((value) => value !== null);
  const rain = known(recent.map(({ chuvaMm }) => chuvaMm));
  const highest = known(recent.map(({ tMax }) => tMax));
  const lowest = known(recent.map(({ tMin }) => tMin));
  return {
    dias,
    tMaxAbs: highest.length > 0 ? Math.max(...highest) : null,
    tMinAbs: lowest.length > 0 ? Math.min(...lowest) : null,
    chuvaTotalMm: Math.round(rain.reduce((sum, mm) => sum + mm, 0) * 10) / 10,
    diasComChuva: rain.filter((mm) => mm >= rainyDayMm).length,
  };
}

/** The days that the rain was summed over: the service may know fewer than it was asked for. */
export const countRainDays = (summary: ClimateSummary): number =>
  listFigureDays(summary).filter(({ chuvaMm }) => chuvaMm !== null).length;

export function fetchClimate(lat: number, lon: number): Promise<DossierFetchResult<ClimateSummary> | null> {
  return cachedDossierFetch('clima', pointCacheKey(lat, lon), () => askForClimate(lat, lon), {
    isOne: isClimate,
  });
}

async function askForClimate(lat: number, lon: number): Promise<ClimateSummary> {
  const now = Date.now();
  const query = new URLSearchParams({
    parameters: 'T2M_MAX,T2M_MIN,PRECTOTCORR',
    community: 'ag',
    longitude: String(lon),
    latitude: String(lat),
    start: powerDateText(now - (requestedDays - 1) * dayMs),
    end: powerDateText(now),
    format: 'JSON',
  });
  const address = `${serviceUrl('nasaPower', '/api/temporal/daily/point')}?${query}`;
  return readClimate(await fetchServiceJson<ClimateAnswer>(address, 30_000));
}

/** Fails without any figure for rain: the month would read as a dry one. */
function readClimate({ properties }: ClimateAnswer): ClimateSummary {
  const { T2M_MAX = {}, T2M_MIN = {}, PRECTOTCORR = {} } = properties.parameter;
  const days = Object.keys({ ...T2M_MAX, ...PRECTOTCORR })
    .sort()
    .map((day) => ({
      date: `${day.slice(0, 4)}-${day.slice(4, 6)}-${day.slice(6, 8)}`,
      tMax: readValue(T2M_MAX, day),
      tMin: readValue(T2M_MIN, day),
      chuvaMm: readValue(PRECTOTCORR, day),
    }));
  if (days.every(({ chuvaMm }) => chuvaMm === null)) throw new Error('No rainfall.');
  return summarizeClimate(days.filter(({ tMax, chuvaMm }) => tMax !== null || chuvaMm !== null));
}

/** The service writes −999 for what it doesn't know yet; no true figure comes near that. */
function readValue(values: DailyValues, day: string): number | null {
  const value = values[day];
  return typeof value === 'number' && value > -900 ? value : null;
}

/** With the comma that the user's spreadsheet takes for a number's. */
export function buildClimateCsv({ dias }: ClimateSummary): string {
  const figure = (value: number | null) => value?.toFixed(1).replace('.', ',') ?? '';
  const rows = dias.map(({ date, tMax, tMin, chuvaMm }) =>
    [date, figure(tMax), figure(tMin), figure(chuvaMm)].join(';'),
  );
  return `${['Data;Temp. Máxima (°C);Temp. Mínima (°C);Chuva (mm)', ...rows].join('\n')}\n`;
}

export const findPeakRainMm = (days: readonly ClimateDay[]) =>
  Math.max(0, ...days.map(({ chuvaMm }) => chuvaMm ?? 0));

/** What the tallest bar of a chart stands for: the drizzle of a dry month must not look like rain. */
export const findRainScaleMm = (days: readonly ClimateDay[]) => Math.max(rainyDayMm, findPeakRainMm(days));

import { serviceUrl } from '../../platform/settings';
import {
  cachedDossierFetch,
  type DossierFetchResult,
  fetchServiceJson,
  pointCacheKey,
} from '../dossierCache';
import { isNumber, isText, orNull, recordOf } from '../recordForms';

/** Shares of the fine earth down to 5 cm, and the soil's name in the world reference base. */
export interface SoilSample {
  clayPct: number;
  sandPct: number;
  siltPct: number;
  wrb: string | null;
  wrbProbabilidade: number | null;
}

const isSample = recordOf<SoilSample>({
  clayPct: isNumber,
  sandPct: isNumber,
  siltPct: isNumber,
  wrb: orNull(isText),
  wrbProbabilidade: orNull(isNumber),
});

interface TextureAnswer {
  properties: { layers: { name?: string; depths?: { values?: { mean?: unknown } }[] }[] };
}

interface ClassAnswer {
  wrb_class_name?: string;
  wrb_class_probability?: [string, number][];
}

const limitMs = 45_000;

export function fetchSoil(lat: number, lon: number): Promise<DossierFetchResult<SoilSample> | null> {
  const askBoth = async () => {
    const ask = <Answer>(path: string, more: [string, string][]) => {
      const query = new URLSearchParams([['lon', String(lon)], ['lat', String(lat)], ...more]);
      return fetchServiceJson<Answer>(
        `${serviceUrl('soilGrids', `/soilgrids/v2.0/${path}/query`)}?${query}`,
        limitMs,
      );
    };
    const [{ properties }, classification] = await Promise.all([
      ask<TextureAnswer>('properties', [
        ['value', 'mean'],
        ['depth', '0-5cm'],
        ['property', 'clay'],
        ['property', 'sand'],
        ['property', 'silt'],
      ]),
      ask<ClassAnswer>('classification', [['number_classes', '1']]).catch(() => undefined),
    ]);
    const percent = (name: string) => {
      const layer = properties.layers.find((candidate) => candidate.name === name);
      const mean = layer?.depths?.[0]?.values?.mean;
      // Grams a kilogram.
      if (typeof mean !== 'number') throw new Error(`No ${name}.`);
      return mean / 10;
    };
    return {
      clayPct: percent('clay'),
      sandPct: percent('sand'),
      siltPct: percent('silt'),
      wrb: classification?.wrb_class_name ?? null,
      wrbProbabilidade: classification?.wrb_class_probability?.[0]?.[1] ?? null,
    };
  };
  return cachedDossierFetch('solo', pointCacheKey(lat, lon), askBoth, { isOne: isSample });
}

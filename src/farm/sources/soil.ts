/*
 * Asks a soil service about one point and returns its clay, sand and silt in percent, with the
 * soil's name where that is known. Two queries run side by side: the texture is required, the
 * classification is optional. The result goes through the dossier cache under a key made from the
 * point, together with the check that tells what a whole sample looks like.
 */
import { isFiniteNumber } from '../../core/numbers';
import { serviceUrl } from '../../platform/settings';
import {
  cachedDossierFetch,
  type DossierFetchResult,
  fetchServiceJson,
  pointCacheKey,
} from '../dossierCache';
import { isText, orNull, recordOf } from '../recordForms';

/** Shares of the fine earth down to 5 cm, and the soil's name in the world reference base. */
export interface SoilSample {
  clayPct: number;
  sandPct: number;
  siltPct: number;
  /**
   * Null when the classification failed or named nothing; the shares are there all the same.
   */
  wrb: string | null;
  wrbProbabilidade: number | null;
}

const isSample = recordOf<SoilSample>({
  clayPct: isFiniteNumber,
  sandPct: isFiniteNumber,
  siltPct: isFiniteNumber,
  wrb: orNull(isText),
  wrbProbabilidade: orNull(isFiniteNumber),
});

interface TextureAnswer {
  properties: { layers: { name?: string; depths?: { values?: { mean?: unknown } }[] }[] };
}

export function fetchSoil(lat: number, lon: number): Promise<DossierFetchResult<SoilSample> | null> {
  return cachedDossierFetch('solo', pointCacheKey(lat, lon), () => askForSoil(lat, lon), {
    isOne: isSample,
  });
}

interface ClassAnswer {
  wrb_class_name?: string;
  wrb_class_probability?: [string, number][];
}

const limitMs = 45_000;

async function askForSoil(lat: number, lon: number): Promise<SoilSample> {
  // The query is built from pairs because the texture query repeats the name "property" three
  // times; an object could hold it only once. Longitude and latitude lead both queries.
  const ask = <Answer>(path: string, more: [string, string][]) => {
    const query = new URLSearchParams([['lon', String(lon)], ['lat', String(lat)], ...more]);
    return fetchServiceJson<Answer>(
      `${serviceUrl('soilGrids', `/soilgrids/v2.0/${path}/query`)}?${query}`,
      limitMs,
    );
  };
  // A failed texture query rejects the whole sample, while a failed classification becomes
  // undefined and leaves its two fields null.
  const [texture, classification] = await Promise.all([
    ask<TextureAnswer>('properties', [
      ['value', 'mean'],
      ['depth', '0-5cm'],
      ['property', 'clay'],
      ['property', 'sand'],
      ['property', 'silt'],
    ]),
    // The texture is of use without the name.
    ask<ClassAnswer>('classification', [['number_classes', '1']]).catch(() => undefined),
  ]);
  return {
    clayPct: readPercent(texture, 'clay'),
    sandPct: readPercent(texture, 'sand'),
    siltPct: readPercent(texture, 'silt'),
    wrb: classification?.wrb_class_name ?? null,
    wrbProbabilidade: classification?.wrb_class_probability?.[0]?.[1] ?? null,
  };
}

/** From grams a kilogram. */
function readPercent({ properties }: TextureAnswer, name: string): number {
  // Only one depth is asked for, so the first entry is the one wanted.
  const mean = properties.layers.find((layer) => layer.name === name)?.depths?.[0]?.values?.mean;
  // A missing layer or a mean of null fails the sample, so that a gap is not taken for a share of
  // zero.
  if (typeof mean !== 'number') throw new Error(`No ${name}.`);
  // A mean of 325 grams a kilogram becomes 32.5 percent.
  return mean / 10;
}

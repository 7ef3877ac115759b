/*
 * Looks up the land aptitude at a point and puts its code into lay words. The lookup runs through
 * the dossier cache, with a WFS request and a strict reading of its answer as the way to get a
 * fresh record. Reading throws rather than return a record without aptitude and legend, and the
 * lay text is worked out at that moment and becomes part of the record.
 */
import { missingMark } from '../../core/format/formatText';
import { serviceUrl } from '../../platform/settings';
import {
  cachedDossierFetch,
  type DossierFetchResult,
  fetchServiceJson,
  pointCacheKey,
} from '../dossierCache';
import { isText, recordOf } from '../recordForms';

export interface LandAptitude {
  /**
   * Holds `missingMark` where the service gives no legend; the other texts are empty instead.
   */
  legenda: string;
  legendaAptidao: string;
  solo: string;
  /** Code such as "4P": a group, then how well it suits. */
  aptidao: string;
  aptidaoLeigo: string;
  simbolo: string;
}

/**
 * A field added to `LandAptitude` must be added here as well, or this doesn't compile.
 */
const isAptitude = recordOf<LandAptitude>({
  legenda: isText,
  legendaAptidao: isText,
  solo: isText,
  aptidao: isText,
  aptidaoLeigo: isText,
  simbolo: isText,
});

const groupTexts: Readonly<Record<string, string>> = {
  1: 'Boa para LAVOURAS',
  2: 'Regular para LAVOURAS',
  3: 'Restrita para LAVOURAS',
  4: 'Indicada para PASTAGEM PLANTADA',
  5: 'Indicada para SILVICULTURA ou pastagem natural',
  6: 'SEM aptidão agrícola (preservação)',
};

/** A capital letter says that the land suits well, a small one that it does so with limits. */
const useTexts: Readonly<Record<string, [string, string][]>> = {
  4: [
    ['P', 'Boa para PASTAGEM PLANTADA'],
    ['p', 'Restrita para PASTAGEM PLANTADA'],
  ],
  5: [
    ['S', 'Boa para SILVICULTURA'],
    ['s', 'Restrita para SILVICULTURA'],
    ['N', 'Boa para PASTAGEM NATURAL'],
    ['n', 'Restrita para PASTAGEM NATURAL'],
  ],
};

/**
 * The first character after trimming is the group; a use letter anywhere in the code then refines
 * it. "5(s)" finds no "S" but does find "s", while "1aBC" has no uses listed and gets the group's
 * text. An unknown group such as "7x" comes back as it is, a blank code as an empty text.
 */
export function aptitudeLayText(code: string): string {
  const group = code.trim().charAt(0);
  const use = useTexts[group]?.find(([letter]) => code.includes(letter))?.[1];
  return use ?? groupTexts[group] ?? (group && code);
}

interface AptitudeAnswer {
  features?: { properties?: Record<string, unknown> }[];
}

export function fetchLandAptitude(
  lat: number,
  lon: number,
): Promise<DossierFetchResult<LandAptitude> | null> {
  return cachedDossierFetch('aptidao', pointCacheKey(lat, lon), () => askForAptitude(lat, lon), {
    isOne: isAptitude,
  });
}

async function askForAptitude(lat: number, lon: number): Promise<LandAptitude> {
  // The filter's point is written latitude first.
  const query = new URLSearchParams({
    service: 'WFS',
    version: '1.1.0',
    request: 'GetFeature',
    typeName: 'geonode:aptidao_agr_bra',
    outputFormat: 'application/json',
    maxFeatures: '1',
    cql_filter: `INTERSECTS(geometry,POINT(${lat} ${lon}))`,
  });
  const address = `${serviceUrl('embrapa', '/geoserver/ows')}?${query}`;
  return readAptitude(await fetchServiceJson<AptitudeAnswer>(address, 30_000));
}

/** Fails without any aptitude: an empty answer would be kept for months. */
function readAptitude({ features }: AptitudeAnswer): LandAptitude {
  const properties = features?.[0]?.properties;
  if (!properties) throw new Error('No soil unit at this point.');
  // Missing, null and empty properties all read as an empty text.
  const read = (name: string) => (properties[name] ? String(properties[name]) : '');
  const aptidao = read('apt_comp1') || read('simb_apt');
  // A legend alone is enough; the code and its lay text then stay empty.
  if (!aptidao && !read('legenda')) throw new Error('A soil unit without aptitude.');
  return {
    legenda: read('legenda') || missingMark,
    legendaAptidao: read('legenda_ap'),
    solo: read('solo_comp1'),
    aptidao,
    aptidaoLeigo: aptitudeLayText(aptidao),
    simbolo: read('simb_apt'),
  };
}

/** Legend and soil; the one often repeats the other. */
export function describeAptitude({ legenda, solo }: LandAptitude): string[] {
  const legend = legenda === missingMark ? '' : legenda;
  // An empty soil is contained in any legend, so it drops out too. "Latossolo Amarelo" with the
  // soil "Latossolo" leaves just the legend.
  return [legend, legend.includes(solo) ? '' : solo].filter(Boolean);
}

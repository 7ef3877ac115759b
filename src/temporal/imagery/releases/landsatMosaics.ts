/*
 * Builds a release record for the Landsat mosaic of each listed year, in the same shape as those
 * of the archive, so that both can be sorted and shown together.
 */
import { serviceUrl } from '../../../platform/settings';
import type { WaybackRelease } from './releases';

/** The years before the archive for which there is a Landsat mosaic. */
export const landsatYears = [1983, 1984, 1985, 1988, 1989, 1990, 1998, 1999, 2000] as const;
export const firstLandsatYear = Math.min(...landsatYears);
export const lastLandsatYear = Math.max(...landsatYears);

/** There are no finer tiles of a mosaic. */
export const finestLandsatZoom = 12;
const landsatLayer = 'Landsat_WELD_CorrectedReflectance_TrueColor_Global_Annual';

/**
 * The number is minus the year, as in -1990, which tells a mosaic from a release of the archive.
 * Publication and scene share one date, 1 December, which also stands in the tile path.
 */
export function landsatRelease(year: number): WaybackRelease {
  const date = `${year}-12-01`;
  const path = `/wmts/epsg3857/best/${landsatLayer}/default/${date}/GoogleMapsCompatible_Level${finestLandsatZoom}/{z}/{y}/{x}.jpeg`;
  return {
    itemId: `gibs-weld-${year}`,
    releaseNumber: -year,
    layerIdentifier: landsatLayer,
    releaseDate: date,
    acquisitionDate: date,
    tileUrlTemplate: serviceUrl('gibs', path),
    attribution: 'NASA EOSDIS GIBS · Landsat WELD',
    provider: 'NASA EOSDIS GIBS',
    source: 'Landsat WELD',
    resolutionM: 30,
  };
}

/**
 * Makes new records at each call.
 */
export const landsatReleases = (): WaybackRelease[] => landsatYears.map(landsatRelease);

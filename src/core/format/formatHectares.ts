import { formatDecimal, squareMetresPerHectare } from './format';
import { missingMark } from './formatText';

/**
 * Areas given in hectares, as the map's features and the reports on clearings have them. Surveys have square metres,
 * which `formatArea` and its neighbours write.
 */

/** Where lots and farms stand side by side: square metres below a tenth of a hectare. */
function formatLotOrFarm(areaHa: number, decimals: number): string {
  if (areaHa < 0.1) return `${formatDecimal(areaHa * squareMetresPerHectare, 0)} m²`;
  return `${formatDecimal(areaHa, decimals)} ha`;
}

/** The area on the card of a feature of the map. */
export function formatFeatureArea(areaHa: number): string {
  return formatLotOrFarm(areaHa, areaHa < 100 ? 4 : 2);
}

/** An area in the review of a property through the years. */
export function formatTemporalArea(areaHa: number | undefined): string {
  return areaHa === undefined || !Number.isFinite(areaHa) ? missingMark : formatLotOrFarm(areaHa, 2);
}

/** The figure of every area in hectares in the reports on clearings, without its unit. */
export function formatReportHa(areaHa: number): string {
  return formatDecimal(areaHa, 2);
}

export function formatAreaOrDash(areaHa: number | undefined): string {
  return areaHa === undefined || !Number.isFinite(areaHa) ? missingMark : formatReportHa(areaHa);
}

/** Where a report has little room: large areas without decimals, while a small lot is not 0,0 ha. */
export function shortHectares(areaHa: number, wholeFrom = 100): string {
  return formatDecimal(areaHa, areaHa >= wholeFrom ? 0 : areaHa > 0 && areaHa < 1 ? 2 : 1);
}

/** An area in the large figures of a report's cover and cards. */
export function coverHectares(areaHa: number): string {
  return shortHectares(areaHa, 1000);
}

import { missingMark } from './formatText';

/**
 * pt-BR number with exactly `decimals` decimals. `toFixed` rounds the exact binary value, ties away from zero;
 * `Intl.NumberFormat` rounds the shortest decimal instead and would print 1,01 for 1.005.
 */
export function formatDecimal(value: number, decimals = 4): string {
  if (!Number.isFinite(value)) return Number.isNaN(value) ? 'NaN' : value > 0 ? '∞' : '-∞';
  const text = Math.abs(value) < 1e21 ? value.toFixed(decimals) : toFixedHuge(value, decimals);
  const integerEnd = decimals > 0 ? text.length - decimals - 1 : text.length;
  const integerStart = text.startsWith('-') ? 1 : 0;
  let groupStart = integerStart + ((integerEnd - integerStart) % 3 || 3);
  let grouped = text.slice(0, groupStart);
  for (; groupStart < integerEnd; groupStart += 3) grouped += `.${text.slice(groupStart, groupStart + 3)}`;
  return decimals > 0 ? `${grouped},${text.slice(integerEnd + 1)}` : grouped;
}

/** From 1e21 on `toFixed` answers in exponent notation; such numbers are always whole. */
function toFixedHuge(value: number, decimals: number): string {
  return decimals > 0 ? `${BigInt(value)}.${'0'.repeat(decimals)}` : String(BigInt(value));
}

export function formatCoordinate(metres: number): string {
  return formatDecimal(metres, 3);
}

export const squareMetresPerHectare = 10_000;

// --- Areas given in square metres ---

export function formatArea(squareMetres: number): string {
  if (squareMetres < squareMetresPerHectare) return `${formatDecimal(squareMetres, 4)} m²`;
  return `${formatHa(squareMetres, 4)} (${formatDecimal(squareMetres, 2)} m²)`;
}

/** Hectares whatever the size, then square metres. */
export function formatAreaBothUnits(squareMetres: number): string {
  return `${formatHa(squareMetres, 4)}  (${formatDecimal(squareMetres, 2)} m²)`;
}

const formatHa = (squareMetres: number, decimals: number) =>
  `${formatDecimal(squareMetres / squareMetresPerHectare, decimals)} ha`;

/** The area of a property while it is typed vertex by vertex. */
export function formatAreaCompact(squareMetres: number): string {
  return squareMetres >= squareMetresPerHectare
    ? formatHa(squareMetres, 4)
    : `${formatDecimal(squareMetres, 2)} m²`;
}

export function formatCadArea(squareMetres: number): string {
  return squareMetres < squareMetresPerHectare
    ? `${formatDecimal(squareMetres, 1)} m²`
    : formatHa(squareMetres, 4);
}

export function formatHectares(squareMetres: number): string {
  return formatHa(squareMetres, 2);
}

/** "1,23 ha · 12.345 m²"; the empty text without an area. */
export function formatLotArea(squareMetres: number | null | undefined): string {
  if (!squareMetres || !Number.isFinite(squareMetres)) return '';
  return `${formatHectares(squareMetres)} · ${formatDecimal(squareMetres, 0)} m²`;
}

// --- Areas given in hectares ---

/** Where lots and farms stand side by side: square metres below a tenth of a hectare. */
function formatLotOrFarm(areaHa: number, decimals: number): string {
  if (areaHa < 0.1) return `${(areaHa * squareMetresPerHectare).toFixed(0)} m²`;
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

// --- Distances, counts and measurements ---

export function formatDistance(metres: number): string {
  return `${formatDecimal(metres, 2)} m`;
}

/** The length of a side while a property is typed vertex by vertex. */
export function formatDistanceCompact(distanceM: number): string {
  return distanceM >= 1000 ? `${formatDecimal(distanceM / 1000, 3)} km` : `${formatDecimal(distanceM, 2)} m`;
}

export function formatCadLength(metres: number): string {
  return metres < 1000 ? `${formatDecimal(metres, 1)} m` : `${formatDecimal(metres / 1000, 3)} km`;
}

/** "1 foto", "2 fotos"; `many` stands where the plural is not the same word with an s. */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${formatDecimal(count, 0)} ${count === 1 ? one : many}`;
}

export function formatPositiveOrDash(value: number | null | undefined, decimals: number): string {
  return value != null && value > 0 ? formatDecimal(value, decimals) : missingMark;
}

export interface MinAvgMax {
  min: number;
  avg: number;
  max: number;
}

export function formatMinAvgMax(statistics: MinAvgMax | null | undefined, decimals: number): string {
  if (!statistics) return missingMark;
  const { min, avg, max } = statistics;
  return [min, avg, max].map((value) => formatDecimal(value, decimals)).join('  /  ');
}

export function formatScaleFactor(scaleFactor: number): string {
  return formatDecimal(scaleFactor, 6);
}

export function formatSegmentLine(segment: {
  fromLabel: string;
  toLabel: string;
  distance: number;
  azimuthDMS: string;
}): string {
  const { fromLabel, toLabel, distance, azimuthDMS } = segment;
  return `${fromLabel}–${toLabel} (${formatDistance(distance)}, Az ${azimuthDMS})`;
}

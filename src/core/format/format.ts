import { missingMark } from './formatText';

/**
 * pt-BR number with exactly `decimals` decimals. `toFixed` rounds the exact binary value, ties away from zero;
 * `Intl.NumberFormat` rounds the shortest decimal instead and would print 1,01 for 1.005.
 */
export function formatDecimal(value: number, decimals = 4): string {
  if (!Number.isFinite(value)) return Number.isNaN(value) ? 'NaN' : value > 0 ? '∞' : '-∞';
  const text = Math.abs(value) < 1e21 ? value.toFixed(decimals) : toFixedHuge(value, decimals);
  const [whole = '', decimalDigits] = text.split('.');
  const grouped = whole.replace(/\B(?=(?:\d{3})+$)/g, '.');
  return decimalDigits === undefined ? grouped : `${grouped},${decimalDigits}`;
}

/** From 1e21 on `toFixed` answers in exponent notation; such numbers are always whole. */
function toFixedHuge(value: number, decimals: number): string {
  return decimals > 0 ? `${BigInt(value)}.${'0'.repeat(decimals)}` : String(BigInt(value));
}

/** A reading on a scale that goes on below 0, such as a temperature: −0,3 without decimals is 0, not −0. */
export function formatReading(value: number, decimals: number): string {
  return formatDecimal(Number(value.toFixed(decimals)) + 0, decimals);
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

/** One unit only: square metres below a hectare. */
function formatAreaBySize(squareMetres: number, smallDecimals: number): string {
  return squareMetres < squareMetresPerHectare
    ? `${formatDecimal(squareMetres, smallDecimals)} m²`
    : formatHa(squareMetres, 4);
}

/** The area of a property while it is typed vertex by vertex. */
export function formatAreaCompact(squareMetres: number): string {
  return formatAreaBySize(squareMetres, 2);
}

export function formatCadArea(squareMetres: number): string {
  return formatAreaBySize(squareMetres, 1);
}

export function formatAsHectares(squareMetres: number): string {
  return formatHa(squareMetres, 2);
}

/** "1,23 ha · 12.345 m²"; the empty text without an area. */
export function formatLotArea(squareMetres: number | null | undefined): string {
  if (!squareMetres || !Number.isFinite(squareMetres)) return '';
  return `${formatAsHectares(squareMetres)} · ${formatDecimal(squareMetres, 0)} m²`;
}

// --- Distances, counts and measurements ---

export function formatDistance(metres: number): string {
  return `${formatDecimal(metres, 2)} m`;
}

function formatLengthBySize(metres: number, smallDecimals: number): string {
  return metres < 1000
    ? `${formatDecimal(metres, smallDecimals)} m`
    : `${formatDecimal(metres / 1000, 3)} km`;
}

/** The length of a side while a property is typed vertex by vertex. */
export function formatDistanceCompact(metres: number): string {
  return formatLengthBySize(metres, 2);
}

export function formatCadLength(metres: number): string {
  return formatLengthBySize(metres, 1);
}

/** "1 foto", "2 fotos"; `many` stands where the plural is not the same word with an s. */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${formatDecimal(count, 0)} ${count === 1 ? one : many}`;
}

export function formatPositiveOrDash(value: number | null | undefined, decimals: number): string {
  return value != null && value > 0 ? formatDecimal(value, decimals) : missingMark;
}

export const formatCentimetres = (metres: number) => `${formatDecimal(metres * 100, 1)} cm`;

export interface MinAvgMax {
  min: number;
  avg: number;
  max: number;
}

export function formatMinAvgMax(statistics: MinAvgMax | undefined, decimals: number): string {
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

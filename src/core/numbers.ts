import type { PlaneVertex } from './records';

/** The value, or the bound that it passes. */
export function clampValue(value: number, minimum: number, maximum: number): number {
  return Math.max(minimum, Math.min(maximum, value));
}

/** Whether a stored or received value is a number that can be reckoned with. */
export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

/** The first index whose number is not below the value. */
export function lowerBound(ascending: readonly number[], value: number): number {
  let [low, high] = [0, ascending.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (ascending[middle]! < value) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** A length of 1, 2 or 5 times a power of ten near the given one. */
export function computeNiceStep(length: number): number {
  if (!(length > 0)) return 1;
  const power = 10 ** Math.floor(Math.log10(length));
  const mantissa = length / power;
  if (mantissa < 1.5) return power;
  if (mantissa < 3.5) return 2 * power;
  if (mantissa < 7.5) return 5 * power;
  return 10 * power;
}

/**
 * Documents print coordinates to the millimetre, and whoever checks them computes azimuths and areas from those.
 * Converted or drawn positions have more decimals, which would show in the last digits of everything derived.
 */
export function roundToMillimetre<Point extends PlaneVertex>(point: Point): Point {
  const e = Number(point.e.toFixed(3));
  const n = Number(point.n.toFixed(3));
  return e === point.e && n === point.n ? point : { ...point, e, n };
}

/** The same direction in [0, 360). */
export function normalizeDegrees(degrees: number): number {
  const turned = ((degrees % 360) + 360) % 360;
  return turned === 360 ? 0 : turned;
}

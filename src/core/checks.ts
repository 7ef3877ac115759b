import type { LonLat } from './records';

/** Whether a stored or received value has named fields. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Whether a stored or received value is a position of longitude and latitude; a height may follow. */
export function isFinitePosition(value: unknown): value is LonLat {
  return Array.isArray(value) && Number.isFinite(value[0]) && Number.isFinite(value[1]);
}

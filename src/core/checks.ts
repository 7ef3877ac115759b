import type { LonLat, VertexSource } from './records';

/** Whether a stored or received value has named fields. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Whether a stored or received value is a position of longitude and latitude; a height may follow. */
export function isFinitePosition(value: unknown): value is LonLat {
  return Array.isArray(value) && Number.isFinite(value[0]) && Number.isFinite(value[1]);
}

/** A record, so that the compiler asks for each of them. */
const sources: Record<VertexSource, true> = {
  measured: true,
  file: true,
  typed: true,
  walked: true,
  traced: true,
  registry: true,
  divided: true,
  computed: true,
  sketched: true,
};

/** Whether a stored value says how a vertex came about. */
export const isVertexSource = (value: unknown): value is VertexSource =>
  typeof value === 'string' && Object.hasOwn(sources, value);

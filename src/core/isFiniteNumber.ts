/** Whether a stored or received value is a number that can be reckoned with. */
export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

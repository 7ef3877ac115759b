/** The value below which a share of the others lie: a half for the median. */
export function quantile(values: number[], share: number): number {
  const value = values.toSorted((a, b) => a - b)[Math.floor(values.length * share)];
  if (value === undefined) throw new Error('Nothing was measured');
  return value;
}

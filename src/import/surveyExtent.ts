/** Metres. No property is so large: a farther coordinate lacks a digit, or is another measure. */
export const largestSurveyM = 100_000;
/** The same in degrees. */
export const largestSurveyDeg = 1;

/** The value that half of the others reach: one wrong number doesn't move it, as it would the mean. */
export const middleOf = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

export const areMost = <Item>(items: readonly Item[], test: (item: Item) => boolean) =>
  items.filter(test).length > items.length / 2;

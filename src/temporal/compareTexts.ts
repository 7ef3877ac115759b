/** Sorts by the letters' codes: for ISO dates and ids, not for words that somebody reads. */
export const compareTexts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Metres. No property is so large: a farther coordinate lacks a digit, or is another measure. */
export const largestSurveyM = 100_000;
/** The same in degrees. */
export const largestSurveyDeg = 1;

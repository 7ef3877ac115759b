/**
 * Holds the program's version as a single string constant.
 */
export const appVersion = '2.12.3';

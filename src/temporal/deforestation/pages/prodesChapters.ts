/**
 * The chapters of the deforestation report in the order of their numbers, by which they refer to each other. Each list
 * begins a new page.
 */
export const chapterPages = [
  ['map'],
  ['yearMaps'],
  ['chronology'],
  ['law', 'types'],
  ['yearTable'],
  ['embargoes', 'alerts'],
  ['recovery'],
] as const;

export type ProdesChapter = (typeof chapterPages)[number][number];

const order: readonly ProdesChapter[] = chapterPages.flat();

/** Two digits. A chapter has the same number in every report, even when one before it is left out. */
export const numberOfChapter = (chapter: ProdesChapter) =>
  String(order.indexOf(chapter) + 1).padStart(2, '0');

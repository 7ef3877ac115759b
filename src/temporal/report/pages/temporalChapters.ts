/** The chapters of the report on a review in their order, by which they are numbered and refer to each other. */
export const chapterOrder = [
  'map',
  'evidence',
  'chronology',
  'areas',
  'details',
  'official',
  'responsibility',
] as const;

export type TemporalChapter = (typeof chapterOrder)[number];

/** Two digits. */
export const numberOfChapter = (chapter: TemporalChapter) =>
  String(chapterOrder.indexOf(chapter) + 1).padStart(2, '0');

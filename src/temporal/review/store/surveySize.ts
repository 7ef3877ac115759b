import type { TemporalSurvey } from '../record/surveyModel';

/**
 * A review whose text is longer, with some 2,000 polygons, is stored as a large record of its own: among the small
 * records it would take the room of the projects.
 */
const mostSmallLength = 1_000_000;
/** A longer one isn't stored with its project either. */
const mostCarriedLength = 2_000_000;

/** The text lengths of lists of polygons, which make up most of a survey and don't change while somebody types. */
const listLengths = new WeakMap<TemporalSurvey['vectors'], number>();

function textLength({ vectors, ...rest }: TemporalSurvey): number {
  const length = listLengths.get(vectors) ?? JSON.stringify(vectors).length;
  listLengths.set(vectors, length);
  return length + JSON.stringify(rest).length;
}

export const isLargeSurvey = (survey: TemporalSurvey) => textLength(survey) > mostSmallLength;

/** Whether the project can store the review. A larger one would keep the project itself from being saved. */
export const canProjectCarry = (survey: TemporalSurvey) => textLength(survey) <= mostCarriedLength;

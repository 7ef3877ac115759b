import type { TemporalSurvey } from './surveyModel';

/**
 * A review with more text, some 2,000 polygons, would take the room that projects are saved in. It has a store of its
 * own, as has one that finds no room among the small records.
 */
const mostSmallLength = 1_000_000;
const mostCarriedLength = 2_000_000;

/** Of lists of polygons, the bulk of a survey: they stay the same while words are typed. */
const listLengths = new WeakMap<TemporalSurvey['vectors'], number>();

function textLength({ vectors, ...rest }: TemporalSurvey): number {
  const length = listLengths.get(vectors) ?? JSON.stringify(vectors).length;
  listLengths.set(vectors, length);
  return length + JSON.stringify(rest).length;
}

export const isLargeSurvey = (survey: TemporalSurvey) => textLength(survey) > mostSmallLength;

/** A larger one would keep the project from being saved: it stays on this device. */
export const canProjectCarry = (survey: TemporalSurvey) => textLength(survey) <= mostCarriedLength;

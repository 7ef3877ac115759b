import { useEffect, useEffectEvent, useRef } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { isEmptyTemporalSurvey } from '../../temporal/review/record/emptySurvey';
import { chooseLaterSurvey } from '../../temporal/review/record/joinSurveys';
import { temporalSurveyKey } from '../../temporal/review/record/surveyKey';
import { canProjectCarry, readTemporalSurvey } from '../../temporal/review/store/storedSurvey';
import { loadTemporalSurvey } from '../../temporal/review/store/surveyStore';
import type { KeptSurveys, OpenTemporalSurvey } from '../../temporal/review/surveySession';
import { useTemporalSurvey } from '../../temporal/useTemporalSurvey';
import type { BaseGroups } from '../baseGroups';
import type { MapMode } from '../useMapMode';

type Groups = Pick<BaseGroups, 'notices' | 'mode' | 'area' | 'features'>;

/** The review of a property through the years. Its polygons are drawn with the same tools as any other area. */
export function useMapSurvey(
  { notices, mode, area, features }: Groups,
  kept: KeptSurveys,
): OpenTemporalSurvey {
  const modeBefore = useRef<MapMode>('draw');
  const survey = useTemporalSurvey(
    {
      drawn: () => area.latest().vertices,
      borrow(drawn) {
        modeBefore.current = mode.current;
        area.setAside();
        area.replace(drawn);
        features.select(undefined);
        mode.set('draw');
        mode.hideTools(false);
      },
      giveBack() {
        area.takeBack();
        notices.clear('review');
        mode.set(modeBefore.current);
      },
      replace: area.replace,
      undo: area.undo,
      tell(text, isDone = false) {
        // A success takes an earlier refusal off the map, and a refusal an earlier success.
        notices.clear(isDone ? 'review' : 'done');
        notices.tell(isDone ? 'done' : 'review', text);
      },
    },
    kept,
  );
  // After a reload, imported areas that come back switch to selecting: in a review taps must go on drawing.
  const isDrawing = survey.feature === undefined || mode.current !== 'select-public';
  useEffect(() => {
    if (!isDrawing) mode.set('draw');
  }, [isDrawing, mode.set]);
  const reopen = useEffectEvent(() => {
    if (kept.reviewed) void survey.start(kept.reviewed);
  });
  useEffect(() => reopen(), []);
  return survey;
}

export interface PropertyReview {
  /** The perimeter's key, under which a review is stored; also given when there is none yet. */
  key: string;
  survey?: unknown;
}

/** The property's review, for the project that is made of the property. */
export async function findReview(
  { geometry, surveyKey }: PublicFeature,
  { surveys }: Pick<KeptSurveys, 'surveys'>,
): Promise<PropertyReview | undefined> {
  const key = surveyKey ?? temporalSurveyKey(geometry);
  if (!key) return undefined;
  const survey = chooseLaterSurvey(readTemporalSurvey(surveys[key]), await loadTemporalSurvey(key));
  const isCarried = survey && !isEmptyTemporalSurvey(survey) && canProjectCarry(survey);
  return { key, survey: isCarried ? survey : undefined };
}

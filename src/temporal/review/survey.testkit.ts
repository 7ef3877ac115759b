/*
 * Builds surveys, observations, polygons and scenes for tests, each complete by default so that a
 * test names just what matters to it. Given fields are spread last and replace the defaults. Ids
 * are random, so a test that links a polygon to an observation must set them itself.
 */
import type { LonLatRing } from '../../core/earth/publicFeature';
import { emptyTemporalSurvey } from './record/emptySurvey';
import {
  newObservation,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
  type TemporalVector,
} from './record/surveyModel';

/** Surveys for tests. */

/** Closed; a thousandth of a degree is some 111 m. */
export const squareRing = (west: number, south: number, width: number, height = width): LonLatRing => [
  [west, south],
  [west + width, south],
  [west + width, south + height],
  [west, south + height],
  [west, south],
];

export function testVector(fields: Partial<TemporalVector> = {}): TemporalVector {
  return {
    id: `des-${Math.random()}`,
    year: 2015,
    classe: 'corte_raso',
    rings: [squareRing(0, 0, 0.001)],
    source: 'desenho',
    createdAt: '2026-01-01T00:00:00.000Z',
    ...fields,
  };
}

export const testScene = (
  role: TemporalScene['role'],
  acquisitionDate?: string,
  attachmentId: string | undefined = 'picture',
): TemporalScene => ({ id: `scene-${Math.random()}`, role, acquisitionDate, attachmentId });

/**
 * The default scenes enclose 2015 whatever year is given, so a reviewed observation of 2021 needs
 * scenes of its own to pass validation.
 */
export const testObservation = (fields: Partial<TemporalObservation> = {}): TemporalObservation => ({
  ...newObservation(fields.year ?? 2015),
  status: 'revisado_com_ocorrencia',
  scenes: [testScene('anterior', '2014-08-01'), testScene('posterior', '2015-08-01')],
  ...fields,
});

export function testSurvey(
  observations: TemporalObservation[],
  vectors: TemporalVector[] = [],
  name = 'Série',
): TemporalSurvey {
  const empty = emptyTemporalSurvey();
  return { ...empty, campaign: { ...empty.campaign, name }, observations, vectors };
}

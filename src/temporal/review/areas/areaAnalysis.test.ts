/*
 * Checks the analysis on a small property at the equator, laid out as a grid of 3 by 5 equal
 * squares, so that expected areas can be counted by hand. The cases cover overlaps within and
 * between years, polygons that don't count, drafts in reports, and the time a large review takes.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { squareRing, testObservation, testVector } from '../survey.testkit';
import { analyzeTemporalForReport, analyzeTemporalSurvey } from './areaAnalysis';

/** 0.003 × 0.005 degrees at the equator, 15 squares of 1.2309 ha. */
const property: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(0, 0, 0.003, 0.005)] };
/**
 * A side of 0.001 degrees is about 111.3 m from west to east and 110.6 m from south to north, so a
 * square has about 12,309 m².
 */
const squareHa = 1.230907;
/**
 * Position and size are in squares, counted from the property's corner at 0, 0.
 */
const square = (x: number, y: number, width = 1, height = 1) => ({
  rings: [squareRing(x / 1000, y / 1000, width / 1000, height / 1000)],
});

// In 2015 two strips of 2 squares share one: 4 gross, 3 unique. In 2018 a strip lies on 2 of these
// and one square is new: 3 gross, 1 new, 2 recurrent. Together that is 4 squares of ground.
test('tells new ground from ground that was marked before, whatever its class', () => {
  const analysis = analyzeTemporalSurvey(property, [
    testVector({ ...square(0, 0, 2), year: 2015 }),
    testVector({ ...square(1, 0, 2), year: 2015 }),
    testVector({ ...square(0, 0, 2), year: 2018, classe: 'degradacao' }),
    testVector({ ...square(0, 1, 1), year: 2018, classe: 'degradacao' }),
  ])!;
  // Rounding to three decimals absorbs small measuring differences, so whole squares can be
  // compared exactly.
  const inSquares = (areaHa: number) => Number((areaHa / squareHa).toFixed(3));
  expect(analysis.temporalYears.map((year) => [year.grossAreaHa, year.uniqueAreaHa].map(inSquares))).toEqual([
    [4, 3],
    [3, 3],
  ]);
  expect(analysis.temporalYears.map((year) => [year.newAreaHa, year.recurrentAreaHa].map(inSquares))).toEqual(
    [
      [3, 0],
      [1, 2],
    ],
  );
  expect(inSquares(analysis.uniqueAffectedHa)).toBe(4);
  expect(analysis.classes.map(({ classe, uniqueAreaHa }) => [classe, inSquares(uniqueAreaHa)])).toEqual([
    ['corte_raso', 3],
    ['degradacao', 3],
  ]);
  expect(analysis.cumulative.at(-1)).toMatchObject({ year: 2018 });
  expect(inSquares(analysis.cumulative.at(-1)!.cumulativeUniqueHa)).toBe(4);
  expect(analysis.peakYear).toBe(2015);
});

// The reversed ring repeats the first polygon, and the last one has only about 0.3 m². The square
// at 10 is wholly outside, the one at 2.5 by half, which makes 1.5 squares outside.
test('leaves out what repeats, lies outside or encloses nothing, and says so', () => {
  const vector = testVector(square(0, 0));
  const analysis = analyzeTemporalSurvey(
    property,
    [
      vector,
      { ...vector, rings: [[...vector.rings[0]!].reverse()] },
      testVector(square(10, 0)),
      testVector(square(2.5, 1)),
      testVector(square(0, 0, 0.005, 0.005)),
    ],
    { reviewedYears: [1999, 2020] },
  )!;
  // The three years are 1999, 2020 and the one that both kept polygons share, the only one with an
  // area.
  expect(analysis).toMatchObject({
    totalVectors: 2,
    duplicateVectors: 1,
    discardedOutside: 1,
    invalidVectors: 1,
    firstYear: 1999,
    distinctYears: 3,
    yearsWithIntervention: 1,
    recentFromYear: 2016,
    recentHa: 0,
  });
  expect(analysis.outsideAreaHa / squareHa).toBeCloseTo(1.5, 3);
  expect(analyzeTemporalSurvey({ type: 'Polygon', coordinates: [] }, [vector])).toBeNull();
});

// The polygon belongs to observation a. It counts while the survey has no observations, and drops
// out once a is there as a draft.
test('a report counts drafts only in surveys from before there were observations', () => {
  const vectors = [testVector({ ...square(0, 0), observationId: 'a' })];
  const survey = { ...emptyTemporalSurvey(), vectors };
  expect(analyzeTemporalForReport(property, survey)!.totalVectors).toBe(1);
  const draft = { ...survey, observations: [testObservation({ id: 'a', status: 'rascunho' })] };
  expect(analyzeTemporalForReport(property, draft)!.totalVectors).toBe(0);
});

test('five hundred clearings through the years take no more than a moment', () => {
  // Columns are 1/9 of a square apart and rows 1/4.2, both less than the width of 0.3, so
  // neighbours overlap. The last ones end at 2.97 and 4.82, still within the property. Each of the
  // 20 years gets 25 polygons.
  const vectors = Array.from({ length: 500 }, (_, i) =>
    testVector({ ...square((i % 25) / 9, Math.floor(i / 25) / 4.2, 0.3, 0.3), year: 2000 + (i % 20) }),
  );
  const started = performance.now();
  const analysis = analyzeTemporalSurvey(property, vectors)!;
  expect(performance.now() - started).toBeLessThan(3000);
  const { newAffectedHa, uniqueAffectedHa, recurrentAffectedHa, grossObservationAreaHa } = analysis;
  // New ground added up year by year must match the ground of all years counted once.
  expect(newAffectedHa).toBeCloseTo(uniqueAffectedHa, 6);
  expect(newAffectedHa + recurrentAffectedHa).toBeLessThanOrEqual(grossObservationAreaHa + 1e-6);
});

/*
 * Checks the Portuguese lines that sum up a review, name an observation, and tell how much of a
 * polygon counts. Expected texts are written out whole or matched at one end, so wording,
 * separators and number format are fixed along with the arithmetic. Areas beyond the boundary are
 * measured from real rings by `measureVector`, not put in by hand.
 */
import { expect, test } from 'vitest';
import { formatTemporalArea } from '../../../core/format/formatHectares';
import { squareRing, testObservation, testVector } from '../survey.testkit';
import { emptyTemporalSurvey } from './emptySurvey';
import { measureVector } from './surveyAreas';
import { withObservations } from './surveyChanges';
import { listObservationsByYear } from './surveyModel';
import {
  describeOutside,
  noteOutside,
  observationOptionLabel,
  summarizePolygons,
  summarizeReview,
} from './surveyTexts';

test('sums the review up in a line', () => {
  // With the third observation, 2019 occurs twice and 2021 once: 3 observations but 2 years, and
  // only the one that isn't a draft counts as reviewed.
  const drafts = [2019, 2021].map((year) => testObservation({ year, status: 'rascunho' }));
  const observations = [...drafts, testObservation({ year: 2019 })];
  const summarize = (areaHa?: number) =>
    summarizeReview(
      withObservations(emptyTemporalSurvey(), observations, {
        vectors: [testVector({ year: 2019, areaHa })],
      }),
    );
  // Without `areaHa` the polygon adds 0 to the gross sum, and a sum of 0 leaves the area out of
  // the line.
  expect(summarize()).toBe('1 polígono · 3 observações · 2 anos · 1 revisada');
  expect(summarize(12.5)).toMatch(/ · 12,50 ha brutos$/);
  expect(summarizeReview(emptyTemporalSurvey())).toBe('0 polígonos');
});

test('lists observations so that two of a year can be told apart', () => {
  const [a, b, c] = [
    testObservation({ year: 2019, createdAt: '2', status: 'rascunho', scenes: [] }),
    testObservation({ year: 2019, createdAt: '1' }),
    testObservation({ year: 2021, createdAt: '3', scenes: [] }),
  ] as const;
  // The draft was created later ('2' after '1'), so it is number 2 although it stands first in the
  // array. The number comes from `indexOf`, so the list must hold the same objects.
  expect(listObservationsByYear([a, b, c]).map((one) => observationOptionLabel(one, [a, b, c]))).toEqual([
    '2021 · Revisado — com ocorrência',
    '2019 · observação 1 · 01/08/2015 · Revisado — com ocorrência',
    '2019 · observação 2 · Rascunho',
  ]);
  // 0.0999 ha is 999 m²; from 0.1 ha on the text is in hectares.
  expect([undefined, 0.0999, 0.1, 1234.5].map(formatTemporalArea)).toEqual([
    '—',
    '999 m²',
    '0,10 ha',
    '1.234,50 ha',
  ]);
});

test('a polygon beyond the boundary is told as the report counts it', () => {
  const property = { type: 'Polygon' as const, coordinates: [squareRing(0, 0, 0.01)] };
  const describe = (west: number) => {
    const vector = testVector({ rings: [squareRing(west, 0, 0.002)] });
    return [describeOutside(property, vector), noteOutside(measureVector(property, vector))];
  };
  expect(describe(0.004)).toEqual([undefined, undefined]);
  // The polygon spans 0.009 to 0.011 and the property ends at 0.01, so half of it counts: 2.46 of
  // 4.92 ha.
  expect(describe(0.009)).toEqual([
    'Parte deste polígono fica fora do imóvel: contam 2,46 ha de 4,92 ha.',
    '4,92 ha desenhados; só a parte dentro do imóvel conta.',
  ]);
  expect(describe(0.02)).toEqual([
    expect.stringMatching(/^Este polígono fica fora do imóvel/),
    expect.stringMatching(/^Fora do imóvel/),
  ]);
});

// With a count of 0 the status picks the text and the area is ignored; with polygons it is the
// other way round.
test.each([
  [0, 0, 'revisado_sem_ocorrencia', 'revisão confirmada · sem ocorrência'],
  [0, 0, 'rascunho', 'nenhum polígono nesta observação'],
  [2, 12.5, 'rascunho', '2 polígonos · 12,50 ha no imóvel'],
  [1200, undefined, 'rascunho', '1.200 polígonos'],
] as const)('sums %s polygons up', (count, insideHa, status, text) => {
  expect(summarizePolygons(count, insideHa, status)).toBe(text);
});

/*
 * Checks that a corrected outline keeps the owner, registration and neighbours of the feature it
 * came from, and loses them once it lies elsewhere. A five-sided survey is made into a feature,
 * its outline is altered in several ways, and each altered ring goes through `carryParcelFacts`.
 */
import { expect, test } from 'vitest';
import type { RingVertex } from '../../core/survey/ringVertex';
import { buildParsedDataFromLatLon } from '../../core/survey/surveyFromRing';
import { outlineOfFeature } from '../../registries/card/featureOutline';
import { buildSurveyFeature } from '../../registries/imported/surveyFeature';
import { carryParcelFacts } from './carryParcelFacts';

/**
 * Metres in UTM zone 23S. The third corner lies less than a metre outside the line between its
 * neighbours, so taking it out hardly changes the area.
 */
const corners = [
  [300_000.125, 8_250_000.5],
  [300_400.25, 8_250_010.75],
  [300_396, 8_250_150],
  [300_390, 8_250_300.375],
  [300_010, 8_250_290],
].map(([e, n], index) => ({
  id: `ods_${index}`,
  name: `M-${index + 1}`,
  e: e!,
  n: n!,
  h: 700,
  solution: '',
  pdop: 0,
  hrms: 0,
  vrms: 0,
}));
const neighbours = ['Ana', 'Rio', 'Lia', 'Bia', 'Estrada'];
/**
 * Side 4 runs back to corner 0, since (4 + 1) % 5 is 0.
 */
const feature = buildSurveyFeature(
  {
    points: corners,
    prefilledInfo: { proprietario: 'João', matricula: '4.321' },
    importedSigef: { cns: '12.345-6' },
    boundaries: neighbours.map((confrontante, side) => ({
      fromPointId: `ods_${side}`,
      toPointId: `ods_${(side + 1) % 5}`,
      confrontante,
    })),
  },
  'SIRGAS 2000 / UTM zone 23S',
  'a.ods',
)!;
const outline = outlineOfFeature(feature);
/**
 * Northwards, 1e-5 degrees is about 1.1 m, 1e-6 about 11 cm and 0.002 about 220 m.
 */
const shift = ({ lat, lon }: RingVertex, deg: number): RingVertex => ({ lat: lat + deg, lon, zone: '23S' });

// Corners are numbered by their place in the new ring. In the fourth case old corner 3 becomes 2
// and corner 4 stays 4, so Bia has 2-4; Rio and Lia met at the corner that is gone, so both are
// dropped.
test.each([
  ['as it was', outline, ['0-1 Ana', '1-2 Rio', '2-3 Lia', '3-4 Bia', '4-0 Estrada']],
  [
    'with a corner moved',
    outline.with(2, shift(outline[2]!, 1e-5)),
    ['0-1 Ana', '1-2 Rio', '2-3 Lia', '3-4 Bia', '4-0 Estrada'],
  ],
  [
    'with a corner put in',
    outline.toSpliced(1, 0, shift(outline[0]!, -1e-6)),
    ['0-2 Ana', '2-3 Rio', '3-4 Lia', '4-5 Bia', '5-0 Estrada'],
  ],
  [
    'with a corner taken out and another put in elsewhere',
    outline.toSpliced(4, 0, shift(outline[3]!, 1e-6)).toSpliced(2, 1),
    ['0-1 Ana', '2-4 Bia', '4-0 Estrada'],
  ],
  ['drawn elsewhere', outline.map((corner) => shift(corner, 0.002)), undefined],
])('an outline %s has owner and neighbours of its land only', (_, ring, sides) => {
  const survey = carryParcelFacts(buildParsedDataFromLatLon(ring), ring, feature);
  const told = survey?.boundaries?.map(
    ({ fromPointId, toPointId, confrontante }) =>
      `${fromPointId.slice(4)}-${toPointId.slice(4)} ${confrontante}`,
  );
  expect(told).toEqual(sides);
  expect([survey?.prefilledInfo?.matricula, survey?.importedSigef?.cns]).toEqual(
    sides ? ['4.321', '12.345-6'] : [undefined, undefined],
  );
});

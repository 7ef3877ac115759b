/*
 * Checks how `readMapFile` reads KML files and a collector's HTML report. Small builders put the
 * KML together from text, so each case shows just the shapes that matter to it. Many cases turn on
 * one distinction: a lone outline, bare or with a pin at each corner, is expected as a survey,
 * while anything more is expected as separate areas with a caution for what is left out.
 */
import { expect, test } from 'vitest';
import type { LonLatRing } from '../../core/earth/publicFeature';
import { decodeText } from '../../core/files/decodeText';
import { readFixture } from '../../import/fixtures.testkit';
import { readMapFile } from './readMapFile';

/**
 * A closed triangle one degree wide: `ring(-48)` gives -48,-2 -47,-2 -47,-1 -48,-2. The repeated
 * first corner is why the expected rings have a length of 4.
 */
const ring = (west: number) => `${west},-2 ${west + 1},-2 ${west + 1},-1 ${west},-2`;
const boundary = (kind: string, west: number) =>
  `<${kind}BoundaryIs><LinearRing><coordinates>${ring(west)}</coordinates></LinearRing></${kind}BoundaryIs>`;
const lot = (name: string, inside: string) =>
  `<Placemark><name>${name}</name><Polygon>${inside}</Polygon></Placemark>`;
const kml = (content: string) =>
  new File(
    [`<kml xmlns="http://www.opengis.net/kml/2.2"><Document>${content}</Document></kml>`],
    'lotes.kml',
  );

test('each area of a KML stays one of its own, with its holes', async () => {
  // Two lots are needed here, since one alone would be read as a survey.
  const lots = kml(lot('Lote 1', boundary('outer', -48)) + lot('Lote 2', boundary('outer', -46)));
  expect(await readMapFile(lots)).toMatchObject({
    isSurvey: false,
    features: [
      {
        sourceLabel: 'Lote 1',
        geometry: {
          coordinates: [[[-48, -2], { length: 2 }, [-47, -1], [-48, -2]]],
        },
      },
      { sourceLabel: 'Lote 2' },
    ],
  });
  // The hole counts as a second ring, so even this single lot is no survey.
  const withHole = kml(lot('Gleba', boundary('outer', -48) + boundary('inner', -47.5)));
  expect(await readMapFile(withHole)).toMatchObject({
    features: [{ sourceLabel: 'Gleba', geometry: { coordinates: [{ length: 4 }, { length: 4 }] } }],
  });
  // A single one keeps the names of its vertices.
  expect(await readMapFile(kml(lot('Gleba', boundary('outer', -48))))).toMatchObject({ isSurvey: true });
});

test.each([
  ['', [[700, 701, 702, 700], undefined]],
  ['<altitudeMode>relativeToGround</altitudeMode>', [undefined, undefined]],
])(
  'an area of a KML brings the heights of its corners, but none above the ground%s',
  async (mode, heights) => {
    // Swaps the flat ring for the same corners with a third number, the height. The replacement
    // works only while its first argument is exactly the text that `ring` writes.
    const high = boundary('outer', -48).replace(ring(-48), '-48,-2,700 -47,-2,701 -47,-1,702 -48,-2,700');
    // The second lot keeps the file from being a survey, and its corners without heights should
    // give `undefined` in both cases.
    const answer = await readMapFile(kml(lot('Alta', mode + high) + lot('Plana', boundary('outer', -46))));
    expect(answer.kind === 'areas' && answer.features.map((feature) => feature.heights)).toEqual(heights);
  },
);

const pin = (place: string) => `<Placemark><Point><coordinates>${place}</coordinates></Point></Placemark>`;
const road = '<Placemark><LineString><coordinates>-48,-2 -47,-3</coordinates></LineString></Placemark>';
const farm = lot('Fazenda', boundary('outer', -48));

// Three pins are as many as the farm's corners but lie elsewhere, so this case fails if only the
// number of pins is compared.
test.each([
  ['a pin', pin('-47.5,-1.8'), '1 ponto'],
  ['three pins', pin('-47.5,-1.8') + pin('-47.4,-1.8') + pin('-47.4,-1.7'), '3 pontos'],
  ['a road', road, '1 linha'],
])('a farm beside %s comes as its own outline, and what is left out is said', async (_, others, leftOut) => {
  expect(await readMapFile(kml(farm + others))).toMatchObject({
    isSurvey: false,
    caution: expect.stringContaining(leftOut),
    features: [{ sourceLabel: 'Fazenda', geometry: { coordinates: [{ length: 4 }] } }],
  });
});

test('pins at the corners are the names of the vertices', async () => {
  // The same places in the same order as the ring, without its closing point: `isOneSurvey`
  // compares both lists as text, so another order would not match.
  const corners = ['-48,-2', '-47,-2', '-47,-1'].map(pin).join('');
  expect(await readMapFile(kml(farm + corners))).toMatchObject({ isSurvey: true });
});

test('an area brings its attributes, and its label point is no other thing', async () => {
  // The decimal comma is deliberate: "12,5" has to arrive as the number 12.5.
  const data = '<ExtendedData><Data name="area_ha"><value>12,5</value></Data></ExtendedData>';
  const label = '<Point><coordinates>-47.5,-1.8</coordinates></Point>';
  // The point sits inside the area's own `MultiGeometry`, not in a placemark of its own, so no
  // caution about a left out point is expected.
  const polygons = `<MultiGeometry>${label}<Polygon>${boundary('outer', -48)}</Polygon></MultiGeometry>`;
  const parcel = `<Placemark><name>Gleba</name>${data}${polygons}</Placemark>`;
  const answer = await readMapFile(kml(parcel + lot('Outra', boundary('outer', -46))));
  expect(answer).toMatchObject({ features: [{ areaHa: 12.5 }, {}], caution: undefined });
});

test('a collector report that says "Fuso 23" lies in that zone', async () => {
  const report = decodeText(await readFixture('landstar8.html.fixture'));
  // Only the name of the system changes, from zone 22S to a bare "Fuso 23"; the coordinates stay,
  // so the expected longitude depends on the zone being understood.
  const renamed = report.replace('SIRGAS 2000 / UTM zone 22S', 'Fuso 23');
  const answer = await readMapFile(new File([renamed], 'coletora.html'));
  expect(answer).toMatchObject({ isSurvey: true, caution: undefined });
  const [feature] = answer.kind === 'areas' ? answer.features : [];
  const [first] = (feature!.geometry.coordinates as LonLatRing[])[0]!;
  // Expected by PROJ: cs2cs EPSG:31983 EPSG:4674.
  expect(first![0]).toBeCloseTo(-45.72662, 5);
  // Five digits allow a difference of 0.000005 degrees, about half a metre on the ground.
  expect(first![1]).toBeCloseTo(-14.02061, 5);
});

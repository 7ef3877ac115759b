/*
 * Feeds small KML texts to the reader in a browser, whose DOMParser it needs. The cases cover how
 * a placemark is sorted into area, line or points, how rings and heights come out, and which
 * faulty markup is still accepted.
 */
import { expect, test } from 'vitest';
import { readKmlCoordinateTuples, readKmlShapes } from './kmlShapes';

const kml = (...placemarks: string[]) =>
  `<kml xmlns="http://www.opengis.net/kml/2.2"><Document>${placemarks
    .map((drawn) => `<Placemark><name>Área 1</name>${drawn}</Placemark>`)
    .join('')}</Document></kml>`;

const ring = (boundary: string, coordinates: string) =>
  `<${boundary}><LinearRing><coordinates>${coordinates}</coordinates></LinearRing></${boundary}>`;
/**
 * The last corner has no height, which must come out as 0.
 */
const outline = ring('outerBoundaryIs', '-50,-20,300 -49,-20,310 -49,-19');
const point = '<Point><coordinates>-50.5,-20.5,0</coordinates></Point>';
const line = '<LineString><coordinates>-50,-20 -49,-20</coordinates></LineString>';

// A polygon outranks everything else in its placemark, and a line outranks a point. The recorded
// walk has no `coordinates` element, so its Track alone makes it a line.
test.each([
  ['a point', [point], { areas: 0, points: [[-50.5, -20.5]], lineCount: 0 }],
  ['a line', [line], { areas: 0, points: [], lineCount: 1 }],
  ['a line with a label', [`${line}${point}`], { areas: 0, points: [], lineCount: 1 }],
  [
    'a recorded walk',
    ['<Track xmlns="urn:gx"><coord>-50 -20 1</coord></Track>'],
    { areas: 0, points: [], lineCount: 1 },
  ],
  ['an area with a label', [`${point}<Polygon>${outline}</Polygon>`], { areas: 1, points: [], lineCount: 0 }],
  ['nothing', [''], { areas: 0, points: [], lineCount: 0 }],
  [
    'one of each',
    [point, line, `<Polygon>${outline}</Polygon>`],
    { areas: 1, points: [[-50.5, -20.5]], lineCount: 1 },
  ],
])('tells what a placemark with %s draws', (_, placemarks, expected) => {
  // Were the text refused, the empty object would leave `points` and `lineCount` missing and the
  // comparison would fail.
  const { areas = [], ...others } = readKmlShapes(kml(...placemarks)) ?? {};
  expect({ areas: areas.length, ...others }).toEqual(expected);
});

test('reads the rings of an area, with the heights of the ground alone', () => {
  const hole = ring('innerBoundaryIs', '-49.5,-19.9 -49.4,-19.9 -49.4,-19.8');
  const data = '<ExtendedData><Data name="CAR"><value>GO-1</value></Data></ExtendedData>';
  const read = (inside: string) => readKmlShapes(kml(`${data}<Polygon>${inside}</Polygon>`))?.areas[0];
  const corners = [
    [-49.5, -19.9, 0],
    [-49.4, -19.9, 0],
    [-49.4, -19.8, 0],
  ];
  // The hole stands first in the markup, yet the outer ring must lead, because outer boundaries
  // are collected before inner ones.
  expect(read(hole + outline)).toEqual({
    name: 'Área 1',
    data: { CAR: 'GO-1' },
    polygons: [
      [
        [
          [-50, -20, 300],
          [-49, -20, 310],
          [-49, -19, 0],
        ],
        corners,
      ],
    ],
  });
  const flying = read(`<altitudeMode>relativeToGround</altitudeMode>${outline}`);
  expect(flying?.polygons[0]?.[0]?.map(([, , height]) => height)).toEqual([0, 0, 0]);
});

test('puts up with what other map programs let pass', () => {
  const text = '<kml><Placemark><name>Silva & Filhos</name><gx:Track/></Placemark></kml>';
  // The bare "&" and the undeclared prefix both break the first parse, so this passes by way of
  // the mended markup. An empty Track still counts as a line.
  expect(readKmlShapes(text)).toMatchObject({ lineCount: 1 });
  expect(readKmlShapes('P1;500000;7456123')).toBeUndefined();
  // Split at blanks, "-50.1," has an empty latitude, so the text is split again with the blanks
  // around its commas removed.
  expect(readKmlCoordinateTuples('-50.1, -20.2, 5 -50.3, -20.4')).toEqual([
    { lon: '-50.1', lat: '-20.2', h: '5' },
    { lon: '-50.3', lat: '-20.4', h: undefined },
  ]);
});

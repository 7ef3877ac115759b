/*
 * Checks the way from a coordinate system's written name to positions on the earth and back. The
 * text yields datum and zone, which then steer the conversion in both directions; reference values
 * come from PROJ. The last cases tell real UTM positions from local grids.
 */
import { expect, test } from 'vitest';
import { isOnGlobe, latLonToSurvey, readCoordinateSystem, surveyToLatLon } from './coordinateSystem';
import { nameEpsgSystem } from './systemText';
import { utmToLatLon } from './utmCoordinates';

test.each([
  ['SIRGAS 2000 / UTM zone 22S', 'SIRGAS 2000', '22S'],
  ['SIRGAS 2000 / UTM fuso 23S', 'SIRGAS 2000', '23S'],
  ['SIRGAS 2000 / UTM Fuso 23 Sul', 'SIRGAS 2000', '23S'],
  ['SIRGAS 2000 South America / UTM zone 20N', 'SIRGAS 2000', '20N'],
  ['Lat Long SAD-69 zone 21S', 'SAD 69', '21S'],
  ['SIRGAS2000 MC 45 S', 'SIRGAS 2000', '22S'],
  ['SIRGAS2000 MC -45 Sul', 'SIRGAS 2000', '22S'],
  ['SIRGAS2000 Meridiano Central 45 S / Fuso 23S', 'SIRGAS 2000', '23S'],
  ['zone 61N', '', '22S'],
  ['', '', '22S'],
  [undefined, '', '22S'],
])('reads datum and zone of %j', (text, datum, zone) => {
  // The hemisphere is the last letter of the zone, so the table needs no column for it. UTM has
  // zones 1 to 60: "61N" is dropped whole, its N included, and 22S stands in as it does for an
  // empty text.
  expect(readCoordinateSystem(text)).toMatchObject({ datum, zone, hemisphere: zone.at(-1) });
});

// As PROJ's projinfo names them.
test.each([
  [31983, 'SIRGAS 2000 / UTM zone 23S'],
  [29193, 'SAD 69 / UTM zone 23S'],
  [29183, 'SAD 69 / UTM zone 23S'],
  [5533, 'SAD 69 / UTM zone 23S'],
  [5876, 'SAD 69 / UTM zone 19S'],
  [22523, 'Córrego Alegre / UTM zone 23S'],
  [4674, undefined],
])('names the system EPSG:%d', (code, name) => {
  // Several codes share one name, so a name can't be turned back into its code. 4674 is SIRGAS
  // 2000 in degrees: it has no UTM zone, hence no name here.
  expect(nameEpsgSystem(code)).toBe(name);
});

// Expected by PROJ's cs2cs between the official systems (EPSG:29192, 29193, 22522, 31982 and 4674).
test.each([
  ['SAD 69 / UTM zone 22S', 500_000, 8_250_000, -51.000465803, -15.829201859, 1e-8],
  ['SAD 69 / UTM zone 23S', 421_537.1234, 7_449_873.5678, -45.766381456, -23.058235255, 1e-8],
  ['Córrego Alegre / UTM zone 22S', 500_000, 7_500_000, -51.000527431, -22.606914752, 1e-8],
  ['SIRGAS 2000 / UTM zone 22S', 500_000, 8_250_000, -51, -15.82881504, 1e-8],
])('puts a vertex in %s where it lies', (text, e, n, lon, lat, tolerance) => {
  const system = readCoordinateSystem(text);
  const position = surveyToLatLon({ e, n }, system);
  // 1e-8 degrees is about a millimetre on the ground. The datum shift is far larger: for the same
  // E and N, SAD 69 lies some 50 m west and 43 m south of SIRGAS 2000, so a conversion without it
  // fails.
  expect(Math.abs(position.lon - lon)).toBeLessThan(tolerance);
  expect(Math.abs(position.lat - lat)).toBeLessThan(tolerance);
  const back = latLonToSurvey(position, system);
  expect(Math.hypot(back.e - e, back.n - n)).toBeLessThan(0.001);
});

test('agrees to the last digit with the plain conversion where no datum shifts', () => {
  const vertex = { e: 421_537.1234, n: 8_449_873.5678 };
  // toEqual allows no tolerance: even a shift by zero that went through other arithmetic could
  // change the last digit.
  expect(surveyToLatLon(vertex, readCoordinateSystem('WGS 84 / UTM 23S'))).toEqual(
    utmToLatLon(vertex.e, vertex.n, '23S'),
  );
  // Coordinates that aren't finite come out as NaN instead of throwing, in both directions.
  expect(surveyToLatLon({ e: Number.NaN, n: 1 }, readCoordinateSystem('')).lat).toBeNaN();
  expect(latLonToSurvey({ lat: 1, lon: Number.POSITIVE_INFINITY }, readCoordinateSystem('')).e).toBeNaN();
});

// Southern northings count from 10,000,000 m at the equator, so 10,004,000 is 4 km north of it and
// still valid in 22S. In 23S a northing of 250,000 would lie 9,750 km south of the equator, near
// the pole.
test.each([
  ['SIRGAS 2000 / UTM zone 23S', 500_000, 7_500_000, true],
  ['SIRGAS 2000 / UTM zone 20N', 750_000, 312_000, true],
  // Around Macapá, north of the equator with southern northings.
  ['SIRGAS 2000 / UTM zone 22S', 490_000, 10_004_000, true],
  ["a total station's own grid", 1000, 5000, false],
  ["a town's own grid / UTM zone 23S", 150_000, 250_000, false],
  ['E and N exchanged / UTM zone 23S', 7_500_000, 500_000, false],
])('whether a property lies on the earth: %s, E %d, N %d', (system, e, n, expected) => {
  expect(isOnGlobe({ centroid: { e, n } }, system)).toBe(expected);
});

/*
 * Checks the example farm without a browser: first the survey built from its vertices, with names,
 * area, perimeter and direction, then the extent noted for its picture. The second test works out
 * that extent from the vertices again, so a changed vertex shows up there too.
 */
import { expect, it } from 'vitest';
import { detectPolygonOrientation } from '../../../core/geometry/ringOrientation';
import { buildMemorialModel } from '../../../core/memorial/memorialModel';
import { exampleSatelliteExtent, exampleVertices } from './exampleFarm';
import { buildExampleProject } from './exampleProject';

it('is a farm of 289 hectares', () => {
  const survey = buildExampleProject();
  expect(survey.info).toEqual({
    name: 'Fazenda Modelo — Exemplo',
    coordinateSystem: 'SIRGAS 2000 / UTM zone 22S',
    distanceUnit: 'm',
  });
  expect(survey.points.map((point) => point.name)).toEqual(Array.from({ length: 14 }, (_, i) => `P${i + 1}`));
  // One decimal place here means a difference below 0.05 m.
  expect(survey.points[0]!.e).toBeCloseTo(779_338.5, 1);
  expect(survey.points[0]!.n).toBeCloseTo(9_727_050.4, 1);
  const model = buildMemorialModel(survey.points, []);
  // As the coordinates give it that its memorial prints.
  expect(model.area).toBeCloseTo(2_894_720.83, 2);
  expect(model.perimeter).toBeCloseTo(7128.2, 1);
  expect(detectPolygonOrientation(survey.points)).toBe('clockwise');
});

it('has a picture that reaches 12 % beyond the farm on each side', () => {
  const { bbox, centerLat, centerLon } = exampleSatelliteExtent;
  const lons = exampleVertices.map(({ lon }) => lon);
  const lats = exampleVertices.map(({ lat }) => lat);
  const [west, east, south, north] = [
    Math.min(...lons),
    Math.max(...lons),
    Math.min(...lats),
    Math.max(...lats),
  ];
  // The farm is about 0.016546° wide, so the margin is 0.0019855° and the western edge moves from
  // -48.4944133° to -48.4963989°.
  const marginLon = 0.12 * (east - west);
  const marginLat = 0.12 * (north - south);
  // In the order of bbox: west, south, east, north.
  const expected = [west - marginLon, south - marginLat, east + marginLon, north + marginLat];
  bbox.forEach((edge, i) => {
    expect(edge).toBeCloseTo(expected[i]!, 10);
  });
  expect(centerLat).toBeCloseTo((south + north) / 2, 10);
  expect(centerLon).toBeCloseTo((west + east) / 2, 10);
});

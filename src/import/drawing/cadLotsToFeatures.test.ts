/*
 * Checks that lots from a CAD drawing are recognised as degrees, zone metres or neither, and
 * become map polygons only when they have a place on the globe. Small squares built by two helpers
 * go through the predicates first, then through the whole conversion, whose rings and properties
 * are compared with fixed values.
 */
import { expect, test } from 'vitest';
import type { CadParcelOption } from '../results';
import { convertCadLotsToFeatures, isGeographicLotSet, isGeoreferencedLotSet } from './cadLotsToFeatures';

const corner = { e: 421537.1234, n: 8449873.5678 };

function lot(vertices: { e: number; n: number; name?: string }[], id = 'p0'): CadParcelOption {
  return { id, name: `Lote ${id}`, pointCount: vertices.length, areaLabel: '1,00 ha', vertices };
}

/**
 * Four corners in ring order, the first not repeated, since closing the ring is the converter's
 * job.
 */
const square = ({ e, n }: { e: number; n: number }, size: number) => [
  { e, n },
  { e: e + size, n },
  { e: e + size, n: n + size },
  { e, n: n + size },
];

// Degrees need a diagonal of at most 2: a side of 0.001 gives about 0.0014, a side of 5 about
// 7.07.
test.each([
  ['metres of a UTM zone', square(corner, 100), false, true],
  ['degrees', square({ e: -51.7, n: -14 }, 0.001), true, true],
  ['degrees of half a country', square({ e: -51.7, n: -14 }, 5), false, false],
  ['a drawing that starts at zero', square({ e: 0, n: 0 }, 100), false, false],
  ['a line', square(corner, 100).slice(0, 2), false, false],
])('tells where lots in %s are', (_case, vertices, isGeographic, isGeoreferenced) => {
  expect(isGeographicLotSet([lot(vertices)])).toBe(isGeographic);
  expect(isGeoreferencedLotSet([lot(vertices)])).toBe(isGeoreferenced);
});

// Expected by PROJ: cs2cs from the UTM zone to EPSG:4326; SAD 69 shifted by -67.35, 3.88, -38.22 m.
test.each([
  ['SIRGAS 2000 / UTM zone 22S', -51.726617659, -14.020611977],
  ['sem fuso', -51.726617659, -14.020611977],
  ['SAD 69 / UTM zone 23S', -45.7270362275, -14.0210053315],
])('puts a lot in %s on the globe', (coordinateSystem, lon, lat) => {
  const [feature] = convertCadLotsToFeatures([lot(square(corner, 100))], coordinateSystem, 'loteamento.dxf');
  const ring = feature?.geometry.coordinates[0];
  // Four corners plus the repeated first one.
  expect(ring).toHaveLength(5);
  expect(ring?.[4]).toEqual(ring?.[0]);
  // Eight digits allow an error below 0.000000005 degrees, about half a millimetre on the ground.
  expect(ring?.[0]).toEqual([expect.closeTo(lon, 8), expect.closeTo(lat, 8)]);
});

// Southern northings count from 10,000,000 at the equator, so 250,100 lies some 9,750 km south of
// it.
test('leaves out lots of a grid that only looks like a zone', () => {
  const lots = [lot(square({ e: 150_100, n: 250_100 }, 100))];
  expect(convertCadLotsToFeatures(lots, 'SIRGAS 2000 / UTM zone 23S', 'loteamento.dxf')).toEqual([]);
});

test('describes the lot and keeps the names that half of its vertices have', () => {
  const corners = square({ e: -51.7, n: -14 }, 0.001);
  const named = (...names: string[]) => corners.map((place, i) => ({ ...place, name: names[i] }));
  // Two names of four reach half, so p0 keeps them trimmed and gets P3 and P4; p1 has one, p2 no
  // outline.
  const features = convertCadLotsToFeatures(
    [lot(named(' M1 ', 'M2'), 'p0'), lot(named('M1'), 'p1'), lot(corners.slice(0, 2), 'p2')],
    '',
    'quadra 5.dwg',
  );
  const properties = {
    lote: 'Lote p0',
    arquivo: 'quadra 5.dwg',
    area: '1,00 ha',
    vertices: ['M1', 'M2', 'P3', 'P4'],
  };
  expect(features).toHaveLength(2);
  expect(features[0]).toMatchObject({
    id: 'cadlote_p0',
    sourceId: 'imported-survey',
    sourceLabel: 'Lote p0',
    properties,
    sanitizedProperties: properties,
  });
  expect(features[1]?.properties).not.toHaveProperty('vertices');
});

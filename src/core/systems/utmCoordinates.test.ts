/*
 * Holds the reading of system texts and the conversions between degrees and UTM metres to known
 * answers. Texts go through both `detectZone`, which falls back to 22S, and
 * `parseCoordinateSystem`, which leaves the zone out. Positions are checked against a meridian arc
 * integrated here, against fixed coordinates, and by a trip to the plane and back. The last cases
 * fix the answers to bad input: NaN, the default zone, or a RangeError for official coordinates.
 */
import { describe, expect, it } from 'vitest';
import { detectZone, parseCoordinateSystem } from './systemText';
import { inferUtmZone, latLonToUtm, sirgas2000LatLonToUtm, utmToLatLon } from './utmCoordinates';
import { centralMeridian } from './utmZones';

describe('zones of a coordinate-system text', () => {
  it.each([
    ['SIRGAS 2000 / UTM zone 22S', '22S', 'SIRGAS 2000', 'UTM'],
    ['WGS-84 zone 23 n', '23N', 'WGS 84', 'UTM'],
    ['SIRGAS 2000 / UTM fuso 23S', '22S', 'SIRGAS 2000', 'UTM'],
    ['SIRGAS 2000 / UTM 23S', '22S', 'SIRGAS 2000', 'UTM'],
    ['SIRGAS 2000 / UTM Fuso 23 Sul', '22S', 'SIRGAS 2000', 'UTM'],
    ['SIRGAS 2000 South America / UTM zone 20N', '20N', 'SIRGAS 2000', 'UTM'],
    ['Córrego  Alegre UTM-24S', '22S', 'Córrego Alegre', 'UTM'],
    ['SAD_1969_UTM_Zone_23S', '22S', 'SAD 69', 'UTM'],
    ['South_American_1969_UTM_Zone_23S', '22S', 'SAD 69', 'UTM'],
    ['Corrego_Alegre_UTM_Zone_23S', '22S', 'Córrego Alegre', 'UTM'],
    ['SIRGAS_2000_UTM_Zone_23S', '22S', 'SIRGAS 2000', 'UTM'],
    ['SIRGAS 2000 Geográficas', '22S', 'SIRGAS 2000', 'GEO'],
    ['Lat Long SAD-69 zone 21S', '21S', 'SAD 69', 'GEO'],
    ['zone 61N', '61N', '', 'UNKNOWN'],
    ['', '22S', '', 'UNKNOWN'],
  ])('reads %j', (text, detected, datum, projection) => {
    // Only "zone" with at most spaces before the number counts here, so "fuso 23S" and "Zone_23S"
    // both give 22S. The range isn't checked: 61N comes back as it stands.
    expect(detectZone(text)).toBe(detected);
    // Geographic words are tested before the zone, which makes "Lat Long SAD-69 zone 21S" GEO.
    expect(parseCoordinateSystem(text)).toMatchObject({ raw: text, datum, projection });
  });

  it('gives the meridian of a UTM zone and no zone to other systems', () => {
    expect(parseCoordinateSystem(' SIRGAS 2000 / UTM zone 23S ')).toEqual({
      raw: 'SIRGAS 2000 / UTM zone 23S',
      datum: 'SIRGAS 2000',
      projection: 'UTM',
      zone: 23,
      zoneLabel: '23S',
      hemisphere: 'S',
      meridianoCentral: -45,
    });
    expect(parseCoordinateSystem(undefined)).toEqual({ raw: '', datum: '', projection: 'UNKNOWN' });
    expect(centralMeridian(22)).toBe(-51);
  });

  it('infers the zone of a position', () => {
    expect(inferUtmZone(-48.49, -2.47)).toBe('22S');
    // The equator counts as north, since only latitudes below 0 give S. The number is
    // floor((-48.49 + 180) / 6) + 1 = 22.
    expect(inferUtmZone(-48.49, 0)).toBe('22N');
    expect(inferUtmZone(180, -1)).toBe('61S');
  });
});

/** Closed formula for a point on the central meridian: the meridian arc of GRS80 by numeric integration. */
function meridianArc(latitudeDeg: number): number {
  const e2 = 0.0066943800229;
  const steps = 2000;
  const width = (latitudeDeg * Math.PI) / 180 / steps;
  let sum = 0;
  for (let i = 0; i < steps; i++) {
    const sine = Math.sin((i + 0.5) * width);
    // The meridian's radius of curvature, taken at the middle of each strip; the width in radians
    // is multiplied in once at the end.
    sum += (6378137 * (1 - e2)) / (1 - e2 * sine * sine) ** 1.5;
  }
  return sum * width;
}

describe('conversion', () => {
  it('places a point of the central meridian by the meridian arc', () => {
    const { e, n, zone } = latLonToUtm(-15, -51);
    expect(zone).toBe('22S');
    expect(e).toBeCloseTo(500_000, 4);
    // Southern northings count down from 10,000,000 m at the equator, and the arc shrinks by the
    // scale on the central meridian.
    expect(n).toBeCloseTo(10_000_000 - 0.9996 * meridianArc(15), 2);
  });

  it('knows a surveyed vertex', () => {
    const { e, n } = latLonToUtm(-2.467059722122, -48.488149166941, '22S');
    expect(e).toBeCloseTo(779_338.539, 3);
    expect(n).toBeCloseTo(9_727_050.386, 3);
  });

  // By PROJ on GRS 80. On the ellipsoid of WGS 84 the first would print 6.667.210,343.
  it.each([
    [-30.123456789, -50.123456789, '22S', 584_437.3726, 6_667_210.3435],
    [4.523456789, -60.123456789, '20N', 819_230.2106, 500_620.7115],
  ])('agrees with the official grid to a fraction of the millimetre at %d, %d', (lat, lon, zone, e, n) => {
    const plane = latLonToUtm(lat, lon, zone);
    // Four printed decimals may be off by 0.00005 m on each axis, some 0.00007 m together, which
    // just fits below this limit.
    expect(Math.hypot(plane.e - e, plane.n - n)).toBeLessThan(0.00008);
    expect(sirgas2000LatLonToUtm(lat, lon, zone)).toEqual(plane);
  });

  it.each(['18S', '21S', '25S', '22N', '23N', '17S', '20N', '22s'])('comes back from zone %s', (zone) => {
    const number = Number.parseInt(zone, 10);
    const lat = /s/i.test(zone) ? -9.87654321 : 3.21;
    const lon = centralMeridian(number) + 2.3456789;
    const plane = latLonToUtm(lat, lon, zone);
    const back = utmToLatLon(plane.e, plane.n, plane.zone);
    expect(plane.zone).toBe(zone);
    expect(back.lat).toBeCloseTo(lat, 9);
    expect(back.lon).toBeCloseTo(lon, 9);
  });

  it('reads a label without a valid number as zone 22S', () => {
    expect(utmToLatLon(500_000, 9_000_000, '61N')).toEqual(utmToLatLon(500_000, 9_000_000, '22S'));
    // The fallback belongs to `utmToLatLon` alone: `latLonToUtm` passes the label on unchecked,
    // and "x" holds no zone number.
    expect(latLonToUtm(-10, -50, 'x').e).not.toSatisfy(Number.isFinite);
  });

  it('answers numbers that are none instead of throwing', () => {
    expect(utmToLatLon(Number.NaN, 1, '22S').lat).toBeNaN();
    expect(latLonToUtm(Number.NaN, -50).n).toBeNaN();
  });

  it('refuses an impossible official zone', () => {
    // 0S and 61N have the right form but fail the range; the others already fail the pattern.
    for (const zone of ['0S', '61N', '22X', '', '122S']) {
      expect(() => sirgas2000LatLonToUtm(-10, -50, zone)).toThrow(
        new RangeError(`Zona UTM inválida: ${zone}`),
      );
    }
    const official = sirgas2000LatLonToUtm(-10, -50, '22s');
    expect(official.zone).toBe('22S');
    expect(official.e).toBeCloseTo(latLonToUtm(-10, -50).e, 3);
  });
});

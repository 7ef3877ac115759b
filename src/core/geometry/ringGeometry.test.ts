/*
 * Checks plane lengths, areas, centroids and azimuths against figures worked out by hand, and
 * carries several of them on into the formatters, so that the printed text is compared too. Small
 * rings near zero are also moved to coordinates of UTM size, where differences taken in metres
 * pick up binary noise. The measures stay steady there because each difference is first rounded to
 * a thousandth of a millimetre's multiple of one million and kept in millimetres.
 */
import { describe, expect, it } from 'vitest';
import { formatArea, formatDistance } from '../format/format';
import { formatAzimuthDms } from '../format/formatAngle';
import type { PlaneVertex } from '../records';
import {
  computeRingAreaEn,
  computeRingPerimeterEn,
  computeSideAzimuth,
  computeSideDistance,
  computeVertexCentroid,
} from './ringGeometry';

const ring = (...pairs: [number, number][]): PlaneVertex[] => pairs.map(([e, n]) => ({ e, n }));
const atUtm = (vertices: PlaneVertex[]) =>
  vertices.map(({ e, n }) => ({ e: e + 779_338.5, n: n + 9_727_050.4 }));
const square = ring([0, 0], [100, 0], [100, 100], [0, 100]);

describe('measures', () => {
  it('measures a closed ring', () => {
    const plot = atUtm(square);
    expect(computeRingAreaEn(plot)).toBeCloseTo(10_000, 1);
    // Reversed, the ring has a negative signed area; computeRingAreaEn drops the sign.
    expect(computeRingAreaEn([...plot].reverse())).toBeCloseTo(10_000, 1);
    expect(computeRingPerimeterEn(plot)).toBeCloseTo(400, 6);
    // Two vertices make two sides, there and back: 100 + 100.
    expect(computeRingPerimeterEn(square.slice(0, 2))).toBe(200);
    expect(computeRingAreaEn(square.slice(0, 2))).toBe(0);
    expect(computeVertexCentroid(square)).toEqual({ e: 50, n: 50 });
  });

  // The last row rounds to -0 in offsetMm, which the added 0 turns into 0. toBe tells the two
  // zeros apart, so a -0 azimuth would fail.
  it.each([
    [0, 10, 0],
    [10, 10, 45],
    [10, 0, 90],
    [0, -10, 180],
    [-10, 0, 270],
    [0, 0, 0],
    [-1e-20, 10, 0],
  ])('points from the origin to %d east, %d north at %d°', (e, n, azimuth) => {
    expect(computeSideAzimuth({ e: 0, n: 0 }, { e, n })).toBe(azimuth);
  });

  it('gives the azimuths of the printed coordinates, also for northings of millions of metres', () => {
    // In millimetres every difference is exact.
    for (let i = 0; i < 2000; i += 1) {
      // Whole millimetres stay far below 2^53, so the reference angle starts from exact
      // differences, each within 45 m.
      const from = { e: 612_345_678 + 7919 * i, n: 8_543_210_987 - 104_729 * i };
      const to = {
        e: from.e + ((i * 48_271) % 90_000) - 45_000,
        n: from.n + ((i * 69_621) % 90_000) - 45_000,
      };
      const exact = (Math.atan2(to.e - from.e, to.n - from.n) * 180) / Math.PI;
      const inMetres = ({ e, n }: typeof from) => ({ e: e / 1000, n: n / 1000 });
      const azimuth = computeSideAzimuth(inMetres(from), inMetres(to));
      expect(formatAzimuthDms(azimuth)).toBe(formatAzimuthDms(exact < 0 ? exact + 360 : exact));
    }
  });

  // Rounding has to carry through seconds and minutes: 10.999999999° is 0.0000036" short of 11°
  // and prints as 11°. Just below the full circle the text reads 360°, not 0°.
  it.each([
    [45.5, '045°30\'00.0000"'],
    [123.456789, '123°27\'24.4404"'],
    [10.999999999, '011°00\'00.0000"'],
    [5.1234 / 3600, '000°00\'05.1234"'],
    [359.99999999, '360°00\'00.0000"'],
    [0, '000°00\'00.0000"'],
  ])('prints the azimuth %d', (azimuth, text) => {
    expect(formatAzimuthDms(azimuth)).toBe(text);
  });
});

it('the area of a small lot far from the origin is exact to its last printed digit', () => {
  const lot = [
    { e: 834_512.301, n: 9_871_204.127 },
    { e: 834_524.801, n: 9_871_204.127 },
    { e: 834_524.801, n: 9_871_184.027 },
    { e: 834_512.301, n: 9_871_184.027 },
  ];
  expect(computeRingAreaEn(lot)).toBeCloseTo(12.5 * 20.1, 6);
});

// The first lot's short sides step 75.075 m and 100.1 m, which gives 125.125 m, right on a
// rounding half. Noise in the last bits could print opposite sides differently.
it.each([
  [
    [668_582.383, 84_937.66, 668_657.458, 85_037.76, 668_857.658, 84_887.61, 668_782.583, 84_787.51],
    ['125,13 m', '250,25 m'],
    '3,1313 ha (31.312,53 m²)',
  ],
  [
    [
      730_792.172, 9_112_589.148, 730_798.211, 9_112_597.2, 730_814.315, 9_112_585.122, 730_808.276,
      9_112_577.07,
    ],
    ['10,06 m', '20,13 m'],
    '202,6085 m²',
  ],
])(
  'prints equal sides of a lot alike, and its area as the printed coordinates give it',
  (numbers, sides, area) => {
    // The numbers alternate east and north, so corner i starts at an even index.
    const lot = [0, 2, 4, 6].map((i) => ({ e: numbers[i]!, n: numbers[i + 1]! }));
    const lengths = lot.map((from, i) => formatDistance(computeSideDistance(from, lot[(i + 1) % 4]!)));
    expect(lengths).toEqual([...sides, ...sides]);
    expect(formatArea(computeRingAreaEn(lot))).toBe(area);
  },
);

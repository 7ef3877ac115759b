/*
 * Checks the numbers that plan drawings rest on, each against a result worked out beforehand. The
 * cases go from the ground to the page: UTM zone and scale factor, then round steps and grid
 * ticks, then extents and distances to an outline, and last the choice of colours and the text of
 * a scale bar. They share no state, so each can run alone.
 */
import { describe, expect, it, test } from 'vitest';
import { computeNiceStep } from '../../core/numbers';
import { computeCentralMeridian, computeUtmScaleAndConvergence } from '../../core/systems/utmGrid';
import { planThemes, resolvePlanTheme } from '../../print/planThemes';
import { boxOfPoints } from '../labels/labelBoxes';
import { lotPalette, resolveLotColor } from './planColors';
import { computeScaleBarStep, formatStep, listGridTicks, measureExtent } from './planGeometry';
import { computeSignedOutlineDistance } from './poleOfInaccessibility';
import { chooseGraticuleStep } from './upright/graticule';

describe('plan geometry', () => {
  // Zone 23 gives 6 × 23 − 183 = −45, with or without its band letter. Text without a number, and
  // numbers outside 1 to 60, fall back to −51.
  it.each([
    ['23S', -45],
    [22, -51],
    ['zona', -51],
    [0, -51],
    [61, -51],
  ])('central meridian of zone %s', (zone, meridian) => {
    expect(computeCentralMeridian(zone)).toBe(meridian);
  });

  it('gives scale factor and convergence of a place', () => {
    expect(computeUtmScaleAndConvergence(-15, -51, -51)).toEqual({ k: 0.9996, convergenceDeg: 0 });
    // As PROJ computes them.
    for (const [latitude, longitude, k, convergence] of [
      [-15, -48, 1.000887787, -0.7771324],
      [-30, -54, 1.000633517, 1.5010445],
      [-2.47, -48.48, 1.000572321, -0.108674],
    ] as const) {
      // South of the equator the convergence is negative east of the meridian and positive west of
      // it, so the places lie on both sides of −51.
      const place = computeUtmScaleAndConvergence(latitude, longitude, -51);
      expect(place.k).toBeCloseTo(k, 7);
      expect(place.convergenceDeg).toBeCloseTo(convergence, 6);
    }
  });

  it('chooses round steps', () => {
    // 839 units hold about 10.5 bars of 80 units; 1234 m / 10.49 is about 118 m, which becomes
    // 100.
    expect(computeScaleBarStep(1234, 839)).toBe(100);
    expect([0, 0.3, 3.4, 3.6, 80].map(computeNiceStep)).toEqual([1, 0.2, 2, 5, 100]);
    expect([0.01, 3, 20].map(chooseGraticuleStep)).toEqual([10, 3600, 7200]);
    expect(listGridTicks(-0.5, 1, 0.5)).toEqual([-0.5, 0, 0.5, 1]);
    // Counting starts at ceil(73200.1) = 73201 steps and ends before 7,320,400, which exceeds the
    // maximum.
    expect(listGridTicks(7_320_010, 7_320_390, 100)).toEqual([7_320_100, 7_320_200, 7_320_300]);
  });

  it('finds the extent of a drawing with more positions than a call takes arguments', () => {
    // Every position carries both e/n and x/y, so one array serves both functions.
    const contour = Array.from({ length: 700_000 }, (_, i) => ({ e: i, n: i + 5, x: i, y: i + 5 }));
    expect(measureExtent(contour)).toMatchObject({ minE: 0, maxE: 699_999, minN: 5, maxN: 700_004 });
    expect(boxOfPoints(contour)).toEqual({ x0: 0, y0: 5, x1: 699_999, y1: 700_004 });
  });

  it('measures from a point to an outline, negative outside', () => {
    const square = [
      { x: 0, y: 0 },
      { x: 10, y: 0 },
      { x: 10, y: 10 },
      { x: 0, y: 10 },
    ];
    expect(computeSignedOutlineDistance(3, 5, square)).toBe(3);
    // The nearest place is the corner (10, 10), 3 across and 4 down: 5, negative because the point
    // is outside.
    expect(computeSignedOutlineDistance(13, 14, square)).toBe(-5);
    // On the outline either sign may come out, and toBe tells −0 from 0, hence the absolute value.
    expect(Math.abs(computeSignedOutlineDistance(10, 4, square))).toBe(0);
  });

  it("takes a lot's and a company's own colours before the tables'", () => {
    // The table has 12 colours, so index 12 wraps round to the first.
    expect(resolveLotColor({}, 12)).toBe(lotPalette[0]);
    expect(resolveLotColor({ color: '#123456' }, 3)).toBe('#123456');
    expect(resolvePlanTheme('B', '', undefined)).toEqual(planThemes.B);
    expect(resolvePlanTheme('A', '#111111', '#222222')).toEqual({
      ...planThemes.A,
      primary: '#111111',
      accent: '#222222',
    });
  });
});

test.each([
  [0.05, '0,05'],
  [2.5, '2,5'],
  [50, '50'],
  [2_500, '2.500'],
  [10_000, '10.000'],
])('a scale bar of %d m says "%s"', (metres, text) => {
  expect(formatStep(metres)).toBe(text);
});

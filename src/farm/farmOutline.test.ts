/*
 * Checks the box, thinning and largest-ring helpers on one example lot and on small generated
 * rings; the lot's box, computed once, is the base that the second part extends.
 */
import 'fake-indexeddb/auto';
import { describe, expect, test } from 'vitest';
import { largestOuterRing, thinRing } from './farmOutline';
import { geometryBbox } from './farmRecords';
import { exampleLot } from './services.testkit';

const box = geometryBbox(exampleLot)!;

describe('the geometry of a farm', () => {
  test('gives a box whatever its kind, and none without a finite position', () => {
    expect(box).toEqual({ minLon: -48.5, minLat: -2.47, maxLon: -48.48, maxLat: -2.45 });
    const parts = {
      type: 'MultiPolygon',
      coordinates: [
        exampleLot.coordinates,
        [
          [
            [Number.NaN, 1],
            [-47, -2],
          ],
        ],
      ],
    };
    // A position with one non-finite number is dropped whole: had its latitude 1 counted, maxLat
    // would be 1, not -2.
    expect(geometryBbox(parts)).toEqual({ ...box, maxLon: -47, maxLat: -2 });
    expect(geometryBbox({ type: 'Polygon', coordinates: [] })).toBeNull();
    expect(geometryBbox(null)).toBeNull();
  });

  test('is thinned to every k-th vertex and closed', () => {
    const ring = (count: number) => Array.from({ length: count }, (_, i): [number, number] => [i, 0]);
    // At 80 the step is still 1, so all stay and the closing position makes 81.
    expect(thinRing(ring(80))).toHaveLength(81);
    const thinned = thinRing(ring(81));
    expect(thinned.slice(0, 3)).toEqual([
      [0, 0],
      [2, 0],
      [4, 0],
    ]);
    // With 81 the step is 2: indices 0 to 80 leave 41, plus the first again.
    expect([thinned.length, thinned.at(-1)]).toEqual([42, [0, 0]]);
    expect(largestOuterRing({ type: 'MultiPolygon', coordinates: [[ring(4)], [ring(6)]] })).toHaveLength(6);
  });
});

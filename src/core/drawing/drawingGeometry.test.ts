/*
 * Checks sides and areas on a rectangle of 100 by 50 m, whose corners carry no source and so count
 * as traced.
 */
import { expect, it } from 'vitest';
import { computeRingArea } from '../geometry/ringMeasures';
import type { CadEntity, CadVertex } from './drawing';
import { drawingSegments, entityAreaM2 } from './drawingGeometry';
import { at } from './drawnPlaces.testkit';

function outline(layerId: string, closed: boolean, count = 3): CadEntity {
  const corners = [at(0, 0), at(100, 0), at(100, 50), at(0, 50)];
  const vertices = corners.slice(0, count).map((corner, i): CadVertex => ({ ...corner, id: `v${i}` }));
  return { id: `${layerId}${closed}`, type: 'polygon', layerId, vertices, closed };
}

it('counts the closing side of closed entities only, and areas of polygons only', () => {
  const closed = outline('perimetro', true, 4);
  // Four corners give four sides, the last from (0, 50) back to the start; left open, the same
  // corners give three.
  expect(drawingSegments(closed).map(({ distM }) => Math.round(distM))).toEqual([100, 50, 100, 50]);
  expect(drawingSegments({ ...closed, closed: false })).toHaveLength(3);
  // Even when marked closed, a single vertex must not yield a side of no length from itself to
  // itself.
  expect(drawingSegments({ ...closed, vertices: closed.vertices.slice(0, 1) })).toEqual([]);
  expect(entityAreaM2(closed)).toBeCloseTo(computeRingArea(closed.vertices), 6);
  expect(entityAreaM2({ ...closed, type: 'polyline' })).toBe(0);
});

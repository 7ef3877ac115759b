/*
 * Checks that fires are measured against each part of a property, not against the one box around
 * them all.
 */
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { geometryBbox } from '../farmRecords';
import { exampleLot } from '../services.testkit';
import { fetchFireSpots } from './fireSpots';

afterEach(() => {
  vi.unstubAllGlobals();
});

test('fires between the far parts of a property are none of its surroundings', async () => {
  // The first and last lie inside a part; the middle one is about half a degree from either, far
  // beyond the reach of 0.05.
  const fires = [-48.49, -48.0, -47.49].map((lon) => ({ geometry: { coordinates: [lon, -2.46] } }));
  vi.stubGlobal('fetch', async () => Response.json({ features: fires }));
  const farAway = exampleLot.coordinates.map((ring) =>
    ring.map(([lon, lat]): [number, number] => [lon + 1, lat]),
  );
  const parts = { type: 'MultiPolygon' as const, coordinates: [exampleLot.coordinates, farAway] };
  const answer = await fetchFireSpots(geometryBbox(parts)!, { around: parts });
  expect(answer!.data.focosProximos.map(({ lon }) => lon)).toEqual([-48.49, -47.49]);
  // Without an outline the same box yields all three.
  expect((await fetchFireSpots(geometryBbox(parts)!))!.data.focosProximos).toHaveLength(3);
});

/*
 * Checks how the mining source words its query, reads the answer and sorts substances into
 * families. The tests start from fresh services, whose recorded requests show what was sent, and
 * the second one replaces fetch to choose the answer itself. The import of fake-indexeddb gives
 * the cache a database to work on outside a browser.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { signedRingArea } from '../../core/geometry/ring';
import { exampleLot, startServices } from '../services.testkit';
import { fetchMiningProcesses, mineralFamily } from './mining';

let services: ReturnType<typeof startServices>;
beforeEach(() => {
  services = startServices();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * The lot moved 0.02 degrees east. It differs from the lot in its outline, on which the cache key
 * is built, so an answer kept for one doesn't serve the other.
 */
const neighbour = {
  type: 'Polygon' as const,
  coordinates: exampleLot.coordinates.map((ring) =>
    ring.map(([lon, lat]): [number, number] => [lon + 0.02, lat]),
  ),
};

test('mining is asked for the outline, holes and parts included, and not for the box around it', async () => {
  // It runs counterclockwise already, as the service wants a hole, so it is sent as it stands.
  const hole: [number, number][] = [
    [-48.495, -2.465],
    [-48.485, -2.465],
    [-48.485, -2.455],
    [-48.495, -2.465],
  ];
  await fetchMiningProcesses({
    type: 'MultiPolygon',
    coordinates: [[...exampleLot.coordinates, hole], neighbour.coordinates],
  });
  const asked = new URLSearchParams(services.requests[0]!.body);
  expect(asked.get('geometryType')).toBe('esriGeometryPolygon');
  const { rings } = JSON.parse(asked.get('geometry')!);
  // The service tells holes by their direction.
  const turns = rings.map((ring: [number, number][]) =>
    Math.sign(signedRingArea(ring.map(([x, y]) => ({ x, y })))),
  );
  // In the order sent: first outline, its hole, second outline; a negative area means clockwise.
  expect(turns).toEqual([-1, 1, -1]);
});

test('a mining process is read once, in whatever letters the service names its columns', async () => {
  const attributes = { processo: '850.1/2020', subs: 'OURO', ano: 2020, fase: 'Licenciamento' };
  vi.stubGlobal('fetch', async () => Response.json({ features: [{ attributes }, { attributes }] }));
  const [process, ...others] = (await fetchMiningProcesses(exampleLot))!.data;
  expect(others).toEqual([]);
  expect(process).toMatchObject({ processo: '850.1/2020', familia: 'Ouro', fase: 'LICENCIAMENTO' });
  // Columns of other names: nobody could tell an old process from a new one.
  vi.stubGlobal('fetch', async () => Response.json({ features: [{ attributes: { numero: '850.1/2020' } }] }));
  // Without a number each process gets the missing mark, and a list of nothing but those is
  // refused.
  expect(await fetchMiningProcesses(neighbour)).toBeNull();
});

// The first two rows fit two families each, and the one listed earlier wins: FERRO stands before
// MANGANÊS, AREIA before QUARTZO. The third fits none and only has its letters recased.
test.each([
  ['MINÉRIO DE MANGANÊS E FERRO', 'Ferro'],
  ['areia quartzosa', 'Areia'],
  ['ÁGUA MINERAL', 'Água mineral'],
])('the substance %s belongs to %s', (substance, family) => {
  expect(mineralFamily(substance)).toBe(family);
});

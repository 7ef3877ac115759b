/*
 * Tests loading and parsing of IBGE boundaries against a fake web that holds three states around
 * one small view. Before each test the client is imported anew and the same outlines and names are
 * set up; a test then replaces single files or takes the web down. Most go through load, which
 * fixes the view and varies the zoom, while the others call the parser directly.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { LonLatBox } from '../../core/records';
import { serviceUrl } from '../../platform/settings';
import { describeParcel, TestWeb } from '../datasets/datasets.testkit';
import { findIbgeBoundaryAt, parseIbgeBoundaries } from './ibgeBoundaries';

/**
 * The properties are set after the spread, so codarea replaces whatever the parcel helper put
 * there.
 */
const outline = (codarea: string, lon: number) => ({
  ...describeParcel('', { code: '', lon, lat: -13 }),
  properties: { codarea },
});
const collection = (...features: unknown[]) => ({ type: 'FeatureCollection', features });
const view: LonLatBox = [-47.02, -13.02, -46.98, -12.98];
const path = (name: string) => serviceUrl('ibgeData', name);

let web: TestWeb;
let load: (zoom: number) => ReturnType<typeof import('./ibgeClient')['loadIbgeBoundariesInView']>;
beforeEach(async () => {
  // The client keeps states, municipalities and names in module variables; without the reset one
  // test would be answered from another's data.
  vi.resetModules();
  web = new TestWeb();
  web.files.set(
    path('/api/v3/malhas/paises/BR'),
    collection(outline('52', -47), outline('31', -47.01), outline('29', -47.015)),
  );
  // The second outline, at -40, lies far outside the view and must be filtered out by its box.
  web.files.set(
    path('/api/v3/malhas/estados/52'),
    collection(outline('5220454', -47), outline('5220455', -40)),
  );
  web.files.set(path('/api/v3/malhas/estados/31'), collection(outline('3100104', -40)));
  // An empty list still counts as names that were read, so the municipalities of state 31 can be
  // kept too.
  web.files.set(path('/api/v1/localidades/estados/31/municipios'), []);
  web.files.set(path('/api/v1/localidades/estados/52/municipios'), [{ id: 5220454, nome: 'Flores' }]);
  const { loadIbgeBoundariesInView } = await import('./ibgeClient');
  load = (zoom) => loadIbgeBoundariesInView(view, zoom);
});

it('reads states from afar, and from near the municipalities of two of them', async () => {
  expect(await load(8)).toMatchObject({ states: [{ name: 'Goiás', uf: 'GO' }, {}, {}] });
  const { municipalities } = await load(9);
  expect(municipalities).toMatchObject([{ code: '5220454', name: 'Flores', uf: 'GO' }]);
  expect(findIbgeBoundaryAt(municipalities!, -46.995, -12.995)?.name).toBe('Flores');
  expect(web.countAsked('paises/BR')).toBe(1);
  // At most two states are asked for municipalities, and 29 ranks behind 52 and 31.
  expect(web.countAsked('estados/29')).toBe(0);
});

it('prefers the state that holds the view to those whose boxes merely do', async () => {
  /** Two corners, with nothing between them. */
  const around = (code: string) => ({
    properties: { codarea: code },
    geometry: {
      type: 'MultiPolygon',
      coordinates: [-48, -46].map(
        (lon) => describeParcel('', { code, lon, lat: lon + 34 }).geometry.coordinates,
      ),
    },
  });
  // The corners lie at -48, -14 and -46, -12, so each box spans the view while neither outline
  // holds any of it. Both stand before 52 in the list: taking the first two by box alone would
  // never load Flores.
  web.files.set(path('/api/v3/malhas/paises/BR'), collection(around('29'), around('31'), outline('52', -47)));
  web.files.set(path('/api/v3/malhas/estados/29'), collection());
  expect((await load(9)).municipalities).toMatchObject([{ name: 'Flores' }]);
});

it('tells a municipality from the one that lies all around it, whichever is listed first', () => {
  const [west, south] = [-47.01, -13.01];
  // Gives the four corners of a square of 0.03 degrees: turns 1 and 2 move east, turns 2 and 3
  // move north.
  const ring = [0, 1, 2, 3].map((turn) => [west + (turn % 3 ? 0.03 : 0), south + (turn > 1 ? 0.03 : 0)]);
  const around = { properties: { codarea: '5003207' }, geometry: { type: 'Polygon', coordinates: [ring] } };
  const boundaries = parseIbgeBoundaries(collection(around, outline('5005202', -47)), 'municipality');
  // This point lies in both outlines and the smaller extent wins; the next one lies in the outer
  // alone.
  expect(findIbgeBoundaryAt(boundaries, -46.995, -12.995)?.code).toBe('5005202');
  expect(findIbgeBoundaryAt(boundaries, -47.005, -13.005)?.code).toBe('5003207');
});

it('asks again for names that could not be read', async () => {
  const names = web.files.get(path('/api/v1/localidades/estados/52/municipios'));
  web.files.set(path('/api/v1/localidades/estados/52/municipios'), 500);
  expect((await load(9)).municipalities![0]!.name).toBeUndefined();
  web.files.set(path('/api/v1/localidades/estados/52/municipios'), names);
  expect((await load(9)).municipalities![0]!.name).toBe('Flores');
  // With the web down, the answer must come from memory: the load before kept the outlines
  // together with their names.
  web.isDown = true;
  expect((await load(9)).municipalities![0]!.name).toBe('Flores');
});

it('fails when the outlines cannot be read, and recovers', async () => {
  web.isDown = true;
  await expect(load(8)).rejects.toThrow();
  web.isDown = false;
  expect((await load(8)).states.length).toBe(3);
});

it('leaves out what it cannot read', () => {
  // The first ring has positions of a single number. The second is readable, but as a hole it must
  // not become the outline, so the whole polygon is dropped.
  const broken = {
    type: 'Polygon',
    coordinates: [
      [[1], [2], [3]],
      [
        [1, 1],
        [2, 2],
        [3, 1],
      ],
    ],
  };
  // Only the first survives: its numeric code becomes text, and its prefix 99 matches no state, so
  // uf stays undefined. The others lack a code, a usable outline or any content.
  const features = [
    { properties: { CD_MUN: 9912345 }, geometry: outline('', -47).geometry },
    { properties: {}, geometry: outline('', -47).geometry },
    { properties: { codarea: '52' }, geometry: broken },
    null,
  ];
  expect(parseIbgeBoundaries(collection(...features), 'municipality')).toMatchObject([
    { code: '9912345', uf: undefined },
  ]);
  expect(parseIbgeBoundaries([], 'state')).toEqual([]);
});

/*
 * Checks what `useCadMode` does to the map when the editor is opened, left or saves its drawing.
 * The surface and the area are small fakes: `latest` fixes the view, and `makeRoom` stands for the
 * question to the user. As a bare spy it leaves that question open; where it calls its argument,
 * the user has agreed at once. The hook's methods run within `act`, and the tests then look at its
 * state or at the calls to the fakes.
 */
import { expect, it, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { addEntity, createEmptyDrawing } from '../../cad/drawing/cadModel';
import type { CadEntity } from '../../core/drawing/drawing';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import type { Surface } from '../../surface/surface';
import type { BaseGroups } from '../baseGroups';
import { useCadMode } from './useCadMode';

/**
 * A triangle whose legs measure 0.001 degrees. Rings at -2, -2.001 and -2.002 lie one below the
 * other, so none is within another.
 */
const ringAt = (lat: number): LatLon[] => [
  { lat, lon: -48 },
  { lat, lon: -47.999 },
  { lat: lat + 0.001, lon: -48 },
];

/**
 * The hook takes only these three groups, hence the cast. By default no imported property competes
 * with the drawn area.
 */
const groupsOf = (surface: Surface, area: object, imported: Partial<PublicFeature>[] = []) =>
  ({ surface, area, features: { imported } }) as unknown as BaseGroups;

it('asks before an outline of the editor takes the place of what was drawn on the map, but not of its own', async () => {
  const surface = {
    latest: () => ({ lat: -2, lon: -48, zoom: 14, width: 390, height: 844 }),
  } as unknown as Surface;
  const makeRoom = vi.fn<(work: () => void) => void>();
  const area = {
    vertices: ringAt(-2),
    // Hands out the very array that `replace` stored. The hook recognises its own outline by
    // identity, so a copy here would make it ask again.
    latest: () => ({ vertices: area.vertices }),
    makeRoom,
    replace: (vertices: LatLon[]) => {
      area.vertices = vertices;
    },
  };
  const { result, rerender, act } = await renderHook(() =>
    useCadMode(groupsOf(surface, area), { keep: vi.fn(), begin: vi.fn() }),
  );
  const [first, second] = [ringAt(-2.001), ringAt(-2.002)];
  // A new perimeter is neither kept off as a house nor as an old drawing. The shared id makes the
  // second ring a correction of the first.
  const origin = { id: 'tract', isOld: false, isPerimeter: true };
  await act(() => result.current.leave(first, origin));
  expect(area.vertices).not.toBe(first);
  // Runs the work that the hook handed over, as if the user had agreed; until then the area is
  // unchanged.
  makeRoom.mock.calls[0]![0]();
  expect(area.vertices).toBe(first);
  await rerender();
  // The area now holds the array handed over before, under the same id, so the ring is replaced
  // directly and `makeRoom` stays at one call.
  await act(() => result.current.leave(second, origin));
  expect(area.vertices).toBe(second);
  expect(makeRoom).toHaveBeenCalledOnce();
});

it('leaves the farm on the map when a house was drawn in it, and asks about a part of it', async () => {
  const surface = {
    latest: () => ({ lat: -2, lon: -48, zoom: 14, width: 390, height: 844 }),
  } as unknown as Surface;
  const farm = ringAt(-2);
  const makeRoom = vi.fn<(work: () => void, reason?: string) => void>();
  const area = { latest: () => ({ vertices: farm }), makeRoom, replace: vi.fn() };
  const { result, act } = await renderHook(() =>
    useCadMode(groupsOf(surface, area), { keep: vi.fn(), begin: vi.fn() }),
  );
  // The farm at a tenth of its size, moved inwards by 0.0001 degrees: latitudes from -1.9999 to
  // -1.9998, longitudes from -47.9999 to -47.9998.
  const within = farm.map(({ lat, lon }) => ({
    lat: -2 + 0.0001 + (lat + 2) / 10,
    lon: -48 + 0.0001 + (lon + 48) / 10,
  }));
  // Within the area and no perimeter, so it is taken for a house, and `leave` returns before it
  // asks.
  await act(() => result.current.leave(within, { id: 'house', isOld: false, isPerimeter: false }));
  expect(makeRoom).not.toHaveBeenCalled();
  // The same ring as a perimeter counts as a part of the farm. The user is asked with a text of
  // its own, and as the spy never runs the work, nothing is replaced.
  await act(() => result.current.leave(within, { id: 'part', isOld: false, isPerimeter: true }));
  expect(makeRoom).toHaveBeenCalledWith(expect.any(Function), expect.stringContaining('dentro da área'));
  expect(area.replace).not.toHaveBeenCalled();
});

it('leaves the map to a property that was brought there when a house was drawn in it', async () => {
  const surface = {
    latest: () => ({ lat: -2, lon: -48, zoom: 14, width: 390, height: 844 }),
  } as unknown as Surface;
  const area = { latest: () => ({ vertices: [] }), makeRoom: vi.fn() };
  // GeoJSON puts the longitude first and repeats the first position at the end of a ring.
  const positions = ringAt(-2).map(({ lat, lon }): [number, number] => [lon, lat]);
  const farm: Partial<PublicFeature> = {
    sourceId: 'imported-survey',
    isUsableAsProject: true,
    properties: {},
    geometry: { type: 'Polygon', coordinates: [[...positions, positions[0]!]] },
  };
  const { result, act } = await renderHook(() =>
    useCadMode(groupsOf(surface, area, [farm]), { keep: vi.fn(), begin: vi.fn() }),
  );
  const within = [
    { lat: -1.9999, lon: -47.9999 },
    { lat: -1.9999, lon: -47.9998 },
    { lat: -1.9998, lon: -47.9999 },
  ];
  await act(() => result.current.leave(within, { id: 'house', isOld: false, isPerimeter: false }));
  // An old drawing gives way as soon as the map has any area, and the imported property is one,
  // though nothing is drawn.
  await act(() => result.current.leave(ringAt(-2), { id: 'old', isOld: true, isPerimeter: true }));
  expect(area.makeRoom).not.toHaveBeenCalled();
  // Only the drawn area is tested for parts, and it is empty here. A perimeter within an imported
  // property is therefore asked about in the ordinary way.
  await act(() => result.current.leave(within, { id: 'part', isOld: false, isPerimeter: true }));
  expect(area.makeRoom).toHaveBeenCalledOnce();
});

it('stays within a large outline, though none of its corners is in view', async () => {
  const show = vi.fn();
  // The view lies inside the triangle below: 0.2 degrees from each leg, and 0.2 + 0.2 is less than
  // 0.5. A test of the corners alone would miss it and move the map.
  const surface = {
    latest: () => ({ lat: -1.8, lon: -47.8, zoom: 16, width: 390, height: 844 }),
    show,
  } as unknown as Surface;
  const area = { latest: () => ({ vertices: [] }), makeRoom: (work: () => void) => work(), replace: vi.fn() };
  const { result, act } = await renderHook(() =>
    useCadMode(groupsOf(surface, area), { keep: vi.fn(), begin: vi.fn() }),
  );
  const farm = [
    { lat: -2, lon: -48 },
    { lat: -2, lon: -47.5 },
    { lat: -1.5, lon: -48 },
  ];
  // Without an origin the ring could pass for a house, but there is no area or property around it,
  // so it is taken.
  await act(() => result.current.leave(farm));
  expect(area.replace).toHaveBeenCalled();
  expect(show).not.toHaveBeenCalled();
});

const lotAt = (lat: number): CadEntity => ({
  id: `lot ${lat}`,
  type: 'polygon',
  layerId: 'perimetro',
  closed: true,
  vertices: ringAt(lat).map((place, i) => ({ ...place, id: `v${i}` })),
});

// In the second case one box around both drawings would cover the view at -2. Each drawing has to
// be tested by itself for the question to go away.
it.each([
  ['a drawing in sight', [-2, -5], true],
  ['drawings of properties on both sides of this one', [-1, -3], false],
])('asks whether the drawing stays on the map only where it is: %s', async (_, places, isAsked) => {
  const surface = {
    latest: () => ({ lat: -2, lon: -48, zoom: 14, width: 390, height: 844 }),
  } as unknown as Surface;
  const { result, act } = await renderHook(() =>
    useCadMode(groupsOf(surface, { latest: () => ({ vertices: [] }) }), { keep: vi.fn(), begin: vi.fn() }),
  );
  const drawing = addEntity(createEmptyDrawing(), ...places.map(lotAt));
  // Leaving without a ring raises the question and touches no area. It must come before `keep`,
  // which can only withdraw the question.
  await act(() => result.current.leave());
  await act(() => result.current.keep({ drawing, center: { lat: -2, lon: -48 }, zoom: 14 }));
  expect(result.current.isAsking).toBe(isAsked);
});

it('goes to the drawing from the map of the whole country, where it would be a speck', async () => {
  const show = vi.fn();
  const surface = {
    // The hook moves the map only if this zoom equals `mapZoomRange.min`; if that limit changes,
    // the 4 must follow.
    latest: () => ({ lat: -14, lon: -52, zoom: 4, width: 390, height: 844 }),
    show,
  } as unknown as Surface;
  const area = {
    latest: () => ({ vertices: [] }),
    makeRoom: (work: () => void) => work(),
    replace: vi.fn(),
  };
  const ring = ringAt(-2);
  const center = { lat: -2, lon: -48 };
  const state = { drawing: addEntity(createEmptyDrawing(), lotAt(-2)), center, zoom: 17 };
  const { result, act } = await renderHook(() =>
    useCadMode(groupsOf(surface, area), { state, keep: vi.fn(), begin: vi.fn() }),
  );
  await act(() => result.current.open());
  expect(show).toHaveBeenLastCalledWith(center, 17);
  // The spy doesn't move the view, so it is still at the farthest zoom. The ring is framed
  // although it lies in sight, and closer than 14, as it is tiny.
  await act(() => result.current.leave(ring));
  expect(show.mock.lastCall![1]).toBeGreaterThan(14);
});

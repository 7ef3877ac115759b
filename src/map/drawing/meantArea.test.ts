/*
 * Checks which area the map takes as meant when a drawing and imported farms lie at chosen
 * distances from the middle of one fixed view. Each row places squares by their offset east, runs
 * the choice and compares a single word: the kind of the result, or the farm's id.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { MapMode } from '../useMapMode';
import { chooseMeantArea } from './meantArea';

/** Some 1 km to each side of the middle, and twice as much up and down. */
const view = { lat: -15, lon: -48, zoom: 15, width: 390, height: 844 };

/** A square of some 400 m, so many degrees east of the middle. */
const ringAt = (east: number) =>
  [
    [-2, -2],
    [2, -2],
    [2, 2],
    [-2, 2],
  ].map(([x, y]) => ({ lat: -15 + y! / 1000, lon: -48 + east + x! / 1000 }));

/**
 * Positions are turned to longitude before latitude, as GeoJSON has them. With false the farm is
 * filtered out before its place matters.
 */
const farmAt = (east: number, isUsableAsProject = true) => {
  const ring = ringAt(east).map(({ lat, lon }) => [lon, lat]);
  return {
    id: `farm ${east}`,
    sourceId: 'imported-survey',
    geometry: { type: 'Polygon', coordinates: [ring] },
    properties: {},
    isUsableAsProject,
  } as unknown as PublicFeature;
};

/**
 * At 0.004 the square spans 0.002 to 0.006 degrees east: in sight, sharing a side with the middle
 * one. At 0.08 it is out of sight.
 */
const [here, beside, far] = [0, 0.004, 0.08];

// The mode decides between equal layouts: while drawing, a visible drawing wins before farms are
// looked at; otherwise the one nearer the middle wins.
test.each<[string, MapMode, drawn: number | undefined, farms: PublicFeature[], meant: string]>([
  ['a drawing', 'draw', here, [], 'drawing'],
  ['a drawing over an imported property', 'draw', beside, [farmAt(here)], 'drawing'],
  ['the property in sight, not a drawing far away', 'draw', far, [farmAt(here)], 'farm 0'],
  ['the property in the middle, not the drawn neighbour', 'select-public', beside, [farmAt(here)], 'farm 0'],
  ['the drawing in the middle, not the imported neighbour', 'pan', here, [farmAt(beside)], 'drawing'],
  ['the only property', 'select-public', undefined, [farmAt(here), farmAt(far)], 'farm 0'],
  ['corners that are yet to be drawn', 'draw', undefined, [farmAt(here)], 'drawing'],
  ['none of several properties', 'select-public', undefined, [farmAt(here), farmAt(beside)], 'drawing'],
  ['no watched farm', 'select-public', undefined, [farmAt(here, false)], 'drawing'],
  ['a drawing that is out of sight', 'draw', far, [], 'away'],
])('means %s', (_, mode, drawn, imported, meant) => {
  const found = chooseMeantArea({ drawn: drawn === undefined ? [] : ringAt(drawn), imported, mode }, view);
  expect(found.kind === 'feature' ? found.feature.id : found.kind).toBe(meant);
});

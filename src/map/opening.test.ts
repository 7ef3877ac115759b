/*
 * Checks what the map starts with: the mode in which the first tap is read, and which vertices are
 * drawn when another screen sends some while a draft exists.
 */
import { expect, test } from 'vitest';
import { chooseFirstDrawing, chooseFirstMode } from './opening';

const corner = { lat: -15, lon: -48 };
const elsewhere = { lat: -15.1, lon: -48 };
/** Beyond the long side. */
const neighbour = [
  { lat: -15, lon: -47.99 },
  { lat: -15.01, lon: -47.99 },
  { lat: -15.01, lon: -48 },
];
/**
 * A triangle in lon, lat order, whose first position is `corner`. Its long side joins the other
 * two, and `neighbour` has both of these as well: sharing corners is not enough to count as the
 * area's own outline, as its third one lies outside.
 */
const ring = [
  [-48, -15],
  [-47.99, -15],
  [-48, -15.01],
];
const feature = { sourceId: '', properties: {}, geometry: { type: 'Polygon', coordinates: [ring] } } as never;

test.each([
  ['drawing', {}, [], 'draw'],
  ['drawing, with an unfinished area', {}, [corner], 'draw'],
  ['a parcel, over the layer of the CAR', { initialLayer: 'car' }, [], 'select-public'],
  ['a municipality', { initialLayer: 'ibge' }, [], 'select-public'],
  ['one sent area', { initialFeatures: [feature] }, [], 'select-public'],
  ['drawing, with the open project’s own outline beneath', { initialFeatures: [feature] }, [corner], 'draw'],
  [
    'the sent area, not the drawing of another property',
    { initialFeatures: [feature] },
    [elsewhere],
    'select-public',
  ],
  ['the sent area, not its neighbour', { initialFeatures: [feature] }, neighbour, 'select-public'],
  ['one of several areas', { initialFeatures: [feature, feature] }, [corner], 'select-public'],
  [
    'a parcel, once the review that goes on is closed',
    { reviews: { reviewed: feature } },
    [corner],
    'select-public',
  ],
  ['a target', { initialTool: 'navigate', initialLayer: 'car' }, [], 'navigate'],
] as const)('the first tap is meant for %s', (_, props, drawn, mode) => {
  expect(chooseFirstMode(props, drawn)).toBe(mode);
});

test('vertices from another screen wait while a polygon is unfinished', () => {
  const draft = [1, 2, 3].map((lat) => ({ lat, lon: -48 }));
  const sent = [{ lat: 9, lon: -48, name: 'M1' }];
  // Three draft vertices are kept, and the sent ones are handed back as waiting.
  expect(chooseFirstDrawing(draft, sent)).toEqual({ vertices: draft, waiting: sent });
  // Two are no polygon yet, so the sent vertices replace them.
  expect(chooseFirstDrawing(draft.slice(1), sent)).toEqual({ vertices: sent });
  // The same places sent back in another array leave nothing waiting.
  expect(chooseFirstDrawing(draft, [...draft])).toEqual({ vertices: draft });
  expect(chooseFirstDrawing(draft)).toEqual({ vertices: draft });
});

/*
 * Checks what listFeatureNames writes on an imported area and how far down it stands. featureOf
 * turns a size in pixels into longitudes and latitudes on a fixed board, so the cases can be read
 * in screen pixels.
 */
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { tileSize, tileToLatLon } from '../../core/earth/webMercator';
import type { LonLat } from '../../core/records';
import { listFeatureNames } from './ImportedFeaturesLayer';

const board = { zoom: 15, column: 12_000, row: 17_000 };
const area = { left: 0, right: 390, top: 0, bottom: 844 };

const label = 'Fazenda Boa Esperança do Norte';

/** An area that takes so many pixels of the board. */
function featureOf(widthPx: number, heightPx: number, sourceId = 'imported-vector'): PublicFeature {
  const corner = (x: number, y: number): LonLat => {
    const { lat, lon } = tileToLatLon(board.column + x / tileSize, board.row + y / tileSize, board.zoom);
    return [lon, lat];
  };
  const ring = [corner(0, 0), corner(widthPx, 0), corner(widthPx, heightPx), corner(0, heightPx)];
  return {
    id: 'a',
    sourceId,
    sourceLabel: label,
    geometry: { type: 'Polygon', coordinates: [ring] },
    properties: {},
    sanitizedProperties: {},
  } as never;
}

// At 7 pixels a letter, 84.5 / 7 leaves 12 characters, the ellipsis among them, and y is 100 / 2.
// A height of 20 is under the least 26. An alert may have 32 characters however narrow it is, and
// its name stands at 40 + 17.
test.each([
  ['as far as it is wide', featureOf(84.5, 100), ['Fazenda Boa…', 50]],
  ['not at all where it is too low', featureOf(200, 20), undefined],
  ['whole and below it where it is an alert', featureOf(60, 40, 'farm-alert'), [label, 57]],
])('an area is named %s', (_, feature, expected) => {
  const [name] = listFeatureNames([feature], { board, area });
  expect(name && [name.text, Math.round(name.y)]).toEqual(expected);
});

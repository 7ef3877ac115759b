/*
 * Checks that a place drawn on a board lands on the same pixel that the view computes for it, and
 * that a board is kept or replaced by distance. The second test turns boxes of degrees into board
 * pixels and asks whether they reach into an area.
 */
import { expect, test } from 'vitest';
import { boardFor, boardInView, boxOnBoard, overlaps, placeOnBoard } from './board';
import { groundAt, panBy, pixelOf, type SurfaceView, zoomAbout } from './view';

const farm: SurfaceView = { lat: -15.7939, lon: -47.8828, zoom: 16, width: 390, height: 844 };

test('what is drawn on a board stands where the view shows it, whatever the view does', () => {
  const place = groundAt(farm, 100, 200);
  const board = boardFor(farm);
  const drawn = placeOnBoard(board, place);
  for (const view of [farm, panBy(farm, -900, 77), zoomAbout(farm, 5, 5, 18), zoomAbout(farm, 5, 5, 13)]) {
    const { x, y, scale } = boardInView(board, view);
    const expected = pixelOf(view, place);
    expect(x + drawn.x * scale).toBeCloseTo(expected.x, 6);
    expect(y + drawn.y * scale).toBeCloseTo(expected.y, 6);
  }
  // The same object has to come back, not an equal one. With tiles of 256 px, 3000 px are about 12
  // tiles, within the reach of 24, while 30000 px are about 117.
  expect(boardFor(panBy(farm, 3000, 0), board)).toBe(board);
  expect(boardFor(panBy(farm, 30000, 0), board)).not.toBe(board);
});

test('a box reaches into an area also when it crosses it without a corner inside', () => {
  const board = boardFor(farm);
  const { x, y } = placeOnBoard(board, farm);
  const area = { left: x - 100, top: y - 100, right: x + 100, bottom: y + 100 };
  const reaches = (east: [from: number, to: number], north: [from: number, to: number]) => {
    const [west, south] = [farm.lon + east[0], farm.lat + north[0]];
    return overlaps(area, boxOnBoard(board, [west, south, farm.lon + east[1], farm.lat + north[1]]));
  };
  // At zoom 16, 0.01 degrees of longitude are about 466 px, so both ends lie outside the area's
  // 100 px.
  expect(reaches([-0.01, 0.01], [0, 0])).toBe(true);
  expect(reaches([0.003, 0.01], [0, 0])).toBe(false);
  expect(reaches([0, 0], [0.003, 0.01])).toBe(false);
});

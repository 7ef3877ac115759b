/*
 * Renders FramedGround on a real surface and checks where the map ends up when the panel changes,
 * the user pans or the panel closes. Places are projected to pixels to tell whether they are in
 * view.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { createSurface } from '../../surface/surface';
import { isSamePlace, panBy, pixelOf } from '../../surface/view';
import { FramedGround } from './FramedGround';

const opened = { lat: -2, lon: -48, zoom: 16, width: 390, height: 844 };
/**
 * At zoom 16 a tenth of a degree is over 4600 pixels, so neither place is in view until it is
 * framed.
 */
const [farm, neighbour] = [[{ lat: -2.1, lon: -48 }], [{ lat: -2.2, lon: -48 }]];

/** A map beside whose panel something is framed. */
async function openPanel() {
  const surface = createSurface(opened, { min: 4, max: 20 });
  const panel = (places = farm, subject = 'farm', occasion = 0) => (
    <FramedGround
      surface={surface}
      findBox={() => boxOfPlaces(places)}
      subject={subject}
      occasion={occasion}
    />
  );
  const { rerender, unmount } = await render(panel());
  const isSeen = ([place]: typeof farm) => {
    const { x, y } = pixelOf(surface.latest(), place!);
    return x >= 0 && x <= opened.width && y >= 0 && y <= opened.height;
  };
  return {
    isSeen,
    unmount,
    change: (...next: Parameters<typeof panel>) => rerender(panel(...next)),
    // 2000 pixels are far more than the width of 390, so what was framed is surely out of view.
    pan: () => surface.move(panBy(surface.latest(), 2000, 0)),
    isWhereOpened: () => isSamePlace(surface.latest(), opened),
  };
}

test('the map shows what a panel is about, and goes back when the panel closes', async () => {
  const map = await openPanel();
  expect(map.isSeen(farm)).toBe(true);
  await map.change(neighbour, 'neighbour');
  expect(map.isSeen(neighbour)).toBe(true);
  await map.unmount();
  // The second framing kept the first one's way back, as the user hadn't moved the map in between.
  expect(map.isWhereOpened()).toBe(true);
});

test('a map that the user has moved stays there, until the panel is about something else', async () => {
  const map = await openPanel();
  map.pan();
  // Only the occasion changes, which doesn't frame again after a pan.
  await map.change(farm, 'farm', 1);
  expect(map.isSeen(farm)).toBe(false);
  await map.change(neighbour, 'neighbour', 1);
  expect(map.isSeen(neighbour)).toBe(true);
  map.pan();
  await map.unmount();
  expect(map.isSeen(neighbour) || map.isWhereOpened()).toBe(false);
});

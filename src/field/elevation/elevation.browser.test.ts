/*
 * Checks how heights are read from tile pictures in a browser, with the tile store mocked. The
 * tests draw their own tile, so that decoded colours can be compared with known heights. The
 * module's tile cache outlives each test, which is why later tests use other places.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { loadImageElement } from '../../platform/pictures/browserPictures';
import { loadCachedTile } from '../../platform/tiles/tileStore';
import { readElevations } from './elevation';
import { sampleElevationProfile } from './elevationProfile';

// Vitest lifts the mocks above the imports. This one replaces the store's function, while the
// spied pictures module still loads for real until a test overrides it.
vi.mock('../../platform/tiles/tileStore', () => ({ loadCachedTile: vi.fn() }));
vi.mock('../../platform/pictures/browserPictures', { spy: true });

/** A tile whose ground rises by a metre with every pixel to the east. */
function drawSlope(): string {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 256;
  const context = canvas.getContext('2d')!;
  for (let x = 0; x < 256; x += 1) {
    // Red 130 gives 130 × 256 − 32768 = 512 m, and green adds x metres.
    context.fillStyle = `rgb(130, ${x}, 0)`;
    context.fillRect(x, 0, 1, 256);
  }
  return canvas.toDataURL('image/png');
}

const pixelDeg = 360 / 2 ** 13 / 256;
const west = -360 / 2 ** 13; // the tile just west of Greenwich
const placeAt = (pixel: number) => ({ lat: -0.01, lon: west + pixel * pixelDeg });
/**
 * Middles of pixels, so that rounding can't slip into a neighbour.
 */
const places = [0.5, 100.5, 255.5].map(placeAt);

test('a tile that failed is asked for once a reading and again by the next', async () => {
  vi.mocked(loadCachedTile).mockResolvedValueOnce({ src: 'data:image/png;base64,AAAA' });
  expect(await readElevations(places)).toEqual([null, null, null]);
  expect(loadCachedTile).toHaveBeenCalledTimes(1);

  vi.mocked(loadCachedTile).mockResolvedValue({ src: drawSlope() });
  expect(await readElevations(places)).toEqual([512, 612, 767]);
  const profile = await sampleElevationProfile([placeAt(0.5), placeAt(255.5)], { stepM: 1000 });
  expect(profile[0]).toMatchObject({ distM: 0, elevM: 512 });
  expect(profile.at(-1)?.elevM).toBe(767);
  // The second reading fetched the tile anew; the profile then found it in the cache.
  expect(loadCachedTile).toHaveBeenCalledTimes(2);
});

test('after a tile that never came the others are looked for on the device only', async () => {
  vi.mocked(loadCachedTile).mockReset().mockRejectedValue(new DOMException('late', 'TimeoutError'));
  expect(await readElevations([10, 20, 30].map((lat) => ({ lat, lon: 10 })))).toEqual([null, null, null]);
  // The first timeout sets isGivenUp, which the later calls pass on as offline.
  expect(vi.mocked(loadCachedTile).mock.calls.map(([, options]) => options?.offline)).toEqual([
    false,
    true,
    true,
  ]);
});

test('a picture that never loads is waited for once, not for each tile', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const tile = { src: 'https://tiles.example/late.png' };
  vi.mocked(loadCachedTile).mockReset().mockResolvedValueOnce(tile).mockResolvedValue(undefined);
  // Never settles, so only the timer of 8000 ms can win the race in readTilePixels.
  vi.mocked(loadImageElement).mockReturnValueOnce(new Promise(() => {}));
  const reading = readElevations([40, 50].map((lat) => ({ lat, lon: 10 })));
  await vi.advanceTimersByTimeAsync(8000);
  expect(await reading).toEqual([null, null]);
  expect(vi.mocked(loadCachedTile).mock.lastCall?.[1]?.offline).toBe(true);
});

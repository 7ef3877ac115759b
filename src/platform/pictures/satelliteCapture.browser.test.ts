/*
 * Checks in a real browser that a capture picks the right zoom, joins tiles into a picture of the
 * right extent, and turns to the static-map service or the kept tiles when it must. Tiles are
 * drawn on a canvas and served as data URLs, so they need no server, while other requests end in
 * `fetchMock`, whose queued answers decide each case. The results are judged by decoding the
 * pictures and reading single pixels. The last test feeds captures to the location images and
 * looks for the marks at computed places. Shared mocks and tiles are set up anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { latLonToScreen, listTilesAround } from '../../core/earth/webMercator';
import type { LonLat } from '../../core/records';
import { vertexToLatLon } from '../../core/systems/coordinateSystem';
import { latLonToUtm } from '../../core/systems/utmCoordinates';
import { defaultSatelliteSource, type TileSource } from '../tiles/satelliteSource';
import { openTileCache } from '../tiles/tileStore';
import { answerRequests } from '../workers/answerRequests.testkit';
import { loadImageElement } from './browserPictures';
import { calculateSatelliteCaptureZoom } from './captureView';
import { renderLocationImage, renderPointLocationImage } from './locationImages';
import { buildSatelliteImage } from './satelliteCapture';

/**
 * Longitude first, going round from the north-west corner. The middle, -48.48615 and -2.4788, is
 * what the tests below expect as the centre of a capture.
 */
const field: LonLat[] = [
  [-48.4944, -2.4671],
  [-48.4779, -2.4671],
  [-48.4779, -2.4905],
  [-48.4944, -2.4905],
];

/**
 * Noise compresses badly, so a picture of these tiles is long enough to count as imagery. The
 * plain tile loads just as well, but its picture falls under the minimum length.
 */
let noisyTile: string;
let plainTile: string;
/** The static-map service's answers; tiles stand in their own addresses. */
const fetchMock = vi.fn<(address: string) => Promise<Response>>();
/**
 * Taken while the module loads, before any hook replaces the requests, so that data addresses can
 * still be read by the browser itself.
 */
const fetchTile = globalThis.fetch;

/** A tile's address ends in "#", so that what the capture adds to it is no part of the picture's address. */
function tilesFrom(tileUrl: TileSource['tileUrl'], id = defaultSatelliteSource.id): TileSource {
  // The id matters more than it seems: with the default one the service may stand in and tiles may
  // be enlarged, with any other neither happens and every visible tile is needed.
  return { ...defaultSatelliteSource, id, tileUrl };
}

function drawTile(noise: number): string {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 256;
  const context = canvas.getContext('2d')!;
  const image = context.createImageData(256, 256);
  let seed = 7;
  for (let i = 0; i < image.data.length; i++) {
    // A fixed seed gives the same noise in every run. The product stays below 2^53, so the
    // arithmetic is exact.
    seed = (seed * 16807) % 2147483647;
    // Every fourth byte is opacity. The others lie between 128 and 227: the first seed is 7 *
    // 16807 = 117649, which gives 128 + 49 = 177 with noise 1 and 128 with noise 0.
    image.data[i] = i % 4 === 3 ? 255 : 128 + (seed % 100) * noise;
  }
  context.putImageData(image, 0, 0);
  return `${canvas.toDataURL()}#`;
}

const onePixel =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

function picture(
  content: BlobPart = Uint8Array.from(atob(onePixel), (byte) => byte.charCodeAt(0)),
): Response {
  // The type says PNG whatever the content is, so a login page given here is only found out when
  // it is decoded.
  return new Response(new Blob([content], { type: 'image/png' }));
}

async function pixelsOf(dataUrl: string) {
  const image = (await loadImageElement(dataUrl))!;
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  const context = canvas.getContext('2d')!;
  context.drawImage(image, 0, 0);
  return {
    width: canvas.width,
    height: canvas.height,
    // Computed places are fractions, so they are rounded to a pixel. Opacity is left out. The
    // pictures are JPEGs, which is why colours are compared with limits and not exactly.
    at: (x: number, y: number) => [
      ...context.getImageData(Math.round(x), Math.round(y), 1, 1).data.slice(0, 3),
    ],
  };
}

beforeEach(() => {
  noisyTile = drawTile(1);
  plainTile = drawTile(0);
  // The reset also drops answers that an earlier test queued and did not use. Unless a test says
  // otherwise, the service is down.
  fetchMock.mockReset().mockResolvedValue(new Response(null, { status: 503 }));
  answerRequests((address, init) =>
    address.startsWith('data:') ? fetchTile(address, init) : fetchMock(address),
  );
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('the capture zoom keeps the coordinates inside four fifths of the picture', () => {
  // At zoom 14 the field is about 273 pixels high, within 0.8 * 380 = 304; at zoom 15 it would be
  // 546.
  expect(calculateSatelliteCaptureZoom(field)).toBe(14);
  expect(calculateSatelliteCaptureZoom([field[0]!])).toBe(18);
  // Two equal points have no extent and fit at any zoom, so the highest one is taken; a single
  // point has its own fixed zoom.
  expect(calculateSatelliteCaptureZoom([field[0]!, field[0]!])).toBe(19);
  // Nearly the whole world does not fit even at zoom 3, which is the lower limit.
  expect(
    calculateSatelliteCaptureZoom([
      [-179, 80],
      [179, -80],
    ]),
  ).toBe(3);
});

test('tiles become one picture of the right place and size', async () => {
  const asked: string[] = [];
  const source = tilesFrom((zoom, row, column) => {
    asked.push(`${zoom}/${column}/${row}`);
    return noisyTile;
  });
  const capture = (await buildSatelliteImage(field, 600, 380, { source, overlayRings: [field] }))!;
  expect(capture).toMatchObject({
    zoom: 14,
    centerLat: expect.closeTo(-2.4788, 9),
    centerLon: expect.closeTo(-48.48615, 9),
  });
  const [minLon, minLat, maxLon, maxLat] = capture.bbox!;
  // 600 pixels are 2.34375 tiles, or about 0.0515 degrees at zoom 14.
  expect(maxLon - minLon).toBeCloseTo((600 / 256 / 2 ** 14) * 360, 9);
  // The extent is symmetric in Mercator, not in degrees of latitude, so its middle agrees to fewer
  // digits.
  expect((minLat + maxLat) / 2).toBeCloseTo(-2.4788, 5);
  // Column before row here, although `tileUrl` gets the row first. The centre lies in row 8304;
  // this tile is the one below it, which the picture also reaches.
  expect(asked).toContain('14/5985/8305');
  expect(fetchMock).not.toHaveBeenCalled();

  const pixels = await pixelsOf(capture.dataUrl);
  expect([pixels.width, pixels.height]).toEqual([600, 380]);
  // The ring's western side, drawn in yellow.
  const x = ((field[0]![0] - minLon) / (maxLon - minLon)) * 600;
  const [red, green, blue] = pixels.at(x, 190);
  expect(red! - blue!).toBeGreaterThan(120);
  expect(green! - blue!).toBeGreaterThan(100);
});

test('no coordinates and impossible ones give no picture and ask for nothing', async () => {
  const tileUrl = vi.fn(() => noisyTile);
  expect(await buildSatelliteImage([], 600, 380, { source: tilesFrom(tileUrl) })).toBeNull();
  expect(await buildSatelliteImage([[Number.NaN, 1]], 600, 380, { source: tilesFrom(tileUrl) })).toBeNull();
  expect(tileUrl).not.toHaveBeenCalled();
  expect(fetchMock).not.toHaveBeenCalled();
});

test.each([
  ['missing tiles', () => 'data:image/png,missing#'],
  ['tiles of one plain colour', () => plainTile],
])('%s: the service is asked for the box, then for the centre', async (_, tileUrl) => {
  const source = tilesFrom(tileUrl);
  // The first answer can't be decoded, so the request by box yields nothing and the one by centre
  // follows.
  fetchMock.mockResolvedValueOnce(picture('<html>login</html>')).mockResolvedValueOnce(picture());
  const ofCenter = (await buildSatelliteImage(field, 600, 380, { source }))!;
  expect(ofCenter.dataUrl).toMatch(/^data:image\/jpeg;base64,/);
  // A picture by centre has no promised extent, so none may be claimed for it.
  expect(ofCenter.bbox).toBeUndefined();
  const queries = fetchMock.mock.calls.map(([address]) => new URL(address).searchParams);
  expect(queries[0]!.get('bbox')!.split(',').map(Number)).toHaveLength(4);
  expect(queries[1]!.get('center')!.split(',').map(Number)).toEqual([ofCenter.centerLon, ofCenter.centerLat]);
  expect(queries[1]!.get('zoom')).toBe('14');

  fetchMock.mockResolvedValueOnce(picture());
  expect((await buildSatelliteImage(field, 600, 380, { source }))!.bbox).toHaveLength(4);

  // A new answer for each call, since the body of a response can be read only once.
  fetchMock.mockImplementation(async () => picture('<html>login</html>'));
  expect(await buildSatelliteImage(field, 600, 380, { source })).toBeNull();
  fetchMock.mockRejectedValue(new TypeError('offline'));
  expect(await buildSatelliteImage(field, 600, 380, { source })).toBeNull();
});

test('a historical source needs every visible tile and never asks the service', async () => {
  const complete = tilesFrom(() => noisyTile, 'wayback-2019');
  expect(await buildSatelliteImage(field, 600, 380, { source: complete })).not.toBeNull();
  // Column 5985 runs through the middle of the picture, so the hole is in sight.
  const withHole = tilesFrom(
    (_zoom, _row, column) => (column === 5985 ? 'data:,#' : noisyTile),
    'wayback-2019',
  );
  expect(await buildSatelliteImage(field, 600, 380, { source: withHole })).toBeNull();
  expect(fetchMock).not.toHaveBeenCalled();
});

test('a tile that a weak line lost is asked for again', async () => {
  const asked = new Set<string>();
  // Each address fails once and then succeeds. As this source needs all its tiles, a picture
  // proves that each lost one was asked for again.
  fetchMock.mockImplementation(async (address) => {
    if (asked.has(address)) return fetchTile(noisyTile);
    asked.add(address);
    throw new TypeError('Failed to fetch');
  });
  const source = tilesFrom((zoom, row, column) => `https://tiles/${zoom}/${row}/${column}`, 'wayback-2019');
  expect(await buildSatelliteImage(field, 600, 380, { source })).not.toBeNull();
});

test('an Apple device asks the service for a smaller picture instead of composing tiles, where it has one', async () => {
  // An iPad may call itself a Macintosh; more than one touch point gives it away.
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (Macintosh)', maxTouchPoints: 5 });
  fetchMock.mockResolvedValueOnce(picture());
  const source = tilesFrom(() => noisyTile);
  expect((await buildSatelliteImage(field, 600, 380, { source }))!.bbox).toBeDefined();
  const query = new URL(fetchMock.mock.calls[0]![0]).searchParams;
  // Seven tenths of 600 and 380.
  expect([query.get('w'), query.get('h')]).toEqual(['420', '266']);

  // The service has no old imagery: nobody but the tiles can show that.
  const historical = tilesFrom(() => noisyTile, 'wayback-2019');
  expect(await buildSatelliteImage(field, 600, 380, { source: historical })).not.toBeNull();
  expect(fetchMock).toHaveBeenCalledOnce();
});

/** Keeps pictures on the device as looking at them on the map does. */
async function keepTiles(zoom: number, tile: string, rows = [-2, -1, 0, 1, 2]): Promise<TileSource> {
  // The cache outlives a test, so a new origin keeps the tiles of one from serving another.
  const origin = `https://tiles.example/${crypto.randomUUID()}`;
  const source = tilesFrom((...place) => `${origin}/${place.join('/')}`);
  const cache = await openTileCache();
  const picture = Uint8Array.from(atob(tile.split(/,|#/)[1]!), (byte) => byte.charCodeAt(0));
  const { tileX, tileY } = listTilesAround(-2.4788, -48.48615, zoom, 1, 1)[0]!;
  for (const column of [-3, -2, -1, 0, 1, 2, 3]) {
    for (const row of rows) {
      // Stored under the address that the capture will ask for, since both come from
      // `source.tileUrl`.
      await cache.put(source.tileUrl(zoom, tileY + row, tileX + column), new Response(picture));
    }
  }
  return source;
}

test('without a network half a picture is none', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // The rows below are left out, and kept tiles count only when they cover the whole picture.
  const source = await keepTiles(14, noisyTile, [-2, -1, 0]);
  expect(await buildSatelliteImage(field, 600, 380, { source })).toBeNull();
});

test.each([
  ['the wanted zoom', 14],
  ['a coarser zoom', 12],
])('without a network the picture comes from tiles of %s that the device keeps', async (_, zoom) => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const source = await keepTiles(zoom, noisyTile);
  const capture = (await buildSatelliteImage(field, 600, 380, { source }))!;
  // The zoom describes the picture, not its tiles: from zoom 12, each tile is a quarter of a kept
  // one's width, enlarged.
  expect(capture).toMatchObject({ zoom: 14, bbox: expect.any(Array) });
  const pixels = await pixelsOf(capture.dataUrl);
  for (const [x, y] of [
    [2, 2],
    [597, 2],
    [300, 190],
    [2, 377],
    [597, 377],
  ] as const) {
    // The dark ground under the tiles has a red of 11, so a corner that no tile covers would fail.
    expect(Math.min(...pixels.at(x, y))).toBeGreaterThan(100);
  }
  // Evidence of another year is never enlarged.
  const evidence = await buildSatelliteImage(field, 600, 380, { source: { ...source, id: 'wayback-2019' } });
  expect(evidence !== null).toBe(zoom === 14);
  expect(await buildSatelliteImage(field, 600, 380)).toBeNull();
  expect(fetchMock).not.toHaveBeenCalled();
});

const isYellow = ([red, , blue]: number[]) => red! - blue! > 60;

test('location images mark the polygon where it lies on the capture', async () => {
  const coordinateSystem = 'SIRGAS 2000 / UTM 22S';
  const vertices = field.map(([lon, lat]) => latLonToUtm(lat, lon, '22S'));
  // Eight digits are about half a millimetre on the ground, so the way through UTM and back loses
  // nothing that matters.
  expect(vertexToLatLon(vertices, coordinateSystem)[2]).toEqual([
    expect.closeTo(-48.4779, 8),
    expect.closeTo(-2.4905, 8),
  ]);
  const capture = (await buildSatelliteImage(field, 640, 600, { source: tilesFrom(() => noisyTile) }))!;
  const sketch = await pixelsOf((await renderLocationImage({ vertices }, coordinateSystem, capture))!);
  expect([sketch.width, sketch.height]).toEqual([564, 528]);

  // A wide property, whose ends a picture that fills the sketch would lose.
  const strip = [0, 1, 2, 3].map((i) => [i % 3 ? -48.47 : -48.51, i < 2 ? -2.478 : -2.4785] as const);
  const stripVertices = strip.map(([lon, lat]) => latLonToUtm(lat, lon, '22S'));
  // At zoom 14 the strip takes 466 of 600 pixels, just under the allowed 480.
  const wide = (await buildSatelliteImage(strip, 600, 380, { source: tilesFrom(() => noisyTile) }))!;
  const whole = await pixelsOf(
    (await renderLocationImage({ vertices: stripVertices }, coordinateSystem, wide))!,
  );
  const isDrawn = (x: number) => [...Array(528).keys()].some((y) => isYellow(whole.at(x, y)));
  // The columns are mirrored about the middle of 564: yellow at 24 and 540 but not at 12 and 552
  // means that both ends are inside, with a margin.
  expect([2, 12, 24, 540, 552, 561].map(isDrawn)).toEqual([false, false, true, true, false, false]);

  const marked = (await renderPointLocationImage({ vertices }, coordinateSystem, capture, vertices[2]!))!;
  const pixels = await pixelsOf(marked);
  expect([pixels.width, pixels.height]).toEqual([640, 600]);
  const [minLon, minLat, maxLon, maxLat] = capture.bbox!;
  const x = ((-48.4779 - minLon) / (maxLon - minLon)) * 640;
  const y = ((maxLat + 2.4905) / (maxLat - minLat)) * 600;
  const [red, green, blue] = pixels.at(x, y);
  // Bare tiles have at least 128 each of green and blue, 256 together, so they can't pass for the
  // mark.
  expect(red).toBeGreaterThan(200);
  expect(green! + blue!).toBeLessThan(220);

  // Beside the limit of two zones the survey's grid is turned against the picture by 1.4 degrees.
  const farm: LonLat[] = [-28.32, -28.38].flatMap((lat): LonLat[] => [
    [-54.05, lat],
    [-54.02, lat],
  ]);
  const corners = farm.map(([lon, lat]) => latLonToUtm(lat, lon, '21S'));
  const onEdge = (await buildSatelliteImage(farm, 640, 600, { source: tilesFrom(() => noisyTile) }))!;
  const turned = await pixelsOf(
    (await renderPointLocationImage({ vertices: corners }, 'SIRGAS 2000 / UTM 21S', onEdge, corners[1]!))!,
  );
  // Computed from latitude and longitude, independently of the survey's grid. Ignoring the turn
  // would put the mark some five pixels away.
  const { px, py } = latLonToScreen(-28.32, -54.02, -28.35, -54.035, onEdge.zoom, 640, 600);
  const [turnedRed, turnedGreen, turnedBlue] = turned.at(px, py);
  expect(turnedRed).toBeGreaterThan(200);
  expect(turnedGreen! + turnedBlue!).toBeLessThan(220);

  expect(
    await renderLocationImage({ vertices }, coordinateSystem, { ...capture, bbox: undefined }),
  ).toBeNull();
  // A box without width gives no scale to place the polygon by.
  expect(
    await renderLocationImage({ vertices }, coordinateSystem, {
      ...capture,
      bbox: [minLon, minLat, minLon, maxLat],
    }),
  ).toBeNull();
});

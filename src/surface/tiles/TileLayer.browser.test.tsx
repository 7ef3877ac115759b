/*
 * Runs the tile layer in a real browser, where pictures load, fade and take up room. Sources lead
 * to a drawn picture, to the cache or nowhere; the layer is rendered over a surface of 256 pixels,
 * and once enough pictures are seen, several tests change one thing: the network, the line, the
 * place or the zoom. The outcome is read from the page, as elements, sizes and positions.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { TileSource } from '../../platform/tiles/satelliteSource';
import { loadTileCacheIndex, openTileCache } from '../../platform/tiles/tileStore';
import { createSurface } from '../surface';
import styles from '../surface.module.css';
import { panBy } from '../view';
import { TileLayer } from './TileLayer';

/**
 * Callbacks of a frame run in the order they were asked for, so awaited after a move this resolves
 * once the surface has told its own listeners.
 */
const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

async function drawPicture(color: string): Promise<Blob> {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 16;
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, 16, 16);
  return new Promise((resolve) => canvas.toBlob((blob) => resolve(blob!), 'image/png'));
}

let run = 0;
/** Addresses that lead nowhere, but for those that `known` names. */
function makeSource(known: (zoom: number) => string | undefined = () => undefined, more = {}): TileSource {
  // The id also stands in the addresses that lead nowhere, so what one test stores under them is
  // not found by the next.
  const id = `test-${++run}`;
  return {
    id,
    label: '',
    attribution: '',
    persistentCache: true,
    // Takes the row before the column, but writes the column first.
    tileUrl: (zoom, row, column) =>
      known(zoom) ?? `${location.origin}/no-such-tile/${id}/${zoom}/${column}/${row}.png`,
    ...more,
  };
}

function makeSurface(zoom = 16) {
  return createSurface({ lat: -15.79, lon: -47.88, zoom, width: 256, height: 256 }, { min: 4, max: 20 });
}

/** Coarser pictures of which a tile shows its part, painted: their addresses and widths. */
function seenParts(layer: Element) {
  // Only pictures wider than a tile are drawn as SVG images; smaller ones are plain image elements
  // and don't count here.
  return [...layer.querySelectorAll('image')]
    .filter((image) => getComputedStyle(image.ownerSVGElement!).opacity !== '0')
    .map((image) => ({ src: image.href.baseVal, width: image.width.baseVal.value }));
}

beforeEach(async () => {
  await loadTileCacheIndex();
});

/** Every tile of zoom 14 around, none of 15 and 16. */
async function storeCoarseTiles(source: TileSource) {
  const cache = await openTileCache();
  const picture = await drawPicture('green');
  // The view's centre lies in column 6012 and row 8919 of zoom 14; stored are columns 6011 to 6017
  // and rows 8916 to 8922.
  const { x, y } = { x: 6014, y: 8919 };
  for (let row = y - 3; row <= y + 3; row++) {
    for (let column = x - 3; column <= x + 3; column++) {
      // A response's body can be read only once, so each entry gets its own; the blob can be
      // shared.
      await cache.put(source.tileUrl(14, row, column), new Response(picture));
    }
  }
}

test('without a network a tile that is not stored shows its part of a coarser one', async () => {
  const source = makeSource();
  await storeCoarseTiles(source);
  const { container } = await render(<TileLayer surface={makeSurface()} source={source} offline />);
  await vi.waitFor(() => {
    const parts = seenParts(container);
    expect(parts.length).toBeGreaterThan(8);
    // Two levels up a picture covers four tiles a side: 256 * 4 = 1024. A blob address can't be
    // the source's own, which begins with the page's origin.
    expect(parts.every(({ src, width }) => width === 1024 && src.startsWith('blob:'))).toBe(true);
  });
});

test('when the network comes back, what was seen stays until there is something sharper', async () => {
  const source = makeSource();
  await storeCoarseTiles(source);
  const surface = makeSurface();
  const { container, rerender } = await render(<TileLayer surface={surface} source={source} offline />);
  const countPictures = () => container.querySelectorAll('img, svg').length;
  // Once they are painted nothing stands beneath them any more.
  await vi.waitFor(() => {
    expect(seenParts(container).length).toBeGreaterThan(8);
    expect(countPictures()).toBe(container.querySelectorAll(`.${styles.cell}`).length);
  });
  const isCellEmpty = (cell: Element) => seenParts(cell).length === 0;
  const emptyCells: number[] = [];
  // Called after each batch of added or removed elements, before the browser paints, so a cell
  // left empty for a single frame is noted too. It has to watch before the layer is rendered
  // again, when tiles without their sharp picture begin anew.
  const observer = new MutationObserver(() => {
    emptyCells.push([...container.querySelectorAll(`.${styles.cell}`)].filter(isCellEmpty).length);
  });
  observer.observe(container, { childList: true, subtree: true });
  await rerender(<TileLayer surface={surface} source={source} offline={false} />);
  await vi.waitFor(() => expect(emptyCells.length).toBeGreaterThan(1));
  observer.disconnect();
  expect(Math.max(...emptyCells)).toBe(0);
});

test('a tile that fails leaves a coarser one standing', async () => {
  const good = URL.createObjectURL(await drawPicture('blue'));
  // Zoom 15 and coarser share one picture: the fragment changes the address, not what is loaded.
  // Zoom 16 leads nowhere and fails.
  const source = makeSource((zoom) => (zoom <= 15 ? `${good}#${zoom}` : undefined), {
    persistentCache: false,
  });
  const { container } = await render(<TileLayer surface={makeSurface()} source={source} offline={false} />);
  await vi.waitFor(() => {
    const parts = seenParts(container);
    expect(parts.length).toBeGreaterThan(8);
    expect(parts.every(({ src }) => src.startsWith(good))).toBe(true);
  });
  // Each as large as its tile: elements of the whole picture's size fill a phone's memory.
  const widths = [...container.querySelectorAll('img, svg')].map(
    (part) => part.getBoundingClientRect().width,
  );
  expect(Math.max(...widths)).toBe(256);
});

test('a tile that the line kept away comes later by itself; one that does not exist is not asked for again', async () => {
  const picture = await drawPicture('green');
  let isLineBroken = true;
  const asked: string[] = [];
  const fetching = vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    asked.push(String(address));
    // 503 is a failure that may pass and is worth another try, 404 a tile that isn't there. Zoom
    // 17 answers 404 throughout, even once the line is whole.
    if (String(address).includes('/16/') && isLineBroken) return new Response('', { status: 503 });
    return new Response(picture, { status: String(address).includes('/17/') ? 404 : 200 });
  });
  // Only timeouts are faked; pictures and frames go on in real time. This comes before rendering,
  // so that the waits for fading and for another try are set on this clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const near = await render(<TileLayer surface={makeSurface(17)} source={makeSource()} offline={false} />);
  const { container } = await render(
    <TileLayer surface={makeSurface()} source={makeSource()} offline={false} />,
  );
  await vi.waitFor(() => expect(seenParts(container).length).toBeGreaterThan(8));
  await vi.waitFor(() => expect(seenParts(near.container).length).toBeGreaterThan(8));
  // Another try is due 15 seconds after a failure, so it is still waiting here; the 15 seconds
  // after the line is mended bring it about.
  await vi.advanceTimersByTimeAsync(5000);
  isLineBroken = false;
  await vi.advanceTimersByTimeAsync(15_000);
  const sharp = () => [...container.querySelectorAll('img')].filter((image) => image.naturalWidth > 1);
  await vi.waitFor(() => expect(sharp().length).toBeGreaterThan(8));
  const absent = asked.filter((address) => address.includes('/17/'));
  expect(absent).toHaveLength(new Set(absent).size);
  vi.useRealTimers();
  fetching.mockRestore();
});

test('a pan moves the pictures with the ground and touches none of them', async () => {
  const good = URL.createObjectURL(await drawPicture('red'));
  const source = makeSource(() => good, { persistentCache: false });
  const surface = makeSurface();
  const handleReady = vi.fn();
  const { container } = await render(
    <TileLayer surface={surface} source={source} offline={false} onVisibleTilesReady={handleReady} />,
  );
  await vi.waitFor(() => expect(handleReady).toHaveBeenCalledExactlyOnceWith(source.id));
  const tile = container.querySelector('img')!;
  const before = tile.getBoundingClientRect();
  const changes: string[] = [];
  const observer = new MutationObserver((records) =>
    changes.push(...records.map(({ target }) => (target as Element).tagName)),
  );
  for (const image of container.querySelectorAll('img')) {
    // Watches the cells and what is in them, but nothing above: it is there that a pan may move
    // the ground.
    observer.observe(image.parentElement!, { attributes: true, subtree: true, childList: true });
  }
  const start = surface.latest();
  surface.move(panBy(start, 9, -4));
  await frame();
  const moved = tile.getBoundingClientRect();
  expect([moved.x - before.x, moved.y - before.y]).toEqual([9, -4]);
  surface.rest();
  await frame();
  expect(tile.getBoundingClientRect()).toEqual(moved);
  await vi.waitFor(() => expect(handleReady).toHaveBeenCalledTimes(2));
  expect(changes).toEqual([]);
});

test('after a zoom the former pictures stand beneath, drawn no larger than they are seen', async () => {
  const good = URL.createObjectURL(await drawPicture('red'));
  // Only zoom 16 has a picture, so nothing sharper covers the former ones after a zoom, and the
  // fragment tells them by their address.
  const source = makeSource((zoom) => (zoom === 16 ? `${good}#16` : undefined), { persistentCache: false });
  const surface = makeSurface();
  const handleReady = vi.fn();
  const { container } = await render(
    <TileLayer
      surface={surface}
      source={source}
      offline={false}
      buffer={0}
      onVisibleTilesReady={handleReady}
    />,
  );
  await vi.waitFor(() => expect(handleReady).toHaveBeenCalled());
  const seen = () =>
    [...container.querySelectorAll('img')]
      .filter(({ src }) => src.endsWith('#16'))
      .map((image) => ({ image, frame: image.getBoundingClientRect() }));
  const ground = container.querySelector('[data-tile-source]')!.getBoundingClientRect();
  const before = seen().map(({ frame: { x, y } }) => ({ x: x - ground.x, y: y - ground.y }));
  // They stand there for a while only: the clock stands still, which `vi.waitFor` would move on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (const scale of [1 / 4, 4]) {
    // 1/4 gives -2 and leads to zoom 14, 4 gives 2 and leads to 18; both lie within the range, so
    // the scale is reached in full.
    surface.zoomTo(16 + Math.log2(scale));
    await expect.poll(() => seen()[0]?.frame.width).toBe(256 * scale);
    for (const { image, frame } of seen()) {
      // What a group makes smaller is kept at full size, and fills a phone's memory.
      expect(image.offsetWidth).toBe(frame.width);
      // The zoom is about the centre at 128: a corner at 0 goes to 128 - 128 * 4 = -384, or to 96
      // at a scale of 1/4. The leeway grows with the scale, which enlarges a fraction of a pixel
      // as well.
      const isInPlace = before.some(
        ({ x, y }) =>
          Math.abs(128 + (x - 128) * scale - (frame.x - ground.x)) <= 1 + scale &&
          Math.abs(128 + (y - 128) * scale - (frame.y - ground.y)) <= 1 + scale,
      );
      expect(isInPlace).toBe(true);
      const { width, height } = image.parentElement!.getBoundingClientRect();
      expect(Math.max(width, height)).toBeLessThan(260);
    }
    // Back to where it began, so that the next scale starts from the same pictures.
    surface.zoomTo(16);
    await expect.poll(() => seen().length).toBe(before.length);
  }
  vi.useRealTimers();
});

/*
 * A tile address and a static-map query both end as an extent in shares of the Web-Mercator
 * square, which drawJpeg has painted at a given pixel size. A tile's address gives its extent
 * directly. A static map first has its size checked, then its place read from the query by
 * readExtent. Both services give undefined for a path that is not theirs, but a static-map query
 * that cannot be drawn gets status 400.
 */
import { tileSize } from '../../src/core/earth/webMercator.ts';
import { drawPicture } from './pictures.ts';
import type { Position } from './plane.ts';
import { type Answer, type Ask, readBox } from './service.ts';
import { type Extent, extentOfTile, readTile, shareOf } from './tiles.ts';

const tilePath = /^\/v4\/mapbox\.satellite\/(?<zoom>\d+)\/(?<column>\d+)\/(?<row>\d+)@2x\.jpg90$/;
const tilePixels = 512;
const maxZoom = 22;
const maxPictureSide = 2048;
const jpegQuality = 90;
/** How much of a picture the asked coordinates fill. */
const filledShare = 0.8;
/** However near they are to each other, the picture is taken from no nearer. */
const nearestZoom = 19;

/** The satellite tile vendor. */
export async function satellite({ path }: Ask): Promise<Answer | undefined> {
  // A path that does not match gives null, from which readTile gets NaN numbers that fail its
  // range test.
  const tile = readTile(tilePath.exec(path), maxZoom);
  return tile && { type: 'image/jpeg', body: await drawJpeg(extentOfTile(tile), tilePixels, tilePixels) };
}

/** The product's static-map service. */
export async function staticMap({ path, query }: Ask): Promise<Answer | undefined> {
  if (path !== '/api/static-map') return undefined;
  const body = await drawStaticMap(query);
  return body ? { type: 'image/jpeg', body } : { status: 400 };
}

function drawJpeg(extent: Extent, width: number, height: number) {
  // Holds all that varies between calls; the quality is constant and so is left out.
  const key = `${Object.values(extent)} ${width} ${height}`;
  return drawPicture(key, { extent, width, height, quality: jpegQuality });
}

function drawStaticMap(query: URLSearchParams) {
  const width = Number(query.get('w'));
  const height = Number(query.get('h'));
  // A missing side reads as 0 and is refused, as are fractions and anything above 2048.
  const isSide = (side: number) => Number.isInteger(side) && side > 0 && side <= maxPictureSide;
  if (!isSide(width) || !isSide(height)) return undefined;
  const extent = readExtent(query, width, height);
  // Comparisons with NaN are false, so an unreadable box or centre ends here, and so does an empty
  // list of coordinates, whose middle is NaN.
  const isArea = extent && extent.right > extent.left && extent.bottom > extent.top;
  return isArea ? drawJpeg(extent, width, height) : undefined;
}

/** The asked place: a box, a centre with its zoom, or coordinates. */
function readExtent(query: URLSearchParams, width: number, height: number) {
  if (query.has('bbox')) {
    const [west, south, east, north] = readBox(query.get('bbox'));
    const northWest = shareOf([west, north]);
    const southEast = shareOf([east, south]);
    return { left: northWest.x, top: northWest.y, right: southEast.x, bottom: southEast.y };
  }
  if (query.has('center')) {
    const [lon, lat] = (query.get('center') ?? '').split(',');
    return extentAround(
      shareOf([Number(lon), Number(lat)]),
      pixelAtZoom(Number(query.get('zoom'))),
      width,
      height,
    );
  }
  const places = readCoordinates(query.get('coords')).map(shareOf);
  const xs = places.map(({ x }) => x);
  const ys = places.map(({ y }) => y);
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  // The direction that needs the coarser pixel wins, so that all places fit. A span of 0.001 on
  // 800 pixels gives 0.001 / 800 / 0.8, and the places fill 640 pixels. A single place has no
  // span, so zoom 19 decides.
  const pixel = Math.max(
    (right - left) / width / filledShare,
    (bottom - top) / height / filledShare,
    pixelAtZoom(nearestZoom),
  );
  return extentAround({ x: (left + right) / 2, y: (top + bottom) / 2 }, pixel, width, height);
}

function readCoordinates(text: string | null): Position[] {
  try {
    const pairs = JSON.parse(text ?? '[]');
    return Array.isArray(pairs) ? pairs.filter((pair): pair is Position => Array.isArray(pair)) : [];
  } catch {
    return [];
  }
}

/**
 * A pixel's width as a share of the world, which is tileSize pixels wide at zoom 0 and doubles
 * with each level.
 */
const pixelAtZoom = (zoom: number) => 1 / (tileSize * 2 ** zoom);

function extentAround(
  { x, y }: { x: number; y: number },
  pixel: number,
  width: number,
  height: number,
): Extent {
  return {
    left: x - (width / 2) * pixel,
    top: y - (height / 2) * pixel,
    right: x + (width / 2) * pixel,
    bottom: y + (height / 2) * pixel,
  };
}

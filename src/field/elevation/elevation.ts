import { LRUCache } from 'lru-cache';
import { latLonToTile, listBoxTiles, tileSize } from '../../core/earth/webMercator';
import type { LatLon, LonLatBox } from '../../core/records';
import { isFieldMode } from '../../platform/network/fieldMode';
import { isTimeout } from '../../platform/network/limitTime';
import { loadImageElement } from '../../platform/pictures/browserPictures';
import { serviceUrl } from '../../platform/settings';
import { loadCachedTile } from '../../platform/tiles/tileStore';

const lowestM = -500;
const highestM = 9000;

type TilePixels = Uint8ClampedArray;

/** For a picture that only an image may load: a slow network must not hold up the project that waits for heights. */
const imageTimeoutMs = 8000;

/** A quarter of a megabyte each. */
const mostTilesKept = 64;

/** By "zoom/column/row"; also those still being read. */
const terrainTiles = new LRUCache<string, Promise<TilePixels | null>>({ max: mostTilesKept });

/** One look at the heights of some places. */
interface Reading {
  tiles: Map<string, Promise<TilePixels | null>>;
  /** The service didn't answer in time: all further heights come from the device or not at all. */
  isGivenUp: boolean;
}

/** Metres, as the tile's colours hold them. */
export function decodeTerrariumHeight(red: number, green: number, blue: number): number {
  return red * 256 + green + blue / 256 - 32_768;
}

export async function readElevations(points: readonly LatLon[]): Promise<(number | null)[]> {
  const reading: Reading = { tiles: new Map(), isGivenUp: isFieldMode() };
  const heights: (number | null)[] = [];
  // One after the other: once a tile never came, the others are looked for on the device only.
  for (const point of points) heights.push(await readPointElevation(point, reading));
  return heights;
}

/** Metres above the sea, or null where the ground's height is not known. */
async function readPointElevation({ lat, lon }: LatLon, reading: Reading): Promise<number | null> {
  const { x, y } = latLonToTile(lat, lon, terrainZoom);
  const column = Math.floor(x);
  const row = Math.floor(y);
  const pixels = await loadTerrainTile(column, row, reading);
  if (!pixels) return null;
  const pixel = (Math.floor((y - row) * tileSize) * tileSize + Math.floor((x - column) * tileSize)) * 4;
  const heightM = decodeTerrariumHeight(pixels[pixel]!, pixels[pixel + 1]!, pixels[pixel + 2]!);
  return heightM >= lowestM && heightM <= highestM ? roundTenth(heightM) : null;
}

/** A tile that failed is asked for again by the next reading, but only once by each. */
function loadTerrainTile(x: number, y: number, reading: Reading): Promise<TilePixels | null> {
  const name = `${terrainZoom}/${x}/${y}`;
  let pixels = terrainTiles.get(name) ?? reading.tiles.get(name);
  if (!pixels) {
    pixels = readTilePixels(buildTerrainTileUrl(terrainZoom, x, y), reading).then((read) => {
      if (!read) terrainTiles.delete(name);
      return read;
    });
    terrainTiles.set(name, pixels);
    reading.tiles.set(name, pixels);
  }
  return pixels;
}

/** Null for a tile that can't be had now. */
async function readTilePixels(address: string, reading: Reading): Promise<TilePixels | null> {
  const tile = await loadCachedTile(address, { isAwaited: true, offline: reading.isGivenUp }).catch(
    (error) => {
      if (isTimeout(error)) reading.isGivenUp = true;
      return null;
    },
  );
  if (!tile) return null;
  const { src, objectUrl } = tile;
  const image = await Promise.race([loadImageElement(src), lateAfter(imageTimeoutMs)]);
  if (objectUrl) URL.revokeObjectURL(objectUrl);
  if (image === 'late') reading.isGivenUp = true;
  return image && image !== 'late' ? readPixels(image) : null;
}

function lateAfter(ms: number): Promise<'late'> {
  return new Promise((resolve) => setTimeout(resolve, ms, 'late'));
}

/** Null where the browser keeps the picture's colours to itself. */
function readPixels(image: HTMLImageElement): TilePixels | null {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = tileSize;
  try {
    const context = canvas.getContext('2d', { willReadFrequently: true });
    context?.drawImage(image, 0, 0);
    return context?.getImageData(0, 0, tileSize, tileSize).data ?? null;
  } catch {
    return null;
  }
}

export function roundTenth(value: number): number {
  // Ground a little below the sea lies at 0 m, not at −0 m.
  return Math.round(value * 10) / 10 + 0;
}

/** Heights are read, and kept for work without a network, from tiles of this zoom alone. */
export const terrainZoom = 13;

export function buildTerrainTileUrl(zoom: number, x: number, y: number): string {
  return serviceUrl('terrain', `/elevation-tiles-prod/terrarium/${zoom}/${x}/${y}.png`);
}

export function terrainTileUrlsForBounds(box: LonLatBox): string[] {
  return listBoxTiles(box, terrainZoom).map(({ column, row }) =>
    buildTerrainTileUrl(terrainZoom, column, row),
  );
}

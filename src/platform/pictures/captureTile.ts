import { coarserTile, type TilePlace, tileSize } from '../../core/earth/webMercator';
import { limitTime } from '../network/limitTime';
import { fetchInPieces, type Line } from '../tiles/lineSilence';
import type { TileSource } from '../tiles/satelliteSource';
import { loadCachedTile } from '../tiles/tileStore';
import { loadImageElement } from './browserPictures';

/** A picture and the part of it that shows the tile, in shares of its width and height. */
export interface TilePiece {
  image: HTMLImageElement;
  left: number;
  top: number;
  share: number;
  isCoarser: boolean;
}

/** Enlarged more than eight times the ground on paper can't be recognised. */
const mostCoarserLevels = 3;
/** How long a weak line may take to bring a tile that the device has less sharply. */
export const patienceMs = 12_000;

export interface CaptureTileOptions extends Line {
  /** Only what the device keeps. */
  isOffline: boolean;
  mayBeCoarser: boolean;
}

/**
 * What there is of a tile for a picture of the ground: as the device keeps it, else from the network, else enlarged
 * from the nearest coarser one that the device keeps. Null for nothing; never throws.
 */
export async function loadCaptureTile(
  source: TileSource,
  place: TilePlace,
  { isOffline, mayBeCoarser, ...line }: CaptureTileOptions,
): Promise<TilePiece | null> {
  const whole = { left: 0, top: 0, share: 1, isCoarser: false };
  const kept = await loadKeptTile(source, place);
  if (kept) return { image: kept, ...whole };
  const coarser = mayBeCoarser ? await findCoarserTile(source, place) : null;
  if (isOffline) return coarser;
  const address = corsAddress(source.tileUrl(place.zoom, place.row, place.column));
  const signal = coarser ? limitTime(patienceMs, line.signal) : line.signal;
  const image = await downloadImage(address, { ...line, signal });
  return image ? { image, ...whole } : coarser;
}

/** A picture needs dozens of tiles, and a weak line loses a request now and then. */
const mostTries = 3;

async function downloadImage(
  address: string,
  line: Line,
  triesLeft = mostTries,
): Promise<HTMLImageElement | null> {
  const picture = await fetchInPieces(address, line).catch((error: unknown) =>
    // Only a lost connection is worth another try; otherwise the request was refused or cancelled.
    error instanceof TypeError ? 'lost' : null,
  );
  if (picture === 'lost') {
    return triesLeft > 1 ? downloadImage(address, line, triesLeft - 1) : null;
  }
  if (!picture) return null;
  const objectUrl = URL.createObjectURL(picture);
  const image = await loadImageElement(objectUrl);
  URL.revokeObjectURL(objectUrl);
  return image;
}

async function findCoarserTile(source: TileSource, tile: TilePlace): Promise<TilePiece | null> {
  for (let level = 1; level <= Math.min(mostCoarserLevels, tile.zoom); level++) {
    const { place, size, left, top } = coarserTile(tile, level);
    const image = await loadKeptTile(source, place);
    if (image)
      return { image, left: -left / size, top: -top / size, share: tileSize / size, isCoarser: true };
  }
  return null;
}

async function loadKeptTile(
  source: TileSource,
  { zoom, row, column }: TilePlace,
): Promise<HTMLImageElement | null> {
  if (!source.persistentCache) return null;
  const kept = await loadCachedTile(source.tileUrl(zoom, row, column), { offline: true });
  if (!kept?.objectUrl) return null;
  const image = await loadImageElement(kept.objectUrl);
  URL.revokeObjectURL(kept.objectUrl);
  return image;
}

/** A copy of a tile that was cached without cross-origin headers would lock the canvas; this address has none. */
function corsAddress(address: string): string {
  return `${address}${address.includes('?') ? '&' : '?'}corsclean=1`;
}

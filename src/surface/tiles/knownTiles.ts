import { LRUCache } from 'lru-cache';
import { coarserTile, type TilePlace, tileSize } from '../../core/earth/webMercator';
import type { TileSource } from '../../platform/tiles/satelliteSource';
import { isTileCached } from '../../platform/tiles/tileStore';

/** Coarser pictures than those of this zoom show too little to stand in for a tile. */
export const minFallbackZoom = 3;

export function addressOf(source: TileSource, { zoom, column, row }: TilePlace): string {
  return source.tileUrl(zoom, row, column);
}

/** Without a network only a stored tile helps: an address that was loaded before leads nowhere. */
export function recall(source: TileSource, address: string, offline: boolean): string | undefined {
  const held = getMemoryTile(address);
  return held && (!offline || !source.persistentCache || isObjectUrl(held)) ? held : undefined;
}

/** A picture, or a part of one, in the cell of a tile. */
export interface Piece {
  src: string;
  size: number;
  left: number;
  top: number;
}

const maxAncestorLevels = 5;

/** Pictures already at hand that cover the tile: the nearest coarser one, or its finer parts. */
export function findStandIns(source: TileSource, tile: TilePlace, offline: boolean): Piece[] {
  for (let level = 1; level <= maxAncestorLevels && tile.zoom - level >= minFallbackZoom; level++) {
    const { place, ...piece } = coarserTile(tile, level);
    const src = recall(source, addressOf(source, place), offline);
    if (src) return [{ src, ...piece }];
  }
  return [0, 1].flatMap((down) =>
    [0, 1].flatMap((right) => {
      const place = { zoom: tile.zoom + 1, column: tile.column * 2 + right, row: tile.row * 2 + down };
      const src = recall(source, addressOf(source, place), offline);
      const size = tileSize / 2;
      return src ? [{ src, size, left: right * size, top: down * size }] : [];
    }),
  );
}

/** Without a network a tile begins at the finest level that may be stored. */
export function findFirstLevel(source: TileSource, tile: TilePlace, offline: boolean): number {
  if (!offline || !source.persistentCache) return 0;
  for (let level = 0; tile.zoom - level >= minFallbackZoom; level++) {
    if (isTileCached(addressOf(source, coarserTile(tile, level).place)) !== false) return level;
  }
  return 0;
}

/**
 * What an image can show at once, by tile address: the object address of a stored or sharpened tile, or the
 * network address that an image has loaded before. The memory owns object addresses and releases them.
 */
const tiles = new LRUCache<string, string>({ max: 512, dispose: release });

function release(source: string): void {
  if (isObjectUrl(source)) URL.revokeObjectURL(source);
}

export function isObjectUrl(source: string): boolean {
  return source.startsWith('blob:');
}

export function getMemoryTile(address: string): string | undefined {
  return tiles.get(address);
}

export function setMemoryTile(address: string, source: string): void {
  tiles.set(address, source);
}

/**
 * Keeps a new object address, in place of `replaced` if that is what is held. When another one came first,
 * that one is answered and the new one released.
 */
export function keepObjectUrl(address: string, objectUrl: string, replaced?: string): string {
  const held = tiles.get(address);
  if (held && held !== replaced && held !== objectUrl && isObjectUrl(held)) {
    release(objectUrl);
    return held;
  }
  tiles.set(address, objectUrl);
  return objectUrl;
}

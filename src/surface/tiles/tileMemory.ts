import { LRUCache } from 'lru-cache';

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

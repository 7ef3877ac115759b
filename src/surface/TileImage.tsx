import { memo, useEffect, useRef, useState } from 'react';
import { tileSize } from '../core/webMercator';
import type { TileSource } from '../platform/satelliteCapture';
import { isTileCached, loadCachedTile } from '../platform/tileStore';
import { sharpenTile } from './sharpenTile';
import styles from './surface.module.css';
import { getMemoryTile, isObjectUrl, keepObjectUrl, setMemoryTile } from './tileMemory';

/** Lets only so many downloads run at once, the most wanted first. */
export interface TileScheduler {
  run: <Result>(
    task: (signal: AbortSignal) => Promise<Result>,
    signal: AbortSignal,
    priority?: number,
  ) => Promise<Result>;
}

export interface TilePlace {
  zoom: number;
  column: number;
  row: number;
}

interface TileImageProps extends TilePlace {
  source: TileSource;
  /** Its corner on the grid's board. */
  left: number;
  top: number;
  offline: boolean;
  onPainted: (tileKey: string) => void;
  onUnmounted: (tileKey: string) => void;
  requestPriority?: number;
  requestScheduler?: TileScheduler;
}

/** Coarser pictures than these stand for nothing. */
const minFallbackZoom = 3;
const maxAncestorLevels = 5;
const maxErrorSteps = 7;
const decodeTimeoutMs = 6000;
const watchdogMs = 6000;
const watchdogWithAncestorMs = 2500;
/** Ends the download of an image that nobody will see. */
const placeholder = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

/** What a tile shows of its ancestor so many levels above: one address, enlarged and shifted. */
function ancestorOf({ zoom, column, row }: TilePlace, level: number) {
  const scale = 2 ** level;
  return {
    place: { zoom: zoom - level, column: column >> level, row: row >> level },
    size: tileSize * scale,
    left: -(column % scale) * tileSize,
    top: -(row % scale) * tileSize,
  };
}

function addressOf(source: TileSource, { zoom, column, row }: TilePlace): string {
  return source.tileUrl(zoom, row, column);
}

/** Without a network only a stored tile helps: an address that was loaded before leads nowhere. */
function recall(source: TileSource, address: string, offline: boolean): string | undefined {
  const held = getMemoryTile(address);
  return held && (!offline || !source.persistentCache || isObjectUrl(held)) ? held : undefined;
}

interface Piece {
  src: string;
  size: number;
  left: number;
  top: number;
}

/** Pictures already at hand that cover the tile: the nearest coarser one, or its finer parts. */
export function findStandIns(source: TileSource, tile: TilePlace, offline: boolean): Piece[] {
  for (let level = 1; level <= maxAncestorLevels && tile.zoom - level >= minFallbackZoom; level++) {
    const { place, ...piece } = ancestorOf(tile, level);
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

function hasAncestor(source: TileSource, tile: TilePlace): boolean {
  for (let level = 1; level <= maxAncestorLevels && tile.zoom - level >= minFallbackZoom; level++) {
    const address = addressOf(source, ancestorOf(tile, level).place);
    if (getMemoryTile(address) || isTileCached(address)) return true;
  }
  return false;
}

/** Without a network a tile begins at the finest level that may be stored. */
export function firstLevel(source: TileSource, tile: TilePlace, offline: boolean): number {
  if (!offline) return 0;
  for (let level = 0; tile.zoom - level >= minFallbackZoom; level++) {
    if (isTileCached(addressOf(source, ancestorOf(tile, level).place)) !== false) return level;
  }
  return 0;
}

/** The source to show, once it is decoded; undefined when the device doesn't have the tile. */
async function fetchTile(
  source: TileSource,
  address: string,
  offline: boolean,
  signal: AbortSignal,
): Promise<string | undefined> {
  const { src, objectUrl, miss } = await loadCachedTile(address, offline, source.persistentCache);
  if (signal.aborted) {
    if (objectUrl) URL.revokeObjectURL(objectUrl);
    throw signal.reason;
  }
  if (miss) return undefined;
  const shown = objectUrl ? keepObjectUrl(address, objectUrl) : src;
  const image = new Image();
  const isSharpened = source.maxNativeZoom !== undefined;
  if (isSharpened && !objectUrl) image.crossOrigin = 'anonymous';
  image.src = shown;
  await waitForDecoding(image, signal);
  const sharpened = isSharpened ? await sharpenTile(image) : null;
  return sharpened ? keepObjectUrl(address, sharpened, shown) : shown;
}

/** An image that can't be decoded counts as settled: the element that shows it will say so. */
function waitForDecoding(image: HTMLImageElement, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const giveUp = (reason: unknown) => {
      image.src = placeholder;
      reject(reason);
    };
    const timer = setTimeout(() => giveUp(new Error('Tile decode timed out.')), decodeTimeoutMs);
    const handleAbort = () => giveUp(signal.reason);
    signal.addEventListener('abort', handleAbort, { once: true });
    const settle = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', handleAbort);
      resolve();
    };
    image.decode().then(settle, settle);
  });
}

/**
 * One tile. Until its picture is painted whatever is at hand stands in for it, and one that fails, is late or
 * is not stored gives way to a coarser one: there is never a hole where anything is known.
 */
export const TileImage = memo(function TileImage({
  source,
  zoom,
  column,
  row,
  left,
  top,
  offline,
  onPainted,
  onUnmounted,
  requestPriority,
  requestScheduler,
}: TileImageProps) {
  const tile = { zoom, column, row };
  const [level, setLevel] = useState(() => firstLevel(source, tile, offline));
  const { place, ...frame } = ancestorOf(tile, level);
  const address = addressOf(source, place);
  const [loaded, setLoaded] = useState<{ address: string; src: string }>();
  const src = loaded?.address === address ? loaded.src : recall(source, address, offline);
  const [painted, setPainted] = useState(src && isObjectUrl(src) ? src : undefined);
  const isPainted = src !== undefined && painted === src;
  const image = useRef<HTMLImageElement>(null);
  const tileKey = `${source.id}:${zoom}-${column}-${row}`;
  const canClimb = place.zoom > minFallbackZoom;

  // A network that is back gives the sharp picture again.
  useEffect(() => {
    if (!offline) setLevel(0);
  }, [offline]);

  useEffect(() => {
    if (recall(source, address, offline)) return;
    const abort = new AbortController();
    const task = (signal: AbortSignal) => fetchTile(source, address, offline, signal);
    const climb = () => {
      if (!abort.signal.aborted && canClimb) setLevel((now) => now + 1);
    };
    const isScheduled = !source.persistentCache && requestScheduler;
    const fetching = isScheduled
      ? requestScheduler.run(task, abort.signal, requestPriority)
      : task(abort.signal);
    fetching.then((found) => {
      if (found === undefined) climb();
      else if (!abort.signal.aborted) setLoaded({ address, src: found });
    }, climb);
    return () => abort.abort();
  }, [source, address, offline, canClimb, requestPriority, requestScheduler]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the address stands for the place
  useEffect(() => {
    if (!src || isPainted || !canClimb) return;
    let timer = 0;
    const watch = (delayMs: number) => {
      timer = window.setTimeout(() => {
        if (hasAncestor(source, place)) setLevel((now) => now + 1);
        else watch(watchdogMs);
      }, delayMs);
    };
    watch(hasAncestor(source, place) ? watchdogWithAncestorMs : watchdogMs);
    return () => clearTimeout(timer);
  }, [src, isPainted, canClimb, source, address]);

  useEffect(() => {
    if (!isPainted) return;
    onPainted(tileKey);
    return () => onUnmounted(tileKey);
  }, [isPainted, tileKey, onPainted, onUnmounted]);

  useEffect(() => {
    const element = image.current;
    return () => {
      if (element && !element.complete) element.src = placeholder;
    };
  }, []);

  return (
    <div className={styles.cell} style={{ left, top }}>
      {!isPainted &&
        findStandIns(source, tile, offline).map((piece) => (
          <TilePiece key={`${piece.left} ${piece.top}`} {...piece} />
        ))}
      {src && (
        <img
          ref={image}
          alt=""
          draggable={false}
          className={`${styles.tile} ${level === 0 ? styles.sharp : ''} ${isPainted ? styles.painted : styles.waiting}`}
          src={src}
          style={{ left: frame.left, top: frame.top, width: frame.size, height: frame.size }}
          onLoad={() => {
            setPainted(src);
            if (!getMemoryTile(address)) setMemoryTile(address, src);
          }}
          onError={() => {
            if (canClimb && level < maxErrorSteps) setLevel(level + 1);
          }}
        />
      )}
    </div>
  );
});

export function TilePiece({ src, size, left, top }: Piece) {
  return (
    <img
      alt=""
      draggable={false}
      className={styles.tile}
      src={src}
      style={{ left, top, width: size, height: size }}
    />
  );
}

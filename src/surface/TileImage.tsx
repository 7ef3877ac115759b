import { memo, useCallback, useEffect, useState } from 'react';
import { coarserTile, type TilePlace, tileSize } from '../core/webMercator';
import type { TileSource } from '../platform/satelliteSource';
import { isTileCached } from '../platform/tileStore';
import styles from './surface.module.css';
import {
  addressOf,
  minFallbackZoom,
  type Piece,
  recall,
  TilePicture,
  TilePiece,
  type TileRequest,
} from './TilePicture';

interface TileImageProps extends TileRequest {
  /** Its corner on the grid's board. */
  left: number;
  top: number;
  onPainted: (tileKey: string) => void;
  onUnmounted: (tileKey: string) => void;
  /** Nothing has to stand in for its picture. */
  isHidden: boolean;
}

const maxAncestorLevels = 5;
/** One picture so many levels above covers the whole view: where nothing is known it comes first. */
const overviewLevel = 3;
/** How long the sharp pictures leave the line to the overview. */
const overviewMs = 1500;
/** A weak line comes and goes without the device noticing: what it kept away is asked for again. */
const retryMs = 15_000;
/** A painted picture fades in; what lies beneath stays until it covers it. */
const fadeMs = 160;

function useDelayed(flag: boolean): boolean {
  const [delayed, setDelayed] = useState(flag);
  useEffect(() => {
    const timer = setTimeout(setDelayed, flag ? fadeMs : 0, flag);
    return () => clearTimeout(timer);
  }, [flag]);
  return delayed;
}

/** Pictures already at hand that cover the tile: the nearest coarser one, or its finer parts. */
function findStandIns(source: TileSource, tile: TilePlace, offline: boolean): Piece[] {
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
function firstLevel(source: TileSource, tile: TilePlace, offline: boolean): number {
  if (!offline || !source.persistentCache) return 0;
  for (let level = 0; tile.zoom - level >= minFallbackZoom; level++) {
    if (isTileCached(addressOf(source, coarserTile(tile, level).place)) !== false) return level;
  }
  return 0;
}

/**
 * One tile. Until its picture is painted whatever is at hand stands in for it, else an overview; one that fails or
 * isn't stored gives way to a coarser one: there is never a hole where anything is known.
 */
export const TileImage = memo(function TileImage(props: TileImageProps) {
  const { source, zoom, column, row, left, top, offline, onPainted, onUnmounted, isHidden } = props;
  const tile = { zoom, column, row };
  const [paintedLevel, setPaintedLevel] = useState<number>();
  const [start, setStart] = useState(() => ({ offline, level: firstLevel(source, tile, offline), run: 0 }));
  if (start.offline !== offline) {
    // Another way to the pictures: a coarse one begins again at the finest.
    const isSharp = paintedLevel === 0;
    setStart({
      offline,
      level: isSharp ? 0 : firstLevel(source, tile, offline),
      run: start.run + (isSharp ? 0 : 1),
    });
    if (!isSharp) setPaintedLevel(undefined);
  }
  const notePainted = useCallback(
    (level: number) => setPaintedLevel((finest = level) => Math.min(finest, level)),
    [],
  );
  const [retry, noteFailure] = useRetry();
  const isPainted = paintedLevel !== undefined;
  const isCovered = useDelayed(isPainted);
  const standIns = isCovered || isHidden ? [] : findStandIns(source, tile, offline);
  const [needsOverview] = useState(
    !isHidden && !offline && standIns.length === 0 && zoom - overviewLevel >= minFallbackZoom,
  );
  const [isWaiting, setWaiting] = useState(needsOverview);
  const stopWaiting = useCallback(() => setWaiting(false), []);
  useEffect(() => {
    const timer = setTimeout(stopWaiting, overviewMs);
    return () => clearTimeout(timer);
  }, [stopWaiting]);
  const tileKey = `${source.id}:${zoom}-${column}-${row}`;
  useEffect(() => {
    if (!isPainted) return;
    onPainted(tileKey);
    return () => onUnmounted(tileKey);
  }, [isPainted, tileKey, onPainted, onUnmounted]);
  return (
    <div className={styles.cell} style={{ left, top }}>
      {needsOverview && !isCovered && (
        <TilePicture {...props} level={overviewLevel} onPainted={stopWaiting} />
      )}
      {standIns.map((piece) => (
        <TilePiece key={`${piece.left} ${piece.top}`} {...piece} />
      ))}
      {!isWaiting && (
        <TilePicture
          key={start.run}
          {...props}
          level={start.level}
          onPainted={notePainted}
          onFailure={noteFailure}
        />
      )}
      {retry > 0 && (
        <TilePicture
          key={`again ${retry}`}
          {...props}
          level={0}
          onPainted={notePainted}
          onFailure={noteFailure}
          isRetry
          // Behind tiles of which nothing can be seen yet.
          requestPriority={(props.requestPriority ?? 0) - 1}
        />
      )}
    </div>
  );
});

/** Counts the tries that follow failures, each a while after the last. */
function useRetry(): [number, () => void] {
  const [failures, setFailures] = useState(0);
  const [retry, setRetry] = useState(0);
  useEffect(() => {
    if (failures === 0) return;
    const timer = setTimeout(setRetry, retryMs, failures);
    return () => clearTimeout(timer);
  }, [failures]);
  return [retry, useCallback(() => setFailures((count) => count + 1), [])];
}

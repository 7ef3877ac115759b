import { memo, useCallback, useEffect, useState } from 'react';
import type { TilePlace } from '../core/webMercator';
import { findFirstLevel, findStandIns, minFallbackZoom } from './knownTiles';
import { TilePiece } from './PictureInCell';
import styles from './surface.module.css';
import { TilePicture, type TileRequest } from './TilePicture';

interface TileImageProps extends TileRequest {
  /** Under which its painting is told. */
  tileKey: string;
  /** Its corner on the grid's board. */
  left: number;
  top: number;
  onPainted: (tileKey: string) => void;
  onUnmounted: (tileKey: string) => void;
  /** Nothing has to stand in for its picture. */
  isHidden: boolean;
}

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

/**
 * One tile. Until its picture is painted whatever is at hand stands in for it, else an overview; one that fails or
 * isn't stored gives way to a coarser one: there is never a hole where anything is known.
 */
export const TileImage = memo(function TileImage(props: TileImageProps) {
  const { source, zoom, column, row, left, top, offline, isHidden } = props;
  const { tileKey, onPainted, onUnmounted } = props;
  const tile = { zoom, column, row };
  const { start, isPainted, notePainted } = useStart(props, tile);
  const [retry, noteFailure] = useRetry();
  const isCovered = useDelayed(isPainted);
  const standIns = isCovered || isHidden ? [] : findStandIns(source, tile, offline);
  const [needsOverview] = useState(
    !isHidden && !offline && standIns.length === 0 && zoom - overviewLevel >= minFallbackZoom,
  );
  const [isWaiting, stopWaiting] = useWait(needsOverview);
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

/**
 * The level at which the tile's picture begins, with a number for each beginning: when the network comes or goes, a
 * coarse picture begins again at the finest.
 */
function useStart({ source, offline }: Pick<TileRequest, 'source' | 'offline'>, tile: TilePlace) {
  const [paintedLevel, setPaintedLevel] = useState<number>();
  const [start, setStart] = useState(() => ({
    offline,
    level: findFirstLevel(source, tile, offline),
    run: 0,
  }));
  if (start.offline !== offline) {
    const isSharp = paintedLevel === 0;
    setStart({
      offline,
      level: isSharp ? 0 : findFirstLevel(source, tile, offline),
      run: start.run + (isSharp ? 0 : 1),
    });
    if (!isSharp) setPaintedLevel(undefined);
  }
  const notePainted = useCallback(
    (level: number) => setPaintedLevel((finest = level) => Math.min(finest, level)),
    [],
  );
  return { start, isPainted: paintedLevel !== undefined, notePainted };
}

/** Whether the sharp picture still leaves the line to the overview, and a function that ends that. */
function useWait(needsOverview: boolean): [isWaiting: boolean, stop: () => void] {
  const [isWaiting, setWaiting] = useState(needsOverview);
  const stop = useCallback(() => setWaiting(false), []);
  useEffect(() => {
    const timer = setTimeout(stop, overviewMs);
    return () => clearTimeout(timer);
  }, [stop]);
  return [isWaiting, stop];
}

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

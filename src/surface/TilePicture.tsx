import { useEffect, useState } from 'react';
import type { TaskLimiter } from '../core/taskLimiter';
import { coarserTile, type TilePlace } from '../core/webMercator';
import type { TileSource } from '../platform/satelliteSource';
import { isTileAbsent } from '../platform/tileStore';
import { addressOf, minFallbackZoom, recall } from './knownTiles';
import { loadTile } from './loadTile';
import { PictureInCell } from './PictureInCell';
import styles from './surface.module.css';
import { getMemoryTile, isObjectUrl, setMemoryTile } from './tileMemory';

/** Which tile is asked for, and how. */
export interface TileRequest extends TilePlace {
  source: TileSource;
  offline: boolean;
  requestPriority?: number;
  requestScheduler?: TaskLimiter;
}

interface TilePictureProps extends TileRequest {
  /** So many levels above the tile. */
  level: number;
  onPainted: (level: number) => void;
  /** The line kept it away; it may come at another try. */
  onFailure?: () => void;
  /** A coarser one stands there already. */
  isRetry?: boolean;
}

/** The picture of one tile, or of the one so many levels above it; in place of one that fails the next coarser. */
export function TilePicture(props: TilePictureProps) {
  const { source, zoom, column, row, level, offline, onPainted, onFailure, isRetry = false } = props;
  const { requestPriority, requestScheduler } = props;
  const { place, ...frame } = coarserTile({ zoom, column, row }, level);
  const address = addressOf(source, place);
  const [src, setSrc] = useState(() => recall(source, address, offline));
  const [state, setState] = useState<'waiting' | 'failed' | 'painted'>(
    src && isObjectUrl(src) ? 'painted' : 'waiting',
  );

  useEffect(() => {
    if (state === 'painted') onPainted(level);
  }, [state, level, onPainted]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was remembered at first needs no loading
  useEffect(() => {
    if (src) return;
    const { picture, release } = loadTile({
      source,
      address,
      offline,
      // A coarse one covers more.
      priority: (requestPriority ?? 0) + level,
      scheduler: requestScheduler,
    });
    let isWanted = true;
    picture.then(
      (found) => {
        if (!isWanted) return;
        if (found) setSrc(found);
        else setState('failed');
      },
      (error) => {
        if (!isWanted) return;
        setState('failed');
        if (!isTileAbsent(error)) onFailure?.();
      },
    );
    return () => {
      isWanted = false;
      release();
    };
  }, [source, address, offline, requestScheduler]);

  const isPainted = state === 'painted';
  return (
    <>
      {state === 'failed' && !isRetry && place.zoom > minFallbackZoom && (
        <TilePicture {...props} level={level + 1} onFailure={undefined} />
      )}
      {src && state !== 'failed' && (
        <PictureInCell
          {...frame}
          className={`${styles.tile} ${level === 0 ? styles.sharp : ''} ${isPainted ? styles.painted : styles.waiting}`}
          src={src}
          onLoad={() => {
            if (!getMemoryTile(address)) setMemoryTile(address, src);
            setState('painted');
          }}
          onError={() => {
            setState('failed');
            // Pictures of other sources are asked for by the element alone: it can't tell why one didn't come.
            if (source.persistentCache) onFailure?.();
          }}
        />
      )}
    </>
  );
}

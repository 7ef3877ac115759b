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

type Picture =
  | { kind: 'awaited' }
  | { kind: 'failed' }
  /** The element has its address, but may still be loading it. */
  | { kind: 'found'; src: string; isPainted: boolean };

/** The picture of one tile, or of the one so many levels above it; in place of one that fails the next coarser. */
export function TilePicture(props: TilePictureProps) {
  const { source, zoom, column, row, level, offline, onPainted, onFailure, isRetry = false } = props;
  const { requestPriority, requestScheduler } = props;
  const { place, ...frame } = coarserTile({ zoom, column, row }, level);
  const address = addressOf(source, place);
  const [picture, setPicture] = useState<Picture>(() => {
    const src = recall(source, address, offline);
    return src ? { kind: 'found', src, isPainted: isObjectUrl(src) } : { kind: 'awaited' };
  });
  const isPainted = picture.kind === 'found' && picture.isPainted;

  useEffect(() => {
    if (isPainted) onPainted(level);
  }, [isPainted, level, onPainted]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was remembered at first needs no loading
  useEffect(() => {
    if (picture.kind === 'found') return;
    const load = loadTile({
      source,
      address,
      offline,
      // A coarse one covers more.
      priority: (requestPriority ?? 0) + level,
      scheduler: requestScheduler,
    });
    let isWanted = true;
    load.picture.then(
      (src) => {
        if (isWanted) setPicture(src ? { kind: 'found', src, isPainted: false } : { kind: 'failed' });
      },
      (error) => {
        if (!isWanted) return;
        setPicture({ kind: 'failed' });
        if (!isTileAbsent(error)) onFailure?.();
      },
    );
    return () => {
      isWanted = false;
      load.release();
    };
  }, [source, address, offline, requestScheduler]);

  if (picture.kind === 'awaited') return null;
  if (picture.kind === 'failed') {
    const hasCoarser = !isRetry && place.zoom > minFallbackZoom;
    return hasCoarser && <TilePicture {...props} level={level + 1} onFailure={undefined} />;
  }
  const { src } = picture;
  return (
    <PictureInCell
      {...frame}
      className={`${styles.tile} ${level === 0 ? styles.sharp : ''} ${isPainted ? styles.painted : styles.waiting}`}
      src={src}
      onLoad={() => {
        if (!getMemoryTile(address)) setMemoryTile(address, src);
        setPicture({ kind: 'found', src, isPainted: true });
      }}
      onError={() => {
        setPicture({ kind: 'failed' });
        // Pictures of other sources are asked for by the element alone: it can't tell why one didn't come.
        if (source.persistentCache) onFailure?.();
      }}
    />
  );
}

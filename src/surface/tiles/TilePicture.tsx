import { useEffect, useEffectEvent, useState } from 'react';
import { coarserTile, type TilePlace, tileSize } from '../../core/earth/webMercator';
import { isTileAbsent } from '../../platform/tiles/tileStore';
import styles from '../surface.module.css';
import {
  addressOf,
  getMemoryTile,
  isObjectUrl,
  minFallbackZoom,
  type Piece,
  recall,
  setMemoryTile,
} from './knownTiles';
import { emptyPicture, loadTile, type TileRequest } from './loadTile';

export interface TilePictureProps {
  tile: TilePlace;
  /** So many levels above the tile. */
  level: number;
  request: TileRequest;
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
  const { tile, level, request, onPainted, onFailure, isRetry = false } = props;
  const { source, offline, priority, scheduler } = request;
  const { place, ...frame } = coarserTile(tile, level);
  const address = addressOf(source, place);
  const [picture, setPicture] = useState<Picture>(() => {
    const src = recall(source, address, offline);
    return src ? { kind: 'found', src, isPainted: isObjectUrl(src) } : { kind: 'awaited' };
  });
  const isPainted = picture.kind === 'found' && picture.isPainted;

  useEffect(() => {
    if (isPainted) onPainted(level);
  }, [isPainted, level, onPainted]);

  const load = useEffectEvent(() => {
    // What was remembered at first needs no loading.
    if (picture.kind === 'found') return undefined;
    // A coarse one covers more.
    const { picture: coming, release } = loadTile({ ...request, address, priority: priority + level });
    let isWanted = true;
    coming.then(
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
      release();
    };
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew for another picture, or another way to it
  useEffect(() => load(), [source, address, offline, scheduler]);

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
        if (isPainted) return;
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

const stopPartWhenGone = (image: SVGImageElement) => () => image.setAttribute('href', emptyPicture);

interface PictureInCellProps extends Piece {
  className: string;
  onLoad?: () => void;
  onError?: () => void;
}

/**
 * Of a coarser picture only the part within the cell: an element as large as the whole, once for each cell, took
 * Safari a gigabyte.
 */
export function PictureInCell({ src, size, left, top, className, ...events }: PictureInCellProps) {
  if (size <= tileSize) {
    return (
      <img
        ref={stopWhenGone}
        alt=""
        draggable={false}
        className={className}
        src={src}
        style={{ left, top, width: size, height: size }}
        {...events}
      />
    );
  }
  return (
    <svg className={className} width={tileSize} height={tileSize} aria-hidden="true">
      <image
        ref={stopPartWhenGone}
        href={src}
        x={left}
        y={top}
        width={size}
        height={size}
        preserveAspectRatio="none"
        {...events}
      />
    </svg>
  );
}

/** Ends the download of a picture that leaves the screen before it came. */
const stopWhenGone = (image: HTMLImageElement) => () => {
  if (!image.complete) image.src = emptyPicture;
};

export function TilePiece(piece: Piece) {
  return <PictureInCell {...piece} className={styles.tile!} />;
}

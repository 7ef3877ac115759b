import { tileSize } from '../../core/webMercator';
import styles from '../surface.module.css';
import type { Piece } from './knownTiles';
import { emptyPicture } from './loadTile';

/** Ends the download of a picture that leaves the screen before it came. */
const stopWhenGone = (image: HTMLImageElement) => () => {
  if (!image.complete) image.src = emptyPicture;
};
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

export function TilePiece(piece: Piece) {
  return <PictureInCell {...piece} className={styles.tile!} />;
}

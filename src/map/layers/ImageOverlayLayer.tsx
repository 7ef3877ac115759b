/*
 * Lays the plan's picture on the board, with its centre at the overlay's coordinates and its size
 * worked out from metres on the ground.
 */
import { computeMetresPerPixel } from '../../core/earth/webMercator';
import { placeOnBoard } from '../../surface/board';
import { MovedGroup } from '../../surface/MovedGroup';
import type { LayerProps } from '../groups';
import styles from './drawings.module.css';

/** The picture of a plan, where and as large as it was laid on the ground. */
export function ImageOverlayLayer({ map, stage: { board } }: LayerProps) {
  const { overlay, placing } = map.plan;
  if (!overlay) return null;
  const { x, y } = placeOnBoard(board, overlay);
  // The scale depends on latitude as well as zoom: at 0.5 m per pixel, a plan 200 m wide takes 400
  // px.
  const width = overlay.widthM / computeMetresPerPixel(overlay.lat, board.zoom);
  // `aspect` is height divided by width.
  const height = width * overlay.aspect;
  return (
    <MovedGroup surface={map.surface} board={board}>
      <img
        alt=""
        draggable={false}
        className={`${styles.plan} ${placing?.isDragged ? styles.dragged : ''}`}
        src={overlay.src}
        style={{
          left: x - width / 2,
          top: y - height / 2,
          width,
          height,
          opacity: overlay.opacity,
          transform: `rotate(${overlay.rot}deg)`,
        }}
      />
    </MovedGroup>
  );
}

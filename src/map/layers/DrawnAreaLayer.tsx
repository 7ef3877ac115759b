/*
 * Draws the area's edge and fill from one list of points, as an open line until a third vertex
 * makes it a polygon.
 */
import { placeOnBoard } from '../../surface/board';
import type { LayerProps } from '../groups';
import styles from './drawings.module.css';

/** The polygon that is being drawn. */
export function DrawnAreaLayer({ map, stage }: LayerProps) {
  const corners = map.area.vertices.map((vertex) => placeOnBoard(stage.board, vertex));
  const [first, second, third] = corners;
  const isClosed = third !== undefined;
  const outline = corners.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ');
  const Outline = isClosed ? 'polygon' : 'polyline';
  // With exactly two vertices, a separate line leads from the second back to the first; a third
  // vertex replaces it by the polygon's own closing side.
  return (
    <>
      <Outline className={styles.edge} points={outline} />
      <Outline className={`${styles.area} ${isClosed ? '' : styles.open}`} points={outline} />
      {first && second && !third && (
        <line className={styles.way} x1={second.x} y1={second.y} x2={first.x} y2={first.y} />
      )}
    </>
  );
}

import { findBox, type PlanePoint } from '../../core/geometry/ring';
import type { PlaneVertex } from '../../core/records';

interface Size {
  width: number;
  height: number;
}

/** An outline as a drawing shows it. */
export interface OutlineDrawing {
  points: PlanePoint[];
  /** How many metres a drawing unit stands for; undefined while all vertices are in one place. */
  metresPerUnit?: number;
}

/** An outline without length in one direction is still drawn at a scale. */
const shortestSpanM = 1e-6;

/** Draws vertices north up, in the middle of a frame and as large as they fit into a part of it. */
export function fitOutline(vertices: readonly PlaneVertex[], frame: Size, room: Size): OutlineDrawing {
  const { minX, maxX, minY, maxY } = findBox(vertices.map(({ e, n }) => ({ x: e, y: n })));
  const [widthM, heightM] = [Math.max(maxX - minX, shortestSpanM), Math.max(maxY - minY, shortestSpanM)];
  const metresPerUnit = Math.max(widthM / room.width, heightM / room.height);
  return {
    points: vertices.map(({ e, n }) => ({
      x: frame.width / 2 + (e - (minX + maxX) / 2) / metresPerUnit,
      y: frame.height / 2 - (n - (minY + maxY) / 2) / metresPerUnit,
    })),
    metresPerUnit: Math.max(widthM, heightM) > shortestSpanM ? metresPerUnit : undefined,
  };
}

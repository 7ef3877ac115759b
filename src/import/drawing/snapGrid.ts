import type { PlanePoint } from '../../core/geometry/ring';

export interface SnapNode extends PlanePoint {
  /** Position in the grid's list of nodes. */
  index: number;
}

/** A segment of the drawing, or an edge between neighbouring nodes. */
export interface Segment {
  a: SnapNode;
  b: SnapNode;
}

/** Joins line ends that nearly meet: points within the tolerance become one node. */
export class CadSnapGrid {
  readonly nodes: SnapNode[] = [];
  readonly #cells = new Map<string, SnapNode[]>();
  readonly #tolerance: number;

  constructor(tolerance: number) {
    this.#tolerance = tolerance;
  }

  snap(x: number, y: number): SnapNode {
    const column = Math.floor(x / this.#tolerance);
    const row = Math.floor(y / this.#tolerance);
    let nearest: SnapNode | undefined;
    let nearestDistance = this.#tolerance;
    for (let i = column - 1; i <= column + 1; i++) {
      for (let j = row - 1; j <= row + 1; j++) {
        for (const node of this.#cells.get(`${i} ${j}`) ?? []) {
          const distance = Math.hypot(node.x - x, node.y - y);
          if (distance > nearestDistance) continue;
          nearest = node;
          nearestDistance = distance;
        }
      }
    }
    if (nearest) return nearest;
    const node = { x, y, index: this.nodes.length };
    this.nodes.push(node);
    const key = `${column} ${row}`;
    const cell = this.#cells.get(key);
    if (cell) cell.push(node);
    else this.#cells.set(key, [node]);
    return node;
  }
}

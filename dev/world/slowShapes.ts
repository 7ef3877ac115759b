import { hills } from './noise.ts';
import { type Extent, worldM } from './tiles.ts';

/**
 * What changes slowly across the land, by metres on the world's map. It takes long to compute, so a picture has it
 * computed only for nodes eight pixels apart, and interpolated between them.
 */

/** How far the fields are bent out of their rows and columns. */
export const bendEastM = (xM: number, yM: number) => (hills(xM, yM, 900, 1) - 0.5) * 260;
export const bendSouthM = (xM: number, yM: number) => (hills(xM, yM, 900, 2) - 0.5) * 260;

/** From 0 to 1; woods stand where it is high. */
export const woodiness = (xM: number, yM: number) =>
  hills(xM, yM, 1500, 3) * 0.6 + hills(xM, yM, 420, 4) * 0.25 + hills(xM, yM, 40_000, 5) * 0.15;

/** 0 in the middle of a river. */
export function distanceFromRiver(xM: number, yM: number) {
  const course = hills(xM, yM, 11_000, 6) + (hills(xM, yM, 1700, 7) - 0.5) * 0.12;
  return Math.abs(course - 0.5);
}

/** How much lighter the soil is than elsewhere. */
export const soilLight = (xM: number, yM: number) =>
  (hills(xM, yM, 90_000, 8) - 0.5) * 36 + (hills(xM, yM, 60, 9) - 0.5) * 18;

const nodeSpacing = 8;

/** Where a column of pixels lies among the nodes: the one to its west, and its share of the way to the next. */
export interface AmongNodes {
  node: number;
  share: number;
}
/** The value of a slow shape in one column of a row. */
export type ReadRow = (column: AmongNodes) => number;

export function placeAmongNodes(pixel: number): AmongNodes {
  const node = Math.floor(pixel / nodeSpacing);
  return { node, share: pixel / nodeSpacing - node };
}

/** Spreads a slow shape over a picture. The answer reads it a row at a time: the next one overwrites the last. */
export function spreadOver(
  { left, top, right, bottom }: Extent,
  width: number,
  height: number,
  shapeAt: (xM: number, yM: number) => number,
) {
  // One node more each way, beyond the last pixel.
  const across = Math.ceil(width / nodeSpacing) + 1;
  const down = Math.ceil(height / nodeSpacing) + 1;
  const [stepX, stepY] = [(right - left) / width, (bottom - top) / height];
  const nodes = new Float32Array(across * down);
  for (let row = 0, at = 0; row < down; row++) {
    const yM = (top + row * nodeSpacing * stepY) * worldM;
    for (let column = 0; column < across; column++) {
      nodes[at++] = shapeAt((left + column * nodeSpacing * stepX) * worldM, yM);
    }
  }
  const line = new Float64Array(across);
  return (y: number): ReadRow => {
    const { node: row, share } = placeAmongNodes(y);
    for (let i = 0, north = row * across; i < across; i++, north++) {
      line[i] = nodes[north]! * (1 - share) + nodes[north + across]! * share;
    }
    return (column) => {
      const west = line[column.node]!;
      return west + (line[column.node + 1]! - west) * column.share;
    };
  };
}

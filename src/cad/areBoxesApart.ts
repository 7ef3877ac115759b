import type { PlaneBox } from '../core/geometry/ring';

/** Whether neither box comes within reach of the other. */
export const areBoxesApart = (a: PlaneBox, b: PlaneBox, reach = 0) =>
  a.minX > b.maxX + reach || a.maxX < b.minX - reach || a.minY > b.maxY + reach || a.maxY < b.minY - reach;

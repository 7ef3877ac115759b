import type { LabelBox } from '../labels/labelBoxes';
import type { PagePoint } from './planGeometry';

/** A rectangle of a page, from its upper left corner. */
export interface SheetArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const rightOf = ({ x, width }: SheetArea) => x + width;
export const bottomOf = ({ y, height }: SheetArea) => y + height;

export function middleOf({ x, y, width, height }: SheetArea): PagePoint {
  return { x: x + width / 2, y: y + height / 2 };
}

export function insetArea({ x, y, width, height }: SheetArea, by: number): SheetArea {
  return { x: x + by, y: y + by, width: width - 2 * by, height: height - 2 * by };
}

/** The same rectangle as labels keep clear of it. */
export function boxOfArea(area: SheetArea): LabelBox {
  return { x0: area.x, y0: area.y, x1: rightOf(area), y1: bottomOf(area) };
}

export function areaOfBox({ x0, y0, x1, y1 }: LabelBox): SheetArea {
  return { x: x0, y: y0, width: x1 - x0, height: y1 - y0 };
}

/** Columns side by side, each with its share of the area's width. */
export function placeColumns<Column extends { share: number }>(
  area: SheetArea,
  columns: readonly Column[],
): (Column & { place: SheetArea })[] {
  let { x } = area;
  return columns.map((column) => {
    const place = { ...area, x, width: area.width * column.share };
    x = rightOf(place);
    return { ...column, place };
  });
}

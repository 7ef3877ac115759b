import { type Pixel, pixelDistance } from '../../surface/view';

/** A vertex of the drawn area as the map shows it. */
export interface Pin extends Pixel {
  index: number;
  /** Empty where there is no room for it. */
  name: string;
  /** The width of the plate with the name; 0 without one. */
  nameWidthPx: number;
}

/** How far the middle of the plate is above the pin. */
export const nameAbovePx = 21;

/** Along a river names and pins would cover the line: those nearer than this to the one before are left out. */
const leastNameGapPx = 34;
const leastPinGapPx = 12;

interface PinOptions {
  /** The vertex that is always shown and named. */
  selected?: number;
  isSeen: (corner: Pixel) => boolean;
  nameOf: (index: number) => string;
}

export function listPins(corners: readonly Pixel[], { selected, isSeen, nameOf }: PinOptions): Pin[] {
  const pins: Pin[] = [];
  let lastNamed: Pixel | undefined;
  for (const [index, corner] of corners.entries()) {
    const isSelected = index === selected;
    const isFree = (former: Pixel | undefined, gapPx: number) =>
      isSelected || !former || pixelDistance(former, corner) >= gapPx;
    if (!isFree(pins.at(-1), leastPinGapPx) || !isSeen(corner)) continue;
    const isNamed = isFree(lastNamed, leastNameGapPx);
    if (isNamed) lastNamed = corner;
    const name = isNamed ? nameOf(index) : '';
    pins.push({ ...corner, index, name, nameWidthPx: measureName(name) });
  }
  return pins;
}

const leastPlatePx = 28;
const letterPx = 7.6;
const platePaddingPx = 12;

const measureName = (name: string) =>
  name ? Math.max(leastPlatePx, name.length * letterPx + platePaddingPx) : 0;

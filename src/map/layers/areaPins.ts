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

/** A name that is nearer than this to another would cover it, and is left out. */
const leastNameGapPx = 34;
/** Along a river pins would cover the line: one that is nearer than this to the pin before it is left out. */
const leastPinGapPx = 12;

interface PinOptions {
  /** The vertex that is always shown and named. */
  selected?: number;
  isSeen: (corner: Pixel) => boolean;
  nameOf: (index: number) => string;
}

export function listPins(corners: readonly Pixel[], { selected, isSeen, nameOf }: PinOptions): Pin[] {
  const pins: Pin[] = [];
  const named: Pixel[] = [];
  for (const [index, corner] of corners.entries()) {
    const hasRoom = (others: readonly Pixel[], gapPx: number) =>
      index === selected || others.every((other) => pixelDistance(other, corner) >= gapPx);
    if (!isSeen(corner) || !hasRoom(pins.slice(-1), leastPinGapPx)) continue;
    const isNamed = hasRoom(named, leastNameGapPx);
    if (isNamed) named.push(corner);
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

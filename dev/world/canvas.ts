import type { Colour } from './paints.ts';
import type { Position } from './plane.ts';

/** A colour and how much it covers, up to 255. */
type Ink = [...Colour, alpha: number];

/** In pixels: a longer side belongs to something so large that its line shows nothing of it. */
const longestSide = 20_000;
const lineWidth = 2;

/** A transparent picture on which areas and lines are painted; places are pixels from its north-west corner. */
export class Canvas {
  readonly pixels: Uint8ClampedArray;

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    this.pixels = new Uint8ClampedArray(width * height * 4);
  }

  #set(x: number, y: number, [red, green, blue, alpha]: Ink) {
    if (x < 0 || y < 0 || x >= this.width || y >= this.height) return;
    const at = (y * this.width + x) * 4;
    this.pixels[at] = red;
    this.pixels[at + 1] = green;
    this.pixels[at + 2] = blue;
    this.pixels[at + 3] = Math.max(this.pixels[at + 3]!, alpha);
  }

  fill(ring: Position[], ink: Ink) {
    const ys = ring.map(([, y]) => y);
    const lastRow = Math.min(this.height - 1, Math.ceil(Math.max(...ys)));
    for (let row = Math.max(0, Math.floor(Math.min(...ys))); row <= lastRow; row++) {
      const crossings = listCrossings(ring, row + 0.5);
      // Each crossing leads into the ring or out of it.
      let isInside = false;
      let before = 0;
      for (const crossing of crossings) {
        if (isInside) {
          const end = Math.min(this.width, Math.round(crossing));
          for (let x = Math.max(0, Math.round(before)); x < end; x++) this.#set(x, row, ink);
        }
        isInside = !isInside;
        before = crossing;
      }
    }
  }

  draw(line: Position[], ink: Ink) {
    let from: Position | undefined;
    for (const to of line) {
      if (from) this.#drawSide(from, to, ink);
      from = to;
    }
  }

  #drawSide([fromX, fromY]: Position, [toX, toY]: Position, ink: Ink) {
    const steps = Math.ceil(Math.max(Math.abs(toX - fromX), Math.abs(toY - fromY), 1));
    if (steps > longestSide) return;
    for (let step = 0; step <= steps; step++) {
      const x = Math.floor(fromX + ((toX - fromX) * step) / steps);
      const y = Math.floor(fromY + ((toY - fromY) * step) / steps);
      for (let dx = 0; dx < lineWidth; dx++)
        for (let dy = 0; dy < lineWidth; dy++) this.#set(x + dx, y + dy, ink);
    }
  }
}

/** Where a closed ring crosses a height, from west to east. */
function listCrossings(ring: Position[], height: number) {
  const crossings: number[] = [];
  let from: Position | undefined;
  for (const to of ring) {
    if (from && from[1] > height !== to[1] > height) {
      crossings.push(from[0] + ((height - from[1]) / (to[1] - from[1])) * (to[0] - from[0]));
    }
    from = to;
  }
  return crossings.sort((a, b) => a - b);
}

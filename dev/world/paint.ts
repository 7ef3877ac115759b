import type { Side } from './rings.ts';

/** Red, green, blue and how much it covers, each up to 255. */
type Colour = [number, number, number, number];

/** A transparent picture on which areas and lines are painted; places are pixels from its north-west corner. */
export class Picture {
  readonly pixels: Uint8ClampedArray;

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    this.pixels = new Uint8ClampedArray(width * height * 4);
  }

  #set(x: number, y: number, [red, green, blue, alpha]: Colour) {
    if (x < 0 || y < 0 || x >= this.width || y >= this.height) return;
    const at = (y * this.width + x) * 4;
    this.pixels[at] = red;
    this.pixels[at + 1] = green;
    this.pixels[at + 2] = blue;
    this.pixels[at + 3] = Math.max(this.pixels[at + 3]!, alpha);
  }

  /** Fills a ring. */
  fill(sides: Side[], colour: Colour) {
    const ys = sides.map(([[, y]]) => y);
    const last = Math.min(this.height - 1, Math.ceil(Math.max(...ys)));
    for (let row = Math.max(0, Math.floor(Math.min(...ys))); row <= last; row++) {
      const crossings: number[] = [];
      for (const [[fromX, fromY], [toX, toY]] of sides) {
        if (fromY > row + 0.5 !== toY > row + 0.5) {
          crossings.push(fromX + ((row + 0.5 - fromY) / (toY - fromY)) * (toX - fromX));
        }
      }
      crossings.sort((a, b) => a - b);
      // The ring is entered at every other crossing and left at the next.
      let entered: number | undefined;
      for (const crossing of crossings) {
        if (entered === undefined) {
          entered = crossing;
          continue;
        }
        const end = Math.min(this.width, Math.round(crossing));
        for (let x = Math.max(0, Math.round(entered)); x < end; x++) this.#set(x, row, colour);
        entered = undefined;
      }
    }
  }

  draw(sides: Side[], colour: Colour, width = 2) {
    for (const [[fromX, fromY], [toX, toY]] of sides) {
      const steps = Math.ceil(Math.max(Math.abs(toX - fromX), Math.abs(toY - fromY), 1));
      // Far outside nothing shows, however long the side is.
      if (steps > 20_000) continue;
      for (let step = 0; step <= steps; step++) {
        const x = Math.floor(fromX + ((toX - fromX) * step) / steps);
        const y = Math.floor(fromY + ((toY - fromY) * step) / steps);
        for (let dx = 0; dx < width; dx++)
          for (let dy = 0; dy < width; dy++) this.#set(x + dx, y + dy, colour);
      }
    }
  }
}

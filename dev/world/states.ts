import { closeRing, sidesOf } from '../../src/core/geometry/ring.ts';
import type { Position } from './plane.ts';

/** What IBGE knows by a code: a state, a municipality. */
export interface Territory {
  code: string;
  ring: Position[];
}

/** A place inside each state, to which the state's land is nearer than to any other's. */
// biome-ignore format: one state a line takes too much room
const states: [code: number, lon: number, lat: number][] = [
  [11, -63, -10.9], [12, -70.5, -9], [13, -64.5, -4.5], [14, -61.3, 2], [15, -51, -3.6], [16, -51.5, 1.4],
  [17, -48.3, -10], [21, -44.6, -5], [22, -42.6, -7.6], [23, -39.5, -5.2], [24, -36.4, -5.7], [25, -36.6, -7.1],
  [26, -37.3, -8.4], [27, -36.5, -9.6], [28, -37.3, -10.6], [29, -41.6, -12.4], [31, -44.6, -18.4],
  [32, -40.6, -19.6], [33, -42.6, -22.2], [35, -48.7, -22.2], [41, -51.6, -24.7], [42, -50.6, -27.2],
  [43, -53.4, -29.8], [50, -54.7, -20.4], [51, -55.9, -13], [52, -49.8, -16], [53, -47.8, -15.8],
];
// biome-ignore format: one vertex a line takes too much room
const coast: Position[] = [
  [-60.2, 5.2], [-59.8, 2.3], [-56.5, 1.9], [-52.6, 2.4], [-51.3, 4.4], [-49.9, 1.7], [-48.3, -0.5], [-44.3, -2.3],
  [-40, -2.8], [-35.3, -5.2], [-34.8, -7.5], [-37.1, -11.3], [-39, -14], [-39.2, -17.8], [-40.9, -22], [-44.5, -23.2],
  [-48.5, -26], [-48.6, -28.3], [-52.1, -32.4], [-53.4, -33.7], [-57.6, -30.2], [-53.8, -27.2], [-54.6, -25.6],
  [-54.3, -24], [-57.9, -22.1], [-57.6, -18.2], [-60.2, -16.3], [-60.4, -13.8], [-65.3, -11.5], [-66, -9.8],
  [-70.6, -11], [-73.9, -7.3], [-69.9, -4.3], [-69.4, -1], [-67, 1.2], [-64, 1.9], [-63, 4],
];

/** What of a ring lies nearer to one place than to another. */
function keepNearer(ring: Position[], [x, y]: Position, [otherX, otherY]: Position) {
  const excess = ([px, py]: Position) =>
    (px - x) ** 2 + (py - y) ** 2 - (px - otherX) ** 2 - (py - otherY) ** 2;
  return sidesOf(ring).flatMap(([from, to]): Position[] => {
    const [a, b] = [excess(from), excess(to)];
    const crossing = a < 0 !== b < 0 && a !== b;
    const share = a / (a - b);
    const meeting: Position = [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share];
    return [...(a < 0 ? [from] : []), ...(crossing ? [meeting] : [])];
  });
}

function outlineState([code, ...place]: (typeof states)[number]): Territory {
  let ring = coast;
  for (const [otherCode, ...other] of states) if (otherCode !== code) ring = keepNearer(ring, place, other);
  const rounded = ring.map(([x, y]): Position => [Math.round(x * 1e6) / 1e6, Math.round(y * 1e6) / 1e6]);
  return { code: String(code), ring: closeRing(rounded) };
}

/** The federation's states, in rough outline. */
export const stateOutlines = states.map(outlineState);

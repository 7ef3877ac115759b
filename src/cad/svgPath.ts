import type { Pixel } from '../surface/view';

const write = ({ x, y }: Pixel) => `${x.toFixed(1)} ${y.toFixed(1)}`;

/** The SVG path through some points, back to the first when it is closed; blank without points. */
export function pathThrough(points: readonly Pixel[], isClosed = false): string {
  if (points.length === 0) return '';
  return `M${points.map(write).join('L')}${isClosed ? 'Z' : ''}`;
}

/** A line without length at each point: with round ends it is a dot. */
export const dotsAt = (points: readonly Pixel[]) => points.map((point) => `M${write(point)}h0`).join('');

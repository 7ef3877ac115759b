import type { Pixel } from './view';

/** The SVG path through some points, back to the first when it is closed; blank without points. */
export function pathThrough(points: readonly Pixel[], isClosed = false): string {
  let path = '';
  for (const point of points) path += (path ? 'L' : 'M') + writePoint(point);
  return path && isClosed ? `${path}Z` : path;
}

/** A line without length at each point: with round ends it is a dot. */
export const dotsAt = (points: readonly Pixel[]) => points.map((point) => `M${writePoint(point)}h0`).join('');

const writePoint = ({ x, y }: Pixel) => `${writeToTenth(x)} ${writeToTenth(y)}`;

/** `toFixed` took most of the time that drawing thousands of parcels needs. */
function writeToTenth(value: number): string {
  const tenths = Math.round(value * 10);
  const rest = Math.abs(tenths % 10);
  const whole = Math.trunc(tenths / 10);
  if (rest === 0) return `${whole}`;
  return `${whole === 0 && tenths < 0 ? '-0' : whole}.${rest}`;
}

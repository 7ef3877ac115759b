export interface TimeAxis {
  /** When the pictures were taken, in milliseconds; oldest first. */
  times: readonly number[];
  selectedIndex: number;
  /** Each level shows half as much time as the one before. */
  zoom: number;
}

/** The stretch of time that is shown, around the selected picture. */
export function findTimeWindow({ times, selectedIndex, zoom }: TimeAxis): { start: number; end: number } {
  const [first, last] = times.length > 0 ? [Math.min(...times), Math.max(...times)] : [0, 0];
  const span = Math.max(1, last - first);
  const width = span / 2 ** zoom;
  const center = times[selectedIndex] ?? first + span / 2;
  const start = Math.min(Math.max(center - width / 2, first), last - width);
  return { start, end: start + width };
}

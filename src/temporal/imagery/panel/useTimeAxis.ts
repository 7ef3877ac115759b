import { useState } from 'react';
import { releaseIndexOf } from '../releases/releaseOrder';
import { dateOfRelease, type WaybackRelease } from '../releases/releases';

/** The scale of time with the dates of the pictures, and the function that enlarges it. */
export function useTimeAxis(ordered: readonly WaybackRelease[], selected: WaybackRelease | undefined) {
  const [zoom, setTimeZoom] = useState(0);
  // Other pictures, as of another place, are first seen on the whole scale. Their order changes as they are dated.
  const pictures = ordered
    .map(({ releaseNumber }) => releaseNumber)
    .sort()
    .join();
  const [scaledFor, setScaledFor] = useState(pictures);
  if (scaledFor !== pictures) {
    setScaledFor(pictures);
    setTimeZoom(0);
  }
  const axis: TimeAxis = {
    times: ordered.map((release) => Date.parse(dateOfRelease(release).slice(0, 10))),
    selectedIndex: releaseIndexOf(ordered, selected?.releaseNumber),
    zoom,
  };
  return { axis, setTimeZoom };
}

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

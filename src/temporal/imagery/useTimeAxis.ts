import { useState } from 'react';
import { releaseIndexOf } from './releaseOrder';
import { dateOfRelease, type WaybackRelease } from './releases';
import type { TimeAxis } from './timeAxis';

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

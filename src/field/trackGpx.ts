/*
 * Writes a track and its marks as GPX text. Marks come first as waypoints, then one track whose
 * segments follow the breaks in the recording. Waypoints and track points share the same helpers
 * for position, height and time. No minimum number of points is checked here.
 */
import { removeForbiddenXml } from '../core/escapeText';
import type { LatLon } from '../core/records';
import { defaultTrackName, type TrackMark, type TrackPoint } from './track/track';
import { listTrackLines } from './track/trackSegments';

/** GPX 1.1: marks as waypoints, one track segment for each line of the track. */
export function buildTrackGpx(
  points: readonly TrackPoint[],
  name = defaultTrackName,
  marks: readonly (TrackMark & { altitude?: number })[] = [],
): string {
  const waypoints = marks.map(
    (mark) => `  <wpt ${place(mark)}>${when(mark)}<name>${escapeGpxText(mark.name)}</name></wpt>`,
  );
  // The GPX schema fixes the order: waypoints before tracks. The empty last entry ends the text
  // with a line break.
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<gpx version="1.1" creator="Velunor Lumbrava" xmlns="http://www.topografix.com/GPX/1/1">',
    ...waypoints,
    '  <trk>',
    `    <name>${escapeGpxText(name)}</name>`,
    listTrackLines(points).map(describeSegment).join('\n'),
    '  </trk>',
    '</gpx>',
    '',
  ].join('\n');
}

function describeSegment(segment: readonly TrackPoint[]): string {
  const points = segment.map((point) => `      <trkpt ${place(point)}>${when(point)}</trkpt>`);
  return ['    <trkseg>', ...points, '    </trkseg>'].join('\n');
}

function place({ lat, lon }: LatLon): string {
  return `lat="${lat.toFixed(7)}" lon="${lon.toFixed(7)}"`;
}

/**
 * Height must come before time in the schema. A height that is missing or not finite is left out,
 * and an invalid time makes toISOString throw.
 */
function when({ t, altitude }: { t: number; altitude?: number }): string {
  const elevation = Number.isFinite(altitude) ? `<ele>${altitude!.toFixed(3)}</ele>` : '';
  return `${elevation}<time>${new Date(t).toISOString()}</time>`;
}

/** Texts stand only between tags here, where quotes are readable as they are. */
function escapeGpxText(text: string): string {
  // The ampersand goes first; otherwise the & of a fresh &lt; would be escaped again to &amp;lt;.
  return removeForbiddenXml(text).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

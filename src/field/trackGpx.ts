import { removeForbiddenXml } from '../core/escapeText';
import { defaultTrackName, type TrackMark, type TrackPoint } from './track';
import { listTrackLines } from './trackSegments';

/** GPX 1.1: marks as waypoints, one track segment for each line of the track. */
export function buildTrackGpx(
  points: readonly TrackPoint[],
  name = defaultTrackName,
  marks: readonly (TrackMark & { altitude?: number })[] = [],
): string {
  const lines = [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<gpx version="1.1" creator="Velunor Lumbrava" xmlns="http://www.topografix.com/GPX/1/1">',
    ...marks.map(
      (mark) => `  <wpt ${place(mark)}>${when(mark)}<name>${escapeGpxText(mark.name)}</name></wpt>`,
    ),
    '  <trk>',
    `    <name>${escapeGpxText(name)}</name>`,
  ];
  const segments = listTrackLines(points);
  if (!segments.length) lines.push('');
  for (const segment of segments) {
    lines.push('    <trkseg>');
    for (const point of segment) lines.push(`      <trkpt ${place(point)}>${when(point)}</trkpt>`);
    lines.push('    </trkseg>');
  }
  lines.push('  </trk>', '</gpx>', '');
  return lines.join('\n');
}

interface Stop {
  lat: number;
  lon: number;
  t: number;
  altitude?: number;
}

function place({ lat, lon }: Stop): string {
  return `lat="${lat.toFixed(7)}" lon="${lon.toFixed(7)}"`;
}

function when({ t, altitude }: Stop): string {
  const elevation = Number.isFinite(altitude) ? `<ele>${altitude!.toFixed(3)}</ele>` : '';
  return `${elevation}<time>${new Date(t).toISOString()}</time>`;
}

/** Texts stand only between tags here, where quotes are readable as they are. */
function escapeGpxText(text: string): string {
  return removeForbiddenXml(text).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

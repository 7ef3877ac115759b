/*
 * Writes a track as one KML text with a placemark for each line of the track, each mark and each
 * photo. Photos appear by place and note only, without their pictures. Marks and photos pass
 * through a common placemark writer, and free texts are escaped before they reach it.
 */
import { escapeHtml, removeForbiddenXml } from '../core/format';
import type { LatLon } from '../core/records';
import {
  computeTrackLengthM,
  defaultTrackName,
  listTrackLines,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from './track';
import { formatLocalTime, formatTrackDate, formatTrackLength, requireTwoPoints } from './trackLabels';

/** Colours in KML's order: alpha, blue, green, red. */
const styles = `    <Style id="trilhaStyle"><LineStyle><color>ff0000ff</color><width>3</width></LineStyle></Style>
    <Style id="marcoStyle"><IconStyle><color>ff00ffff</color><scale>1.2</scale></IconStyle></Style>
    <Style id="fotoStyle"><IconStyle><color>ffffff00</color><scale>1.0</scale></IconStyle></Style>`;

/** The track with its marks and the places of its photos, for a globe or map viewer. */
export function trackToKml(
  points: readonly TrackPoint[],
  name = defaultTrackName,
  marks: readonly TrackMark[] = [],
  photos: readonly TrackPhoto[] = [],
): string {
  // Stops a track that is too short with an error, before any length or date is worked out from
  // it.
  requireTwoPoints(points);
  const length = escapeText(formatTrackLength(computeTrackLengthM(points)));
  const description = `Distância: ${length} — ${points.length} pontos — ${escapeText(formatTrackDate(points))} — Velunor Lumbrava`;
  // Nothing may come before the XML declaration. An empty list of marks or photos leaves just a
  // blank line between the placemarks.
  return `<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2">
  <Document>
    <name>${escapeText(name)}</name>
    <description>${description}</description>
${styles}
${listTrackLines(points)
  .map((segment) => describeLine(name, segment))
  .join('\n')}
${marks.map(describeMark).join('\n')}
${photos.map(describePhoto).join('\n')}
  </Document>
</kml>
`;
}

function describeLine(name: string, segment: readonly TrackPoint[]): string {
  const positions = segment.map(({ lat, lon, altitude }) => {
    // Number.isFinite is false for undefined as well as NaN, so both give 0 and toFixed is reached
    // only with a real number.
    const height = Number.isFinite(altitude) ? altitude!.toFixed(2) : '0';
    // KML reads longitude, latitude, height, in that order.
    return `            ${lon.toFixed(8)},${lat.toFixed(8)},${height}`;
  });
  return `    <Placemark>
      <name>${escapeText(name)}</name>
      <styleUrl>#trilhaStyle</styleUrl>
      <LineString>
        <tessellate>1</tessellate>
        <coordinates>
${positions.join('\n')}
        </coordinates>
      </LineString>
    </Placemark>`;
}

function describeMark(mark: TrackMark): string {
  // An unknown accuracy is left out rather than shown as a number; 4.6 is shown as ±5 m.
  const accuracy = mark.accuracy === null ? '' : ` — ±${Math.round(mark.accuracy)} m`;
  const description = `<description>Marco de vértice — ${formatLocalTime(mark.t)}${accuracy}</description>`;
  return describePlace(escapeText(mark.name), description, 'marcoStyle', mark);
}

function describePhoto(photo: TrackPhoto, index: number): string {
  // A photo with no note, or an empty one, gets no description element at all.
  const description = photo.note ? `<description>${escapeText(photo.note)}</description>` : '';
  return describePlace(`Foto ${index + 1}`, description, 'fotoStyle', photo);
}

/**
 * Inserts name and description unescaped, since the description already carries its own tags.
 * Callers must escape the texts inside them.
 */
function describePlace(name: string, description: string, style: string, { lat, lon }: LatLon): string {
  return `    <Placemark>
      <name>${name}</name>
      ${description}
      <styleUrl>#${style}</styleUrl>
      <Point><coordinates>${lon.toFixed(8)},${lat.toFixed(8)},0</coordinates></Point>
    </Placemark>`;
}

function escapeText(text: string): string {
  // Forbidden characters are taken out, not escaped, because XML 1.0 does not allow them even as
  // character references.
  return escapeHtml(removeForbiddenXml(text));
}

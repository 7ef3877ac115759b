/*
 * Turns a recorded track, its marks and its photos into KML text, or into a KMZ archive that also
 * carries the pictures. Both exports end in one writer, which puts the track lines first, then the
 * marks, then the photos. What differs is a map from photo object to file name in the archive: the
 * KMZ path fills it while it reads the pictures, the plain path passes it empty. Only the plain
 * path checks for a minimum number of points, because a KMZ may hold photos alone.
 */
import { strToU8, type Zippable, zipSync } from 'fflate';
import { escapeHtml, escapeXml } from '../../core/format/escapeText';
import { countOf, formatDecimal } from '../../core/format/format';
import type { LatLon } from '../../core/records';
import { findCentimetres } from '../../platform/device/positionFix';
import {
  defaultTrackName,
  formatLocalTime,
  formatTrackDate,
  formatTrackLength,
  requireTwoPoints,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from '../track/track';
import { computeTrackLengthM, listTrackLines } from '../track/trackLine';

/** Colours in KML's order: alpha, blue, green, red. */
const styles = `    <Style id="trilhaStyle"><LineStyle><color>ff0000ff</color><width>3</width></LineStyle></Style>
    <Style id="marcoStyle"><IconStyle><color>ff00ffff</color><scale>1.2</scale></IconStyle></Style>
    <Style id="fotoStyle"><IconStyle><color>ffffff00</color><scale>1.0</scale></IconStyle></Style>`;

interface KmlContent {
  name: string;
  points: readonly TrackPoint[];
  marks: readonly TrackMark[];
  photos: readonly TrackPhoto[];
  /** The pictures that go along, by the photo that they belong to. */
  files: ReadonlyMap<TrackPhoto, string>;
}

/** The track with its marks and the places of its photos, for a globe or map viewer. */
export function trackToKml(
  points: readonly TrackPoint[],
  name = defaultTrackName,
  marks: readonly TrackMark[] = [],
  photos: readonly TrackPhoto[] = [],
): string {
  requireTwoPoints(points);
  // With no files listed, a photo placemark shows its note as plain text, without an image.
  return writeKml({ name, points, marks, photos, files: new Map() });
}

interface TrackKmz {
  data: Uint8Array;
  /** Photos whose pictures the device didn't hand over; only their places and notes are in the file. */
  withoutPicture: readonly string[];
}

/**
 * The index counts from 0 and the shown number from 1, so index 2 gives Foto 3. Placemarks and the
 * list of missing pictures share these names.
 */
const nameOfPhoto = (index: number) => `Foto ${index + 1}`;

/** The same with the pictures themselves; there may be photos without a track. */
export async function trackToKmz(
  points: readonly TrackPoint[],
  marks: readonly TrackMark[],
  photos: readonly TrackPhoto[],
  readPicture: (photo: TrackPhoto) => Promise<string | undefined>,
): Promise<TrackKmz> {
  const pictures: Zippable = {};
  const files = new Map<TrackPhoto, string>();
  // The number in the file name comes from the full list, not from the pictures found. If the
  // second of three photos has none, the archive holds foto-1.jpg and foto-3.jpg, still in step
  // with Foto 1 and Foto 3.
  for (const [index, photo] of photos.entries()) {
    const dataUrl = await readPicture(photo);
    if (!dataUrl) continue;
    // This path is both the key in the archive and the image source in doc.kml, so the two must
    // stay the same string.
    const file = `fotos/foto-${index + 1}.jpg`;
    files.set(photo, file);
    // Level 0 stores the bytes as they are, since JPEG data hardly shrinks further. A rejected
    // read or fetch ends the whole export, whereas an empty result only skips the picture.
    pictures[file] = [new Uint8Array(await (await fetch(dataUrl)).arrayBuffer()), { level: 0 }];
  }
  const kml = writeKml({ name: defaultTrackName, points, marks, photos, files });
  return {
    data: zipSync({ 'doc.kml': strToU8(kml), ...pictures }),
    withoutPicture: photos.flatMap((photo, index) => (files.has(photo) ? [] : nameOfPhoto(index))),
  };
}

function writeKml({ name, points, marks, photos, files }: KmlContent): string {
  const placemarks = [
    listTrackLines(points).map((segment) => describeLine(name, segment)),
    marks.map(describeMark),
    photos.map((photo, index) => describePhoto(photo, index, files.get(photo))),
  ];
  // The XML declaration must be the very first characters of the document, so nothing may precede
  // it in this template.
  return `<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2">
  <Document>
    <name>${escapeXml(name)}</name>
    <description>${escapeXml(describeContent(points, photos))}</description>
${styles}
${placemarks.map((group) => group.join('\n')).join('\n')}
  </Document>
</kml>
`;
}

/** Photos may be exported without a track. */
function describeContent(points: readonly TrackPoint[], photos: readonly TrackPhoto[]): string {
  const length = formatTrackLength(computeTrackLengthM(points));
  const content =
    points.length > 0
      ? `Distância: ${length} — ${points.length} pontos — ${formatTrackDate(points)}`
      : `${countOf(photos.length, 'foto')} — ${formatTrackDate(photos)}`;
  return `${content} — Velunor Lumbrava`;
}

function describeLine(name: string, segment: readonly TrackPoint[]): string {
  const positions = segment.map(({ lat, lon, altitude }) => {
    // A missing or NaN altitude fails the finite test and is written as 0, which keeps three
    // values in each position.
    const height = Number.isFinite(altitude) ? altitude!.toFixed(2) : '0';
    // KML puts longitude before latitude, the reverse of how places are usually spoken.
    return `            ${lon.toFixed(8)},${lat.toFixed(8)},${height}`;
  });
  return `    <Placemark>
      <name>${escapeXml(name)}</name>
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
  const accuracy = mark.accuracy === null ? '' : ` — ±${describeMetres(mark.accuracy)} m`;
  const description = `<description>Marco de vértice — ${formatLocalTime(mark.t)}${accuracy}</description>`;
  return describePlace(escapeXml(mark.name), description, 'marcoStyle', mark);
}

function describeMetres(accuracyM: number): string {
  // A result of 2 centimetres is passed on as 0.02 with two decimals. Without a centimetre value
  // the metres are rounded, so 7.6 becomes 8.
  const centimetres = findCentimetres(accuracyM);
  return centimetres === undefined ? String(Math.round(accuracyM)) : formatDecimal(centimetres / 100, 2);
}

/** A photo without a measured place is listed, but put nowhere. */
function describePhoto(photo: TrackPhoto, index: number, file: string | undefined): string {
  const { note = '', isUnplaced } = photo;
  // A viewer takes the description for HTML as soon as there is a picture in it.
  const text = file ? `<img src="${file}" width="480"/><br/>${escapeHtml(note)}` : note;
  // With a picture the note is escaped twice: once as HTML for the viewer, then with the whole
  // markup as XML. A < in the note is first &lt; and then &amp;lt;, so it survives both readings
  // as a character.
  const description = text ? `<description>${escapeXml(text)}</description>` : '';
  const name = nameOfPhoto(index);
  return isUnplaced
    ? describePlace(`${name} (local não medido)`, description, 'fotoStyle')
    : describePlace(name, description, 'fotoStyle', photo);
}

/**
 * Name and description are inserted as they are, so callers must hand them over already escaped.
 * Without a place the Point element is left out and the placemark has no position.
 */
function describePlace(name: string, description: string, style: string, place?: LatLon): string {
  const point =
    place && `<Point><coordinates>${place.lon.toFixed(8)},${place.lat.toFixed(8)},0</coordinates></Point>`;
  return `    <Placemark>
      <name>${name}</name>
      ${description}
      <styleUrl>#${style}</styleUrl>
      ${point ?? ''}
    </Placemark>`;
}

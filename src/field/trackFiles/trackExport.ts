/*
 * Turns the track in the field state into a file of a chosen format and hands it to the device.
 * Each format is an entry that names the file and builds its data; exportTrack reads the state,
 * runs the entry's build, delivers the result and tells the user how it went. The GPX text and the
 * drawing behind the DXF are made here, both from the lines that listTrackLines cuts the track
 * into; the other formats call builders of their own.
 */
import type { CadEditorDrawing, CadEntity, CadVertex } from '../../core/drawing/drawing';
import { type DxfExport, encodeDxf, writeDxf } from '../../core/drawing/dxfWriter';
import { removeForbiddenXml } from '../../core/format/escapeText';
import { formatFileDay } from '../../core/format/fileNames';
import { countOf } from '../../core/format/format';
import type { LatLon } from '../../core/records';
import { deliverFile } from '../../platform/device/deliverFile';
import { failureText } from '../../platform/logs/failureText';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { closeFieldSheet, type FieldState, fieldState, showFieldNotice } from '../fieldState';
import {
  defaultTrackName,
  formatTrackDate,
  formatTrackLength,
  requireTwoPoints,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from '../track/track';
import { computeTrackLengthM, listTrackLines } from '../track/trackLine';
import { readTrackPicture } from '../track/trackStore';
import { trackToKml, trackToKmz } from './trackKml';
import { trackShapefileZip } from './trackShapefile';

interface TrackFile {
  data: string | Uint8Array;
  /** What the user reads once it is delivered. */
  message?: string;
}

interface TrackFormat {
  id: string;
  title: string;
  description: string;
  /** What follows the date in the file's name. */
  ending: string;
  mimeType: string;
  /** Its pictures are the main thing: it needs no track. */
  isForPhotos?: boolean;
  /**
   * May answer at once or later, and may throw: exportTrack awaits it inside its try block and
   * shows a failure as a notice.
   */
  build: (track: Pick<FieldState, 'track' | 'marks' | 'photos'>) => TrackFile | Promise<TrackFile>;
}

export const photosFormat: TrackFormat = {
  id: 'kmz',
  title: 'KMZ com fotos',
  description: 'Google Earth — as fotos vão junto, cada uma no seu lugar',
  ending: '.kmz',
  mimeType: 'application/vnd.google-earth.kmz',
  isForPhotos: true,
  build: async ({ track, marks, photos }) => {
    const { data, withoutPicture } = await trackToKmz(track.points, marks, photos, readTrackPicture);
    // Photos without a picture are still in the list, so they are taken off the count: 2 photos
    // with 1 unreadable give "1 foto", and the missing one is named after it.
    const pictureCount = photos.length - withoutPicture.length;
    const missing =
      withoutPicture.length > 0 ? ` ⚠ Sem a imagem, ilegível: ${withoutPicture.join(', ')}.` : '';
    return { data, message: `KMZ pronto, com ${countOf(pictureCount, 'foto')}.${missing}` };
  },
};

export const trackFormats: readonly TrackFormat[] = [
  {
    id: 'gpx',
    title: 'GPX',
    description: 'Garmin, Google Earth, apps de GPS',
    ending: '.gpx',
    mimeType: 'application/gpx+xml',
    build: ({ track, marks }) => ({ data: buildTrackGpx(track.points, defaultTrackName, marks) }),
  },
  {
    id: 'kml',
    title: 'KML',
    description: 'Google Earth / Maps — com marcos e locais das fotos',
    ending: '.kml',
    mimeType: 'application/vnd.google-earth.kml+xml',
    build: ({ track, marks, photos }) => ({
      data: trackToKml(track.points, defaultTrackName, marks, photos),
    }),
  },
  photosFormat,
  {
    id: 'dxf',
    title: 'DXF (UTM)',
    description: 'AutoCAD / Civil 3D — georreferenciado SIRGAS 2000',
    ending: '.dxf',
    mimeType: 'application/dxf',
    build: ({ track, marks, photos }) => {
      const { dxf, zone } = buildTrackDxf(track.points, marks, photos);
      // trackToCadDrawing leaves unplaced photos out, so the message says how many the file lacks.
      const unplacedCount = photos.filter(({ isUnplaced }) => isUnplaced).length;
      const left =
        unplacedCount > 0 ? ` Sem local medido, fora do desenho: ${countOf(unplacedCount, 'foto')}.` : '';
      return {
        data: encodeDxf(dxf),
        message: `Trilha exportada em DXF (UTM ${zone} — SIRGAS 2000).${left}`,
      };
    },
  },
  {
    id: 'shp',
    title: 'SHP (ZIP)',
    description: 'QGIS / SIG — shapefile SIRGAS 2000 (EPSG:4674)',
    ending: '-shp.zip',
    mimeType: 'application/zip',
    build: ({ track, marks }) => ({
      data: trackShapefileZip(track.points, marks),
      message: 'Shapefile exportado (SIRGAS 2000 — abre no QGIS).',
    }),
  },
];

/** Hands the track over as a file; answers why not when there is nothing to hand over. */
export async function exportTrack(format: TrackFormat): Promise<string | undefined> {
  const { track, marks, photos } = fieldState();
  // Noted before the length check, so a refused export counts as well.
  recordToolUsage('satellite', `track_export_${format.id}`, 'download', {
    label: `Exportar trilha ${format.id.toUpperCase()}`,
    metadata: { points: track.points.length, marks: marks.length },
  });
  // The one case that is answered to the caller, while the sheet is still open. Later failures
  // become notices, and the answer stays undefined.
  if (track.points.length < 2 && !format.isForPhotos) return 'Trilha muito curta para exportar.';
  closeFieldSheet();
  const report = (problem: string) => showFieldNotice(`Não foi possível exportar: ${problem}`);
  // Photos loaded from the store come without their pictures, which are read during the build, so
  // the user may have to wait.
  if (format.isForPhotos) showFieldNotice('Juntando as fotos…');
  try {
    const { data, message } = await format.build({ track, marks, photos });
    const filename = `trilha-${formatFileDay()}${format.ending}`;
    const result = await deliverFile({ filename, mimeType: format.mimeType, data });
    // Who cancels the delivery sees neither an error nor the message that the file is ready.
    if (!result.ok && !result.canceled) report(result.error);
    if (result.ok && message) showFieldNotice(message);
  } catch (failure) {
    report(failureText(failure));
  }
  return undefined;
}

// --- GPX ---

/** GPX 1.1: marks as waypoints, one track segment for each line of the track. */
export function buildTrackGpx(
  points: readonly TrackPoint[],
  name = defaultTrackName,
  marks: readonly (TrackMark & { altitude?: number })[] = [],
): string {
  const waypoints = marks.map(
    (mark) => `  <wpt ${place(mark)}>${when(mark)}<name>${escapeGpxText(mark.name)}</name></wpt>`,
  );
  // GPX 1.1 fixes this order: waypoints stand before tracks. The empty last entry ends the text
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
  // Seven decimals are about a centimetre on the ground. toFixed also keeps tiny values out of
  // exponent notation: 1e-7 becomes 0.0000001.
  return `lat="${lat.toFixed(7)}" lon="${lon.toFixed(7)}"`;
}

function when({ t, altitude }: { t: number; altitude?: number }): string {
  // A missing or non-finite altitude gives no elevation at all, rather than a false zero. GPX
  // wants the elevation before the time, and both before a waypoint's name.
  const elevation = Number.isFinite(altitude) ? `<ele>${altitude!.toFixed(3)}</ele>` : '';
  return `${elevation}<time>${new Date(t).toISOString()}</time>`;
}

/** Texts stand only between tags here, where quotes are readable as they are. */
function escapeGpxText(text: string): string {
  // Ampersands are replaced first; done last, this would also escape those that the other two
  // replacements bring in, and a reader would show the entity instead of the sign.
  return removeForbiddenXml(text).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

// --- DXF ---

const layers = [
  { id: 'trilha', name: 'TRILHA', color: '#ff0000' },
  { id: 'marcos', name: 'TRILHA_MARCOS', color: '#ffff00' },
  { id: 'fotos', name: 'TRILHA_FOTOS', color: '#00ffff' },
  { id: 'info', name: 'TRILHA_INFO', color: '#ffffff' },
];

const infoHeightM = 3;

/** The track, its marks and the places of its photos as the CAD editor draws them. */
export function trackToCadDrawing(
  points: readonly TrackPoint[],
  marks: readonly TrackMark[] = [],
  photos: readonly TrackPhoto[] = [],
): CadEditorDrawing {
  const entities: CadEntity[] = [];
  let count = 0;
  // Serves entities and the vertices of points and text alike, so their ids follow the order
  // below: lines, marks, photos, text.
  const nextId = () => `trk_${count++}`;
  const addPlace = (layerId: string, { lat, lon }: LatLon, name: string) => {
    // The entity takes its id before its vertex does: after a single line, the first mark is trk_1
    // with vertex trk_2.
    const id = nextId();
    const vertex: CadVertex = { id: nextId(), lat, lon, name };
    entities.push({ id, type: 'point', layerId, vertices: [vertex] });
  };

  const lines = listTrackLines(points);
  for (const segment of lines) {
    const id = nextId();
    const vertices = segment.map(({ lat, lon }, index) => ({ id: `v${count}_${index}`, lat, lon }));
    entities.push({ id, type: 'polyline', layerId: 'trilha', vertices, closed: false });
  }
  for (const mark of marks) addPlace('marcos', mark, mark.name);
  photos.forEach((photo, index) => {
    // Unplaced photos keep their number though they are not drawn, so FOTO 3 is the third photo of
    // the list.
    if (!photo.isUnplaced) addPlace('fotos', photo, `FOTO ${index + 1}`);
  });
  // The text needs a place even when listTrackLines gives no line; for an empty track this is
  // undefined and the text is left out.
  const first = lines[0]?.[0] ?? points[0];
  if (first) {
    const length = formatTrackLength(computeTrackLengthM(points));
    entities.push({
      id: nextId(),
      type: 'text',
      layerId: 'info',
      vertices: [{ id: nextId(), lat: first.lat, lon: first.lon }],
      text: `TRILHA VELUNOR ${formatTrackDate(points)} - ${length} - ${points.length} PTS`,
      textHeightM: infoHeightM,
    });
  }
  return {
    coordSystem: 'SIRGAS 2000 / UTM',
    layers: layers.map((layer) => ({ ...layer, visible: true, locked: false })),
    entities,
  };
}

export function buildTrackDxf(
  points: readonly TrackPoint[],
  marks: readonly TrackMark[] = [],
  photos: readonly TrackPhoto[] = [],
): DxfExport {
  // Stops a track that is too short before anything is drawn; trackToCadDrawing has no such limit
  // itself.
  requireTwoPoints(points);
  return writeDxf(trackToCadDrawing(points, marks, photos));
}

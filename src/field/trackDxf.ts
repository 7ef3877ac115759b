/*
 * Turns a recorded track into a CAD drawing and that drawing into DXF. Lines of the track become
 * open polylines, marks and measured photos become points, and one text sums up the track; each
 * kind goes to its own layer. Entity ids come from one counter, so the order of adding decides
 * them.
 */
import type { CadEditorDrawing, CadEntity, CadVertex } from '../core/drawing';
import { type DxfExport, writeDxf } from '../core/dxfWriter';
import type { LatLon } from '../core/records';
import {
  formatTrackDate,
  formatTrackLength,
  requireTwoPoints,
  type TrackMark,
  type TrackPhoto,
  type TrackPoint,
} from './track/track';
import { computeTrackLengthM, listTrackLines } from './track/trackLine';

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
  const nextId = () => `trk_${count++}`;
  const addPlace = (layerId: string, { lat, lon }: LatLon, name: string) => {
    const id = nextId();
    const vertex: CadVertex = { id: nextId(), lat, lon, name };
    entities.push({ id, type: 'point', layerId, vertices: [vertex] });
  };

  const lines = listTrackLines(points);
  for (const segment of lines) {
    const id = nextId();
    // The counter is already past the line's own id here, which keeps the vertices of different
    // lines apart: line trk_0 has v1_0 and v1_1, line trk_1 has v2_0.
    const vertices = segment.map(({ lat, lon }, index) => ({ id: `v${count}_${index}`, lat, lon }));
    entities.push({ id, type: 'polyline', layerId: 'trilha', vertices, closed: false });
  }
  for (const mark of marks) addPlace('marcos', mark, mark.name);
  photos.forEach((photo, index) => {
    // The number comes from the whole list, so a skipped photo leaves a gap: with the second of
    // three unplaced, the drawing has FOTO 1 and FOTO 3.
    if (!photo.isUnplaced) addPlace('fotos', photo, `FOTO ${index + 1}`);
  });
  // Without any line the text stands at the first point; without points there is no text.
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
  requireTwoPoints(points);
  return writeDxf(trackToCadDrawing(points, marks, photos));
}

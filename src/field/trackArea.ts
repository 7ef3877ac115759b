import type { LatLon } from '../core/records';
import type { RingVertex } from '../core/ringVertex';
import { recordToolUsage } from '../platform/usageLog';
import { closeFieldSheet, fieldState, showFieldNotice, updateField } from './fieldState';
import { mergeNativeTrackPoints, showTrack } from './track/keptTrack';
import { clearNativeTrack } from './track/nativeTrack';
import { clearTrackPhotos } from './track/trackPhotoStore';
import { endRecording, isRecordedElsewhere } from './track/trackRecording';
import { clearTrackMarks, clearTrackPoints, saveTrackMarks, saveTrackPoints } from './track/trackStore';
import { findWalkedArea, noWalk, type Walk } from './walkedArea';

/** What became the drawn area, and how many points the track had then; it goes once the area is a project. */
let taken: { corners: readonly LatLon[]; pointCount: number; earlier: Walk } | undefined;

/**
 * The corners of the walked area. The track itself stays until the area is a project, since a drawing that is only on
 * the map is soon lost.
 */
export async function takeTrackArea(): Promise<RingVertex[] | undefined> {
  if (isRecordedElsewhere()) return undefined;
  const { marks, track } = fieldState();
  recordToolUsage('satellite', 'track_as_area', 'use', {
    label: 'Usar trilha como area',
    metadata: { points: track.points.length, marks: marks.length },
  });
  await mergeNativeTrackPoints();
  const { corners, isMarked, earlier } = findWalkedArea({ points: fieldState().track.points, marks });
  if (corners.length < 3) {
    showFieldNotice('Trilha curta — ande mais (ou marque 3+ vértices) para fechar uma área.');
    return undefined;
  }
  await endRecording();
  if (isMarked) showFieldNotice(`Área fechada pelos ${corners.length} marcos de vértice.`);
  taken = { corners, pointCount: fieldState().track.points.length, earlier };
  return corners;
}

/** Whether corners of the area are those of the track, and not all drawn or moved since. */
function isOfTrack(area: readonly LatLon[]): boolean {
  return (taken?.corners ?? []).some(({ lat, lon }) =>
    area.some((place) => place.lat === lat && place.lon === lon),
  );
}

/**
 * The area is a project now; a track that it was made of has served, also when a corner was moved since. Whatever
 * else came in the drawing's place leaves the track alone. Photos stay.
 */
export async function releaseTrackOfArea(area: readonly LatLon[]): Promise<void> {
  const { pointCount, earlier } = taken ?? {};
  if (isOfTrack(area) && pointCount === fieldState().track.points.length) await clearTrack(earlier);
}

async function clearTrack({ points, marks }: Walk = noWalk): Promise<void> {
  taken = undefined;
  showTrack(points);
  updateField({ marks, nativeState: undefined });
  await Promise.all([
    marks.length > 0 ? saveTrackMarks(marks) : clearTrackMarks(),
    points.length > 0 ? saveTrackPoints(points) : clearTrackPoints(),
    clearNativeTrack(),
  ]);
}

export async function discardTrack(): Promise<void> {
  closeFieldSheet();
  if (isRecordedElsewhere()) return;
  const { track, photos } = fieldState();
  recordToolUsage('satellite', 'track_discard', 'clear', {
    label: 'Descartar trilha',
    metadata: { points: track.points.length, photos: photos.length },
  });
  await endRecording();
  updateField({ photos: [] });
  await Promise.all([clearTrack(), clearTrackPhotos()]);
}

import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import type { PositionFix } from '../../platform/device/positionFix';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { closeFieldSheet, fieldState, showFieldNotice, updateField } from '../fieldState';
import { describeAccuracy, describeSilence, findCurrentFix, waitForFix } from '../positionWatch';
import { fullStoreMessage, mergeNativeTrackPoints, readMissedTrack, showTrack } from '../track/keptTrack';
import { clearNativeTrack } from '../track/phoneRecorder';
import type { TrackMark } from '../track/track';
import { endRecording, isRecordedElsewhere } from '../track/trackRecording';
import {
  clearTrackMarks,
  clearTrackPhotos,
  clearTrackPoints,
  saveTrackMarks,
  saveTrackPoints,
} from '../track/trackStore';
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

/**
 * The area is a project now; a track that it was made of has served, also when a corner was moved since. Whatever
 * else came in the drawing's place leaves the track alone. Photos stay.
 */
export async function releaseTrackOfArea(area: readonly LatLon[]): Promise<void> {
  const { pointCount, earlier } = taken ?? {};
  if (isOfTrack(area) && pointCount === fieldState().track.points.length) await clearTrack(earlier);
}

/** Whether corners of the area are those of the track, and not all drawn or moved since. */
function isOfTrack(area: readonly LatLon[]): boolean {
  return (taken?.corners ?? []).some(({ lat, lon }) =>
    area.some((place) => place.lat === lat && place.lon === lon),
  );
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

/** A second tap while the receiver is waited for means the same corner. */
let isMarking = false;

/** A corner stands where the surveyor stands now: what was known before is the place of an earlier moment. */
export async function markTrackVertex(): Promise<void> {
  if (isMarking) return;
  isMarking = true;
  const fix = findCurrentFix() ?? (await waitForFix('Aguarde o GPS travar para marcar o vértice.'));
  // The names go on from those of marks that the device didn't hand over before.
  const isRead = await readMissedTrack();
  isMarking = false;
  // Ended meanwhile, the walk has no more corners.
  if (!fieldState().isRecording) return;
  if (!fix)
    return showFieldNotice(`${describeSilence()}: o vértice não foi marcado. Toque em “Marco” de novo.`);
  const { coord, accuracy } = fix;
  const last = fieldState().marks.at(-1);
  if (last && isSameMark(last, fix)) return showFieldNotice(`Vértice ${last.name} já está marcado aqui.`);
  const name = `M${fieldState().marks.length + 1}`;
  recordToolUsage('satellite', 'track_mark_vertex', 'add', {
    label: 'Marcar vértice na trilha',
    metadata: { name, ...(accuracy !== null && { accuracy }) },
  });
  updateField({ marks: [...fieldState().marks, { ...coord, t: Date.now(), name, accuracy }] });
  const isStored = isRead && (await saveTrackMarks(fieldState().marks));
  showFieldNotice(isStored ? `Vértice ${name} marcado${describeAccuracy(fix)}.` : fullStoreMessage);
}

const repeatedWithinMs = 5000;
/** Metres. Whoever walks on leaves this behind in a second. */
const samePlaceM = 1;

/** A button pressed twice means one corner, which two positions of a moment never give at quite the same place. */
function isSameMark(last: TrackMark, { coord, accuracy }: PositionFix): boolean {
  return (
    Date.now() - last.t < repeatedWithinMs &&
    computeHaversineDistance(last, coord) <= Math.min(accuracy ?? 0, samePlaceM)
  );
}

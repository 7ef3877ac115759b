import { fieldState, showFieldNotice, updateField } from '../fieldState';
import { isRecorderOfOtherUser } from './fieldDatabase';
import { type NativeTrackSnapshot, restoreNativeTrack } from './phoneRecorder';
import { mergeRecorded, pointId } from './pointKeeper';
import type { TrackMark, TrackPoint } from './track';
import { buildTrackLine } from './trackLine';
import { loadTrackMarks, loadTrackPhotos, loadTrackPoints, saveTrackPoints } from './trackStore';

export const fullStoreMessage = 'Memória do aparelho cheia — exporte a trilha agora para não perder.';

const own = {
  /** On a full device some points are only in this window. */
  isKept: true,
  /** Until the stored track is read, it isn't shown, and must not be overwritten. */
  isRead: false,
  /** Done when the newest reading is shown. */
  reading: Promise.resolve(),
};

/** Whether the device has all points that this window shows. */
export const isTrackKept = () => own.isKept;

export const whenTrackRead = () => own.reading;

/** Reads what the device didn't hand over at the start. False while it still doesn't. */
export async function readMissedTrack(): Promise<boolean> {
  if (own.isRead) return true;
  const [points, marks] = await Promise.all([loadTrackPoints(), loadTrackMarks()]);
  if (!points || !marks) return false;
  // Another point may have asked meanwhile.
  if (own.isRead) return true;
  own.isRead = true;
  const knownIds = new Set(points.map(pointId));
  // The device may have handed over its marks at once, and the phone's recorder some of the points.
  showTrack([...points, ...fieldState().track.points.filter((point) => !knownIds.has(pointId(point)))]);
  const isNewMark = ({ t }: TrackMark) => marks.every((mark) => mark.t !== t);
  updateField({ marks: [...marks, ...fieldState().marks.filter(isNewMark)] });
  return true;
}

export async function storeTrack(firstChanged = 0): Promise<void> {
  // What was refused before is written too, as soon as there is room.
  const first = own.isKept && own.isRead ? firstChanged : 0;
  const isStored = (await readMissedTrack()) && (await saveTrackPoints(fieldState().track.points, first));
  if (!isStored) showFieldNotice(fullStoreMessage);
  // That the end was stored tells nothing of the points before it.
  if (!isStored || first === 0) own.isKept = isStored;
}

export function showTrack(points: readonly TrackPoint[]): void {
  updateField({ track: buildTrackLine(points) });
}

/** Everything that the phone's recorder holds of this user's way: it knows no accounts. */
export async function readNativeTrack(): Promise<NativeTrackSnapshot | null> {
  return isRecorderOfOtherUser() ? null : restoreNativeTrack();
}

/** Adds what the phone's recorder stored while the program didn't listen. */
export async function mergeNativeTrackPoints(): Promise<void> {
  const snapshot = await readNativeTrack();
  if (snapshot) await addRecordedPoints(snapshot.points);
}

export async function addRecordedPoints(points: readonly TrackPoint[]): Promise<void> {
  const known = fieldState().track.points;
  const merged = mergeRecorded(known, points);
  const isKnown = (point: TrackPoint, index: number) => pointId(point) === pointId(known[index]!);
  if (merged.length === known.length && merged.every(isKnown)) return;
  showTrack(merged);
  await storeTrack();
}

/** Reads track, marks and photos again. One reading after the other: the newest is shown last. */
export function readStores(): Promise<void> {
  own.reading = own.reading.then(showStores);
  return own.reading;
}

async function showStores(): Promise<void> {
  const [points, marks] = await Promise.all([loadTrackPoints(), loadTrackMarks(), readPhotos()]);
  own.isRead = points !== undefined && marks !== undefined;
  updateField({ marks: marks ?? [] });
  showTrack(points ?? []);
}

/** Reads the photos again; those that the device had no room for are only in this window. */
export async function readPhotos(): Promise<void> {
  const stored = await loadTrackPhotos();
  const left = fieldState().photos.filter(
    ({ t, dataUrl }) => dataUrl !== undefined && stored.every((photo) => photo.t !== t),
  );
  updateField({ photos: [...stored, ...left] });
}

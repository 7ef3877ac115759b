import type { LatLon } from '../core/records';
import { findPosition } from '../platform/geolocation';
import { takePhoto } from '../platform/photos';
import { recordToolUsage } from '../platform/usageLog';
import { fieldState, showFieldNotice, updateField } from './fieldStore';
import type { TrackPhoto } from './track';
import { openFieldTools } from './trackRecording';
import { saveTrackPhotos } from './trackStore';

const noteSaveMs = 500;
let noteTimer: ReturnType<typeof setTimeout> | undefined;

/** Takes a photo where the surveyor stands; without a position at the end of the track or in the map's middle. */
export async function captureFieldPhoto(mapCenter: LatLon): Promise<void> {
  recordToolUsage('satellite', 'field_photo', 'capture', {
    label: 'Foto de campo',
    metadata: { hasPosition: fieldState().position !== undefined },
  });
  const [photo] = await Promise.all([takePhoto('camera'), openFieldTools()]);
  if (photo.status === 'unreadable') return showFieldNotice('Não foi possível ler esta foto.');
  if (photo.status === 'canceled') return;
  const { position, track, photos, isLocating, quality } = fieldState();
  const { lat, lon } = position ?? track.points.at(-1) ?? mapCenter;
  const t = Date.now();
  await keepPhotos([...photos, { lat, lon, t, dataUrl: photo.dataUrl }]);
  if (position && (!isLocating || quality?.stale)) await bringToPosition(t);
}

const positionWaitMs = 15_000;

/** The position was that of an earlier moment: the surveyor may stand at another corner since. */
async function bringToPosition(t: number): Promise<void> {
  const fix = await findPosition(positionWaitMs);
  if (!fix) {
    showFieldNotice('O GPS não respondeu: a foto ficou na última posição conhecida.');
    return;
  }
  const { lat, lon } = fix.coord;
  await keepPhotos(fieldState().photos.map((photo) => (photo.t === t ? { ...photo, lat, lon } : photo)));
}

async function keepPhotos(photos: readonly TrackPhoto[]): Promise<void> {
  updateField({ photos });
  clearTimeout(noteTimer);
  const stored = await saveTrackPhotos(photos);
  if (stored === photos.length) return;
  showFieldNotice(
    stored === 0
      ? 'Memória do aparelho cheia: esta foto não foi guardada. Exporte a trilha e libere espaço.'
      : `Só as ${stored} fotos mais recentes ficam guardadas neste aparelho.`,
  );
}

export function setFieldPhotoNote(t: number, note: string): void {
  updateField({ photos: fieldState().photos.map((photo) => (photo.t === t ? { ...photo, note } : photo)) });
  clearTimeout(noteTimer);
  noteTimer = setTimeout(saveNotes, noteSaveMs);
}

/** Also when the photo's card closes, so that the last words typed are not lost. */
export function saveNotes(): void {
  void keepPhotos(fieldState().photos);
}

export function deleteFieldPhoto(t: number): void {
  void keepPhotos(fieldState().photos.filter((photo) => photo.t !== t));
}

import { formatFileTime } from '../core/fileNames';
import { countOf } from '../core/format';
import type { LatLon } from '../core/records';
import { deliverFile } from '../platform/deliverFile';
import { takePhoto } from '../platform/photos';
import { noteKept } from '../platform/refusedWrites';
import { readFreeBytes } from '../platform/storageRoom';
import { recordToolUsage } from '../platform/usageLog';
import { fieldState, showFieldNotice, updateField } from './fieldState';
import { openFieldTools } from './openFieldTools';
import { describeAccuracy, findCurrentFix, waitForFix } from './positionWatch';
import type { TakenPhoto, TrackPhoto } from './track';
import { changeTrackPhoto, deleteTrackPhoto, readTrackPicture, saveTrackPhoto } from './trackPhotoStore';

const photoName = 'a última foto de campo';
const noteSaveMs = 500;
/** The photo whose note is not stored yet as it was typed, and what will store it. */
let unsaved: { t: number; timer: ReturnType<typeof setTimeout> } | undefined;

/**
 * Takes a photo where the surveyor stands. Until a receiver says where that is, it stands at the end of the track or
 * in the map's middle, so that it can be found, and says so.
 */
export async function captureFieldPhoto(mapCenter: LatLon): Promise<void> {
  recordToolUsage('satellite', 'field_photo', 'capture', {
    label: 'Foto de campo',
    metadata: { hasPosition: fieldState().position !== undefined },
  });
  const [photo] = await Promise.all([takePhoto('camera'), openFieldTools()]);
  if (photo.status === 'unreadable') return showFieldNotice('Não foi possível ler esta foto.');
  if (photo.status === 'canceled') return;
  const { position, track } = fieldState();
  const fix = findCurrentFix();
  const { lat, lon } = fix?.coord ?? position ?? track.points.at(-1) ?? mapCenter;
  const t = Date.now();
  await keepPhoto({ lat, lon, t, dataUrl: photo.dataUrl, ...(!fix && { isUnplaced: true }) });
  if (!fix) await placePhoto(t);
}

async function keepPhoto({ dataUrl, ...photo }: TakenPhoto): Promise<void> {
  updateField({ photos: [...fieldState().photos, { ...photo, dataUrl }] });
  if (!noteKept(photoName, await saveTrackPhoto({ ...photo, dataUrl }))) {
    showFieldNotice(
      'Memória do aparelho cheia: esta foto não foi guardada. Toque nela no mapa e baixe-a agora.',
    );
    return;
  }
  changePhoto(photo.t, { dataUrl: undefined });
  const freeBytes = await readFreeBytes();
  if (freeBytes === undefined || freeBytes > scarceBytes) return;
  const more = Math.floor(freeBytes / dataUrl.length);
  showFieldNotice(
    `Pouco espaço no aparelho: ${more === 1 ? 'cabe' : 'cabem'} cerca de ${countOf(more, 'foto')}. Exporte a trilha com as fotos e libere espaço.`,
  );
}

/** Bytes. With less left, the user is warned, since projects and tracks need some of it too. */
const scarceBytes = 30_000_000;

function changePhoto(t: number, change: Partial<TrackPhoto>): void {
  updateField({
    photos: fieldState().photos.map((photo) => (photo.t === t ? { ...photo, ...change } : photo)),
  });
}

async function keepChange(what: string, t: number, change: Partial<TrackPhoto>): Promise<boolean> {
  return noteKept(what, await changeTrackPhoto(t, change));
}

/** A position known before is that of an earlier moment: the surveyor may stand at another corner since. */
async function placePhoto(t: number): Promise<void> {
  const fix = await waitForFix('Foto guardada. Buscando o GPS para marcar o local…');
  if (!fix) {
    showFieldNotice('O GPS não respondeu: a foto ficou guardada sem local medido.');
    return;
  }
  const place = { lat: fix.coord.lat, lon: fix.coord.lon, isUnplaced: undefined };
  changePhoto(t, place);
  if (!(await keepChange('o local da foto de campo', t, place))) return;
  showFieldNotice(`Local da foto marcado pelo GPS${describeAccuracy(fix)}.`);
}

export function setFieldPhotoNote(t: number, note: string): void {
  if (t !== unsaved?.t) saveNote();
  changePhoto(t, { note });
  // Saves a while after the first letter, not after the last one: a flat battery would take all that was typed without
  // a pause.
  unsaved ??= { t, timer: setTimeout(saveNote, noteSaveMs) };
}

/** Also when the photo's card closes, so that the last words typed are not lost. */
export function saveNote(): void {
  if (!unsaved) return;
  const { t: unsavedT, timer } = unsaved;
  clearTimeout(timer);
  unsaved = undefined;
  const photo = fieldState().photos.find(({ t }) => t === unsavedT);
  if (photo) void keepChange('a anotação da foto de campo', photo.t, { note: photo.note });
}

export function deleteFieldPhoto(t: number): void {
  const isLeftOut = fieldState().photos.some((photo) => photo.t === t && photo.dataUrl !== undefined);
  if (isLeftOut) noteKept(photoName, true);
  updateField({ photos: fieldState().photos.filter((photo) => photo.t !== t) });
  void deleteTrackPhoto(t);
}

/** Hands one picture over as a file. */
export async function downloadFieldPhoto(photo: TrackPhoto): Promise<void> {
  const isDone = await deliverPicture(photo).catch(() => false);
  if (!isDone) showFieldNotice('Não foi possível salvar esta foto.');
}

/** Whether the user got the picture, or did without it. */
async function deliverPicture(photo: TrackPhoto): Promise<boolean> {
  const dataUrl = await readTrackPicture(photo);
  if (!dataUrl) return false;
  const { ok, canceled } = await deliverFile({
    filename: `foto-${formatFileTime(new Date(photo.t))}.jpg`,
    mimeType: 'image/jpeg',
    data: await (await fetch(dataUrl)).blob(),
  });
  return ok || canceled === true;
}

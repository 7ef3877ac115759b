import { formatFileTime } from '../../core/format/fileNames';
import { countOf } from '../../core/format/format';
import type { LatLon } from '../../core/records';
import { deliverFile } from '../../platform/device/deliverFile';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { takePhoto } from '../../platform/pictures/photos';
import { noteKept } from '../../platform/store/refusedWrites';
import { bytesForProjects, readFreeBytes } from '../../platform/store/storageRoom';
import { fieldState, noticeMs, showFieldNotice, updateField } from '../fieldState';
import { describeAccuracy, describeSilence, findCurrentFix, waitForFix } from '../positionWatch';
import { openFieldTools } from '../track/openFieldTools';
import type { TakenPhoto, TrackPhoto } from '../track/track';
import { changeTrackPhoto, deleteTrackPhoto, readTrackPicture, saveTrackPhoto } from '../track/trackStore';

const photoName = 'a última foto de campo';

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
  const taken = { lat, lon, t: Date.now(), dataUrl: photo.dataUrl, ...(!fix && { isUnplaced: true }) };
  const isKept = await keepPhoto(taken);
  const placed = fix ? undefined : await placePhoto(taken.t, isKept);
  // Deleted while the receiver was waited for.
  if (!fieldState().photos.some(({ t }) => t === taken.t)) return;
  if (!isKept) return showFieldNotice(refusedText);
  const notices = [placed, await describeScarceRoom(taken)].filter((text) => text !== undefined);
  if (notices.length > 0) showFieldNotice(notices.join(' '), notices.length * noticeMs);
}

const refusedText =
  'Memória do aparelho cheia: esta foto não foi guardada. Toque nela no mapa e baixe-a agora.';

/** Shows it on the map. Its picture stays in memory only as long as the device has no room for it. */
async function keepPhoto(photo: TakenPhoto): Promise<boolean> {
  updateField({ photos: [...fieldState().photos, photo] });
  const isKept = noteKept(photoName, await saveTrackPhoto(photo));
  if (isKept) changePhoto(photo.t, { dataUrl: undefined });
  return isKept;
}

/** Nothing while there is enough. */
async function describeScarceRoom({ dataUrl }: TakenPhoto): Promise<string | undefined> {
  const freeBytes = await readFreeBytes();
  if (freeBytes === undefined || freeBytes > bytesForProjects) return undefined;
  const more = Math.floor(freeBytes / dataUrl.length);
  return `Pouco espaço no aparelho: ${more === 1 ? 'cabe' : 'cabem'} cerca de ${countOf(more, 'foto')}. Exporte a trilha com as fotos e libere espaço.`;
}

/** Changes what the map shows of a photo. */
export function changePhoto(t: number, change: Partial<TrackPhoto>): void {
  updateField({
    photos: fieldState().photos.map((photo) => (photo.t === t ? { ...photo, ...change } : photo)),
  });
}

/**
 * Asks the receiver anew: a position known before is that of an earlier moment, and the surveyor may stand at another
 * corner since. Answers what came of it.
 */
async function placePhoto(t: number, isKept: boolean): Promise<string | undefined> {
  const fix = await waitForFix(isKept ? 'Foto guardada. Buscando o GPS para marcar o local…' : refusedText);
  const place = fix && { lat: fix.coord.lat, lon: fix.coord.lon, isUnplaced: undefined };
  if (place) changePhoto(t, place);
  if (!isKept) return undefined;
  if (!place) return `${describeSilence()}: a foto ficou guardada sem local medido.`;
  if (!(await keepChange('o local da foto de campo', t, place))) return undefined;
  return `Local da foto marcado pelo GPS${describeAccuracy(fix)}.`;
}

/** Stores a change, and says on every screen if the device has no room for it. */
export async function keepChange(what: string, t: number, change: Partial<TrackPhoto>): Promise<boolean> {
  return noteKept(what, await changeTrackPhoto(t, change));
}

/** A photo that the device doesn't let go of comes back: the user was told that no copy stays. */
export async function deleteFieldPhoto(t: number): Promise<void> {
  const photo = fieldState().photos.find((other) => other.t === t);
  const isLeftOut = photo?.dataUrl !== undefined;
  if (isLeftOut) noteKept(photoName, true);
  updateField({ photos: fieldState().photos.filter((other) => other !== photo) });
  if ((await deleteTrackPhoto(t)) || !photo || isLeftOut) return;
  updateField({ photos: [...fieldState().photos, photo] });
  showFieldNotice('Não foi possível remover esta foto. Tente de novo.');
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

const noteSaveMs = 500;
/** The photo whose note is not stored yet as it was typed, and what will store it. */
let unsaved: { t: number; timer: ReturnType<typeof setTimeout> } | undefined;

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

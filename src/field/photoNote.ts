import { changePhoto, keepChange } from './fieldPhotos';
import { fieldState } from './fieldState';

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

import { isRecord } from '../../core/isRecord';
import { openFieldDatabase, writeToField } from './fieldDatabase';
import { readOldRecords, removeOldRecords } from './oldTrackRecords';
import { hasPlaceAndTime, type TakenPhoto, type TrackPhoto } from './track';
import { announceWritten } from './trackChanges';

/** Without their pictures, which are read one by one: those of some days together fill a phone's memory. */
export async function loadTrackPhotos(): Promise<TrackPhoto[]> {
  const left = await takeOverOldPhotos();
  try {
    const photos: TrackPhoto[] = [];
    const { store } = (await openFieldDatabase()).transaction('photos');
    for (let cursor = await store.openCursor(); cursor; cursor = await cursor.continue()) {
      const { dataUrl, ...photo } = cursor.value;
      if (isTrackPhoto(cursor.value)) photos.push(photo);
    }
    return [...left, ...photos];
  } catch {
    return left;
  }
}

/** Answers those that the database has no room for. */
async function takeOverOldPhotos(): Promise<TakenPhoto[]> {
  const left: TakenPhoto[] = [];
  for (const photo of readOldRecords('photos').filter(isTrackPhoto)) {
    if (!(await saveTrackPhoto(photo))) left.push(photo);
  }
  if (left.length === 0) removeOldRecords('photos');
  return left;
}

function isTrackPhoto(value: unknown): value is TakenPhoto {
  return isRecord(value) && typeof value.dataUrl === 'string' && hasPlaceAndTime(value);
}

/** False when the device has no room left; the photos that it holds stay. */
export function saveTrackPhoto(photo: TakenPhoto): Promise<boolean> {
  return announceWritten(writeToField('photos', (store) => store.put(photo, photo.t)));
}

/** Changes what stands beside the picture. */
export function changeTrackPhoto(t: number, change: Partial<TrackPhoto>): Promise<boolean> {
  return announceWritten(
    writeToField('photos', async (store) => {
      const photo = await store.get(t);
      // Removed in another window.
      if (photo) await store.put({ ...photo, ...change }, t);
    }),
  );
}

export function deleteTrackPhoto(t: number): Promise<boolean> {
  return announceWritten(writeToField('photos', (store) => store.delete(t)));
}

/** The picture of a photo as a data address. */
export async function readTrackPicture({
  t,
  dataUrl,
}: Pick<TrackPhoto, 't' | 'dataUrl'>): Promise<string | undefined> {
  if (dataUrl) return dataUrl;
  try {
    return (await (await openFieldDatabase()).get('photos', t))?.dataUrl;
  } catch {
    return undefined;
  }
}

export async function clearTrackPhotos(): Promise<void> {
  removeOldRecords('photos');
  await announceWritten(writeToField('photos', (store) => store.clear()));
}

import { isNativeApp } from '../native';
import { createWorkerHost } from '../workers/workerHost';
import { drawScaled, loadImageElement, readFileAsDataUrl } from './browserPictures';
import type { PhotoRequest } from './photoWorker';

export type PhotoSource = 'camera' | 'gallery';

export type PhotoResult =
  | { status: 'taken'; dataUrl: string }
  /** The user changed their mind, or the phone gave no photo. */
  | { status: 'canceled' }
  /** The chosen file is no picture that can be read. */
  | { status: 'unreadable' };

const photoSidePx = 1024;
const photoQuality = 0.82;

/**
 * One photo from the phone's camera or its album; in a browser from the file picker. `onWorking` is called when
 * there is something to wait for, with the file when the user picked one.
 */
export async function takePhoto(
  source: PhotoSource,
  onWorking: (file?: File) => void = () => {},
): Promise<PhotoResult> {
  if (isNativeApp()) {
    onWorking();
    const dataUrl = await captureVertexPhoto(source);
    return dataUrl ? { status: 'taken', dataUrl } : { status: 'canceled' };
  }
  const file = await pickImageFile('image/*', source === 'camera');
  if (!file) return { status: 'canceled' };
  onWorking(file);
  const dataUrl = await compressVertexPhoto(file);
  return dataUrl ? { status: 'taken', dataUrl } : { status: 'unreadable' };
}

/** The phone's own camera or album, or null when it gives no photo, for whatever reason. */
export async function captureVertexPhoto(source: PhotoSource): Promise<string | null> {
  try {
    const { Camera, CameraResultType, CameraSource } = await import('@capacitor/camera');
    const photo = await Camera.getPhoto({
      source: source === 'camera' ? CameraSource.Camera : CameraSource.Photos,
      resultType: CameraResultType.DataUrl,
      quality: photoQuality * 100,
      width: photoSidePx,
      correctOrientation: true,
    });
    return photo.dataUrl || null;
  } catch {
    return null;
  }
}

/** Chrome before 113 doesn't tell that the user left the picker without a file: the next one ends it. */
let endFormerPick = () => {};

/** The file that the user chooses, or null. `useCamera` asks the browser to open the rear camera at once. */
export function pickImageFile(accept: string, useCamera = false): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = accept;
    input.hidden = true;
    if (useCamera) input.setAttribute('capture', 'environment');
    const finish = () => {
      input.remove();
      resolve(input.files?.[0] ?? null);
    };
    endFormerPick();
    endFormerPick = finish;
    input.addEventListener('change', finish);
    input.addEventListener('cancel', finish);
    // Some phones open the picker only for an input that stands in the page.
    document.body.append(input);
    input.click();
  });
}

/** A photo the right way up as a JPEG of at most 1024 px, or null when the file is no readable picture. */
export async function compressVertexPhoto(file: Blob): Promise<string | null> {
  try {
    // A photo of twelve megapixels would freeze the page for seconds.
    const request: PhotoRequest = { file, longestSidePx: photoSidePx, quality: photoQuality };
    const jpeg = await askPhotoWorker(async () => ({ message: request }));
    return await readFileAsDataUrl(new Blob([jpeg], { type: 'image/jpeg' }));
  } catch {
    return compressOnPage(file);
  }
}

const askPhotoWorker = createWorkerHost(
  () => new Worker(new URL('./photoWorker.ts', import.meta.url), { type: 'module' }),
  // The page can draw as well.
  10_000,
);

/** Where no worker can draw; null when the file is no picture. */
async function compressOnPage(file: Blob): Promise<string | null> {
  const address = URL.createObjectURL(file);
  const image = await loadImageElement(address);
  URL.revokeObjectURL(address);
  return (
    image && drawScaled(image, { type: 'image/jpeg', longestSidePx: photoSidePx, quality: photoQuality })
  );
}

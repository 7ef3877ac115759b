import { fitPicture } from './fitPicture';
import { isTurnedJpeg } from './jpegOrientation';
import { loadImageElement } from './loadImageElement';
import { isNativeApp } from './native';
import type { PhotoRequest } from './photoWorker';
import { readFileAsDataUrl } from './readFileAsDataUrl';
import { createWorkerHost } from './workerHost';

export type PhotoSource = 'camera' | 'gallery';

export type PhotoResult =
  | { status: 'taken'; dataUrl: string }
  /** The user changed their mind, or the phone gave no photo. */
  | { status: 'canceled' }
  /** The chosen file is no picture that can be read. */
  | { status: 'unreadable' };

const photoSidePx = 1024;
const photoQuality = 0.82;
const companyImageSidePx = 1600;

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
  return image && drawScaled(image, { type: 'image/jpeg', longestSidePx: photoSidePx });
}

/**
 * A logo, signature, stamp or letterhead as documents take it: PNG or JPEG, the right way up, at most 1600 px, its
 * transparency kept. Null when the data is no readable picture.
 */
export async function downscaleImage(dataUrl: string): Promise<string | null> {
  const image = await loadImageElement(dataUrl);
  if (!image) return null;
  const isSmall = Math.max(image.naturalWidth, image.naturalHeight) <= companyImageSidePx;
  const isPrintable = printablePicture.test(dataUrl) && !isTurnedJpeg(dataUrl);
  if (isSmall && isPrintable) return dataUrl;
  // Only a drawing stays sharp when it grows.
  const mayGrow = dataUrl.startsWith('data:image/svg');
  return drawScaled(image, { type: 'image/png', longestSidePx: companyImageSidePx, mayGrow });
}

const letterheadPage = { width: 1131, height: 1600 };
/** Of the page's height: documents keep this much clear for it. */
const letterheadHeadShare = 0.12;

/**
 * A letterhead as documents take it, which lay it over the whole of an upright page. Many companies have only its head
 * as a picture: that one, blown up behind the text, would make it illegible, so it gets its place on a page first.
 */
export async function prepareLetterhead(dataUrl: string): Promise<string | null> {
  const picture = await downscaleImage(dataUrl);
  const image = picture && (await loadImageElement(picture));
  if (!image || image.naturalWidth < image.naturalHeight) return picture;
  const canvas = document.createElement('canvas');
  const { width, height } = Object.assign(canvas, letterheadPage);
  const context = canvas.getContext('2d');
  if (!context) return picture;
  const scale = Math.min(width / image.naturalWidth, (height * letterheadHeadShare) / image.naturalHeight);
  const headWidth = image.naturalWidth * scale;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, (width - headWidth) / 2, 0, headWidth, image.naturalHeight * scale);
  return canvas.toDataURL('image/jpeg', 0.92);
}

/** By its first bytes too: a picture saved from a web page is often of another kind than its name says. */
const printablePicture = /^data:image\/(png;base64,iVBORw0KGgo|jpe?g;base64,\/9j\/)/i;

interface PictureForm {
  type: 'image/jpeg' | 'image/png';
  longestSidePx: number;
  mayGrow?: boolean;
}

/** Browsers turn a picture as its camera noted, and so does everything drawn from it. */
function drawScaled(image: HTMLImageElement, { type, longestSidePx, mayGrow }: PictureForm): string | null {
  const ownSize = { width: image.naturalWidth || 1, height: image.naturalHeight || 1 };
  const canvas = document.createElement('canvas');
  const { width, height } = Object.assign(canvas, fitPicture(ownSize, longestSidePx, { mayGrow }));
  const context = canvas.getContext('2d');
  if (!context) return null;
  if (type === 'image/jpeg') {
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high';
  try {
    context.drawImage(image, 0, 0, width, height);
    const drawn = canvas.toDataURL(type, photoQuality);
    return drawn.startsWith(`data:${type}`) ? drawn : null;
  } catch {
    return null;
  }
}

import { serveWorks } from '../workers/serveWorks';
import { fitPicture } from './browserPictures';

export interface PhotoRequest {
  file: Blob;
  longestSidePx: number;
  quality: number;
}

/** A photo the right way up as a JPEG, scaled down to what is kept of it. */
async function compressPhoto({ file, longestSidePx, quality }: PhotoRequest) {
  const photo = await createImageBitmap(file);
  const { width, height } = fitPicture(photo, longestSidePx);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(photo, 0, 0, width, height);
  photo.close();
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality });
  return new Uint8Array(await jpeg.arrayBuffer());
}

serveWorks({ makeBytes: compressPhoto });

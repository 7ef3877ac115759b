/*
 * Shrinks photos off the page's thread and answers with the bytes of a JPEG, which the page wraps
 * in a Blob again.
 */
import { serveWorks } from './serveWorks';

export interface PhotoRequest {
  file: Blob;
  longestSidePx: number;
  quality: number;
}

/** A photo the right way up as a JPEG, scaled down to what is kept of it. */
async function compressPhoto({ file, longestSidePx, quality }: PhotoRequest) {
  const photo = await createImageBitmap(file);
  // 4000 × 3000 with a limit of 1024 gives 0.256, so 1024 × 768; a smaller photo keeps its size.
  const scale = Math.min(1, longestSidePx / Math.max(photo.width, photo.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(photo.width * scale)),
    Math.max(1, Math.round(photo.height * scale)),
  );
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency: without the white ground, clear parts would come out black.
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(photo, 0, 0, canvas.width, canvas.height);
  photo.close();
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality });
  return new Uint8Array(await jpeg.arrayBuffer());
}

serveWorks({ makeBytes: compressPhoto });

import { createSurface } from './createSurface';
import { fitPicture } from './fitPicture';

interface PictureForm {
  type: 'image/jpeg' | 'image/png';
  longestSidePx: number;
  mayGrow?: boolean;
  /** Of a JPEG. */
  quality?: number;
}

/**
 * The picture as a data URL; null where it can't be drawn. Browsers turn it as its camera noted, and so does everything
 * drawn from it.
 */
export function drawScaled(
  image: HTMLImageElement,
  { type, longestSidePx, mayGrow, quality }: PictureForm,
): string | null {
  const ownSize = { width: image.naturalWidth || 1, height: image.naturalHeight || 1 };
  const { width, height } = fitPicture(ownSize, longestSidePx, { mayGrow });
  const surface = createSurface(width, height);
  if (!surface) return null;
  const { canvas, context } = surface;
  if (type === 'image/jpeg') {
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high';
  try {
    context.drawImage(image, 0, 0, width, height);
    const drawn = canvas.toDataURL(type, quality);
    return drawn.startsWith(`data:${type}`) ? drawn : null;
  } catch {
    return null;
  }
}

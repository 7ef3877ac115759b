import { createSurface } from './createSurface';
import { drawScaled } from './drawScaled';
import { isTurnedJpeg } from './jpegOrientation';
import { loadImageElement } from './loadImageElement';

const companyImageSidePx = 1600;

/** By its first bytes too: a picture saved from a web page is often of another kind than its name says. */
const printablePicture = /^data:image\/(png;base64,iVBORw0KGgo|jpe?g;base64,\/9j\/)/i;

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
const letterheadQuality = 0.92;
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
  const { width, height } = letterheadPage;
  const surface = createSurface(width, height);
  if (!surface) return picture;
  const { canvas, context } = surface;
  const scale = Math.min(width / image.naturalWidth, (height * letterheadHeadShare) / image.naturalHeight);
  const headWidth = image.naturalWidth * scale;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, (width - headWidth) / 2, 0, headWidth, image.naturalHeight * scale);
  return canvas.toDataURL('image/jpeg', letterheadQuality);
}

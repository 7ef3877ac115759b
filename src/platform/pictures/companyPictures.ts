import { createSurface, drawScaled, loadImageElement } from './browserPictures';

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

/** Long enough for the notes of the camera, which stand before the picture. */
const headerCharacters = 120_000;

/**
 * Whether a JPEG lies on its side and only says so in its camera's notes, as photos cropped on a phone do. A
 * browser shows it upright, a PDF would not.
 */
export function isTurnedJpeg(dataUrl: string): boolean {
  if (!/^data:image\/jpe?g;base64,/i.test(dataUrl)) return false;
  const start = dataUrl.indexOf(',') + 1;
  try {
    const text = atob(dataUrl.slice(start, start + headerCharacters));
    const bytes = Uint8Array.from(text, (character) => character.charCodeAt(0));
    return readOrientation(new DataView(bytes.buffer)) > 1;
  } catch {
    return false;
  }
}

/** What a segment is, in the second byte of its mark. */
const [notesSegment, pictureSegment] = [0xe1, 0xda];
/** "Exif" */
const exifMark = 0x45786966;
/** "II": the least byte of a number comes first. */
const littleEndianMark = 0x4949;
const orientationTag = 0x0112;
const entryBytes = 12;

/** The orientation from 1 (upright) to 8 in a JPEG's Exif segment; 1 when it has none. */
function readOrientation(jpeg: DataView): number {
  let segment = 2;
  while (jpeg.getUint8(segment) === 0xff && jpeg.getUint8(segment + 1) !== pictureSegment) {
    if (jpeg.getUint8(segment + 1) === notesSegment && jpeg.getUint32(segment + 4) === exifMark) {
      const notes = segment + 10;
      const isLittleEndian = jpeg.getUint16(notes) === littleEndianMark;
      const directory = notes + jpeg.getUint32(notes + 4, isLittleEndian);
      const entries = jpeg.getUint16(directory, isLittleEndian);
      for (let entry = directory + 2; entry < directory + 2 + entries * entryBytes; entry += entryBytes) {
        if (jpeg.getUint16(entry, isLittleEndian) === orientationTag) {
          return jpeg.getUint16(entry + 8, isLittleEndian);
        }
      }
      return 1;
    }
    segment += 2 + jpeg.getUint16(segment + 2);
  }
  return 1;
}

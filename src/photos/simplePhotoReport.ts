import type { CompanyInfo, MemorialModel, PhotoMap, PropertyInfo, SurveyPoint } from '../core/records';
import { nameSurveyPoints } from '../core/survey/vertexNames';
import { runWithConcurrency } from '../core/tasks';
import { loadImageElement } from '../platform/pictures/browserPictures';
import { pdfMakerFor } from '../print/pdf/pdfMakerFor';
import { listPhotographs } from './photographs';
import type { photoMakers } from './photoMakers';
import type { ImageSize } from './simplePhotoPages';

const makePdf = pdfMakerFor<typeof photoMakers>();

const imagesDecodedAtOnce = 4;

/** A cover and a page for each photographed point; no bytes when there is no photo. */
export async function buildPhotoReportPdf(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  info: PropertyInfo,
  company: CompanyInfo,
  polygon?: MemorialModel,
): Promise<Uint8Array<ArrayBuffer>> {
  const photographs = listPhotographs(polygon ? nameSurveyPoints(points, polygon) : points, photos);
  if (photographs.length === 0) return new Uint8Array();
  const measured = await runWithConcurrency(photographs, imagesDecodedAtOnce, async ({ point, photo }) => ({
    point,
    note: photo.note,
    dataUrl: photo.dataUrl,
    size: readJpegSize(photo.dataUrl) ?? (await measureImage(photo.dataUrl)),
  }));
  return makePdf('simplePhotoReport', measured, info, company);
}

/** The first bytes of a JPEG; those that the program keeps tell their size within some hundred. */
const jpegHead = /^data:image\/jpe?g;base64,((?:[A-Za-z\d+/]{4}){1,1000})/;
const [jpegStart, exifMarker, firstSizeMarker, lastSizeMarker] = [0xffd8, 0xffe1, 0xffc0, 0xffc2];

/**
 * The size that a JPEG states: to decode sixty photos for it takes 50 MB. None for another picture, and for one with
 * Exif data, by which it may be turned.
 */
export function readJpegSize(dataUrl: string): ImageSize | undefined {
  const head = atob(jpegHead.exec(dataUrl)?.[1] ?? '');
  const wordAt = (at: number) => head.charCodeAt(at) * 0x100 + head.charCodeAt(at + 1);
  if (wordAt(0) !== jpegStart) return undefined;
  // One segment after the other: its marker, its length without the marker, its content.
  for (let at = 2; at + 9 <= head.length; at += 2 + wordAt(at + 2)) {
    const marker = wordAt(at);
    if (marker === exifMarker) return undefined;
    if (marker < firstSizeMarker || marker > lastSizeMarker) continue;
    const [h, w] = [wordAt(at + 5), wordAt(at + 7)];
    return w > 0 && h > 0 ? { w, h } : undefined;
  }
  return undefined;
}

/** None when the picture cannot be decoded. */
async function measureImage(dataUrl: string): Promise<ImageSize | undefined> {
  const image = await loadImageElement(dataUrl);
  return image ? { w: image.naturalWidth, h: image.naturalHeight } : undefined;
}

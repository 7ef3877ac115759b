import type { CompanyInfo, MemorialModel, PhotoMap, PropertyInfo, SurveyPoint } from '../core/records';
import { runWithConcurrency } from '../core/runWithConcurrency';
import { nameSurveyPoints } from '../core/vertexNames';
import { loadImageElement } from '../platform/loadImageElement';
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
    size: await measureImage(photo.dataUrl),
  }));
  return makePdf('simplePhotoReport', measured, info, company);
}

/** None when the picture cannot be decoded. */
async function measureImage(dataUrl: string): Promise<ImageSize | undefined> {
  const image = await loadImageElement(dataUrl);
  return image ? { w: image.naturalWidth, h: image.naturalHeight } : undefined;
}

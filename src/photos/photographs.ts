import type { PhotoEntry, PhotoMap, SurveyPoint } from '../core/records';

/** A point of the survey with the photo that was taken there. */
export interface Photograph {
  point: SurveyPoint;
  photo: PhotoEntry;
}

/** In the order of the survey. */
export function listPhotographs(points: readonly SurveyPoint[], photos: PhotoMap): Photograph[] {
  return points.flatMap((point) => {
    const photo = photos.get(point.id);
    return photo?.dataUrl ? [{ point, photo }] : [];
  });
}

export function listPhotographedVertices(points: readonly SurveyPoint[], photos: PhotoMap): SurveyPoint[] {
  return listPhotographs(points, photos).map(({ point }) => point);
}

import type { PhotoEntry, PhotoMap, SurveyPoint } from '../core/records';

export interface Photograph {
  point: SurveyPoint;
  photo: PhotoEntry;
}

/** The photographed points, as the premium report prints them: in the order of the survey. */
export function listPhotographs(points: readonly SurveyPoint[], photos: PhotoMap): Photograph[] {
  return points.flatMap((point) => {
    const photo = photos.get(point.id);
    return photo?.dataUrl ? [{ point, photo }] : [];
  });
}

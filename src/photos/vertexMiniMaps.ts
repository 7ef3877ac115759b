/*
 * Fetches a satellite picture for each photographed point, a few at a time, and keys the results
 * by point id. Each capture converts the point to latitude and longitude, waits for the picture
 * and, if a polygon is given, draws the location onto it. The captures share the time of the last
 * picture, so that a dead connection stops them all. A point without a picture is kept with null.
 */
import type { MemorialModel, PhotoMap, SurveyPoint } from '../core/records';
import { isOnGlobe, readCoordinateSystem, surveyToLatLon } from '../core/systems/coordinateSystem';
import { runWithConcurrency } from '../core/tasks';
import { renderPointLocationImage } from '../platform/pictures/locationImages';
import { buildSatelliteImage, type SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { pictureWaitMs, waitForPicture } from '../platform/pictures/waitForPicture';
import { listPhotographs } from './photographs';

export type VertexMiniMaps = Map<string, SatelliteCapture | null>;

const capturesAtOnce = 3;
const mapPixels = { width: 640, height: 600 };

/** A picture of the ground around each photographed point, with the perimeter where it is known. Never fails. */
export async function fetchVertexMiniMaps(
  points: readonly SurveyPoint[],
  photos: PhotoMap,
  coordinateSystem: string,
  polygon?: MemorialModel | null,
): Promise<VertexMiniMaps> {
  const system = readCoordinateSystem(coordinateSystem);
  let lastPictureTime = Date.now();
  const capture = async (point: SurveyPoint): Promise<SatelliteCapture | null> => {
    // No picture has arrived for the longest time that one is waited for: the remaining ones are given up.
    if (Date.now() - lastPictureTime >= pictureWaitMs) return null;
    if (!isOnGlobe({ centroid: point }, coordinateSystem)) return null;
    const { lat, lon } = surveyToLatLon(point, system);
    const picture = await waitForPicture(
      buildSatelliteImage([[lon, lat]], mapPixels.width, mapPixels.height),
    );
    if (picture) lastPictureTime = Date.now();
    const drawn =
      picture && polygon && (await renderPointLocationImage(polygon, coordinateSystem, picture, point));
    // If nothing could be drawn, the plain satellite picture is still used.
    return drawn ? { ...picture, dataUrl: drawn } : picture;
  };
  const photographs = listPhotographs(points, photos);
  // Each failure is caught on its own, so one point can't cost the others their pictures.
  const pictures = await runWithConcurrency(photographs, capturesAtOnce, ({ point }) =>
    capture(point).catch(() => null),
  );
  return new Map(photographs.map(({ point }, i) => [point.id, pictures[i]!]));
}

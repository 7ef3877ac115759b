import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { geometryPolygons } from '../../core/geometry/polygonRings';
import { buildSatelliteImage } from '../../platform/pictures/satelliteCapture';
import { waitForPicture } from '../../platform/pictures/waitForPicture';
import { defaultSatelliteSource } from '../../platform/tiles/satelliteSource';
import type { SatelliteBackdrop } from './propertyMapPdf';

/** Width and height in pixels, in the proportions of the main map and of the cover page. */
const pictureSizes = { map: [824, 858], cover: [707, 1000] } as const;

/** Today's satellite pictures for a report's maps and its cover; null when they can't be loaded. */
export async function takeReportPictures(
  geometry: FeatureGeometry,
): Promise<Record<'satellite' | 'coverSatellite', SatelliteBackdrop | null>> {
  const outline = geometryPolygons(geometry).flatMap(([outer = []]) =>
    outer.filter((position) => position.every(Number.isFinite)),
  );
  const take = async ([width, height]: readonly [number, number]): Promise<SatelliteBackdrop | null> => {
    if (outline.length < 3) return null;
    const picture = await waitForPicture(buildSatelliteImage(outline, width, height));
    return picture?.bbox ? { dataUrl: picture.dataUrl, bbox: picture.bbox } : null;
  };
  const satellite = await take(pictureSizes.map);
  // If the first picture didn't come in time, the second one wouldn't either.
  return { satellite, coverSatellite: satellite && (await take(pictureSizes.cover)) };
}

/** The maker of these pictures, as the reports name it. */
export const basemapSource = defaultSatelliteSource.label;

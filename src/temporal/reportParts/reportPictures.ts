import { geometryPolygons } from '../../core/geometry/pieces';
import type { FeatureGeometry, LonLat } from '../../core/publicFeature';
import { buildSatelliteImage, isMapboxSatelliteActive } from '../../platform/satelliteCapture';
import { waitForPicture } from '../../platform/waitForPicture';
import type { SatelliteBackdrop } from './reportMapPdf';

/** In the shape of the main map and of the whole page. */
const pictureSizes = { map: [824, 858], cover: [707, 1000] } as const;

/** The ground of today for a report's maps and cover, which goes on without them. */
export async function takeReportPictures(
  geometry: FeatureGeometry,
): Promise<Record<'satellite' | 'coverSatellite', SatelliteBackdrop | null>> {
  const outline = geometryPolygons(geometry).flatMap(
    ([outer = []]) => outer.filter((position) => position.every(Number.isFinite)) as unknown as LonLat[],
  );
  const take = async ([width, height]: readonly [number, number]): Promise<SatelliteBackdrop | null> => {
    if (outline.length < 3) return null;
    const picture = await waitForPicture(buildSatelliteImage(outline, width, height));
    return picture?.bbox ? { dataUrl: picture.dataUrl, bbox: picture.bbox } : null;
  };
  const satellite = await take(pictureSizes.map);
  // A connection that had no first picture in time would have no second one either.
  return { satellite, coverSatellite: satellite && (await take(pictureSizes.cover)) };
}

/** Who made them. */
export const nameBasemap = () => (isMapboxSatelliteActive() ? 'Mapbox Satellite' : 'Esri World Imagery');

import { boxOfPlaces } from '../../../core/earth/lonLatBox';
import type { LatLon, LonLat } from '../../../core/records';
import { buildSatelliteImage } from '../../../platform/pictures/satelliteCapture';
import { waitForPicture } from '../../../platform/pictures/waitForPicture';

const size = { width: 900, height: 1100 };
/** Shares of the extent left free around it; the wider picture has coarser tiles, which more places have. */
const margins = [0.2, 0.6];
const flatExtentDeg = 0.0008;

/** The satellite picture under the plan of a division; none when there are no tiles, or not in time. */
export async function captureDivisionPicture(places: readonly LatLon[]) {
  const picture = await waitForPicture(captureWithMargin(places));
  return picture ? { ...picture, imgW: size.width, imgH: size.height } : undefined;
}

async function captureWithMargin(places: readonly LatLon[]) {
  for (const margin of margins) {
    const capture = await buildSatelliteImage(listCaptureArea(places, margin), size.width, size.height);
    if (capture) return capture;
  }
  return null;
}

/** The points and the corners of their box, widened on each side by a share of its size. */
function listCaptureArea(points: readonly LatLon[], margin: number): LonLat[] {
  const [west, south, east, north] = boxOfPlaces(points);
  const dx = margin * (east - west) || flatExtentDeg;
  const dy = margin * (north - south) || flatExtentDeg;
  return [
    ...points.map(({ lat, lon }): LonLat => [lon, lat]),
    [west - dx, south - dy],
    [east + dx, south - dy],
    [east + dx, north + dy],
    [west - dx, north + dy],
  ];
}

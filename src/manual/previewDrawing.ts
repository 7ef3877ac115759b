import { computeMetresPerPixel, latLonToScreen } from '../core/earth/webMercator';
import { computeNiceStep } from '../core/numbers';
import type { LatLon } from '../core/records';
import type { ManualVertex } from '../core/survey/manualSurvey';
import type { SatelliteCapture } from '../platform/pictures/satelliteCapture';
import { fitOutline, type OutlineDrawing } from '../ui/drawing/fitOutline';

/** Where everything stands in the drawing of a typed outline. */

export const previewWidth = 320;
export const previewHeight = 250;

/** What an outline without a picture fills at most. */
const plainRoom = { width: 240, height: 170 };
const scaleBarTarget = 46;

/** The places of the drawing's own marks, which labels must not cover. The stylesheet puts the badge into its corner. */
export const markPlaces = {
  badge: { left: previewWidth - 200, top: previewHeight - 36, right: previewWidth, bottom: previewHeight },
  northArrow: { left: previewWidth - 34, top: 6, right: previewWidth - 6, bottom: 46 },
  scaleBar: { left: 8, top: previewHeight - 34, right: 84, bottom: previewHeight - 8 },
};

export function drawOnPicture(
  positions: readonly LatLon[],
  { centerLat, centerLon, zoom }: SatelliteCapture,
): OutlineDrawing {
  return {
    points: positions.map(({ lat, lon }) => {
      const { px, py } = latLonToScreen(lat, lon, centerLat, centerLon, zoom, previewWidth, previewHeight);
      return { x: px, y: py };
    }),
    metresPerUnit: computeMetresPerPixel(centerLat, zoom),
  };
}

export const drawPlain = (vertices: readonly ManualVertex[]): OutlineDrawing =>
  fitOutline(vertices, { width: previewWidth, height: previewHeight }, plainRoom);

/** A bar of a round length, and how wide it is drawn. */
export function measureScaleBar(metresPerUnit: number): { text: string; width: number } {
  const lengthM = computeNiceStep(scaleBarTarget * metresPerUnit);
  const text = lengthM >= 1000 ? `${lengthM / 1000} km` : `${lengthM} m`;
  return { text: text.replace('.', ','), width: lengthM / metresPerUnit };
}

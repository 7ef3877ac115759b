import type { PlanePoint } from '../core/geometry/ring';
import type { ManualVertex } from '../core/manualSurvey';
import { computeNiceStep } from '../core/niceStep';
import type { LatLon } from '../core/records';
import { computeMetresPerPixel, latLonToScreen } from '../core/webMercator';
import type { SatelliteCapture } from '../platform/satelliteCapture';

/** Where everything stands in the drawing of a typed outline. */

export const previewWidth = 320;
export const previewHeight = 250;

/** What an outline without a picture fills at most. */
const plainWidth = 240;
const plainHeight = 170;
const shortestSpan = 1e-6;
const scaleBarTarget = 46;

/** The places of the drawing's own marks, which labels must not cover. The stylesheet puts the badge into its corner. */
export const markPlaces = {
  badge: { left: 120, top: 214, right: 320, bottom: 250 },
  northArrow: { left: 286, top: 6, right: 314, bottom: 46 },
  scaleBar: { left: 8, top: 216, right: 84, bottom: 242 },
};

export interface OutlineDrawing {
  points: PlanePoint[];
  /** How many metres a drawing unit stands for; undefined while all vertices are in one place. */
  metresPerUnit?: number;
}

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

/** Draws the vertices without a picture: north up, as large as they fit. */
export function drawPlain(vertices: readonly ManualVertex[]): OutlineDrawing {
  const east = measureSpan(vertices.map(({ e }) => e));
  const north = measureSpan(vertices.map(({ n }) => n));
  const scale = Math.min(plainWidth / east.length, plainHeight / north.length);
  const isOnePlace = Math.max(east.length, north.length) === shortestSpan;
  return {
    points: vertices.map(({ e, n }) => ({
      x: previewWidth / 2 + (e - east.middle) * scale,
      y: previewHeight / 2 - (n - north.middle) * scale,
    })),
    metresPerUnit: isOnePlace ? undefined : 1 / scale,
  };
}

/** The middle and the length of a row of coordinates; never quite without length, since drawings divide by it. */
function measureSpan(values: readonly number[]) {
  const least = Math.min(...values);
  const most = Math.max(...values);
  return { middle: (least + most) / 2, length: Math.max(most - least, shortestSpan) };
}

/** A bar of a round length, and how wide it is drawn. */
export function measureScaleBar(metresPerUnit: number): { text: string; width: number } {
  const lengthM = computeNiceStep(scaleBarTarget * metresPerUnit);
  const text = lengthM >= 1000 ? `${lengthM / 1000} km` : `${lengthM} m`;
  return { text: text.replace('.', ','), width: lengthM / metresPerUnit };
}

import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import type { LatLon, MemorialModel } from '../core/records';
import type { LonLat } from '../core/webMercator';
import { filledShare } from '../platform/captureView';
import { buildSatelliteImage, vertexToLatLon } from '../platform/satelliteCapture';
import { waitForPicture } from '../platform/waitForPicture';
import { planSheetGeometry as sheet } from './planLayout';
import type { PlanSheetImage } from './sheetBackground';
import { drawingMiddle, fitToSheet } from './sheetFit';
import { measureExtent } from './surveyExtent';

/** Share of the property's extent shown on every side when there are neighbours to draw. */
const neighbourMargin = 0.22;

/** The satellite picture under a SIGEF plan sheet, filling its frame; nothing when none can be had. */
export async function buildSigefPlanBackground(
  { vertices }: MemorialModel,
  coordinateSystem: string,
  hasNeighbours: boolean,
  width = 900,
  height = 1100,
): Promise<PlanSheetImage | undefined> {
  const system = readCoordinateSystem(coordinateSystem);
  const { toGeo, isInZone } = fitToSheet(vertices, system);
  if (!isInZone) return undefined;
  const coordinates: LonLat[] = [...vertexToLatLon(vertices, coordinateSystem)];
  const include = ({ lat, lon }: LatLon) => coordinates.push([lon, lat]);
  // The sheet shows more ground around the property than a picture that fits the property alone.
  for (const [x, y] of [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ] as const) {
    include(
      toGeo({
        x: drawingMiddle.x + (x * filledShare * sheet.drawingWidth) / 2,
        y: drawingMiddle.y + (y * filledShare * sheet.drawingHeight) / 2,
      }),
    );
  }
  if (hasNeighbours) {
    const { minE, maxE, minN, maxN } = measureExtent(vertices);
    const padE = neighbourMargin * (maxE - minE) || 1;
    const padN = neighbourMargin * (maxN - minN) || 1;
    for (const [e, n] of [
      [minE - padE, minN - padN],
      [maxE + padE, minN - padN],
      [maxE + padE, maxN + padN],
      [minE - padE, maxN + padN],
    ] as const) {
      include(surveyToLatLon({ e, n }, system));
    }
  }
  const capture = await waitForPicture(buildSatelliteImage(coordinates, width, height));
  if (!capture) return undefined;
  const { dataUrl, centerLat, centerLon, zoom, bbox } = capture;
  return { dataUrl, centerLat, centerLon, zoom, bbox, imgW: width, imgH: height };
}

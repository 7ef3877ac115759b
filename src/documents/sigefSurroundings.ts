import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import type { MemorialModel } from '../core/records';
import type { LonLat } from '../core/webMercator';
import { buildSatelliteImage, vertexToLatLon } from '../platform/satelliteCapture';
import { waitForPicture } from '../platform/waitForPicture';
import type { PlanSheetImage } from './sheetFrame';

/** Share of the property's extent shown on every side when there are neighbours to draw. */
const neighbourMargin = 0.22;

/** The satellite picture under a SIGEF plan sheet; nothing when none can be had. */
export async function buildSigefPlanBackground(
  { vertices }: MemorialModel,
  coordSystem: string,
  hasNeighbours: boolean,
  width = 900,
  height = 1100,
): Promise<PlanSheetImage | undefined> {
  const coordinates: LonLat[] = [...vertexToLatLon(vertices, coordSystem)];
  if (hasNeighbours) {
    const system = readCoordinateSystem(coordSystem);
    const eastings = vertices.map(({ e }) => e);
    const northings = vertices.map(({ n }) => n);
    const [minE, maxE] = [Math.min(...eastings), Math.max(...eastings)];
    const [minN, maxN] = [Math.min(...northings), Math.max(...northings)];
    const padE = neighbourMargin * (maxE - minE) || 1;
    const padN = neighbourMargin * (maxN - minN) || 1;
    for (const [e, n] of [
      [minE - padE, minN - padN],
      [maxE + padE, minN - padN],
      [maxE + padE, maxN + padN],
      [minE - padE, maxN + padN],
    ]) {
      const { lat, lon } = surveyToLatLon({ e, n }, system);
      coordinates.push([lon, lat]);
    }
  }
  const capture = await waitForPicture(buildSatelliteImage(coordinates, width, height));
  if (!capture) return undefined;
  const { dataUrl, centerLat, centerLon, zoom, bbox } = capture;
  return { dataUrl, centerLat, centerLon, zoom, bbox, imgW: width, imgH: height };
}

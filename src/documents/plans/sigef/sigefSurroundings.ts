import type { LatLon, LonLat, MemorialModel, PlaneVertex } from '../../../core/records';
import {
  readCoordinateSystem,
  type SurveySystem,
  surveyToLatLon,
} from '../../../core/systems/coordinateSystem';
import { filledShare } from '../../../platform/pictures/captureView';
import { buildSatelliteImage } from '../../../platform/pictures/satelliteCapture';
import { waitForPicture } from '../../../platform/pictures/waitForPicture';
import { boxAround } from '../../labels/labelBoxes';
import { measureExtent } from '../planGeometry';
import { planSheetGeometry as sheet } from '../planLayout';
import { drawingMiddle, fitToSheet, type SheetFit } from '../upright/sheetFit';
import type { PlanSheetImage } from '../upright/sheetGround';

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
  const fit = fitToSheet(vertices, system);
  if (!fit.isInZone) return undefined;
  const places = [
    ...vertices.map((vertex) => surveyToLatLon(vertex, system)),
    ...listDrawnCorners(fit),
    ...(hasNeighbours ? listNeighbourhoodCorners(vertices, system) : []),
  ];
  const coordinates = places.map(({ lat, lon }): LonLat => [lon, lat]);
  const capture = await waitForPicture(buildSatelliteImage(coordinates, width, height));
  return capture ? { ...capture, imgW: width, imgH: height } : undefined;
}

/** The sheet shows more ground around the property than a picture that fits the property alone. */
function listDrawnCorners({ toGeo }: SheetFit): LatLon[] {
  const halfWidth = (filledShare * sheet.drawingWidth) / 2;
  const halfHeight = (filledShare * sheet.drawingHeight) / 2;
  const { x0, y0, x1, y1 } = boxAround(drawingMiddle, halfWidth, halfHeight);
  return [x0, x1].flatMap((x) => [y0, y1].map((y) => toGeo({ x, y })));
}

function listNeighbourhoodCorners(vertices: readonly PlaneVertex[], system: SurveySystem): LatLon[] {
  const { minE, maxE, minN, maxN, spanE, spanN } = measureExtent(vertices);
  const [padE, padN] = [neighbourMargin * spanE, neighbourMargin * spanN];
  return [minE - padE, maxE + padE].flatMap((e) =>
    [minN - padN, maxN + padN].map((n) => surveyToLatLon({ e, n }, system)),
  );
}

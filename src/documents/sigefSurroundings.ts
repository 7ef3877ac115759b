/*
 * Works out how much ground a satellite picture must cover to fill the frame of a plan, and asks
 * for it. The vertices, the corners of the drawn page area and, with neighbours, those of a
 * widened survey extent become one list of longitude and latitude pairs, which decides the extent
 * of the picture. The result is undefined when the survey doesn't fit its zone or no picture
 * comes.
 */
import { readCoordinateSystem, type SurveySystem, surveyToLatLon } from '../core/coordinateSystem';
import type { LatLon, MemorialModel } from '../core/records';
import type { PlaneVertex } from '../core/ringGeometry';
import type { LonLat } from '../core/webMercator';
import { filledShare } from '../platform/captureView';
import { buildSatelliteImage } from '../platform/satelliteCapture';
import { vertexToLatLon } from '../platform/vertexToLatLon';
import { waitForPicture } from '../platform/waitForPicture';
import { boxAround, type LabelBox } from './labelBoxes';
import { planSheetGeometry as sheet } from './planLayout';
import type { PlanSheetImage } from './sheetBackground';
import { drawingMiddle, fitToSheet, type SheetFit } from './sheetFit';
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
  const fit = fitToSheet(vertices, system);
  // Leaves before any request is made.
  if (!fit.isInZone) return undefined;
  const ground = [
    ...listDrawnCorners(fit),
    ...(hasNeighbours ? listNeighbourhoodCorners(vertices, system) : []),
  ].map(({ lat, lon }): LonLat => [lon, lat]);
  const coordinates = [...vertexToLatLon(vertices, coordinateSystem), ...ground];
  // The wait is limited: a request that never answers ends as no picture instead of holding up the
  // sheet.
  const capture = await waitForPicture(buildSatelliteImage(coordinates, width, height));
  return capture ? { ...capture, imgW: width, imgH: height } : undefined;
}

/** The sheet shows more ground around the property than a picture that fits the property alone. */
function listDrawnCorners({ toGeo }: SheetFit): LatLon[] {
  const halfWidth = (filledShare * sheet.drawingWidth) / 2;
  const halfHeight = (filledShare * sheet.drawingHeight) / 2;
  return cornersOf(boxAround(drawingMiddle, halfWidth, halfHeight)).map(toGeo);
}

function listNeighbourhoodCorners(vertices: readonly PlaneVertex[], system: SurveySystem): LatLon[] {
  const { minE, maxE, minN, maxN } = measureExtent(vertices);
  // A survey without extent in one direction gets 1 m, so the area keeps a width. An extent of 500
  // m gets 110 m at each end, 720 m in all.
  const padE = neighbourMargin * (maxE - minE) || 1;
  const padN = neighbourMargin * (maxN - minN) || 1;
  const area = { x0: minE - padE, y0: minN - padN, x1: maxE + padE, y1: maxN + padN };
  return cornersOf(area).map(({ x, y }) => surveyToLatLon({ e: x, n: y }, system));
}

/**
 * In order around the box, starting at x0, y0.
 */
const cornersOf = ({ x0, y0, x1, y1 }: LabelBox) => [
  { x: x0, y: y0 },
  { x: x1, y: y0 },
  { x: x1, y: y1 },
  { x: x0, y: y1 },
];

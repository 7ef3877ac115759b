/*
 * Draws a polygon on a satellite capture and encodes the result as a JPEG, either scaled into a
 * sketch of fixed size or at the capture's own size with one vertex marked. Both renderers let
 * loadGround load the picture and build the function that turns survey coordinates into its
 * pixels, then draw through the shared helpers. Later drawing covers earlier, so the picture comes
 * first and the marks last.
 */
import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import type { PlaneVertex } from '../core/ringGeometry';
import { latLonToTile } from '../core/webMercator';
import { loadImageElement } from './loadImageElement';
import type { SatelliteCapture } from './satelliteCapture';
import { canvasToJpeg } from './tilePicture';

interface Polygon {
  vertices: readonly PlaneVertex[];
}

type Placement = (vertex: PlaneVertex) => [x: number, y: number];

/** A capture's picture, and where a survey's vertices lie on it in its own pixels. */
interface Ground {
  image: HTMLImageElement;
  width: number;
  height: number;
  place: Placement;
}

interface PolygonStyle {
  fill: string;
  outerWidth: number;
  innerWidth: number;
  discRadius: number;
}

const sketchWidth = 564;
const sketchHeight = 528;
const sketchMargin = 24;

/** The polygon over its surroundings, filling the picture, or null when the capture cannot carry it. */
export async function renderLocationImage(
  polygon: Polygon,
  coordinateSystem: string,
  capture: SatelliteCapture | null | undefined,
): Promise<string | null> {
  const ground = await loadGround(capture, coordinateSystem);
  const surface = ground && createSurface(sketchWidth, sketchHeight);
  if (!surface) return null;
  const { canvas, context } = surface;
  context.fillStyle = '#16324f';
  context.fillRect(0, 0, sketchWidth, sketchHeight);

  const scale = fitSketch(ground, polygon.vertices);
  const width = ground.width * scale;
  const height = ground.height * scale;
  const left = (sketchWidth - width) / 2;
  const top = (sketchHeight - height) / 2;
  context.drawImage(ground.image, left, top, width, height);
  // Takes the same scale and offset as the picture, or the polygon would slide off its ground.
  const place: Placement = (vertex) => {
    const [x, y] = ground.place(vertex);
    return [left + x * scale, top + y * scale];
  };
  drawPolygon(context, polygon.vertices, place, {
    fill: 'rgba(245,158,11,0.18)',
    outerWidth: 3.2,
    innerWidth: 1.4,
    discRadius: 3.2,
  });
  drawNorthMark(context);
  return canvasToJpeg(canvas);
}

/** The ground fills the sketch, unless that would cut off an end of the property. */
function fitSketch({ width, height, place }: Ground, vertices: readonly PlaneVertex[]): number {
  // The capture stays centred, so on each axis the vertex farthest from its middle, to either
  // side, sets the limit.
  let [reachX, reachY] = [0, 0];
  for (const vertex of vertices) {
    const [x, y] = place(vertex);
    reachX = Math.max(reachX, Math.abs(x - width / 2));
    reachY = Math.max(reachY, Math.abs(y - height / 2));
  }
  // A 640 by 600 capture fills the sketch at 564 / 640 = 0.88125. A vertex 300 px right of the
  // middle allows only (282 - 24) / 300 = 0.86, so the picture becomes 550.4 px wide and 6.8 px of
  // background show on either side. A reach of 0 gives infinity, which sets no limit.
  return Math.min(
    Math.max(sketchWidth / width, sketchHeight / height),
    (sketchWidth / 2 - sketchMargin) / reachX,
    (sketchHeight / 2 - sketchMargin) / reachY,
  );
}

/** The capture with the polygon and one vertex marked, or null when the capture cannot carry them. */
export async function renderPointLocationImage(
  polygon: Polygon,
  coordinateSystem: string,
  capture: SatelliteCapture | null | undefined,
  vertex: PlaneVertex,
): Promise<string | null> {
  const ground = await loadGround(capture, coordinateSystem);
  if (!ground) return null;
  const { image, width, height, place } = ground;
  const surface = createSurface(width, height);
  if (!surface) return null;
  const { canvas, context } = surface;
  context.drawImage(image, 0, 0, width, height);

  drawPolygon(context, polygon.vertices, place, {
    fill: 'rgba(245,158,11,0.14)',
    outerWidth: 3,
    innerWidth: 1.3,
    discRadius: 3,
  });
  const [x, y] = place(vertex);
  // The halo goes first, as it would veil the other two. The ring, 3 wide at radius 9, covers 7.5
  // to 10.5 px, just outside the red disc, whose outline ends at 7.25.
  drawDisc(context, x, y, 14, 'rgba(255,255,255,0.28)');
  drawDisc(context, x, y, 9, null, 3);
  drawDisc(context, x, y, 6.5, '#ef4444', 1.5);
  return canvasToJpeg(canvas);
}

async function loadGround(
  capture: SatelliteCapture | null | undefined,
  coordinateSystem: string,
): Promise<Ground | null> {
  if (typeof document === 'undefined' || !capture?.dataUrl || !capture.bbox) return null;
  const system = readCoordinateSystem(coordinateSystem);
  const [minLon, minLat, maxLon, maxLat] = capture.bbox;
  const northWest = latLonToTile(maxLat, minLon, 0);
  const southEast = latLonToTile(minLat, maxLon, 0);
  const [tilesWide, tilesHigh] = [southEast.x - northWest.x, southEast.y - northWest.y];
  // Put as a negation so that NaN from a broken box is refused too, along with an empty or
  // reversed one.
  if (!(tilesWide > 0 && tilesHigh > 0)) return null;
  const image = await loadImageElement(capture.dataUrl);
  if (!image) return null;
  // An image without a size of its own reports 0, which would put every vertex into one corner.
  const width = image.naturalWidth || 640;
  const height = image.naturalHeight || 600;
  // Each vertex is projected before it is measured, since latitude does not run evenly down a
  // Mercator picture. With the west edge at x 0.360 and a span of 0.002, a vertex at 0.3605 lies a
  // quarter across, at 160 of 640 px.
  const place: Placement = (vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    const { x, y } = latLonToTile(lat, lon, 0);
    return [((x - northWest.x) / tilesWide) * width, ((y - northWest.y) / tilesHigh) * height];
  };
  return { image, width, height, place };
}

function createSurface(width: number, height: number) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  return context && { canvas, context };
}

function drawPolygon(
  context: CanvasRenderingContext2D,
  vertices: readonly PlaneVertex[],
  place: Placement,
  style: PolygonStyle,
): void {
  const points = vertices.map(place);
  context.beginPath();
  for (const [x, y] of points) context.lineTo(x, y);
  context.closePath();
  context.fillStyle = style.fill;
  context.fill();
  context.lineJoin = 'round';
  // The wide pale stroke goes under the narrow dark one and shows as a rim: 3.2 against 1.4 leaves
  // 0.9 px on each side.
  context.lineWidth = style.outerWidth;
  context.strokeStyle = '#ffe08a';
  context.stroke();
  context.lineWidth = style.innerWidth;
  context.strokeStyle = '#0e7490';
  context.stroke();
  // drawDisc begins a path of its own, so the discs have to wait until the outline is stroked
  // twice.
  for (const [x, y] of points) drawDisc(context, x, y, style.discRadius, '#f59e0b', 1);
}

/**
 * A null fill leaves a bare ring, and an outline of 0 draws none. The outline straddles the
 * radius, with half its width outside.
 */
function drawDisc(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  fill: string | null,
  whiteOutline = 0,
): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  if (fill) {
    context.fillStyle = fill;
    context.fill();
  }
  if (whiteOutline) {
    context.lineWidth = whiteOutline;
    context.strokeStyle = '#ffffff';
    context.stroke();
  }
}

/**
 * The coordinates are fixed for the upper right corner of the 564 px wide sketch. The colour is
 * set after the disc, which leaves its own fill behind, and serves both arrow and letter.
 */
function drawNorthMark(context: CanvasRenderingContext2D): void {
  drawDisc(context, 534, 30, 15, 'rgba(255,255,255,0.9)');
  context.fillStyle = '#0e7490';
  context.beginPath();
  context.moveTo(534, 18);
  context.lineTo(528, 38);
  context.lineTo(534, 33);
  context.lineTo(540, 38);
  context.closePath();
  context.fill();
  context.font = 'bold 13px Arial';
  context.textAlign = 'center';
  context.fillText('N', 534, 16);
}

import { latLonToTile } from '../../core/earth/webMercator';
import type { PlaneVertex } from '../../core/records';
import { readCoordinateSystem, surveyToLatLon } from '../../core/systems/coordinateSystem';
import { createSurface, loadImageElement } from './browserPictures';
import type { SatelliteCapture } from './satelliteCapture';
import { canvasToJpeg } from './tilePicture';

interface Polygon {
  vertices: readonly PlaneVertex[];
}

export type Point = readonly [x: number, y: number];

type Placement = (vertex: PlaneVertex) => [x: number, y: number];

/** A capture's picture, and where a survey's vertices lie on it in its own pixels. */
interface Ground {
  image: HTMLImageElement;
  width: number;
  height: number;
  place: Placement;
}

const sketch = { width: 564, height: 528, margin: 24 };

/** How the property is drawn on a picture of the whole of it, and on one of a single vertex. */
const outlines = {
  whole: { fill: 'rgba(245,158,11,0.18)', outerWidth: 3.2, innerWidth: 1.4, vertexRadius: 3.2 },
  aroundVertex: { fill: 'rgba(245,158,11,0.14)', outerWidth: 3, innerWidth: 1.3, vertexRadius: 3 },
};
/** The vertex itself, from the halo to the dot. */
const vertexMark = [
  { radius: 14, fill: 'rgba(255,255,255,0.28)' },
  { radius: 9, whiteOutline: 3 },
  { radius: 6.5, fill: '#ef4444', whiteOutline: 1.5 },
];

/** The polygon over its surroundings, filling the picture, or null when the capture cannot carry it. */
export async function renderLocationImage(
  polygon: Polygon,
  coordinateSystem: string,
  capture: SatelliteCapture | null | undefined,
): Promise<string | null> {
  const ground = await loadGround(capture, coordinateSystem);
  const surface = ground && createSurface(sketch.width, sketch.height);
  if (!surface) return null;
  const { canvas, context } = surface;
  context.fillStyle = '#16324f';
  context.fillRect(0, 0, sketch.width, sketch.height);

  const scale = fitSketch(ground, polygon.vertices);
  const width = ground.width * scale;
  const height = ground.height * scale;
  const left = (sketch.width - width) / 2;
  const top = (sketch.height - height) / 2;
  context.drawImage(ground.image, left, top, width, height);
  const place: Placement = (vertex) => {
    const [x, y] = ground.place(vertex);
    return [left + x * scale, top + y * scale];
  };
  drawPolygon(context, polygon.vertices.map(place), outlines.whole);
  drawNorthMark(context);
  return canvasToJpeg(canvas);
}

/** The ground fills the sketch, unless that would cut off an end of the property. */
function fitSketch({ width, height, place }: Ground, vertices: readonly PlaneVertex[]): number {
  const places = vertices.map(place);
  const reachX = Math.max(...places.map(([x]) => Math.abs(x - width / 2)));
  const reachY = Math.max(...places.map(([, y]) => Math.abs(y - height / 2)));
  return Math.min(
    Math.max(sketch.width / width, sketch.height / height),
    (sketch.width / 2 - sketch.margin) / reachX,
    (sketch.height / 2 - sketch.margin) / reachY,
  );
}

/** From the sketch's upper right corner. */
const northMark = { right: 30, top: 30 };
/** Around the middle of the mark's disc: the tip, and the notched foot. */
const northArrow: readonly Point[] = [
  [0, -12],
  [-6, 8],
  [0, 3],
  [6, 8],
];

function drawNorthMark(context: CanvasRenderingContext2D): void {
  context.save();
  context.translate(sketch.width - northMark.right, northMark.top);
  drawDisc(context, [0, 0], { radius: 15, fill: 'rgba(255,255,255,0.9)' });
  context.fillStyle = '#0e7490';
  context.beginPath();
  for (const [x, y] of northArrow) context.lineTo(x, y);
  context.closePath();
  context.fill();
  context.font = 'bold 13px Arial';
  context.textAlign = 'center';
  context.fillText('N', 0, -14);
  context.restore();
}

/** The capture with the polygon and one vertex marked, or null when the capture cannot carry them. */
export async function renderPointLocationImage(
  polygon: Polygon,
  coordinateSystem: string,
  capture: SatelliteCapture | null | undefined,
  vertex: PlaneVertex,
): Promise<string | null> {
  const ground = await loadGround(capture, coordinateSystem);
  const surface = ground && createSurface(ground.width, ground.height);
  if (!surface) return null;
  const { image, width, height, place } = ground;
  const { canvas, context } = surface;
  context.drawImage(image, 0, 0, width, height);
  drawPolygon(context, polygon.vertices.map(place), outlines.aroundVertex);
  for (const disc of vertexMark) drawDisc(context, place(vertex), disc);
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
  if (!(tilesWide > 0 && tilesHigh > 0)) return null;
  const image = await loadImageElement(capture.dataUrl);
  if (!image) return null;
  const { naturalWidth: width, naturalHeight: height } = image;
  const place: Placement = (vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    const { x, y } = latLonToTile(lat, lon, 0);
    return [((x - northWest.x) / tilesWide) * width, ((y - northWest.y) / tilesHigh) * height];
  };
  return { image, width, height, place };
}

interface PolygonStyle {
  fill: string;
  /** Of the light line under the dark one. */
  outerWidth: number;
  innerWidth: number;
  vertexRadius: number;
}

/** Two lines, a light one under a dark one, stay visible on any ground. */
export function drawPolygon(
  context: CanvasRenderingContext2D,
  corners: readonly Point[],
  { fill, outerWidth, innerWidth, vertexRadius }: PolygonStyle,
): void {
  context.beginPath();
  for (const [x, y] of corners) context.lineTo(x, y);
  context.closePath();
  context.fillStyle = fill;
  context.fill();
  context.lineJoin = 'round';
  context.lineWidth = outerWidth;
  context.strokeStyle = '#ffe08a';
  context.stroke();
  context.lineWidth = innerWidth;
  context.strokeStyle = '#0e7490';
  context.stroke();
  for (const corner of corners) {
    drawDisc(context, corner, { radius: vertexRadius, fill: '#f59e0b', whiteOutline: 1 });
  }
}

interface DiscStyle {
  radius: number;
  fill?: string;
  /** Its width. */
  whiteOutline?: number;
}

export function drawDisc(
  context: CanvasRenderingContext2D,
  [x, y]: Point,
  { radius, fill, whiteOutline }: DiscStyle,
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

import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { boxOfRings } from '../core/featureGeometry';
import type { PlaneVertex } from '../core/ringGeometry';
import {
  type LonLat,
  type LonLatBox,
  latLonToScreen,
  latLonToTile,
  listTilesAround,
  tileSize,
  tileToLatLon,
} from '../core/webMercator';
import { type CaptureTileOptions, loadCaptureTile, patienceMs } from './captureTile';
import { isOnline } from './connectivity';
import { isFieldMode } from './fieldMode';
import { limitTime } from './limitTime';
import { fetchInPieces, isLineSilent, loadUntilSilence } from './lineSilence';
import { readFileAsDataUrl } from './readFileAsDataUrl';
import { defaultSatelliteSource, type TileSource } from './satelliteSource';
import { settings } from './settings';

/** The satellite basemap is always the default source. */
export function isMapboxSatelliteActive(): boolean {
  return true;
}

export interface SatelliteCapture {
  dataUrl: string;
  centerLat: number;
  centerLon: number;
  zoom: number;
  /** Extent of the whole picture; absent when the service only promised its centre. */
  bbox?: LonLatBox;
}

interface CaptureOptions {
  source?: TileSource;
  /** Whether the static-map service may stand in for missing tiles; by default only for the default source. */
  allowServerFallback?: boolean;
  overlayRings?: readonly (readonly LonLat[])[];
  /** One ring, drawn when there are no `overlayRings`. */
  overlayCoords?: readonly LonLat[];
  /** Ends a capture that nobody waits for any more, with its downloads. */
  signal?: AbortSignal;
}

const defaultWidth = 600;
const defaultHeight = 380;
const singlePointZoom = 18;
const highestZoom = 19;
const lowestZoom = 3;
/** What the coordinates of a picture take of its width and height at most. */
export const filledShare = 0.8;
const jpegQuality = 0.85;
/** A shorter default picture is a plain colour: imagery that the vendor does not have. */
const minDefaultDataUrlLength = 50_000;
const minOtherDataUrlLength = 4_096;
/** Apple devices have the service draw their picture where it may, at this share of its size. */
const iosSizeShare = 0.7;

/** The nearest zoom at which the coordinates fill at most four fifths of the picture. */
export function calculateSatelliteCaptureZoom(
  coords: readonly LonLat[],
  width = defaultWidth,
  height = defaultHeight,
): number {
  if (coords.length < 2) return singlePointZoom;
  const [minLon, minLat, maxLon, maxLat] = boxOfRings([coords]);
  for (let zoom = highestZoom; zoom > lowestZoom; zoom--) {
    const northWest = latLonToTile(maxLat, minLon, zoom);
    const southEast = latLonToTile(minLat, maxLon, zoom);
    if (
      Math.abs(southEast.x - northWest.x) * tileSize <= filledShare * width &&
      Math.abs(southEast.y - northWest.y) * tileSize <= filledShare * height
    ) {
      return zoom;
    }
  }
  return lowestZoom;
}

/** What a picture of the coordinates shows of the ground. */
export function findCaptureExtent(coords: readonly LonLat[], width: number, height: number): LonLatBox {
  const [minLon, minLat, maxLon, maxLat] = boxOfRings([coords]);
  const zoom = calculateSatelliteCaptureZoom(coords, width, height);
  return pictureExtent((minLat + maxLat) / 2, (minLon + maxLon) / 2, zoom, width, height);
}

/** Read in a zone, the numbers of a total station's own grid lie in Antarctica. */
const southernmostGround = -60;

/**
 * A picture of the ground around the coordinates, or null. Never throws. What was looked at on the map is there without
 * a network.
 */
export async function buildSatelliteImage(
  coords: readonly LonLat[],
  width = defaultWidth,
  height = defaultHeight,
  options: CaptureOptions = {},
): Promise<SatelliteCapture | null> {
  const { source = defaultSatelliteSource } = options;
  const isDefaultSource = source.id === defaultSatelliteSource.id;
  const isOffline = isFieldMode() || !isOnline() || isLineSilent();
  const allowServer = (options.allowServerFallback ?? isDefaultSource) && !isOffline;

  const [minLon, minLat, maxLon, maxLat] = boxOfRings([coords]);
  const centerLon = (minLon + maxLon) / 2;
  const centerLat = (minLat + maxLat) / 2;
  if (typeof document === 'undefined' || !Number.isFinite(centerLon + centerLat)) return null;
  if (centerLat < southernmostGround) return null;

  const zoom = calculateSatelliteCaptureZoom(coords, width, height);
  const view: View = { centerLat, centerLon, zoom, width, height };
  const place = {
    centerLat,
    centerLon,
    zoom,
    bbox: pictureExtent(centerLat, centerLon, zoom, width, height),
  };

  const isServerFirst = isIosDevice() && allowServer;
  const isKeptOnly = isOffline || isServerFirst;
  const load = async (signal?: AbortSignal, notePiece?: () => void) => {
    const picture = await composeTiles(source, view, {
      ...options,
      signal,
      notePiece,
      isOffline: isKeptOnly,
      mayBeCoarser: isDefaultSource,
    });
    const composed =
      picture && isWorthShowing(picture, isDefaultSource, isKeptOnly)
        ? { dataUrl: picture.dataUrl, ...place }
        : null;
    const isSharp = picture?.drawn === picture?.visible && picture?.coarser === 0;
    if (!allowServer || (composed && (isSharp || !isServerFirst))) return composed;
    const patience = composed ? limitTime(patienceMs, signal) : signal;
    return (await askServer(place, view, isServerFirst ? iosSizeShare : 1, patience, notePiece)) ?? composed;
  };
  return isOffline ? load(options.signal) : loadUntilSilence(load, options.signal);
}

function isWorthShowing(
  { dataUrl, drawn, visible, coarser }: TilePicture,
  isDefaultSource: boolean,
  isKeptOnly: boolean,
): boolean {
  const isWhole = drawn > 0 && drawn === visible;
  // What the device keeps ends where the map was left: a plan would have half its ground under a dark band.
  if (!isWhole && (isKeptOnly || !isDefaultSource)) return false;
  // Enlarged pictures have less detail, so a smaller file will do for them; it can't be a plain colour, since nobody
  // keeps such tiles.
  const isPlainer = !isDefaultSource || (coarser > 0 && isWhole);
  return drawn > 0 && dataUrl.length >= (isPlainer ? minOtherDataUrlLength : minDefaultDataUrlLength);
}

async function askServer(
  { bbox, ...place }: Omit<SatelliteCapture, 'dataUrl'> & { bbox: LonLatBox },
  { width, height }: View,
  share: number,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<SatelliteCapture | null> {
  if (signal?.aborted) return null;
  const ofBox = await fetchStaticMapByBbox(
    bbox,
    Math.round(width * share),
    Math.round(height * share),
    signal,
    notePiece,
  );
  if (ofBox) return { dataUrl: ofBox, ...place, bbox };
  const center: LonLat = [place.centerLon, place.centerLat];
  const ofCenter = await fetchStaticMapByCenter(center, place.zoom, width, height, signal, notePiece);
  return ofCenter ? { dataUrl: ofCenter, ...place } : null;
}

interface View {
  centerLat: number;
  centerLon: number;
  zoom: number;
  width: number;
  height: number;
}

function pictureExtent(
  centerLat: number,
  centerLon: number,
  zoom: number,
  width: number,
  height: number,
): LonLatBox {
  const center = latLonToTile(centerLat, centerLon, zoom);
  const dx = width / 2 / tileSize;
  const dy = height / 2 / tileSize;
  const northWest = tileToLatLon(center.x - dx, center.y - dy, zoom);
  const southEast = tileToLatLon(center.x + dx, center.y + dy, zoom);
  return [northWest.lon, southEast.lat, southEast.lon, northWest.lat];
}

/** Tiles in sight, those of them that are drawn, and how many of these are enlarged from coarser ones. */
interface TilePicture {
  dataUrl: string;
  visible: number;
  drawn: number;
  coarser: number;
}

async function composeTiles(
  source: TileSource,
  view: View,
  { overlayRings, overlayCoords, ...tileOptions }: CaptureOptions & CaptureTileOptions,
): Promise<TilePicture | null> {
  const canvas = document.createElement('canvas');
  canvas.width = view.width;
  canvas.height = view.height;
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.fillStyle = '#0b1f3a';
  context.fillRect(0, 0, view.width, view.height);

  const tiles = listCaptureTiles(view);
  const picture: TilePicture = { dataUrl: '', visible: tiles.length, drawn: 0, coarser: 0 };
  await Promise.all(
    tiles.map(async ({ place, x, y }) => {
      const piece = await loadCaptureTile(source, place, tileOptions);
      if (!piece) return;
      const { image, left, top, share } = piece;
      const [w, h] = [image.naturalWidth, image.naturalHeight];
      try {
        context.drawImage(image, left * w, top * h, share * w, share * h, x, y, tileSize, tileSize);
      } catch {
        return;
      }
      picture.drawn++;
      if (piece.isCoarser) picture.coarser++;
    }),
  );

  const rings = overlayRings ?? (overlayCoords?.length ? [overlayCoords] : []);
  if (picture.drawn > 0) drawOverlayRings(context, rings, view);
  picture.dataUrl = (await canvasToJpeg(canvas)) ?? '';
  return picture;
}

/**
 * The tiles that a picture shows something of. A view's stand on whole pixels; a picture must keep the fraction, or it
 * shifts in its own extent.
 */
function listCaptureTiles({ centerLat, centerLon, zoom, width, height }: View) {
  const center = latLonToTile(centerLat, centerLon, zoom);
  const left = width / 2 - (center.x - Math.floor(center.x)) * tileSize;
  const top = height / 2 - (center.y - Math.floor(center.y)) * tileSize;
  return listTilesAround(centerLat, centerLon, zoom, width, height)
    .map((tile) => ({
      place: { zoom, row: tile.tileY, column: tile.tileX },
      x: tile.pixelX + left - Math.round(left),
      y: tile.pixelY + top - Math.round(top),
    }))
    .filter(({ x, y }) => x < width && x + tileSize > 0 && y < height && y + tileSize > 0);
}

function drawOverlayRings(
  context: CanvasRenderingContext2D,
  rings: readonly (readonly LonLat[])[],
  { centerLat, centerLon, zoom, width, height }: View,
): void {
  context.beginPath();
  for (const ring of rings) {
    if (ring.length < 2) continue;
    ring.forEach(([lon, lat], index) => {
      const { px, py } = latLonToScreen(lat, lon, centerLat, centerLon, zoom, width, height);
      if (index === 0) context.moveTo(px, py);
      else context.lineTo(px, py);
    });
    context.closePath();
  }
  context.lineJoin = 'round';
  context.lineCap = 'round';
  context.lineWidth = 6;
  context.strokeStyle = 'rgba(0,0,0,0.9)';
  context.stroke();
  context.lineWidth = 3;
  context.strokeStyle = '#facc15';
  context.stroke();
}

/** Null for a picture that may not be read. The page goes on answering meanwhile: a photo report takes two for each. */
export function canvasToJpeg(canvas: HTMLCanvasElement): Promise<string | null> {
  return new Promise((resolve) => {
    try {
      canvas.toBlob((jpeg) => resolve(jpeg && readFileAsDataUrl(jpeg)), 'image/jpeg', jpegQuality);
    } catch {
      resolve(null);
    }
  });
}

export function isIosDevice(): boolean {
  if (typeof navigator === 'undefined') return false;
  const agent = navigator.userAgent ?? '';
  return /iPad|iPhone|iPod/.test(agent) || (/Macintosh/.test(agent) && navigator.maxTouchPoints > 1);
}

/** Geographic positions of plane vertices, in the system of the survey that they belong to. */
export function vertexToLatLon(vertices: readonly PlaneVertex[], coordinateSystem: string): LonLat[] {
  const system = readCoordinateSystem(coordinateSystem);
  return vertices.map((vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [lon, lat];
  });
}

const staticMapUrl = (query: string) => `${settings.staticMapBaseUrl}/api/static-map?${query}`;

export function buildSatMapUrl(coords: readonly LonLat[], w = 550, h = 200): string {
  return staticMapUrl(`coords=${encodeURIComponent(JSON.stringify(coords))}&w=${w}&h=${h}`);
}

function fetchStaticMapByBbox(
  bbox: LonLatBox,
  w: number,
  h: number,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<string | null> {
  return fetchPicture(staticMapUrl(`bbox=${bbox.join(',')}&w=${w}&h=${h}`), signal, notePiece);
}

function fetchStaticMapByCenter(
  center: LonLat,
  zoom: number,
  w: number,
  h: number,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<string | null> {
  return fetchPicture(
    staticMapUrl(`center=${center.join(',')}&zoom=${zoom}&w=${w}&h=${h}`),
    signal,
    notePiece,
  );
}

/** The picture of an area as a data URL, from whichever service has one, or null. Never throws. */
export async function fetchSatelliteDataUrl(
  coords: readonly LonLat[],
  w = 550,
  h = 200,
): Promise<string | null> {
  if (coords.length === 0) return null;
  const capture = await buildSatelliteImage(coords, w, h);
  return capture?.dataUrl ?? fetchPicture(buildSatMapUrl(coords, w, h));
}

/** Drawn anew: a login page, or a picture of a kind that no PDF takes, would stop the whole document. */
async function fetchPicture(
  address: string,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<string | null> {
  try {
    const answer = await fetchInPieces(address, signal, notePiece);
    if (!answer) return null;
    const picture = await createImageBitmap(answer);
    const canvas = document.createElement('canvas');
    canvas.width = picture.width;
    canvas.height = picture.height;
    canvas.getContext('2d')!.drawImage(picture, 0, 0);
    return await canvasToJpeg(canvas);
  } catch {
    return null;
  }
}

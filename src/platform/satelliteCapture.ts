import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { boxOfRings } from '../core/featureGeometry';
import type { PlaneVertex } from '../core/ringGeometry';
import { type LonLat, type LonLatBox, latLonToTile, tileSize, tileToLatLon } from '../core/webMercator';
import { patienceMs } from './captureTile';
import { isOnline } from './connectivity';
import { isFieldMode } from './fieldMode';
import { limitTime } from './limitTime';
import { isLineSilent, loadUntilSilence } from './lineSilence';
import { defaultSatelliteSource, type TileSource } from './satelliteSource';
import { buildSatMapUrl, fetchPicture, fetchStaticMapByBbox, fetchStaticMapByCenter } from './staticMap';
import { composeTiles, type TilePicture, type View } from './tilePicture';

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
  return findExtent(viewAround(coords, width, height));
}

function viewAround(coords: readonly LonLat[], width: number, height: number): View {
  const [minLon, minLat, maxLon, maxLat] = boxOfRings([coords]);
  return {
    centerLat: (minLat + maxLat) / 2,
    centerLon: (minLon + maxLon) / 2,
    zoom: calculateSatelliteCaptureZoom(coords, width, height),
    width,
    height,
  };
}

/** Read in a zone, the numbers of a total station's own grid lie in Antarctica. */
const southernmostGround = -60;

/** Where a picture may come from. */
interface Supply {
  /** All tiles, or only those on the device, which cost nothing. */
  tiles: 'all' | 'kept';
  /** Whether the static-map service is asked: before any tile is downloaded, or when tiles are missing. */
  service: 'first' | 'last' | 'never';
}

function findSupply(mayAskService: boolean): Supply {
  if (isFieldMode() || !isOnline() || isLineSilent()) return { tiles: 'kept', service: 'never' };
  if (!mayAskService) return { tiles: 'all', service: 'never' };
  return isIosDevice() ? { tiles: 'kept', service: 'first' } : { tiles: 'all', service: 'last' };
}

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
  const view = viewAround(coords, width, height);
  if (typeof document === 'undefined' || !Number.isFinite(view.centerLon + view.centerLat)) return null;
  if (view.centerLat < southernmostGround) return null;

  const { source = defaultSatelliteSource, overlayCoords } = options;
  const overlayRings = options.overlayRings ?? (overlayCoords?.length ? [overlayCoords] : []);
  const isDefaultSource = source.id === defaultSatelliteSource.id;
  const { tiles, service } = findSupply(options.allowServerFallback ?? isDefaultSource);
  const isKeptOnly = tiles === 'kept';

  const load = async (signal?: AbortSignal, notePiece?: () => void) => {
    const picture = await composeTiles(source, view, overlayRings, {
      signal,
      notePiece,
      isOffline: isKeptOnly,
      mayBeCoarser: isDefaultSource,
    });
    const composed =
      picture && isWorthShowing(picture, isDefaultSource, isKeptOnly)
        ? { dataUrl: picture.dataUrl, ...placeOf(view), bbox: findExtent(view) }
        : null;
    const isSharp = picture?.drawn === picture?.visible && picture?.coarser === 0;
    if (service === 'never' || (composed && (isSharp || service === 'last'))) return composed;
    const patience = composed ? limitTime(patienceMs, signal) : signal;
    return (await askServer(view, service === 'first' ? iosSizeShare : 1, patience, notePiece)) ?? composed;
  };
  const isOffline = isKeptOnly && service === 'never';
  return isOffline ? load(options.signal) : loadUntilSilence(load, options.signal);
}

const placeOf = ({ centerLat, centerLon, zoom }: View) => ({ centerLat, centerLon, zoom });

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

/** The service's picture of the box, at a share of the view's size, or else the one around its middle. */
async function askServer(
  view: View,
  share: number,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<SatelliteCapture | null> {
  if (signal?.aborted) return null;
  const { centerLon, centerLat, zoom, width, height } = view;
  const bbox = findExtent(view);
  const [w, h] = [Math.round(width * share), Math.round(height * share)];
  const ofBox = await fetchStaticMapByBbox(bbox, w, h, signal, notePiece);
  if (ofBox) return { dataUrl: ofBox, ...placeOf(view), bbox };
  const center: LonLat = [centerLon, centerLat];
  const ofCenter = await fetchStaticMapByCenter(center, zoom, width, height, signal, notePiece);
  return ofCenter ? { dataUrl: ofCenter, ...placeOf(view) } : null;
}

function findExtent({ centerLat, centerLon, zoom, width, height }: View): LonLatBox {
  const center = latLonToTile(centerLat, centerLon, zoom);
  const dx = width / 2 / tileSize;
  const dy = height / 2 / tileSize;
  const northWest = tileToLatLon(center.x - dx, center.y - dy, zoom);
  const southEast = tileToLatLon(center.x + dx, center.y + dy, zoom);
  return [northWest.lon, southEast.lat, southEast.lon, northWest.lat];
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

import type { LonLat, LonLatBox } from '../../core/records';
import { mayUseNetwork } from '../network/fieldMode';
import { limitTime } from '../network/limitTime';
import { settings } from '../settings';
import { fetchInPieces, isLineSilent, type Line, loadUntilSilence } from '../tiles/lineSilence';
import { defaultSatelliteSource, type TileSource } from '../tiles/satelliteSource';
import { createSurface } from './browserPictures';
import { patienceMs } from './captureTile';
import { type CaptureView, defaultCaptureSize, findExtent, viewAround } from './captureView';
import { canvasToJpeg, composeTiles, type TilePicture } from './tilePicture';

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
  /** Drawn over the ground. */
  overlayRings?: readonly (readonly LonLat[])[];
  /** Ends a capture that nobody waits for any more, with its downloads. */
  signal?: AbortSignal;
}

/** Read in a zone, the numbers of a total station's own grid lie in Antarctica. */
const southernmostGround = -60;

/**
 * A picture of the ground around the coordinates, or null. Never throws. What was looked at on the map is there without
 * a network.
 */
export async function buildSatelliteImage(
  coords: readonly LonLat[],
  width = defaultCaptureSize.width,
  height = defaultCaptureSize.height,
  options: CaptureOptions = {},
): Promise<SatelliteCapture | null> {
  const view = viewAround(coords, width, height);
  if (typeof document === 'undefined' || !Number.isFinite(view.centerLon + view.centerLat)) return null;
  if (view.centerLat < southernmostGround) return null;

  const { source = defaultSatelliteSource, overlayRings = [], signal } = options;
  const isDefaultSource = source.id === defaultSatelliteSource.id;
  const order: CaptureOrder = {
    view,
    source,
    isDefaultSource,
    supply: findSupply(options.allowServerFallback ?? isDefaultSource),
    overlayRings,
  };
  const { tiles, service } = order.supply;
  if (tiles === 'kept' && service === 'never') return takePicture(order, { signal });
  return loadUntilSilence((line) => takePicture(order, line), signal);
}

/** Where a picture may come from. */
interface Supply {
  /** All tiles, or only those on the device, which cost nothing. */
  tiles: 'all' | 'kept';
  /** Whether the static-map service is asked: before any tile is downloaded, or when tiles are missing. */
  service: 'first' | 'last' | 'never';
}

/** Apple devices have the service draw their picture where it may. */
function findSupply(mayAskService: boolean): Supply {
  if (!mayUseNetwork() || isLineSilent()) return { tiles: 'kept', service: 'never' };
  if (!mayAskService) return { tiles: 'all', service: 'never' };
  return isIosDevice() ? { tiles: 'kept', service: 'first' } : { tiles: 'all', service: 'last' };
}

interface CaptureOrder {
  view: CaptureView;
  source: TileSource;
  isDefaultSource: boolean;
  supply: Supply;
  overlayRings: readonly (readonly LonLat[])[];
}

/** The tiles as one picture, unless the service's own is sharper. */
async function takePicture(order: CaptureOrder, line: Line): Promise<SatelliteCapture | null> {
  const { view, source, isDefaultSource, supply, overlayRings } = order;
  const { tiles, service } = supply;
  const picture = await composeTiles(source, view, overlayRings, {
    ...line,
    isOffline: tiles === 'kept',
    mayBeCoarser: isDefaultSource,
  });
  const composed =
    picture && isWorthShowing(picture, order)
      ? { dataUrl: picture.dataUrl, ...placeOf(view), bbox: findExtent(view) }
      : null;
  const isSharp = picture?.drawn === picture?.visible && picture?.coarser === 0;
  if (service === 'never' || (composed && (isSharp || service === 'last'))) return composed;
  const signal = composed ? limitTime(patienceMs, line.signal) : line.signal;
  const share = service === 'first' ? iosSizeShare : 1;
  return (await askServer(view, share, { ...line, signal })) ?? composed;
}

const placeOf = ({ centerLat, centerLon, zoom }: CaptureView) => ({ centerLat, centerLon, zoom });

/** A shorter default picture is a plain colour: imagery that the vendor does not have. */
const minDefaultDataUrlLength = 50_000;
const minOtherDataUrlLength = 4_096;

function isWorthShowing(
  { dataUrl, drawn, visible, coarser }: TilePicture,
  { isDefaultSource, supply }: CaptureOrder,
): boolean {
  const isWhole = drawn > 0 && drawn === visible;
  // What the device keeps ends where the map was left: a plan would have half its ground under a dark band.
  if (!isWhole && (supply.tiles === 'kept' || !isDefaultSource)) return false;
  // Enlarged pictures have less detail, so a smaller file will do for them; it can't be a plain colour, since nobody
  // keeps such tiles.
  const isPlainer = !isDefaultSource || (coarser > 0 && isWhole);
  return drawn > 0 && dataUrl.length >= (isPlainer ? minOtherDataUrlLength : minDefaultDataUrlLength);
}

/** Of the picture's size: as much as an Apple device has the service draw. */
const iosSizeShare = 0.7;

/** The service's picture of the box, at a share of the view's size, or else the one around its middle. */
async function askServer(view: CaptureView, share: number, line: Line): Promise<SatelliteCapture | null> {
  if (line.signal?.aborted) return null;
  const bbox = findExtent(view);
  const size = { width: Math.round(view.width * share), height: Math.round(view.height * share) };
  const ofBox = await fetchStaticMapByBbox(bbox, size, line);
  if (ofBox) return { dataUrl: ofBox, ...placeOf(view), bbox };
  const ofCenter = await fetchStaticMapByCenter([view.centerLon, view.centerLat], view.zoom, view, line);
  return ofCenter ? { dataUrl: ofCenter, ...placeOf(view) } : null;
}

export function isIosDevice(): boolean {
  if (typeof navigator === 'undefined') return false;
  const agent = navigator.userAgent ?? '';
  return /iPad|iPhone|iPod/.test(agent) || (/Macintosh/.test(agent) && navigator.maxTouchPoints > 1);
}

/** In pixels. */
interface MapSize {
  width: number;
  height: number;
}

/** A picture of the ground as the static-map service draws it; null when it has none. */
export const fetchStaticMapByBbox = (bbox: LonLatBox, size: MapSize, line: Line) =>
  fetchStaticMap(`bbox=${bbox.join(',')}`, size, line);

export const fetchStaticMapByCenter = (center: LonLat, zoom: number, size: MapSize, line: Line) =>
  fetchStaticMap(`center=${center.join(',')}&zoom=${zoom}`, size, line);

/** Drawn anew: a login page, or a picture of a kind that no PDF takes, would stop the whole document. */
async function fetchStaticMap(place: string, { width, height }: MapSize, line: Line): Promise<string | null> {
  const address = `${settings.staticMapBaseUrl}/api/static-map?${place}&w=${width}&h=${height}`;
  try {
    const answer = await fetchInPieces(address, line);
    if (!answer) return null;
    const picture = await createImageBitmap(answer);
    const surface = createSurface(picture.width, picture.height);
    surface?.context.drawImage(picture, 0, 0);
    return surface && (await canvasToJpeg(surface.canvas));
  } catch {
    return null;
  }
}

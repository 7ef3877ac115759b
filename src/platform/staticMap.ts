/*
 * Builds the addresses of static map pictures and fetches them as JPEGs. The two map fetchers put
 * together a query and hand over to fetchPicture, which turns its failures into null, so callers
 * test for null instead of catching.
 */
import type { LonLat, LonLatBox } from '../core/webMercator';
import { fetchInPieces } from './lineSilence';
import { settings } from './settings';
import { canvasToJpeg } from './tilePicture';

const staticMapUrl = (query: string) => `${settings.staticMapBaseUrl}/api/static-map?${query}`;

export function buildSatMapUrl(coords: readonly LonLat[], w = 550, h = 200): string {
  // The JSON's brackets, commas and quotes are encoded so that the list stays one query value.
  return staticMapUrl(`coords=${encodeURIComponent(JSON.stringify(coords))}&w=${w}&h=${h}`);
}

export function fetchStaticMapByBbox(
  bbox: LonLatBox,
  w: number,
  h: number,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<string | null> {
  return fetchPicture(staticMapUrl(`bbox=${bbox.join(',')}&w=${w}&h=${h}`), signal, notePiece);
}

export function fetchStaticMapByCenter(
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

/** Drawn anew: a login page, or a picture of a kind that no PDF takes, would stop the whole document. */
export async function fetchPicture(
  address: string,
  signal?: AbortSignal,
  notePiece?: () => void,
): Promise<string | null> {
  try {
    const answer = await fetchInPieces(address, signal, notePiece);
    if (!answer) return null;
    // Rejects when the answer isn't a picture the browser can decode, an HTML page for instance;
    // the catch then gives null.
    const picture = await createImageBitmap(answer);
    const canvas = document.createElement('canvas');
    canvas.width = picture.width;
    canvas.height = picture.height;
    canvas.getContext('2d')!.drawImage(picture, 0, 0);
    // Awaited here so that a failed encoding also reaches the catch.
    return await canvasToJpeg(canvas);
  } catch {
    return null;
  }
}

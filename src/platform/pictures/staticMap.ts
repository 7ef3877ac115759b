import type { LonLat, LonLatBox } from '../../core/earth/webMercator';
import { settings } from '../settings';
import { fetchInPieces, type Line } from '../tiles/lineSilence';
import { createSurface } from './createSurface';
import { canvasToJpeg } from './tilePicture';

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

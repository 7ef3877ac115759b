import { latLonToScreen, latLonToTile, listTilesAround, tileSize } from '../../core/earth/webMercator';
import type { LonLat } from '../../core/records';
import type { TileSource } from '../tiles/satelliteSource';
import { createSurface, readFileAsDataUrl } from './browserPictures';
import { type CaptureTileOptions, loadCaptureTile, type TilePiece } from './captureTile';
import type { CaptureView } from './captureView';

const jpegQuality = 0.85;

/** Tiles in sight, those of them that are drawn, and how many of these are enlarged from coarser ones. */
export interface TilePicture {
  dataUrl: string;
  visible: number;
  drawn: number;
  coarser: number;
}

/** Null where the browser can't draw. */
export async function composeTiles(
  source: TileSource,
  view: CaptureView,
  overlayRings: readonly (readonly LonLat[])[],
  tileOptions: CaptureTileOptions,
): Promise<TilePicture | null> {
  const surface = createSurface(view.width, view.height);
  if (!surface) return null;
  const { canvas, context } = surface;
  context.fillStyle = '#0b1f3a';
  context.fillRect(0, 0, view.width, view.height);

  const tiles = listCaptureTiles(view);
  const pieces = await Promise.all(
    tiles.map(async ({ place, x, y }) => {
      const piece = await loadCaptureTile(source, place, tileOptions);
      // Their pictures are let go of one by one.
      return piece && drawPiece(context, piece, x, y) ? { isCoarser: piece.isCoarser } : undefined;
    }),
  );
  const drawn = pieces.filter((piece) => piece !== undefined);
  if (drawn.length > 0) drawOverlayRings(context, overlayRings, view);
  return {
    dataUrl: (await canvasToJpeg(canvas)) ?? '',
    visible: tiles.length,
    drawn: drawn.length,
    coarser: drawn.filter(({ isCoarser }) => isCoarser).length,
  };
}

/** False for a picture that can't be drawn. */
function drawPiece(
  context: CanvasRenderingContext2D,
  { image, left, top, share }: TilePiece,
  x: number,
  y: number,
): boolean {
  const [w, h] = [image.naturalWidth, image.naturalHeight];
  try {
    context.drawImage(image, left * w, top * h, share * w, share * h, x, y, tileSize, tileSize);
    return true;
  } catch {
    return false;
  }
}

/**
 * The tiles that a picture shows something of. A view's stand on whole pixels; a picture must keep the fraction, or it
 * shifts in its own extent.
 */
function listCaptureTiles({ centerLat, centerLon, zoom, width, height }: CaptureView) {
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

/** A light line on a dark one is seen on any ground. */
const overlayLines = [
  { width: 6, color: 'rgba(0,0,0,0.9)' },
  { width: 3, color: '#facc15' },
];

function drawOverlayRings(
  context: CanvasRenderingContext2D,
  rings: readonly (readonly LonLat[])[],
  { centerLat, centerLon, zoom, width, height }: CaptureView,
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
  for (const { width: lineWidth, color: strokeStyle } of overlayLines) {
    Object.assign(context, { lineWidth, strokeStyle });
    context.stroke();
  }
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

import type { TaskLimiter } from '../../core/taskLimiter';
import type { TileSource } from '../../platform/tiles/satelliteSource';
import { loadCachedTile } from '../../platform/tiles/tileStore';
import { keepObjectUrl } from './knownTiles';

/** How the tiles of a layer are asked for. */
export interface TileRequest {
  source: TileSource;
  offline: boolean;
  /** The higher ones come first. */
  priority: number;
  scheduler?: TaskLimiter;
}

interface LoadRequest extends TileRequest {
  address: string;
}

interface Load {
  picture: Promise<string | undefined>;
  abort: AbortController;
  users: number;
}

/** Several tiles may wait for the same coarser one: it is loaded once. */
const running = new Map<string, Load>();

/**
 * What an image can show for the address; nothing when the device doesn't have it. `release` ends the download
 * once nobody waits for it any more.
 */
export function loadTile(request: LoadRequest): Pick<Load, 'picture'> & { release: () => void } {
  const key = `${request.address} ${request.offline}`;
  const load = running.get(key) ?? startLoad(request, key);
  load.users += 1;
  return {
    picture: load.picture,
    release() {
      load.users -= 1;
      if (load.users === 0) load.abort.abort();
    },
  };
}

function startLoad(request: LoadRequest, key: string): Load {
  const { source, priority, scheduler } = request;
  const abort = new AbortController();
  const task = (signal: AbortSignal) => readTile(request, signal);
  const isScheduled = !source.persistentCache && scheduler;
  const picture = isScheduled ? scheduler.run(task, abort.signal, priority) : task(abort.signal);
  const load = { picture, abort, users: 0 };
  running.set(key, load);
  const forget = () => {
    if (running.get(key) === load) running.delete(key);
  };
  abort.signal.addEventListener('abort', forget);
  picture.then(forget, forget);
  return load;
}

async function readTile(
  { source, address, offline, priority }: LoadRequest,
  signal: AbortSignal,
): Promise<string | undefined> {
  const persistent = source.persistentCache;
  const tile = await loadCachedTile(address, { offline, persistent, priority, signal });
  if (!tile) return undefined;
  const shown = tile.objectUrl ? keepObjectUrl(address, tile.objectUrl) : tile.src;
  // Sources that end before the view does are seen enlarged.
  if (source.maxNativeZoom === undefined) return shown;
  const sharpened = await sharpenTile(await decodeImage(shown, signal));
  return sharpened ? keepObjectUrl(address, sharpened, shown) : shown;
}

const decodeTimeoutMs = 6000;
/** Given to an image that nobody will see, it ends the download. */
export const emptyPicture = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

/** One that can't be decoded is answered as it is: the element that shows it will say so. */
function decodeImage(src: string, signal: AbortSignal): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = src;
  return new Promise((resolve, reject) => {
    const giveUp = (reason: unknown) => {
      image.src = emptyPicture;
      reject(reason);
    };
    const timer = setTimeout(() => giveUp(new Error('Tile decode timed out.')), decodeTimeoutMs);
    const handleAbort = () => giveUp(signal.reason);
    signal.addEventListener('abort', handleAbort, { once: true });
    const settle = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', handleAbort);
      resolve(image);
    };
    image.decode().then(settle, settle);
  });
}

const widthPx = 512;
const amount = 0.45;

/** The picture enlarged and with firmer edges, as an object address; null when its pixels can't be read. */
export async function sharpenTile(image: HTMLImageElement): Promise<string | null> {
  const { naturalWidth, naturalHeight } = image;
  if (!naturalWidth || !naturalHeight) return null;
  try {
    const canvas = document.createElement('canvas');
    canvas.width = widthPx;
    canvas.height = Math.round((widthPx * naturalHeight) / naturalWidth);
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const picture = context.getImageData(0, 0, canvas.width, canvas.height);
    sharpenPixels(picture);
    context.putImageData(picture, 0, 0);
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    return blob && URL.createObjectURL(blob);
  } catch {
    return null;
  }
}

/** Every colour moves away from its four neighbours; the border stays. */
function sharpenPixels({ data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>): void {
  const before = new Uint8ClampedArray(data);
  const line = width * 4;
  for (let i = 0; i < data.length; i++) {
    if (i % 4 === 3) {
      data[i] = 255;
      continue;
    }
    const x = (i >> 2) % width;
    const y = Math.floor((i >> 2) / width);
    if (x === 0 || y === 0 || x === width - 1 || y === height - 1) continue;
    const around = before[i - 4]! + before[i + 4]! + before[i - line]! + before[i + line]!;
    data[i] = before[i]! + amount * (4 * before[i]! - around);
  }
}

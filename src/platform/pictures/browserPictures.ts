/** The whole content as a data URL of its own type, or null when it cannot be read. */
export function readFileAsDataUrl(file: Blob): Promise<string | null> {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => resolve(null);
    reader.readAsDataURL(file);
  });
}

/** The image of an address or a data URL, fit for a canvas that is exported later, or null. Never throws. */
export function loadImageElement(source: string): Promise<HTMLImageElement | null> {
  return new Promise((resolve) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => resolve(null);
    image.src = source;
  });
}

interface PictureForm {
  type: 'image/jpeg' | 'image/png';
  longestSidePx: number;
  mayGrow?: boolean;
  /** Of a JPEG. */
  quality?: number;
}

/**
 * The picture as a data URL; null where it can't be drawn. Browsers turn it as its camera noted, and so does everything
 * drawn from it.
 */
export function drawScaled(
  image: HTMLImageElement,
  { type, longestSidePx, mayGrow, quality }: PictureForm,
): string | null {
  const ownSize = { width: image.naturalWidth || 1, height: image.naturalHeight || 1 };
  const { width, height } = fitPicture(ownSize, longestSidePx, { mayGrow });
  const surface = createSurface(width, height);
  if (!surface) return null;
  const { canvas, context } = surface;
  if (type === 'image/jpeg') {
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high';
  try {
    context.drawImage(image, 0, 0, width, height);
    const drawn = canvas.toDataURL(type, quality);
    return drawn.startsWith(`data:${type}`) ? drawn : null;
  } catch {
    return null;
  }
}

interface PictureSize {
  width: number;
  height: number;
}

/** The size at which a picture is kept: its longest side shortened to the limit, or drawn out to it if it may grow. */
export function fitPicture(
  { width, height }: PictureSize,
  longestSidePx: number,
  { mayGrow = false } = {},
): PictureSize {
  const fittingScale = longestSidePx / Math.max(width, height);
  const scale = mayGrow ? fittingScale : Math.min(1, fittingScale);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** A new picture to draw on; null where the device has none. */
export function createSurface(width: number, height: number) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  return context && { canvas, context };
}

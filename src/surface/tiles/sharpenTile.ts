/**
 * Enlarges a tile's picture on a canvas, sharpens its pixels in place and encodes them as a PNG
 * behind an object address. Whoever receives that address has to revoke it.
 */
const widthPx = 512;
const amount = 0.45;

/** The picture enlarged and with firmer edges, as an object address; null when its pixels can't be read. */
export async function sharpenTile(image: HTMLImageElement): Promise<string | null> {
  const { naturalWidth, naturalHeight } = image;
  if (!naturalWidth || !naturalHeight) return null;
  try {
    const canvas = document.createElement('canvas');
    canvas.width = widthPx;
    // Keeps the proportions: 256 by 128 becomes 512 by 256.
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
  // Neighbours are read from this copy, since those above and to the left are already changed in
  // `data`.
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
    // A value of 100 among four of 90 becomes 100 + 0.45 * (400 - 360) = 118; the clamped array
    // holds results within 0 to 255.
    data[i] = before[i]! + amount * (4 * before[i]! - around);
  }
}

/**
 * The image of an address or a data URL, fit for a canvas that is exported later, or null. Never throws; the signal
 * ends the download.
 */
export function loadImageElement(source: string, signal?: AbortSignal): Promise<HTMLImageElement | null> {
  return new Promise((resolve) => {
    if (signal?.aborted) {
      resolve(null);
      return;
    }
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => resolve(null);
    image.src = source;
    signal?.addEventListener('abort', () => {
      image.src = '';
      resolve(null);
    });
  });
}

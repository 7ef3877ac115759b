import { formatDecimal } from '../../core/format';
import type { LonLatBox } from '../../core/webMercator';

/** A region for offline use is at most so wide and so high. */
export const maxPackageDegrees = 1;
const roundingDegrees = 1e-9;

/** Names the error for an area too large to download: of an error, the worker passes on its name and its message. */
export const areaTooLarge = 'AreaTooLarge';

/** Throws a sentence for the user when the area can't be downloaded. */
export function validatePackageBbox([west, south, east, north]: LonLatBox): void {
  if (![west, south, east, north].every(Number.isFinite)) {
    throw new Error('Área inválida: coordenadas não numéricas.');
  }
  if (east <= west || north <= south) throw new Error('Área inválida: limites fora de ordem.');
  const [width, height] = [east - west, north - south];
  if (Math.max(width, height) > maxPackageDegrees + roundingDegrees) {
    const limit = `${formatDecimal(maxPackageDegrees, 1)}°`;
    const message =
      `Área grande demais para download (${formatDecimal(width, 2)}° × ${formatDecimal(height, 2)}°). ` +
      `O limite atual é ${limit} × ${limit} — aproxime o zoom.`;
    throw Object.assign(new Error(message), { name: areaTooLarge });
  }
}

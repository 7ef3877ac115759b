import { hexToRgb, rgbToHex } from '../core/hexColor';

/** A colour written as #rrggbb, moved towards white by a share from 0 to 1; any other notation stays as it is. */
export function tintWithWhite(color: string, share: number): string {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return color;
  const tinted = hexToRgb(color).map((channel) => channel + (255 - channel) * share);
  return rgbToHex(tinted.map((channel) => Math.max(0, Math.min(255, channel))));
}

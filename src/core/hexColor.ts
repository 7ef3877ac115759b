/** Colours written as #rgb or #rrggbb. */

export function hexToRgb(color: string): [red: number, green: number, blue: number] {
  const digits = color.length === 4 ? color.slice(1).replace(/./g, '$&$&') : color.slice(1);
  const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16);
  return [channel(0), channel(2), channel(4)];
}

export const rgbToHex = (channels: readonly number[]) => `#${channels.map(toHexByte).join('')}`;

/** Two digits for a number from 0 to 255. */
export const toHexByte = (value: number) => Math.round(value).toString(16).padStart(2, '0');

/** 0 for black to 1 for white. */
export function computeColorLuma(color: string): number {
  const [red, green, blue] = hexToRgb(color);
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255;
}

/** The colour with this share of its light taken away. */
export const darkenColor = (color: string, share: number) =>
  rgbToHex(hexToRgb(color).map((channel) => channel * (1 - share)));

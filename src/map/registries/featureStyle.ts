/** How an outline of a public registry is drawn: pale colours get darker and heavier lines. */
export interface FeatureStyle {
  fill: string;
  stroke: string;
  strokeWidth: number;
  strokeOpacity: number;
}

interface StyleOptions {
  selected?: boolean;
  /** For one of many outlines seen from far away: thinner and paler. */
  preview?: boolean;
}

export function buildFeatureStyle(color: string, { selected, preview }: StyleOptions = {}): FeatureStyle {
  if (selected) return { fill: `${color}55`, stroke: color, strokeWidth: 2.6, strokeOpacity: 1 };
  // From 0 for colours that stand out by themselves to 1 for the palest.
  const brightness = clamp01((computeColorLuma(color) - 0.6) / 0.18);
  return {
    fill: color + toHex((0.2 + 0.12 * brightness) * 255),
    stroke: brightness > 0 ? darkenColor(color, 0.16 + 0.26 * brightness) : color,
    strokeWidth: (preview ? 1.2 : 1.6) + 0.5 * brightness,
    strokeOpacity: (preview ? 0.8 : 0.92) + 0.06 * brightness,
  };
}

/** #rgb or #rrggbb. */
export function hexToRgb(color: string): [number, number, number] {
  const digits = color.length === 4 ? color.slice(1).replace(/./g, '$&$&') : color.slice(1);
  const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16);
  return [channel(0), channel(2), channel(4)];
}

export function darkenColor(color: string, amount: number): string {
  return `#${hexToRgb(color)
    .map((channel) => toHex(channel * (1 - clamp01(amount))))
    .join('')}`;
}

/** 0 for black to 1 for white. */
export function computeColorLuma(color: string): number {
  const [red, green, blue] = hexToRgb(color);
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255;
}

export function clamp01(value: number): number {
  return Math.min(1, Math.max(0, value));
}

function toHex(value: number): string {
  return Math.round(value).toString(16).padStart(2, '0');
}

import { clampValue } from '../../core/clampValue';
import { computeColorLuma, darkenColor, toHexByte } from '../../core/hexColor';
import { prodesYearColor, readProdesYear } from '../../core/prodesYears';
import type { PublicFeature } from '../../core/publicFeature';
import { findPublicLayer, prodesLayerId } from '../../registries/publicLayers';

/** A clearing has the colour of its year, any other area that of its layer; none for what is of no public layer. */
export function findLayerColor({
  sourceId,
  properties,
}: Pick<PublicFeature, 'sourceId' | 'properties'>): string | undefined {
  if (sourceId === prodesLayerId) return prodesYearColor(readProdesYear(properties));
  return findPublicLayer(sourceId)?.color;
}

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

/** Darker colours stand out by themselves; from the second luma on a colour counts as the palest. */
const paleFromLuma = 0.6;
const palestLuma = 0.78;

export function buildFeatureStyle(color: string, { selected, preview }: StyleOptions = {}): FeatureStyle {
  if (selected) return { fill: `${color}55`, stroke: color, strokeWidth: 2.6, strokeOpacity: 1 };
  const brightness = clampValue((computeColorLuma(color) - paleFromLuma) / (palestLuma - paleFromLuma), 0, 1);
  return {
    fill: color + toHexByte((0.2 + 0.12 * brightness) * 255),
    stroke: brightness > 0 ? darkenColor(color, 0.16 + 0.26 * brightness) : color,
    strokeWidth: (preview ? 1.2 : 1.6) + 0.5 * brightness,
    strokeOpacity: (preview ? 0.8 : 0.92) + 0.06 * brightness,
  };
}

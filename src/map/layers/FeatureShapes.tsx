import { memo, useMemo } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { computeColorLuma, darkenColor, toHexByte } from '../../core/hexColor';
import { splitEvery } from '../../core/lists';
import { clampValue } from '../../core/numbers';
import type { Stage } from '../../surface/surface';
import { buildFeaturePath, listShown } from './featurePaths';

interface FeatureShapesProps {
  features: readonly PublicFeature[];
  stage: Stage;
  style: FeatureStyle;
  /** Details of long outlines that are smaller than this are left out. */
  tolerancePx?: number;
}

/** One SVG path holds this many outlines, so that thousands of parcels are drawn in short steps. */
const featuresPerShape = 50;

/** Thousands of outlines of one style. A pan changes only the shapes that lose or gain an outline. */
export const FeatureShapes = memo(function FeatureShapes({
  features,
  stage,
  style,
  tolerancePx,
}: FeatureShapesProps) {
  const chunks = useMemo(() => splitEvery(features, featuresPerShape), [features]);
  return (
    <g strokeLinejoin="round" {...style}>
      {chunks.map((chunk, index) => (
        <Shape key={index} features={chunk} stage={stage} tolerancePx={tolerancePx} />
      ))}
    </g>
  );
});

const Shape = memo(function Shape({
  features,
  stage: { board, area },
  tolerancePx,
}: Omit<FeatureShapesProps, 'style'>) {
  const shown = listShown(features, board, area);
  return <path d={shown.map(({ geometry }) => buildFeaturePath(geometry, board, tolerancePx)).join('')} />;
});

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

import { memo, useMemo } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { splitEvery } from '../../core/splitEvery';
import type { Stage } from '../../surface/surface';
import { buildFeaturePath, listShown } from './featurePaths';
import type { FeatureStyle } from './featureStyle';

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

import { memo, useMemo } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import type { Stage } from '../../surface/surface';
import type { Board } from '../../surface/view';
import type { FeatureStyle } from '../featureStyle';
import { buildFeaturePath, listShown } from './featurePaths';

interface FeatureShapesProps {
  features: readonly PublicFeature[];
  stage: Stage;
  style: FeatureStyle;
  /** Smaller details of long outlines are left out. */
  tolerancePx?: number;
}

/** So many outlines make one shape: thousands of parcels are drawn in short steps. */
const featuresPerShape = 100;

/** Thousands of outlines of one style. */
export const FeatureShapes = memo(function FeatureShapes({
  features,
  stage: { board, area },
  style,
  tolerancePx,
}: FeatureShapesProps) {
  const chunks = useMemo(() => {
    const shown = listShown(features, board, area);
    const count = Math.ceil(shown.length / featuresPerShape);
    return Array.from({ length: count }, (_, index) =>
      shown.slice(index * featuresPerShape, (index + 1) * featuresPerShape),
    );
  }, [features, board, area]);
  return (
    <g strokeLinejoin="round" {...style}>
      {chunks.map((chunk, index) => (
        <Shape key={index} features={chunk} board={board} tolerancePx={tolerancePx} />
      ))}
    </g>
  );
});

interface ShapeProps {
  features: readonly PublicFeature[];
  board: Board;
  tolerancePx?: number;
}

const Shape = memo(function Shape({ features, board, tolerancePx }: ShapeProps) {
  return <path d={features.map(({ geometry }) => buildFeaturePath(geometry, board, tolerancePx)).join('')} />;
});

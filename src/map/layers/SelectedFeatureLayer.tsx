import { memo } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import type { Stage } from '../../surface/surface';
import type { LayerProps } from '../layers';
import { buildFeatureStyle, findLayerColor } from '../registries/featureStyle';
import { buildFeaturePath } from './featurePaths';

const importedColor = '#a78bfa';

/** The outline of the feature whose card is open, even when its layer isn't drawn from this far. */
export function SelectedFeatureLayer({ map, stage }: LayerProps) {
  const { selected } = map.features;
  return selected ? <Outline feature={selected} stage={stage} /> : null;
}

const Outline = memo(function Outline({ feature, stage }: { feature: PublicFeature; stage: Stage }) {
  return (
    <path
      d={buildFeaturePath(feature.geometry, stage.board)}
      strokeLinejoin="round"
      {...buildFeatureStyle(findLayerColor(feature) ?? importedColor, { selected: true })}
    />
  );
});

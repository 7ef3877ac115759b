import { memo } from 'react';
import { prodesYearColor, readProdesYear } from '../../core/prodesYears';
import type { PublicFeature } from '../../core/publicFeature';
import { findPublicLayer } from '../../registries/publicLayers';
import type { Stage } from '../../surface/surface';
import type { LayerProps } from '../layers';
import { buildFeatureStyle } from '../registries/featureStyle';
import { buildFeaturePath } from './featurePaths';

const importedColor = '#a78bfa';

function colorOf({ sourceId, properties }: PublicFeature): string {
  if (sourceId === 'prodes-desmatamento') return prodesYearColor(readProdesYear(properties));
  return findPublicLayer(sourceId)?.color ?? importedColor;
}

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
      {...buildFeatureStyle(colorOf(feature), { selected: true })}
    />
  );
});

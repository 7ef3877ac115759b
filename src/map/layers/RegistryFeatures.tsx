import { memo, useMemo } from 'react';
import { groupBy } from '../../core/groupBy';
import type { PublicFeature } from '../../core/publicFeature';
import type { PublicLayer } from '../../registries/publicLayers';
import { boardCenter } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import { buildFeatureStyle, findLayerColor } from '../registries/featureStyle';
import { nearestFeatures, previewLimit, renderLevelForZoom } from '../registries/shownParcels';
import { FeatureShapes } from './FeatureShapes';

interface RegistryFeaturesProps {
  layer: PublicLayer;
  features: readonly PublicFeature[];
  stage: Stage;
}

/** How many of the large environmental areas are drawn. */
const environmentalLimit = 500;
const environmentalTolerancePx = 3;

/** The loaded parcels of one public layer, one list for each of their colours. */
export const RegistryFeatures = memo(function RegistryFeatures({
  layer: { base, color },
  features,
  stage,
}: RegistryFeaturesProps) {
  const level = base === 'sigef' ? renderLevelForZoom(stage.board.zoom) : 'linework';
  const isEnvironmental = base === 'ambiental';
  const tolerancePx = isEnvironmental ? environmentalTolerancePx : undefined;
  const limit = level === 'preview' ? previewLimit : isEnvironmental ? environmentalLimit : features.length;
  const groups = useMemo(() => {
    const shown = nearestFeatures(features, boardCenter(stage.board, stage.area), limit);
    return [...groupBy(shown, (feature) => findLayerColor(feature) ?? color)];
  }, [features, stage, limit, color]);
  if (level === 'hidden') return null;
  return (
    <>
      {groups.map(([shownColor, group]) => (
        <FeatureShapes
          key={shownColor}
          features={group}
          stage={stage}
          style={buildFeatureStyle(shownColor, { preview: level === 'preview' })}
          tolerancePx={tolerancePx}
        />
      ))}
    </>
  );
});

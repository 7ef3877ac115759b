import { memo, useMemo } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import { findPublicLayer } from '../../registries/publicLayers';
import { boardCenter } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import { buildFeatureStyle } from '../registries/featureStyle';
import { nearestFeatures, previewLimit, renderLevelForZoom } from '../registries/shownParcels';
import { FeatureShapes } from './FeatureShapes';

interface RegistryFeaturesProps {
  /** Id in `staticLayerCatalog`. */
  layerId: string;
  features: readonly PublicFeature[];
  stage: Stage;
  /** The colour of one feature, for a layer that has several; the others have the layer's own. */
  colorOf?: (feature: PublicFeature) => string;
}

/** How many of the large environmental areas are drawn. */
const environmentalLimit = 500;
const environmentalTolerancePx = 3;
const unknownColor = '#22c55e';

/** The loaded parcels of one public layer. It is drawn anew only when it is given another list. */
export const RegistryFeatures = memo(function RegistryFeatures({
  layerId,
  features,
  stage,
  colorOf,
}: RegistryFeaturesProps) {
  const { color, base } = findPublicLayer(layerId) ?? { color: unknownColor };
  const level = base === 'sigef' ? renderLevelForZoom(stage.board.zoom) : 'linework';
  const isEnvironmental = base === 'ambiental';
  const tolerancePx = isEnvironmental ? environmentalTolerancePx : undefined;
  const limit = level === 'preview' ? previewLimit : isEnvironmental ? environmentalLimit : features.length;
  const groups = useMemo(() => {
    const byColor = new Map<string, PublicFeature[]>();
    for (const feature of nearestFeatures(features, boardCenter(stage.board, stage.area), limit)) {
      const shownColor = colorOf?.(feature) ?? color;
      const group = byColor.get(shownColor);
      if (group) group.push(feature);
      else byColor.set(shownColor, [feature]);
    }
    return [...byColor];
  }, [features, stage, limit, color, colorOf]);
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

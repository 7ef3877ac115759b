import { memo, useDeferredValue, useMemo } from 'react';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { groupBy } from '../../core/lists';
import { findLayerColor, layersFromBottom, type PublicLayer } from '../../registries/publicLayers';
import { boardCenter } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import type { LayerProps } from '../groups';
import { chooseLayerDrawing, nearestFeatures } from '../registries/shownParcels';
import { buildFeatureStyle, FeatureShapes } from './FeatureShapes';
import { buildFeaturePath } from './featurePaths';

/** The parcels and areas of every public layer that is on. */
export function RegistriesLayer({ map, stage }: LayerProps) {
  const { on } = map.registries;
  // Thousands of outlines are drawn in short steps; until they are there the former ones stay.
  const loaded = useDeferredValue(map.registries.features);
  return layersFromBottom.map((layer) => {
    const features = on.has(layer.id) && loaded.get(layer.id);
    return features && <RegistryFeatures key={layer.id} layer={layer} features={features} stage={stage} />;
  });
}

interface RegistryFeaturesProps {
  layer: PublicLayer;
  features: readonly PublicFeature[];
  stage: Stage;
}

/** The loaded parcels of one public layer, one list for each of their colours. */
export const RegistryFeatures = memo(function RegistryFeatures({
  layer: { base, color },
  features,
  stage,
}: RegistryFeaturesProps) {
  const { level, limit, tolerancePx } = chooseLayerDrawing(base, stage.board.zoom);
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

/*
 * Draws the parcels of one public layer that lie nearest to the middle of the screen. The zoom
 * decides the level, the limit and the tolerance; the parcels within the limit are then grouped by
 * colour, and each group goes to one FeatureShapes with a single style.
 */
import { memo, useMemo } from 'react';
import { groupBy } from '../../core/groupBy';
import type { PublicFeature } from '../../core/publicFeature';
import type { PublicLayer } from '../../registries/publicLayers';
import { boardCenter } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import { buildFeatureStyle, findLayerColor } from '../registries/featureStyle';
import { chooseLayerDrawing, nearestFeatures } from '../registries/shownParcels';
import { FeatureShapes } from './FeatureShapes';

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
  // The limit is applied before the grouping, so it holds for all colours together. A feature
  // without a colour of its own joins the group of the layer's colour.
  const groups = useMemo(() => {
    const shown = nearestFeatures(features, boardCenter(stage.board, stage.area), limit);
    return [...groupBy(shown, (feature) => findLayerColor(feature) ?? color)];
  }, [features, stage, limit, color]);
  // This return has to stay below useMemo: React needs the same hooks in the same order at every
  // render.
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

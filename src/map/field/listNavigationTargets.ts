import type { LatLon } from '../../core/records';
import {
  buildNavigationTargets,
  describeFeatureRing,
  navigationFeatureCap,
  navigationOriginByBase,
  type TargetSource,
} from '../../field/navigationTargets';
import type { NavigationTargets } from '../../field/stakeout';
import { findPublicLayer, staticLayerCatalog } from '../../registries/publicLayers';
import { nameOfVertex } from '../drawing/drawnArea';
import type { MapGroups } from '../groups';
import { nearestFeatures } from '../registries/shownParcels';

/** The vertices and sides on the map that the surveyor can be led to; of many parcels those nearest to a place. */
export function listNavigationTargets(
  map: MapGroups,
  place: LatLon = map.surface.latest(),
): NavigationTargets {
  const { vertices } = map.area.latest();
  const drawing: TargetSource = {
    id: 'draw',
    origin: 'project',
    places: vertices,
    nameOf: (index) => nameOfVertex(vertices, index),
  };
  const imported = map.features.imported.flatMap((feature) => describeFeatureRing(feature, 'project') ?? []);
  const sources = [drawing, ...imported, ...listRegistrySources(map, place)];
  return buildNavigationTargets(sources, map.stakeout.manualTargets);
}

function listRegistrySources({ registries }: MapGroups, place: LatLon): TargetSource[] {
  const { on, features } = registries.latest();
  const loaded = staticLayerCatalog.flatMap(({ id }) => (on.has(id) && features.get(id)) || []);
  return nearestFeatures(loaded, place, navigationFeatureCap).flatMap((feature) => {
    const layer = findPublicLayer(feature.sourceId);
    return (layer && describeFeatureRing(feature, navigationOriginByBase[layer.base])) ?? [];
  });
}

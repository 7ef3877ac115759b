import {
  buildNavigationTargets,
  describeFeatureRing,
  navigationFeatureCap,
  navigationOriginByBase,
  type TargetSource,
} from '../../field/navigationTargets';
import type { NavigationTargets } from '../../field/stakeout';
import { staticLayerCatalog } from '../../registries/publicLayers';
import { nameOfVertex } from '../drawing/drawnArea';
import type { MapGroups } from '../groups';
import { nearestFeatures } from '../registries/shownParcels';

/** All vertices and sides on the map that the surveyor can be led to. */
export function listNavigationTargets(map: MapGroups): NavigationTargets {
  const { vertices } = map.area.latest();
  const drawing: TargetSource = {
    id: 'draw',
    origin: 'project',
    places: vertices,
    nameOf: (index) => nameOfVertex(vertices, index),
  };
  const imported = map.features.imported.flatMap((feature) => describeFeatureRing(feature, 'project') ?? []);
  const sources = [drawing, ...imported, ...listRegistrySources(map)];
  return buildNavigationTargets(sources, map.stakeout.manualTargets);
}

/** The parcels of the public layers; of many only those nearest to the middle of the view, up to a limit. */
function listRegistrySources({ registries, surface }: MapGroups): TargetSource[] {
  const { on, features } = registries.latest();
  let room = navigationFeatureCap;
  return staticLayerCatalog.flatMap(({ id, base }) => {
    const loaded = on.has(id) ? (features.get(id) ?? []) : [];
    const chosen = nearestFeatures(loaded, surface.latest(), room);
    room -= chosen.length;
    return chosen.flatMap((feature) => describeFeatureRing(feature, navigationOriginByBase[base]) ?? []);
  });
}

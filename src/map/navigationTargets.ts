/*
 * Gathers the drawn vertices, the imported features and the targets entered by hand into one set
 * for navigation.
 */
import type { TargetSource } from '../field/navigationTargets';
import { buildNavigationTargets, describeFeatureRing } from '../field/navigationTargets';
import type { NavigationTargets } from '../field/stakeout';
import { nameOfVertex } from './drawnArea';
import type { MapGroups } from './groups';

/** Every vertex and side on the map that the surveyor can be led to. */
export function listNavigationTargets({ area, features, stakeout }: MapGroups): NavigationTargets {
  const { vertices } = area.latest();
  // The drawing is passed on even while it has no vertices.
  const drawing: TargetSource = {
    id: 'draw',
    origin: 'project',
    places: vertices,
    nameOf: (index) => nameOfVertex(vertices, index),
  };
  // A feature for which no ring is described is dropped, since `flatMap` flattens the empty list
  // away.
  const imported = features.imported.flatMap((feature) => describeFeatureRing(feature, 'project') ?? []);
  return buildNavigationTargets([drawing, ...imported], stakeout.manualTargets);
}

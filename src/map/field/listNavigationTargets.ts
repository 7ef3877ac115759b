import { listAppliedLots } from '../../cad/division/appliedLots';
import type { SubdivisionLayer } from '../../cad/division/divisionRecords';
import { cleanLotRing, createRingSurveyor, hasOwnName } from '../../cad/division/projects/lotDrafts';
import type { LatLon } from '../../core/records';
import {
  buildNavigationTargets,
  describeFeatureRing,
  navigationFeatureCap,
  navigationOriginByBase,
  type TargetSource,
} from '../../field/stakeout/navigationTargets';
import type { NavigationTargets, StakeoutTarget } from '../../field/stakeout/stakeout';
import { findPublicLayer, staticLayerCatalog } from '../../registries/publicLayers';
import { nameOfVertex } from '../drawing/drawnArea';
import type { MapGroups } from '../groups';
import { nearestFeatures } from '../registries/shownParcels';

const drawingId = 'draw';

/** The vertices and sides on the map that the surveyor can be led to; of many parcels those nearest to a place. */
export function listNavigationTargets(
  map: MapGroups,
  place: LatLon = map.surface.latest(),
): NavigationTargets {
  const { vertices } = map.area.latest();
  const drawing: TargetSource = {
    id: drawingId,
    origin: 'project',
    places: vertices,
    nameOf: (index) => nameOfVertex(vertices, index),
    areNamesShown: true,
  };
  const imported = map.features.imported.flatMap((feature) => {
    const ring = describeFeatureRing(feature, 'project');
    return ring ? { ...ring, areNamesShown: true } : [];
  });
  const layer = map.division.applied?.layer;
  const lots = layer ? listLotSources(layer) : [];
  const sources = [drawing, ...imported, ...lots, ...listRegistrySources(map, place)];
  return buildNavigationTargets(sources, map.stakeout.manualTargets);
}

/**
 * The corners among which the nearest is looked for. An area that was walked with the phone has its corners some metres
 * beside those of the project on the map, to which the surveyor wants to be led.
 */
export function listCornersToFind(map: MapGroups, place?: LatLon): StakeoutTarget[] {
  const { vertices } = listNavigationTargets(map, place);
  const isWalked = map.area.latest().vertices.some(({ source }) => source === 'walked');
  const isBesideProject = isWalked && map.features.imported.length > 0;
  return isBesideProject ? vertices.filter(({ id }) => !id.startsWith(`${drawingId}-`)) : vertices;
}

/** A layer is a new record when it changes, and the corners of its lots are many. */
const sourcesOfLayer = new WeakMap<SubdivisionLayer, TargetSource[]>();

function listLotSources(layer: SubdivisionLayer): TargetSource[] {
  const known = sourcesOfLayer.get(layer);
  if (known) return known;
  const sources = describeLotSources(layer);
  sourcesOfLayer.set(layer, sources);
  return sources;
}

/** The corners as the lots' own documents call them. Without names each lot counts its corners from P1. */
function describeLotSources(layer: SubdivisionLayer): TargetSource[] {
  const lots = listAppliedLots(layer)
    .map(({ ring, name }) => ({ name, ring: cleanLotRing(ring) }))
    .filter(({ ring }) => ring.length >= 3);
  const isNamed = layer.parentVertices.some(hasOwnName);
  const toSurvey = createRingSurveyor(
    { ring: layer.parentVertices },
    lots.map(({ ring }) => ring),
  );
  return lots.map(({ name, ring }, lot) => {
    const { points } = toSurvey(ring);
    return {
      id: `lot-${lot}`,
      origin: 'project',
      places: ring,
      nameOf: (index) => (isNamed ? points[index]!.name : `${name} · ${points[index]!.name}`),
    };
  });
}

function listRegistrySources({ registries }: MapGroups, place: LatLon): TargetSource[] {
  const { on, features } = registries.latest();
  const loaded = staticLayerCatalog.flatMap(({ id }) => (on.has(id) && features.get(id)) || []);
  return nearestFeatures(loaded, place, navigationFeatureCap).flatMap((feature) => {
    const layer = findPublicLayer(feature.sourceId);
    return (layer && describeFeatureRing(feature, navigationOriginByBase[layer.base])) ?? [];
  });
}

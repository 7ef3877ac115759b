import { getMainPolygonRings } from '../core/featureGeometry';
import { sidesOf } from '../core/geometry/ring';
import type { PublicFeature } from '../core/publicFeature';
import type { LatLon } from '../core/records';
import {
  makeStakeoutTarget,
  type NavigationTargets,
  type StakeoutTarget,
  type TargetOrigin,
} from './stakeout';

/** A ring of the map whose vertices and sides can be walked to. */
export interface TargetSource {
  id: string;
  origin: TargetOrigin;
  places: readonly LatLon[];
  nameOf: (index: number) => string;
}

/** More registry features than this would only crowd the choice. */
export const navigationFeatureCap = 60;

const originByBase: Record<string, TargetOrigin> = {
  car: 'car',
  sigef: 'sigef',
  incra: 'sigef',
  // Embargoes, protected areas and the state's tracts: nobody certified their corners.
  ambiental: 'public',
  iterpa: 'public',
};

export function navigationOriginByBase(base: string | undefined): TargetOrigin {
  return (base && originByBase[base]) || 'project';
}

const namePrefixes: Record<TargetOrigin, string> = {
  project: 'Imóvel',
  car: 'CAR',
  sigef: 'SIGEF',
  public: 'Imóvel',
  manual: 'Imóvel',
};

/** The outer ring of a feature, its vertices named as the feature names them; nothing when it has no polygon. */
export function describeFeatureRing(feature: PublicFeature, origin: TargetOrigin): TargetSource | undefined {
  const ring = getMainPolygonRings(feature.geometry)?.[0] ?? [];
  if (ring.length < 3) return undefined;
  const open = ring.length > 3 ? ring.slice(0, -1) : ring;
  const { vertices } = feature.properties ?? {};
  const names: readonly unknown[] = Array.isArray(vertices) ? vertices : [];
  return {
    id: feature.id,
    origin,
    places: open.map(([lon, lat]) => ({ lat, lon })),
    nameOf: (index) =>
      names[index] === undefined ? `${namePrefixes[origin]} V${index + 1}` : String(names[index]),
  };
}

/** Everything on the map that can be walked to, the typed places last. */
export function buildNavigationTargets(
  sources: readonly TargetSource[],
  manualTargets: readonly StakeoutTarget[] = [],
): NavigationTargets {
  const targets: NavigationTargets = { vertices: [], edges: [] };
  for (const { id, origin, places, nameOf } of sources) {
    const corners = places.map((place, index) => ({ place, name: nameOf(index) }));
    corners.forEach(({ place: { lat, lon }, name }, index) => {
      targets.vertices.push(makeStakeoutTarget({ lat, lon, origin, name, id: `${id}-${index}` }));
    });
    const sides = sidesOf(corners);
    if (places.length < 3) sides.pop();
    sides.forEach(([from, to], index) => {
      targets.edges.push({
        a: from.place,
        b: to.place,
        origin,
        id: `${id}-e${index}`,
        fromName: from.name,
        toName: to.name,
      });
    });
  }
  targets.vertices.push(...manualTargets);
  return targets;
}

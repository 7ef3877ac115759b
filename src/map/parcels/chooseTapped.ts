import { featureContainsPoint, getMainPolygonRings, lonLatRingArea } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import type { LatLon } from '../../core/records';
import { findIbgeBoundaryAt, type IbgeBoundary } from '../../registries/ibge/ibgeBoundaries';
import { findPublicLayer, layersFromBottom } from '../../registries/publicLayers';
import { type Pixel, type PixelOf, pixelDistance } from '../../surface/view';

interface Shown {
  /** Areas that the user imported. */
  imported: readonly PublicFeature[];
  /** The parcels of each public layer, with those that a search found; the topmost layer first. */
  registries: readonly (readonly PublicFeature[])[];
  municipalities: readonly IbgeBoundary[];
}

interface Tap {
  place: LatLon;
  at: Pixel;
  pixelOf: PixelOf;
}

/** What a tap means. `tapped` is all that lies there, with the feature itself. */
type Choice =
  | { kind: 'feature'; feature: PublicFeature; tapped: readonly PublicFeature[] }
  | { kind: 'boundary'; boundary: IbgeBoundary }
  | { kind: 'nothing' };

/** A parcel on an imported area is smaller than this share of it. A larger one is the same land, surveyed again. */
const smallerShare = 0.9;

/** An imported area comes before a registry's parcel, unless that is a smaller one that lies on it. */
export function chooseTapped({ imported, registries, municipalities }: Shown, tap: Tap): Choice {
  const { lat, lon } = tap.place;
  const listUnder = (features: readonly PublicFeature[]) =>
    features.filter((feature) => featureContainsPoint(lon, lat, feature)).sort(bySize);
  const ofRegistries = registries.flatMap(listUnder);
  const under = listUnder(imported);
  const own = under.length > 0 ? under : listNearest(imported, tap);
  const [topmost] = ofRegistries;
  const [smallestOwn] = own;
  const isOnOwn = topmost && smallestOwn && areaOf(topmost) < smallerShare * areaOf(smallestOwn);
  const tapped = isOnOwn ? [...ofRegistries, ...own] : [...own, ...ofRegistries];
  const [feature] = tapped;
  if (feature) return { kind: 'feature', feature, tapped };
  const boundary = findIbgeBoundaryAt(municipalities, lon, lat);
  return boundary ? { kind: 'boundary', boundary } : { kind: 'nothing' };
}

function mainRing({ geometry }: PublicFeature) {
  return getMainPolygonRings(geometry)?.[0];
}

function areaOf(feature: PublicFeature): number {
  const ring = mainRing(feature);
  return ring ? lonLatRingArea(ring) : Number.POSITIVE_INFINITY;
}

/** The smallest first: a lot comes before the farm that it lies in. */
const bySize = (one: PublicFeature, other: PublicFeature) => areaOf(one) - areaOf(other);

/** A tap beside an imported feature still means it when it is this near to one of its vertices. */
const vertexReachPx = 14;

/** The feature with the vertex nearest to the tap, if one is within reach. */
function listNearest(features: readonly PublicFeature[], { at, pixelOf }: Tap): PublicFeature[] {
  let nearest: PublicFeature[] = [];
  let least = vertexReachPx;
  for (const feature of features) {
    for (const [lon, lat] of mainRing(feature) ?? []) {
      const distance = pixelDistance(pixelOf({ lat, lon }), at);
      if (distance <= least) [nearest, least] = [[feature], distance];
    }
  }
  return nearest;
}

/** Counts a property that a search found among those of its registry, also while the registry's layer is off. */
export function sortByLayer(
  imported: readonly PublicFeature[],
  loadedOf: (layerId: string) => readonly PublicFeature[] | undefined,
): Pick<Shown, 'imported' | 'registries'> {
  const registries = layersFromBottom.toReversed().map(({ id }) => {
    const loaded = loadedOf(id) ?? [];
    const ids = new Set(loaded.map((feature) => feature.id));
    return [...loaded, ...imported.filter((feature) => feature.sourceId === id && !ids.has(feature.id))];
  });
  return { imported: imported.filter(({ sourceId }) => !findPublicLayer(sourceId)), registries };
}

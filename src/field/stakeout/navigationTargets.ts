import { getMainPolygonRings } from '../../core/earth/featureGeometry';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { openRing, sidesOf } from '../../core/geometry/ring';
import { distanceBetween, nearestOnSegment } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import type { Pixel } from '../../surface/view';
import {
  makeStakeoutTarget,
  type NavigationEdge,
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
  /** The map writes the names beside the vertices. */
  areNamesShown?: boolean;
}

/** More registry features than this would only crowd the choice. */
export const navigationFeatureCap = 60;

/** How the corners of a published dataset's features are known. */
export const navigationOriginByBase = {
  car: 'car',
  sigef: 'sigef',
  // Embargoes, protected areas and the state's tracts: nobody certified their corners.
  ambiental: 'public',
  iterpa: 'public',
} as const satisfies Record<string, TargetOrigin>;

const namePrefixes: Partial<Record<TargetOrigin, string>> = { car: 'CAR', sigef: 'SIGEF' };

/** The outer ring of a feature, its vertices named as the feature names them; nothing when it has no polygon. */
export function describeFeatureRing(feature: PublicFeature, origin: TargetOrigin): TargetSource | undefined {
  const ring = openRing(getMainPolygonRings(feature.geometry)?.[0] ?? []);
  if (ring.length < 3) return undefined;
  const { vertices } = feature.properties ?? {};
  const names: readonly unknown[] = Array.isArray(vertices) ? vertices : [];
  const prefix = namePrefixes[origin] ?? 'Imóvel';
  return {
    id: feature.id,
    origin,
    places: ring.map(([lon, lat]) => ({ lat, lon })),
    nameOf: (index) => String(names[index] ?? `${prefix} V${index + 1}`),
  };
}

/** Everything on the map that can be walked to, the typed places last. */
export function buildNavigationTargets(
  sources: readonly TargetSource[],
  manualTargets: readonly StakeoutTarget[] = [],
): NavigationTargets {
  return {
    vertices: [...sources.flatMap(listVertices), ...manualTargets],
    edges: sources.flatMap(listEdges),
  };
}

const listVertices = ({ id, origin, places, nameOf, areNamesShown }: TargetSource): StakeoutTarget[] =>
  places.map(({ lat, lon }, index) => ({
    ...makeStakeoutTarget({ lat, lon, origin, name: nameOf(index), id: `${id}-${index}` }),
    ...(areNamesShown && { isNameShown: true }),
  }));

/** Two places have one side, and no way back. */
function listEdges({ id, origin, places, nameOf }: TargetSource): NavigationEdge[] {
  const corners = places.map((place, index) => ({ place, name: nameOf(index) }));
  return sidesOf(corners)
    .slice(0, corners.length < 3 ? -1 : undefined)
    .map(([from, to], index) => ({
      a: from.place,
      b: to.place,
      origin,
      id: `${id}-e${index}`,
      fromName: from.name,
      toName: to.name,
    }));
}

interface NearestVertexHit {
  index: number;
  vertex: StakeoutTarget;
  distanceMeters: number;
}

export function findNearestVertex(
  position: LatLon,
  vertices: readonly StakeoutTarget[],
): NearestVertexHit | null {
  const nearest = findNearest(vertices, ({ coord }) => computeHaversineDistance(position, coord));
  return nearest && { index: nearest.index, vertex: nearest.item, distanceMeters: nearest.distance };
}

const vertexTolerancePx = 30;
const edgeTolerancePx = 26;
const fallbackTolerancePx = 150;

interface NavigationView {
  pixelOf: (place: LatLon) => Pixel;
  groundAt: (point: Pixel) => LatLon;
}

/** What a tap aims at: a vertex or its name, else the nearest place on a side, else a vertex further away. */
export function pickNavigationTarget(
  tap: Pixel,
  { vertices, edges }: NavigationTargets,
  { pixelOf, groundAt }: NavigationView,
): StakeoutTarget | undefined {
  const vertex = findNearest(vertices, ({ coord }) => distanceBetween(tap, pixelOf(coord)));
  if (vertex && vertex.distance <= vertexTolerancePx) return vertex.item;
  const named = vertices.find((target) => isOnName(tap, target, pixelOf(target.coord)));
  if (named) return named;
  const feet = edges.map((edge) => ({ edge, foot: nearestOnSegment(tap, pixelOf(edge.a), pixelOf(edge.b)) }));
  const side = findNearest(feet, ({ foot }) => distanceBetween(tap, foot));
  if (side && side.distance <= edgeTolerancePx) {
    const { edge, foot } = side.item;
    const place = groundAt(foot);
    return makeStakeoutTarget({
      ...place,
      origin: edge.origin,
      name: `Divisa ${edge.fromName}–${edge.toName}`,
      id: `${edge.id}-foot-${place.lat.toFixed(6)}`,
    });
  }
  return vertex && vertex.distance <= fallbackTolerancePx ? vertex.item : undefined;
}

/** How high above its vertex a name reaches, and half of what a letter takes. */
const nameHeightPx = 34;
const halfLetterPx = 4.5;

/** A long name reaches farther over the sides than a finger that means its vertex. */
function isOnName(tap: Pixel, { name, isNameShown }: StakeoutTarget, at: Pixel): boolean {
  const abovePx = at.y - tap.y;
  const isBeside = Math.abs(tap.x - at.x) > halfLetterPx * name.length;
  return isNameShown === true && !isBeside && abovePx > 0 && abovePx <= nameHeightPx;
}

interface Nearest<Item> {
  index: number;
  item: Item;
  distance: number;
}

function findNearest<Item>(items: readonly Item[], measure: (item: Item) => number): Nearest<Item> | null {
  let nearest: Nearest<Item> | null = null;
  for (const [index, item] of items.entries()) {
    const distance = measure(item);
    if (!nearest || distance < nearest.distance) nearest = { index, item, distance };
  }
  return nearest;
}

import simplify from 'simplify-js';
import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { boxOfRings } from '../core/featureGeometry';
import { isPointInRing, type PlanePoint, sidesOf } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import type { LonLatRing, NeighbourParcel, PublicFeature } from '../core/publicFeature';
import type { MemorialModel } from '../core/records';
import type { LonLatBox } from '../core/webMercator';
import { isOnline } from '../platform/connectivity';
import { isFieldMode } from '../platform/fieldMode';
import { askRegistries } from './askRegistries';
import { bboxesOverlapStrict, spreadPlaces } from './boxes';
import { codeAttributeKeys } from './staticSources';

/** The document is made without neighbours when the registries take longer. */
const lookupTimeoutMs = 12_000;
const metresPerDegree = 111_000;
/** Of the property's extent: finer details don't show on a sheet. */
const shownDetail = 1 / 2000;

const neighbourLabelKeys = [...codeAttributeKeys, 'nome_imove', 'nom_imovel'];

function getNeighbourParcelLabel({ sanitizedProperties, properties }: PublicFeature): string {
  const attributes = { ...sanitizedProperties, ...properties };
  return neighbourLabelKeys.map((key) => String(attributes[key] ?? '').trim()).find(Boolean) ?? '';
}

export interface NeighbourAnswer {
  parcels: NeighbourParcel[];
  /** The registries that could not be read, or not whole: neighbours may be missing. */
  unread: string[];
}

/** The public parcels around a property, those of CAR first. Never fails. */
export async function findNeighbourParcels(
  { vertices }: MemorialModel,
  coordinateSystem: string,
  marginM = 400,
  limit = 40,
): Promise<NeighbourAnswer> {
  const system = readCoordinateSystem(coordinateSystem);
  const property = vertices.map((vertex): [number, number] => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    return [lon, lat];
  });
  const box = boxOfRings([property]);
  if (!box.every(Number.isFinite)) return { parcels: [], unread: [] };
  const around = growBox(box, marginM);
  const { features, unread } = await readAround(around);
  const detail = Math.max(box[2] - box[0], box[3] - box[1]) * shownDetail;
  const parcels = features.flatMap((feature) => {
    const { type, coordinates } = feature.geometry;
    const parts = type === 'Polygon' ? [coordinates] : coordinates;
    // The other parts of a parcel may lie far away.
    const near = parts.filter(([outer]) => outer && bboxesOverlapStrict(boxOfRings([outer]), around));
    if (near.some(([outer]) => isSameGround(property, outer!))) return [];
    const label = getNeighbourParcelLabel(feature);
    return near.map((rings) => ({ label, ringsLatLon: rings.map((ring) => thinRing(ring, detail)) }));
  });
  return { parcels: keepNearest(parcels, thinRing(property, detail), limit), unread };
}

/** Among hundreds of small lots the sheet has room for some: those that border the property. */
function keepNearest<Parcel extends { ringsLatLon: LonLatRing[] }>(
  parcels: Parcel[],
  property: LonLatRing,
  limit: number,
): Parcel[] {
  if (parcels.length <= limit) return parcels;
  const distances = new Map(
    parcels.map((parcel) => [parcel, distanceBetween(property, parcel.ringsLatLon[0]!)]),
  );
  const nearest = parcels.toSorted((a, b) => distances.get(a)! - distances.get(b)!).slice(0, limit);
  return parcels.filter((parcel) => nearest.includes(parcel));
}

/** Squared, in degrees: for comparing. */
function distanceBetween(a: LonLatRing, b: LonLatRing): number {
  const [first, second] = [toPoints(a), toPoints(b)];
  return Math.min(distanceFromCorners(first, second), distanceFromCorners(second, first));
}

function distanceFromCorners(corners: PlanePoint[], outline: PlanePoint[]): number {
  let least = Number.POSITIVE_INFINITY;
  const sides = sidesOf(outline);
  for (const { x, y } of corners) {
    for (const [from, to] of sides) least = Math.min(least, squaredDistanceToSegment(x, y, from, to));
  }
  return least;
}

function growBox([west, south, east, north]: LonLatBox, marginM: number): LonLatBox {
  const latMargin = marginM / metresPerDegree;
  const narrowing = Math.max(0.1, Math.cos((((south + north) / 2) * Math.PI) / 180));
  return [west - latMargin / narrowing, south - latMargin, east + latMargin / narrowing, north + latMargin];
}

async function readAround(box: LonLatBox): Promise<{ features: PublicFeature[]; unread: string[] }> {
  const offline = isFieldMode() || !isOnline();
  const signal = AbortSignal.timeout(lookupTimeoutMs);
  const registries = [
    { name: 'CAR', id: 'car', layerId: 'car-area-imovel' },
    { name: 'SIGEF', id: 'sigef', layerId: 'sigef-parcela' },
  ] as const;
  const answers = await Promise.all(
    registries.map(async ({ name, id, layerId }) => {
      const answer = await askRegistries('featuresInBox', id, layerId, box, { offline, signal }).catch(
        () => undefined,
      );
      return { name, state: answer?.state, features: answer?.features ?? [] };
    }),
  );
  return {
    features: answers.flatMap(({ features }) => features),
    unread: answers.flatMap(({ name, state }) => (state === 'complete' ? [] : [name])),
  };
}

const toPoints = (ring: LonLatRing): PlanePoint[] => ring.map(([x, y]) => ({ x, y }));

/** Whether the smaller of two outlines lies mostly in the other: the property's own registration is no neighbour. */
const isSameGround = (a: LonLatRing, b: LonLatRing) => sharedPart(a, b) > 0.5 || sharedPart(b, a) > 0.5;

/** Looked at on a grid: exact areas would tell no more. */
const gridSteps = 16;

/** How much of the ring lies in the other one. */
function sharedPart(ring: LonLatRing, other: LonLatRing): number {
  const [outline, otherOutline] = [toPoints(ring), toPoints(other)];
  const inside = toPoints(spreadPlaces(boxOfRings([ring]), gridSteps)).filter((place) =>
    isPointInRing(place, outline),
  );
  const shared = inside.filter((place) => isPointInRing(place, otherOutline));
  return inside.length === 0 ? 0 : shared.length / inside.length;
}

function thinRing(ring: LonLatRing, detail: number): LonLatRing {
  const kept = simplify(toPoints(ring), detail, true);
  return kept.length < 4 ? ring : kept.map(({ x, y }) => [x, y]);
}

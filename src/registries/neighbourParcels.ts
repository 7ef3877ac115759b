/*
 * Finds the public parcels to draw around a property. The property's outline is turned into
 * longitude and latitude, its box is widened by a margin, and CAR and SIGEF are asked for that box
 * at the same time. Parcels on the property's own ground are dropped; the others are labelled,
 * simplified and cut down to the nearest. A registry that fails or answers in part is named in
 * `unread` instead of stopping the search.
 */
import { listPolygons } from '../core/earth/featureGeometry';
import { boxOfRings } from '../core/earth/lonLatBox';
import type { LonLatRing, NeighbourParcel, PublicFeature } from '../core/earth/publicFeature';
import { localProjection } from '../core/geometry/localPlane';
import type { LonLatBox, MemorialModel } from '../core/records';
import { isOnGlobe, vertexToLatLon } from '../core/systems/coordinateSystem';
import { mayUseNetwork } from '../platform/network/fieldMode';
import { askRegistries } from './askRegistries';
import { findText } from './attributes';
import { bboxesOverlapStrict } from './boxes';
import { codeAttributeKeys } from './datasets/datasets';
import { isSameGround, keepNearest, simplifyRing } from './parcelOutlines';

/** The document is made without neighbours when the registries take longer. */
const lookupTimeoutMs = 12_000;
/** Of the property's extent: finer details don't show on a sheet. */
const shownDetail = 1 / 2000;

/**
 * An empty `parcels` means that there are no neighbours only if `unread` is empty too.
 */
export interface NeighbourAnswer {
  parcels: NeighbourParcel[];
  /** The registries that could not be read, or not whole: neighbours may be missing. */
  unread: string[];
}

/** The public parcels around a property, those of CAR first; none around one that lies nowhere. Never fails. */
export async function findNeighbourParcels(
  property: MemorialModel,
  coordinateSystem: string,
  marginM = 400,
  limit = 40,
): Promise<NeighbourAnswer> {
  // Comes before any request, so `unread` is empty: no registry was asked.
  if (!isOnGlobe(property, coordinateSystem)) return { parcels: [], unread: [] };
  const outline: LonLatRing = vertexToLatLon(property.vertices, coordinateSystem);
  const box = boxOfRings([outline]);
  const around = widenBox(box, marginM);
  const { features, unread } = await readAround(around);
  // In degrees, from the box before widening: a property 0.02 degrees across gives 0.00001, about
  // a metre on the ground.
  const detail = Math.max(box[2] - box[0], box[3] - box[1]) * shownDetail;
  const parcels = features.flatMap((feature) => {
    // The other parts of a parcel may lie far away.
    const near = listPolygons(feature.geometry).filter(([outer = []]) =>
      bboxesOverlapStrict(boxOfRings([outer]), around),
    );
    // One part on the same ground drops the whole feature, its other nearby parts included.
    if (near.some((rings) => isSameGround(outline, rings))) return [];
    const label = getNeighbourParcelLabel(feature);
    return near.map((rings) => ({ label, ringsLatLon: rings.map((ring) => simplifyRing(ring, detail)) }));
  });
  return { parcels: keepNearest(parcels, simplifyRing(outline, detail), limit), unread };
}

/**
 * The margin is in metres, so each corner is moved in a plane laid at that corner: the
 * south-western one outwards by minus the margin, the north-eastern one by plus.
 */
const widenBox = ([west, south, east, north]: LonLatBox, marginM: number): LonLatBox => [
  ...localProjection(west, south).inverse({ x: -marginM, y: -marginM }),
  ...localProjection(east, north).inverse({ x: marginM, y: marginM }),
];

async function readAround(box: LonLatBox): Promise<{ features: PublicFeature[]; unread: string[] }> {
  const offline = !mayUseNetwork();
  // One signal for both requests, so the limit covers them together and not one after the other.
  const signal = AbortSignal.timeout(lookupTimeoutMs);
  const registries = [
    { name: 'CAR', id: 'car', layerId: 'car-area-imovel' },
    { name: 'SIGEF', id: 'sigef', layerId: 'sigef-parcela' },
  ] as const;
  const answers = await Promise.all(
    registries.map(async ({ name, id, layerId }) => {
      // Caught for each registry by itself; otherwise one failure would reject `Promise.all` and
      // lose the other's parcels.
      const answer = await askRegistries('featuresInBox', id, layerId, box, { offline, signal }).catch(
        () => undefined,
      );
      return { name, state: answer?.state, features: answer?.features ?? [] };
    }),
  );
  // The answers keep the order of `registries`, whichever came first. An incomplete one still
  // gives its features while its name goes to `unread`.
  return {
    features: answers.flatMap(({ features }) => features),
    unread: answers.flatMap(({ name, state }) => (state === 'complete' ? [] : [name])),
  };
}

const neighbourLabelKeys = [...codeAttributeKeys, 'nome_imove', 'nom_imovel'];

/**
 * Where both hold the same key, `properties` wins, being spread last. Without any text the label
 * is empty.
 */
function getNeighbourParcelLabel({ sanitizedProperties, properties }: PublicFeature): string {
  return findText({ ...sanitizedProperties, ...properties }, neighbourLabelKeys) ?? '';
}

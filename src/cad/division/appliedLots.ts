import { haveCommonLand, likenessOfLand } from '../../core/geometry/commonGround';
import { isPointInRing } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import type { SubdivisionResult, Surroundings } from './cutting/divideTract';
import { type DivisionOutcome, recomputeDivision } from './cutting/recomputeDivision';
import type { DivisionSettings, SubdivisionLayer, SubdivisionLot } from './divisionRecords';
import { loadSubdivisionLayer, newLotId } from './divisionStore';
import { listPreviewLots, type NamedLot, nameLots, remainderColor } from './lots';
import { describeLotRing } from './projects/lotDrafts';

/** The lots of the panel as they are applied. */
export const toLots = (preview: SubdivisionResult, settings: DivisionSettings): SubdivisionLot[] =>
  listPreviewLots(preview, settings).map(({ name, ...lot }) => ({ ...lot, id: newLotId(), label: name }));

export function buildSubdivisionLayer(
  ring: readonly RingVertex[],
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  return {
    parentVertices: [...ring],
    parcels: toLots(preview, settings),
    params: settings,
    createdAt: Date.now(),
  };
}

/**
 * Whether the ring is the divided tract, perhaps with some corners moved. A neighbouring tract shares fewer corners, or
 * along a stream as many, but no ground.
 */
export function isTractOf(layer: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  const { parentVertices } = layer;
  const shared = parentVertices.filter((a) => ring.some((b) => a.lat === b.lat && a.lon === b.lon));
  const hasMostCorners = 2 * shared.length > parentVertices.length;
  return hasMostCorners ? haveCommonLand(parentVertices, ring) : isMostlyTractOf(layer, ring);
}

/** With most of its corners moved it is the tract still if it covers that land, and not rather one of the lots. */
function isMostlyTractOf({ parentVertices, parcels }: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  const likeness = likenessOfLand(parentVertices, ring);
  return likeness > 0.5 && parcels.every((lot) => likenessOfLand(lot.ring, ring) < likeness);
}

/** Whether lots of this tract stand on the map: a tap there opens one, and must not draw on. */
export function hasAppliedLots(tract: readonly LatLon[]): boolean {
  const layer = loadSubdivisionLayer();
  return layer !== undefined && isTractOf(layer, tract);
}

export function isUnchangedTractOf({ parentVertices }: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  return (
    ring.length === parentVertices.length &&
    ring.every(({ lat, lon }, i) => lat === parentVertices[i]?.lat && lon === parentVertices[i]?.lon)
  );
}

/** Whether the lots still have the outline from before a corner was corrected. */
export const isTractCorrected = (layer: SubdivisionLayer, ring: readonly LatLon[]): boolean =>
  ring.length >= 3 && isTractOf(layer, ring) && !isUnchangedTractOf(layer, ring);

const recomputeLayer = ({ parentVertices, params }: SubdivisionLayer) =>
  recomputeDivision(parentVertices, params);

/**
 * The applied lots as they are. Where some were divided again, no settings give them, and there are no cuts to drag.
 */
export function outcomeOfLayer(layer: SubdivisionLayer): DivisionOutcome {
  const { preview, frontageCheck } = recomputeLayer(layer);
  const { parcels } = layer;
  return preview.parcels.length === parcels.length
    ? { preview: { ...preview, parcels }, frontageCheck }
    : { preview: { ...preview, parcels, cuts: [], positions: [] } };
}

/** Whether lots were divided again or marked since: new settings for the whole tract would lose that. */
export function hasLaterWork(layer: SubdivisionLayer): boolean {
  const { parcels } = layer;
  return (
    parcels.some(({ remanescente }) => remanescente) ||
    recomputeLayer(layer).preview.parcels.length !== parcels.length
  );
}

/** The same lots in the colours and the look that were chosen for them since. */
export function repaintLayer(layer: SubdivisionLayer, settings: DivisionSettings): SubdivisionLayer {
  const { colors, fillStyle } = settings;
  return {
    ...layer,
    parcels: layer.parcels.map((lot, i) => ({ ...lot, color: colors[i] ?? lot.color })),
    params: { ...layer.params, fillStyle },
  };
}

/** The lot of the applied division that lies at a place. */
export function findLotAt({ parcels }: SubdivisionLayer, { lat, lon }: LatLon): number | undefined {
  const toPoint = (place: LatLon) => ({ x: place.lon, y: place.lat });
  const index = parcels.findIndex(({ ring }) => isPointInRing(toPoint({ lat, lon }), ring.map(toPoint)));
  return index < 0 ? undefined : index;
}

export function countLots({ parcels }: SubdivisionLayer): number {
  return parcels.filter(({ remanescente }) => !remanescente).length;
}

/** A lot as a tract of its own. */
export function tractOfLot({ parentVertices, parcels }: SubdivisionLayer, index: number): RingVertex[] {
  return describeLotRing(parcels[index]!.ring, parentVertices);
}

/** What lies around a lot of the division. */
export function surroundingsOf({ parentVertices, parcels }: SubdivisionLayer, index: number): Surroundings {
  return { tract: parentVertices, otherLots: parcels.toSpliced(index, 1).map(({ ring }) => ring) };
}

export function listAppliedLots({ parcels }: SubdivisionLayer): NamedLot[] {
  const names = nameLots(parcels);
  return parcels.map((lot, i) => ({
    ...lot,
    name: names[i]!,
    color: lot.remanescente ? remainderColor : lot.color,
  }));
}

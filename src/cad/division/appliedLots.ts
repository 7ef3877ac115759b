import { isPointInRing } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/surveyFromRing';
import type { SubdivisionResult, Surroundings } from './divideTract';
import type { DivisionSettings, SubdivisionLayer, SubdivisionLot } from './divisionRecords';
import { newLotId } from './divisionStore';
import { createNeighbourFinder } from './lotNeighbours';
import { lotColorPalette, lotName, type NamedLot, numberedLotName, remainderColor } from './lots';
import { listPreviewLots } from './previewLots';
import { type DivisionOutcome, recomputeDivision } from './recomputeDivision';
import { shareCorners } from './sharedCorners';
import { describeLotRing } from './tractCorners';

const toLots = (preview: SubdivisionResult, settings: DivisionSettings): SubdivisionLot[] =>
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
 * Whether the ring is the divided tract, perhaps with some corners moved. A neighbouring tract shares fewer corners.
 */
export function isTractOf({ parentVertices }: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  const shared = parentVertices.filter((a) => ring.some((b) => a.lat === b.lat && a.lon === b.lon));
  return 2 * shared.length > parentVertices.length;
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

/**
 * The layer with one lot replaced by the lots it was divided into, and all of them numbered anew. Their neighbours get the
 * new corners, too.
 */
export function replaceLot(
  layer: SubdivisionLayer,
  index: number,
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  const lots = toLots(preview, settings);
  const divided = shareCorners(layer.parcels.toSpliced(index, 1, ...lots), layer.parentVertices);
  const painted = setOffFromNeighbours(divided, index, lots.length, settings);
  return { ...layer, parcels: numberLots(painted), createdAt: Date.now() };
}

function numberLots(lots: readonly SubdivisionLot[]): SubdivisionLot[] {
  const numbered = lots.filter(({ remanescente }) => !remanescente);
  return lots.map((lot) =>
    lot.remanescente ? lot : { ...lot, label: numberedLotName(numbered.indexOf(lot)) },
  );
}

/** The new lots keep the colours that were chosen for them; the others take none that a neighbour has. */
function setOffFromNeighbours(
  lots: readonly SubdivisionLot[],
  first: number,
  count: number,
  { colors }: DivisionSettings,
): SubdivisionLot[] {
  const findNeighbours = createNeighbourFinder(lots.map(({ ring }) => ring));
  const isUnpainted = (index: number) => index >= first && index < first + count && !colors[index - first];
  return lots.reduce<SubdivisionLot[]>(
    (painted, lot, index) => {
      if (!isUnpainted(index)) return painted;
      const beside = lot.ring.flatMap((_, side) => findNeighbours(index, side));
      const taken = beside.filter((other) => other < index || !isUnpainted(other));
      const isFree = (color: string) => taken.every((other) => painted[other]?.color !== color);
      const color = [lot.color, ...lotColorPalette].find(isFree) ?? lot.color;
      return painted.with(index, { ...lot, color });
    },
    [...lots],
  );
}

export function listAppliedLots({ parcels }: SubdivisionLayer): NamedLot[] {
  return parcels.map((lot) => ({
    ...lot,
    name: lotName(lot),
    color: lot.remanescente ? remainderColor : lot.color,
  }));
}

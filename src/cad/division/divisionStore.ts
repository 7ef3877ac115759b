import { isRecord } from '../../core/checks';
import { newId } from '../../core/newId';
import { readJson, removeKey, writeJson } from '../../platform/store/keyValueStore';
import { noteKept } from '../../platform/store/refusedWrites';
import { userKey } from '../../platform/store/userScope';
import { claimOwnRecord, ownRecordKey } from '../../platform/store/windowRecords';
import type { DivisionSettings, SubdivisionLayer } from './divisionRecords';
import { alqueireUnits, unitSymbols } from './divisionUnits';

export const userLayerKey = () => userKey('velunor:subdivision:v1');
const layerKey = () => ownRecordKey(userLayerKey());

/** Each window has a division of its own; settles once this window knows which. */
export const claimSubdivisionLayer = () => claimOwnRecord(userLayerKey());

export function loadSubdivisionLayer(): SubdivisionLayer | undefined {
  const stored = readJson(layerKey());
  return isRecord(stored) && Array.isArray(stored.parcels) && Array.isArray(stored.parentVertices)
    ? (stored as unknown as SubdivisionLayer)
    : undefined;
}

/** False when the device has no room for it, which leaves the former one. */
export function saveSubdivisionLayer(layer: SubdivisionLayer | undefined): boolean {
  if (layer) return noteKept('a subdivisão', writeJson(layerKey(), layer));
  clearSubdivisionLayer();
  return true;
}

export function clearSubdivisionLayer(): void {
  removeKey(layerKey());
  noteKept('a subdivisão', true);
}

const unitKey = () => userKey('velunor:subdivision:unit:v1');

type ChosenUnit = Pick<DivisionSettings, 'unit' | 'regionId'>;

/** The unit in which the user thinks of areas, for the next division. */
export function loadChosenUnit(): Partial<ChosenUnit> {
  const stored = readJson(unitKey());
  if (!isRecord(stored)) return {};
  const { unit, regionId } = stored as Partial<ChosenUnit>;
  const isKnown = unit && Object.hasOwn(unitSymbols, unit) && alqueireUnits.some(({ id }) => id === regionId);
  return isKnown ? { unit, regionId } : {};
}

export function keepChosenUnit({ unit, regionId }: ChosenUnit): void {
  writeJson(unitKey(), { unit, regionId });
}

export const newLotId = () => newId('lt', 4);

import { useEffect, useState } from 'react';
import { isRecord } from '../../core/checks';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { readRecords, writeJson } from '../../platform/store/keyValueStore';
import { readLargeRecord, writeLargeRecord } from '../../platform/store/largeRecords';
import { recallPlace } from '../../platform/store/lastPlace';
import { noteKept } from '../../platform/store/refusedWrites';
import { userKey } from '../../platform/store/userScope';
import { ownRecordKey } from '../../platform/store/windowRecords';
import { findPublicLayer } from '../../registries/publicLayers';
import { userDraftKey } from '../drawing/drawingDraft';
import type { RegistryFeatures } from '../registries/useRegistryFeatures';
import type { MapFeatures } from './useMapFeatures';

/** What is on the map beside the drawing, kept for a phone that discards the page while the map is open. */

const featuresKey = () => `${ownRecordKey(userDraftKey())}:imported`;

let wasMapLeft = false;

/** Whether the phone discarded the page while the map was open, and the map has not been left since the reload. */
export function useContinuedMap(): boolean {
  const [isContinued] = useState(() => {
    const place = recallPlace();
    return !wasMapLeft && isRecord(place) && place.step === 'satellite-draw';
  });
  useEffect(
    () => () => {
      wasMapLeft = true;
    },
    [],
  );
  return isContinued;
}

interface KeptContents {
  isContinued: boolean;
  /** Called when something that can be tapped is there again. */
  onRestored: () => void;
}

/** Shows the imported areas again after a reload, since the user may not have their file at hand any more. */
export function useKeptFeatures(
  { imported, bringBack }: Pick<MapFeatures, 'imported' | 'bringBack'>,
  { isContinued, onRestored }: KeptContents,
): void {
  /** Until then nothing is written over what is stored. */
  const [isRead, setRead] = useState(!isContinued);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the map opens
  useEffect(() => {
    if (!isContinued) return;
    void loadKeptFeatures().then((features) => {
      setRead(true);
      if (features.length === 0) return;
      bringBack(features);
      onRestored();
    });
  }, []);
  useEffect(() => {
    if (!isRead) return;
    void writeLargeRecord(featuresKey(), imported).then((isKept) =>
      noteKept('as áreas importadas no mapa', isKept || imported.length === 0),
    );
  }, [imported, isRead]);
}

async function loadKeptFeatures(): Promise<readonly PublicFeature[]> {
  const stored = await readLargeRecord(featuresKey());
  return Array.isArray(stored) ? stored : [];
}

const layersKey = () => userKey('velunor:map:layers:v1');

const isLayerId = (stored: unknown): stored is string =>
  typeof stored === 'string' && findPublicLayer(stored) !== undefined;

/** Switches the registries' layers on again after a reload. */
export function useKeptLayers(
  { on, turnOn }: Pick<RegistryFeatures, 'on' | 'turnOn'>,
  { isContinued, onRestored }: KeptContents,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the map opens
  useEffect(() => {
    const ids = isContinued ? readRecords(layersKey()).filter(isLayerId) : [];
    for (const id of ids) turnOn(id);
    if (ids.length > 0) onRestored();
  }, []);
  useEffect(() => void writeJson(layersKey(), [...on]), [on]);
}

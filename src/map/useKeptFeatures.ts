import { useEffect, useRef } from 'react';
import { isRecord } from '../core/isRecord';
import type { PublicFeature } from '../core/publicFeature';
import { readLargeRecord, writeLargeRecord } from '../platform/largeRecords';
import { recallPlace } from '../platform/lastPlace';
import { noteKept } from '../platform/refusedWrites';
import { ownRecordKey } from '../platform/windowRecords';
import { userDraftKey } from './drawingDraft';
import type { MapFeatures } from './useMapFeatures';

const featuresKey = () => `${ownRecordKey(userDraftKey())}:imported`;

/** The map is the screen that the phone threw away, and was not left since. */
let isContinued = true;

function wasOnMap(): boolean {
  const place = recallPlace();
  const wasOn = isContinued && isRecord(place) && place.step === 'satellite-draw';
  isContinued = false;
  return wasOn;
}

async function loadKeptFeatures(): Promise<readonly PublicFeature[]> {
  const stored = await readLargeRecord(featuresKey());
  return Array.isArray(stored) ? stored : [];
}

/** Lays the imported areas on the map again after a reload: the file may lie in a message or on another device. */
export function useKeptFeatures({ imported, bringBack }: MapFeatures, onBack: () => void): void {
  const isRead = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the map opens
  useEffect(() => {
    if (!wasOnMap() || imported.length > 0) {
      isRead.current = true;
      return;
    }
    void loadKeptFeatures().then((features) => {
      isRead.current = true;
      if (features.length === 0) return;
      bringBack(features);
      onBack();
    });
  }, []);
  useEffect(() => {
    if (!isRead.current) return;
    void writeLargeRecord(featuresKey(), imported).then((isKept) =>
      noteKept('as áreas importadas no mapa', isKept || imported.length === 0),
    );
  }, [imported]);
}

import type { LatLon } from '../../core/records';
import { readJson, readText, removeKey, writeJson } from '../../platform/keyValueStore';
import { getUserScope } from '../../platform/userScope';
import { claimOwnRecord, ownRecordKey } from '../../platform/windowRecords';
import type { TemporalClass } from './surveyModel';

interface UnfinishedOutline {
  observationId: string;
  drawn: readonly LatLon[];
  /** The polygon whose outline is being corrected. */
  reshapedId?: string;
  /** The class that the polygon will get; outlines kept by earlier versions have none. */
  classe?: TemporalClass;
}

/** Each review has a record of its own, and each window too. */
const outlineKey = (surveyKey: string) =>
  `velunor:temporal-outline:v1:${getUserScope() ?? 'local'}:${surveyKey}`;

/**
 * Stores the polygon that is being drawn, so that it survives a "back" by mistake, a discarded page and an empty
 * battery. Returns whether the device had room for it.
 */
export function keepOutline(surveyKey: string, outline: UnfinishedOutline): boolean {
  const key = ownRecordKey(outlineKey(surveyKey));
  if (outline.drawn.length > 0) return writeJson(key, outline);
  return readText(key) === null || removeKey(key);
}

export async function loadOutline(surveyKey: string): Promise<UnfinishedOutline | undefined> {
  const key = outlineKey(surveyKey);
  await claimOwnRecord(key);
  return readJson(ownRecordKey(key)) as UnfinishedOutline | undefined;
}

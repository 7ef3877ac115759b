/*
 * Makes draft observations and the prefixed ids that tell them apart.
 */
import type { TemporalObservation } from './surveyModel';

let idCount = 0;

/** A new id, also on platforms without `randomUUID`. */
export function newPrefixedId(prefix: 'camp' | 'obs' | 'scene'): string {
  idCount += 1;
  // The count separates ids made within the same millisecond.
  const own = globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${idCount.toString(36)}`;
  return `${prefix}-${own}`;
}

export function newObservation(
  year: number,
  fields: Partial<Pick<TemporalObservation, 'notes' | 'reviewer'>> = {},
): TemporalObservation {
  // Both times must be equal: `joinSurveys` takes a difference for an edit.
  const at = new Date().toISOString();
  return {
    id: newPrefixedId('obs'),
    year,
    status: 'rascunho',
    scenes: [],
    ...fields,
    createdAt: at,
    updatedAt: at,
  };
}

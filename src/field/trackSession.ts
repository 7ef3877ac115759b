import { useSyncExternalStore } from 'react';
import { readText, removeKey, writeText } from '../platform/keyValueStore';

/**
 * Whether a recording runs or is paused, for screens that must know at once. Whether one was cut off is read from
 * the track's own store, which outlives a killed program.
 */
const sessionKey = 'velunor:track:session-active:v1';

const listeners = new Set<() => void>();

export function isTrackSessionActive(): boolean {
  return readText(sessionKey) === '1';
}

export function setTrackSessionActive(isActive: boolean): void {
  if (isActive) writeText(sessionKey, '1');
  else removeKey(sessionKey);
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function useTrackSessionActive(): boolean {
  return useSyncExternalStore(subscribe, isTrackSessionActive);
}

/** A recording that a restart interrupted goes on, whichever screen comes first. */
export async function resumeTrackSession(): Promise<void> {
  const { loadRecordingAliveAt } = await import('./trackStore');
  if (!isTrackSessionActive() && (await loadRecordingAliveAt()) === undefined) return;
  const { openFieldTools } = await import('./trackRecording');
  await openFieldTools();
}

import { useSyncExternalStore } from 'react';
import { readText, removeKey, writeText } from '../platform/keyValueStore';

/** Small enough for the start of the program, which must know of a recording before it loads the field tools. */
const sessionKey = 'velunor:track:session-active:v1';
const aliveKey = 'velunor:track:alive-at:v1';

const listeners = new Set<() => void>();

/** Whether a recording runs or is paused; it outlives the page. */
export function isTrackSessionActive(): boolean {
  return readText(sessionKey) === '1';
}

export function setTrackSessionActive(isActive: boolean): void {
  if (isActive) writeText(sessionKey, '1');
  else removeKey(sessionKey);
  noteTrackAlive(isActive);
  for (const listener of listeners) listener();
}

/** The last moment at which the recording was seen running. */
export function noteTrackAlive(isAlive = true): void {
  if (isAlive) writeText(aliveKey, String(Date.now()));
  else removeKey(aliveKey);
}

export function readTrackAliveAt(): number {
  return Number(readText(aliveKey)) || 0;
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function useTrackSessionActive(): boolean {
  return useSyncExternalStore(subscribe, isTrackSessionActive);
}

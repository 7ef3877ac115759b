import { useSyncExternalStore } from 'react';
import { readText, removeKey, writeText } from '../../platform/store/keyValueStore';

/** How the recording of a track stands, as one window sees it. */
export type TrackSession =
  | 'off'
  /** This window asks whether it may record. */
  | 'starting'
  /** This window records. */
  | 'running'
  /** Another window records; this one waits, to go on should that one be closed. */
  | 'elsewhere'
  /** Nobody ended it, and no window goes on with it yet. */
  | 'cut off';

/**
 * Whether a track is recorded, for every screen; the home screen loads nothing else of the field tools. How windows take
 * turns in recording stands in `recordingTurn.ts`.
 */
const own = {
  /** As this window has it. */
  session: 'off' as TrackSession,
  /** Only the phone's own recorder can pause. */
  isPaused: false,
};

/** A mark that every window sees at once. */
const sessionKey = 'velunor:track:session-active:v1';

const listeners = new Set<() => void>();

function tellListeners(): void {
  for (const listener of listeners) listener();
}

export function isTrackSessionActive(): boolean {
  return readText(sessionKey) === '1';
}

export function setTrackSessionActive(isActive: boolean): void {
  if (isActive) writeText(sessionKey, '1');
  else removeKey(sessionKey);
  tellListeners();
}

export function onTrackSession(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

// What another window did to the mark is seen last of all, after its messages and its lock.
if (typeof window !== 'undefined') {
  window.addEventListener('storage', ({ key }) => {
    if (key === sessionKey || key === null) tellListeners();
  });
}

/** What a screen without a map says of the recording; nothing while there is none. */
export function useTrackSessionText(): string | undefined {
  return useSyncExternalStore(onTrackSession, () => {
    if (!isTrackSessionActive()) return undefined;
    return own.isPaused ? 'Trilha pausada' : 'Gravando trilha';
  });
}

export function trackSession(): TrackSession {
  // What another window sends comes a moment later than its mark.
  return own.session === 'off' && isTrackSessionActive() ? 'elsewhere' : own.session;
}

/** Whether another window has the track, which this one must not change then. */
export function isHeldElsewhere(session: TrackSession): boolean {
  return session === 'elsewhere' || session === 'cut off';
}

export function isTrackPaused(): boolean {
  return own.isPaused;
}

export function setTrackPaused(isPaused: boolean): void {
  own.isPaused = isPaused;
  tellListeners();
}

export const ownSession = () => own.session;

export function enterSession(session: TrackSession): void {
  own.session = session;
  tellListeners();
}

/** A recording that a restart interrupted goes on, whichever screen comes first. */
export async function resumeTrackSession(): Promise<void> {
  const { loadRecordingAliveAt } = await import('./trackStore');
  if (!isTrackSessionActive() && (await loadRecordingAliveAt()) === undefined) return;
  const { openFieldTools } = await import('./openFieldTools');
  await openFieldTools();
}

import { useSyncExternalStore } from 'react';
import { readText, removeKey, writeText } from '../platform/keyValueStore';
import { holdWindowLock, isWindowLockAwaited } from '../platform/windowLock';
import { findLeftSession, isToHandOver, type TrackSession } from './decideRecording';

/**
 * Whether a track is recorded, and by whom. What tells of it is read and written here alone: a mark that every window
 * sees at once, a time in the track's own store, which outlives a killed program, the lock of the window that
 * records, and the phone's own recorder.
 */
const sessionKey = 'velunor:track:session-active:v1';
const lockName = 'velunor-track';

const own = {
  session: 'off' as TrackSession,
  /** Only the phone's own recorder can pause. */
  isPaused: false,
  /** When the recording was last seen running. */
  aliveAt: 0,
  releaseLock: undefined as (() => void) | undefined,
  /** Done when the last recording of this window has left nothing behind. */
  ending: undefined as Promise<void> | undefined,
};

/** The home screen asks whether a recording runs: it doesn't wait for the store. */
const loadTrackStore = () => import('./trackStore');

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

export function isTrackPaused(): boolean {
  return own.isPaused;
}

export function setTrackPaused(isPaused: boolean): void {
  own.isPaused = isPaused;
  tellListeners();
}

function enter(session: TrackSession): void {
  own.session = session;
  tellListeners();
}

async function markSession(isActive: boolean): Promise<void> {
  setTrackSessionActive(isActive);
  await (await loadTrackStore()).markRecording(isActive);
}

/** A recording that a restart interrupted goes on, whichever screen comes first. */
export async function resumeTrackSession(): Promise<void> {
  const { loadRecordingAliveAt } = await loadTrackStore();
  if (!isTrackSessionActive() && (await loadRecordingAliveAt()) === undefined) return;
  const { openFieldTools } = await import('./openFieldTools');
  await openFieldTools();
}

/** How the recording stands while no window has it. */
async function readLeftSession(phone?: { running: boolean } | null): Promise<TrackSession> {
  const aliveAt = await (await loadTrackStore()).loadRecordingAliveAt();
  if (aliveAt !== undefined) own.aliveAt = aliveAt;
  return findLeftSession({ phone, aliveAt }, Date.now());
}

/** Whether a new run of the program finds a recording that goes on. */
export async function findCutOffSession(phone: { running: boolean } | null): Promise<boolean> {
  const isCutOff = (await readLeftSession(phone)) === 'cut off';
  if (!isCutOff) await markSession(false);
  return isCutOff;
}

/** Whether this window may record now, which it then does with `beginTrackSession`. */
export async function claimTrackSession(): Promise<boolean> {
  // This window records already, or waits for the one that does.
  if (own.session !== 'off') return false;
  enter('starting');
  // On a slow device this window may still hold the lock of the recording that it just ended.
  await own.ending;
  own.releaseLock = await holdWindowLock(lockName, { wait: false });
  own.aliveAt = Date.now();
  if (!own.releaseLock) enter('off');
  return own.releaseLock !== undefined;
}

/**
 * Waits while another window records. True when that one was closed in the middle and this one, in view, is to go on
 * with `beginTrackSession`.
 */
export async function inheritTrackSession(): Promise<boolean> {
  const left = await readLeftSession();
  const { session } = own;
  // Out of view it waits for its user: meanwhile another window may have ended what was cut off.
  if (session === 'cut off') enter(left);
  // It waits already, or records.
  if (session !== 'off' || left === 'off') return false;
  do {
    const releaseLock = await waitForTurn();
    if (own.session === 'cut off' && isInView()) {
      own.releaseLock = releaseLock;
      return true;
    }
    releaseLock?.();
    if (own.session === 'cut off') await waitForView();
  } while (own.session === 'cut off');
  return false;
}

/** Until no window records any more: the session then is as that one left it. Answers what gives the lock back. */
async function waitForTurn(): Promise<(() => void) | undefined> {
  enter('elsewhere');
  const turn = holdWindowLock(lockName, { wait: true });
  // Only when the browser knows of it: the window that records hands over to one that waits.
  if (await isWindowLockAwaited(lockName)) (await loadTrackStore()).announceWaiting();
  const releaseLock = await turn;
  enter(await readLeftSession());
  return releaseLock;
}

function waitForView(): Promise<unknown> {
  return new Promise((resolve) => document.addEventListener('visibilitychange', resolve, { once: true }));
}

function isInView(): boolean {
  return document.visibilityState !== 'hidden';
}

export function beginTrackSession(): void {
  void markSession(true);
  enter('running');
}

/** To be called every few seconds. Answers for how long the recording stood still. */
export function noteTrackSessionAlive(): number {
  const nowMs = Date.now();
  const gapMs = nowMs - own.aliveAt;
  own.aliveAt = nowMs;
  void loadTrackStore().then((store) => store.noteRecordingAlive());
  return gapMs;
}

export async function endTrackSession(): Promise<void> {
  const { releaseLock } = own;
  // The lock goes last: a window that waits for it goes on with a recording that looks cut off.
  own.ending = markSession(false).then(() => releaseLock?.());
  own.isPaused = false;
  enter('off');
  await own.ending;
}

/** Leaves the recording as if it were cut off, when another window is in view and waits for it. */
export async function handOverTrackSession(): Promise<boolean> {
  const isAwaited = await isWindowLockAwaited(lockName);
  if (!isToHandOver(own.session, isInView(), isAwaited)) return false;
  enter('off');
  own.releaseLock?.();
  return true;
}

import { hourMs } from '../../core/dates';
import { holdWindowLock, isWindowLockAwaited } from '../../platform/store/windowRecords';
import {
  enterSession,
  ownSession,
  setTrackPaused,
  setTrackSessionActive,
  type TrackSession,
} from './trackSession';
import { announceWaiting, loadRecordingAliveAt, markRecording, noteRecordingAlive } from './trackStore';

/**
 * Which window records, when several are open: the one that holds the lock. What tells the others of a recording is a
 * mark that every window sees at once, a time in the track's own store, which outlives a killed program, and the phone's
 * own recorder.
 */
const lockName = 'velunor-track';

const own = {
  /** When the recording was last seen running. */
  aliveAt: 0,
  releaseLock: undefined as (() => void) | undefined,
  /** Done when the last recording of this window has left nothing behind. */
  ending: undefined as Promise<void> | undefined,
};

/** Whether a new run of the program finds a recording that goes on. */
export async function findCutOffSession(phone: { running: boolean } | null): Promise<boolean> {
  const isCutOff = (await readLeftSession(phone)) === 'cut off';
  if (!isCutOff) await markSession(false);
  return isCutOff;
}

/** How the recording stands while no window has it. */
async function readLeftSession(phone?: { running: boolean } | null): Promise<TrackSession> {
  const aliveAt = await loadRecordingAliveAt();
  if (aliveAt !== undefined) own.aliveAt = aliveAt;
  return findLeftSession({ phone, aliveAt }, Date.now());
}

async function markSession(isActive: boolean): Promise<void> {
  setTrackSessionActive(isActive);
  await markRecording(isActive);
}

/** Whether this window may record now, which it then does with `beginTrackSession`. */
export async function claimTrackSession(): Promise<boolean> {
  // This window records already, or waits for the one that does.
  if (ownSession() !== 'off') return false;
  enterSession('starting');
  // On a slow device this window may still hold the lock of the recording that it just ended.
  await own.ending;
  own.releaseLock = await holdWindowLock(lockName, { wait: false });
  own.aliveAt = Date.now();
  if (!own.releaseLock) enterSession('off');
  return own.releaseLock !== undefined;
}

/**
 * Waits while another window records. True when that one was closed in the middle and this one, in view, is to go on
 * with `beginTrackSession`.
 */
export async function inheritTrackSession(): Promise<boolean> {
  const left = await readLeftSession();
  const session = ownSession();
  // Out of view it waits for its user: meanwhile another window may have ended what was cut off.
  if (session === 'cut off') enterSession(left);
  // It waits already, or records.
  if (session !== 'off' || left === 'off') return false;
  do {
    const releaseLock = await waitForTurn();
    if (ownSession() === 'cut off' && isInView()) {
      own.releaseLock = releaseLock;
      return true;
    }
    releaseLock?.();
    if (ownSession() === 'cut off') await waitForView();
  } while (ownSession() === 'cut off');
  return false;
}

/** Until no window records any more: the session then is as that one left it. Answers what gives the lock back. */
async function waitForTurn(): Promise<(() => void) | undefined> {
  enterSession('elsewhere');
  const turn = holdWindowLock(lockName, { wait: true });
  // Only when the browser knows of it: the window that records hands over to one that waits.
  if (await isWindowLockAwaited(lockName)) announceWaiting();
  const releaseLock = await turn;
  enterSession(await readLeftSession());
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
  enterSession('running');
}

/** To be called every few seconds. Answers for how long the recording stood still. */
export function noteTrackSessionAlive(): number {
  const nowMs = Date.now();
  const gapMs = nowMs - own.aliveAt;
  own.aliveAt = nowMs;
  void noteRecordingAlive();
  return gapMs;
}

export async function endTrackSession(): Promise<void> {
  const { releaseLock } = own;
  // The lock goes last: a window that waits for it goes on with a recording that looks cut off.
  own.ending = markSession(false).then(() => releaseLock?.());
  setTrackPaused(false);
  enterSession('off');
  await own.ending;
}

/** Leaves the recording as if it were cut off, when another window is in view and waits for it. */
export async function handOverTrackSession(): Promise<boolean> {
  const isAwaited = await isWindowLockAwaited(lockName);
  if (!isToHandOver(ownSession(), isInView(), isAwaited)) return false;
  enterSession('off');
  own.releaseLock?.();
  return true;
}

/** What a recording leaves for the next run of the program, and for other windows. */
interface RecordingTraces {
  /** The phone's own recorder, where there is one: it goes on without the program. */
  phone?: { running: boolean } | null;
  /** When a recording that was never ended was last seen running. */
  aliveAt?: number;
}

/** A recording cut off longer ago belongs to another day's work. */
const resumeWithinMs = 12 * hourMs;

/** How the recording stands while no window has it. */
export function findLeftSession({ phone, aliveAt }: RecordingTraces, nowMs: number): 'off' | 'cut off' {
  const isLeft = phone ? phone.running : aliveAt !== undefined && nowMs - aliveAt < resumeWithinMs;
  return isLeft ? 'cut off' : 'off';
}

/** What the button of the recording does. Whether another window records is for the lock to say. */
export function decideOnButton(
  session: TrackSession,
  isDisclosed: boolean,
): 'end' | 'disclose' | 'start' | 'nothing' {
  if (session === 'running') return 'end';
  if (!isDisclosed) return 'disclose';
  return session === 'starting' ? 'nothing' : 'start';
}

/** Whether another window should go on with the track: browsers tell only the window in view where the phone is. */
export function isToHandOver(session: TrackSession, isInView: boolean, isAwaited: boolean): boolean {
  return session === 'running' && !isInView && isAwaited;
}

/** A walk goes on while its user signs in again; it ends when somebody else does, whose way is no part of it. */
export function decideOnSignIn(
  session: TrackSession,
  isOtherUser: boolean,
): 'nothing' | 'show own track' | 'end and show own track' {
  if (!isOtherUser) return 'nothing';
  return session === 'running' ? 'end and show own track' : 'show own track';
}

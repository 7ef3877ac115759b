import { hourMs } from '../../core/durations';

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

/** Whether another window has the track, which this one must not change then. */
export function isHeldElsewhere(session: TrackSession): boolean {
  return session === 'elsewhere' || session === 'cut off';
}

/** A walk goes on while its user signs in again; it ends when somebody else does, whose way is no part of it. */
export function decideOnSignIn(
  session: TrackSession,
  isOtherUser: boolean,
): 'nothing' | 'show own track' | 'end and show own track' {
  if (!isOtherUser) return 'nothing';
  return session === 'running' ? 'end and show own track' : 'show own track';
}

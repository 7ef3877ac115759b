import { isRecord } from '../core/isRecord';
import { failureText } from '../platform/failureText';
import { type PositionError, requestLocationPermission, watchGpsPosition } from '../platform/geolocation';
import { isNativeApp } from '../platform/native';
import { createClockCheck, type PositionFix } from '../platform/positionFix';
import {
  getBackgroundWatcher,
  getTrackRecorder,
  type NativeTrackPoint,
  type TrackProfile,
} from '../platform/trackRecorder';
import { ensureBackgroundLocation, ensureNotificationPermission, logFailure } from './backgroundPermissions';
import { isFiniteNumber, type TrackPoint, toTrackPoint } from './track';

export interface PositionWatchOptions {
  /** Texts of the notice that the phone shows meanwhile. */
  title: string;
  message: string;
  mode: 'track' | 'location';
  profile?: TrackProfile;
  onHint?: (hint: string) => void;
}

type OnFix = (fix: PositionFix) => void;
type OnError = (error: PositionError) => void;

/** What the phone's recorder says about its recording. */
export interface NativeTrackState {
  running: boolean;
  paused: boolean;
  profile: TrackProfile;
  startedAt?: number;
  pausedAt?: number;
  totalPausedMs?: number;
  elapsedMs?: number;
  distanceM?: number;
  pointCount?: number;
  lastFixAt?: number;
  lastStoredAt?: number;
  lastAccuracy?: number;
  lastSpeed?: number;
  lastBearing?: number;
  lastSatellites?: number;
  lastProvider?: string;
  lastStatus?: string;
}

export interface NativeTrackSnapshot {
  running: boolean;
  lastSeq: number;
  points: TrackPoint[];
  state?: NativeTrackState;
}

const nativeTrackPollMs = 1500;
const clearPollMs = 250;
const maxClearPolls = 12;
const maxWatcherAttempts = 5;

/**
 * The recorder's commands, one after the other. A recording thus begins only when the last one is cleared, and
 * a stop given while it was starting still reaches it.
 */
let lastCommand: Promise<unknown> = Promise.resolve();

function inTurn<Answer>(command: () => Promise<Answer>): Promise<Answer> {
  const answer = lastCommand.then(command);
  lastCommand = answer.catch(() => {});
  return answer;
}

/** Follows the position until the answered function is called, by the best means that the device has. */
export function startPositionWatch(
  onFix: OnFix,
  onError: OnError,
  options: PositionWatchOptions,
): () => void {
  const watch = isNativeApp() && options.mode === 'track' ? watchNativeTrack : watchLegacyBackground;
  return watch(onFix, onError, options);
}

/** Starts the phone's recorder and hears its points. Stopping ends the hearing, not the recorder. */
function watchNativeTrack(onFix: OnFix, onError: OnError, options: PositionWatchOptions): () => void {
  const { title, message, profile = 'precise', onHint } = options;
  let isStopped = false;
  let stopFallback = () => {};
  let timer: ReturnType<typeof setInterval> | undefined;
  let lastSeq = 0;
  const findClockError = createClockCheck();

  async function start() {
    const recorder = getTrackRecorder();
    const isAllowed = await requestLocationPermission();
    if (isStopped) return;
    if (!isAllowed) return onError('denied');
    const mayNotify = await ensureNotificationPermission();
    if (isStopped) return;
    if (!mayNotify) onError('notification-denied');
    await ensureBackgroundLocation(onHint);
    const answer = await inTurn(async () =>
      isStopped ? undefined : recorder.start({ title, message, profile }),
    );
    if (isStopped) return;
    if (isFiniteNumber(answer?.lastSeq)) lastSeq = answer.lastSeq;
    await poll();
    if (!isStopped) timer = setInterval(poll, nativeTrackPollMs);
  }

  async function poll() {
    try {
      const { points = [] } = await getTrackRecorder().getTrack({ sinceSeq: lastSeq });
      const sorted = sortBySeq(points);
      // Only the newest was taken just now: before it may come what was recorded while nobody listened.
      const newest = sorted.at(-1);
      const clockErrorMs = isFiniteNumber(newest?.t) ? findClockError(newest.t) : 0;
      for (const point of sorted) {
        if (isStopped) return;
        if (isFiniteNumber(point.seq)) lastSeq = Math.max(lastSeq, point.seq);
        const fix = normalizeNativeFix(point);
        if (fix) onFix({ ...fix, clockErrorMs });
      }
    } catch (failure) {
      logFailure('VelunorTrack: leitura da trilha nativa falhou', failure);
    }
  }

  start().catch((failure) => {
    logFailure('VelunorTrack: fallback p/ plugin legado', failure);
    if (!isStopped) stopFallback = watchLegacyBackground(onFix, onError, options);
  });
  return () => {
    isStopped = true;
    stopFallback();
    clearInterval(timer);
  };
}

/** The general background watcher; in a browser, and where it fails, the foreground watch. */
function watchLegacyBackground(onFix: OnFix, onError: OnError, options: PositionWatchOptions): () => void {
  if (!isNativeApp()) return watchGpsPosition(onFix, onError);
  let isStopped = false;
  let stopFallback = () => {};
  let watcherId: string | undefined;

  async function removeWatcher(id: string) {
    try {
      await getBackgroundWatcher().removeWatcher({ id });
    } catch {
      // Nothing is left to stop.
    }
  }

  async function start() {
    const isAllowed = await requestLocationPermission();
    if (isStopped) return;
    if (!isAllowed) return onError('denied');
    const mayNotify = await ensureNotificationPermission();
    if (isStopped) return;
    if (!mayNotify) onError('notification-denied');
    const id = await addWatcherWithRetry(options, onFixUnlessStopped, onErrorUnlessStopped);
    // Stopped while the service was still starting the watch.
    if (isStopped) await removeWatcher(id);
    else watcherId = id;
  }

  const onFixUnlessStopped: OnFix = (fix) => {
    if (!isStopped) onFix(fix);
  };
  const onErrorUnlessStopped: OnError = (error) => {
    if (!isStopped) onError(error);
  };

  start().catch((failure) => {
    logFailure('backgroundTrack: fallback p/ 1º plano', failure);
    if (!isStopped) stopFallback = watchGpsPosition(onFix, onError);
  });
  return () => {
    isStopped = true;
    stopFallback();
    if (watcherId !== undefined) void removeWatcher(watcherId);
    watcherId = undefined;
  };
}

/** The watcher's service needs a moment after the program came to the front. */
async function addWatcherWithRetry(
  { title, message }: PositionWatchOptions,
  onFix: OnFix,
  onError: OnError,
): Promise<string> {
  const findClockError = createClockCheck();
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await getBackgroundWatcher().addWatcher(
        {
          backgroundTitle: title,
          backgroundMessage: message,
          requestPermissions: false,
          stale: false,
          distanceFilter: 0,
        },
        (location, error) => {
          if (error?.code === 'NOT_AUTHORIZED') onError('denied');
          if (!location) return;
          const timestamp = location.time && location.time > 0 ? location.time : Date.now();
          onFix({
            coord: { lat: location.latitude, lon: location.longitude },
            accuracy: finiteOrNull(location.accuracy),
            timestamp,
            clockErrorMs: findClockError(timestamp),
          });
        },
      );
    } catch (failure) {
      if (!/service not running/i.test(failureText(failure))) throw failure;
      await wait(250 * attempt);
      if (attempt === maxWatcherAttempts) throw failure;
    }
  }
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

function sortBySeq(points: readonly NativeTrackPoint[]): NativeTrackPoint[] {
  return [...points].sort((a, b) => (a.seq ?? 0) - (b.seq ?? 0));
}

function finiteOrNull(value: unknown): number | null {
  return isFiniteNumber(value) ? value : null;
}

export function normalizeNativeFix(point: NativeTrackPoint): PositionFix | null {
  const { lat, lon, t, accuracy, altitude, speed, bearing, satellites, provider, seq } = point;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon) || !isFiniteNumber(t)) return null;
  return {
    coord: { lat, lon },
    timestamp: t,
    accuracy: finiteOrNull(accuracy),
    altitude: finiteOrNull(altitude),
    speed: finiteOrNull(speed),
    bearing: finiteOrNull(bearing),
    satellites: finiteOrNull(satellites),
    provider,
    ...(isFiniteNumber(seq) && { seq }),
  };
}

const stateNumbers = [
  'startedAt',
  'pausedAt',
  'totalPausedMs',
  'elapsedMs',
  'distanceM',
  'pointCount',
  'lastFixAt',
  'lastStoredAt',
  'lastAccuracy',
  'lastSpeed',
  'lastBearing',
  'lastSatellites',
] as const;

export function normalizeNativeTrackState(value: unknown): NativeTrackState | undefined {
  if (!isRecord(value)) return undefined;
  const state: NativeTrackState = {
    running: value.running === true,
    paused: value.paused === true,
    profile: normalizeTrackProfile(value.profile),
  };
  for (const name of stateNumbers) {
    const number = value[name];
    if (isFiniteNumber(number)) state[name] = number;
  }
  for (const name of ['lastProvider', 'lastStatus'] as const) {
    const text = value[name];
    if (typeof text === 'string') state[name] = text;
  }
  return state;
}

function normalizeTrackProfile(value: unknown): TrackProfile {
  return value === 'precise' || value === 'economy' ? value : 'field';
}

/** Everything that the phone's recorder holds; null in a browser and when it can't be read. */
export async function restoreNativeTrack(): Promise<NativeTrackSnapshot | null> {
  if (!isNativeApp()) return null;
  try {
    const { running, lastSeq, points = [], state } = await getTrackRecorder().getTrack({ sinceSeq: 0 });
    return {
      running: running === true,
      lastSeq: isFiniteNumber(lastSeq) ? lastSeq : 0,
      points: sortBySeq(points)
        .map(normalizeNativeFix)
        .filter((fix) => fix !== null)
        .map(toTrackPoint),
      state: normalizeNativeTrackState(state),
    };
  } catch (failure) {
    logFailure('VelunorTrack: restauração da trilha nativa falhou', failure);
    return null;
  }
}

export async function stopNativeTrack(): Promise<void> {
  if (!isNativeApp()) return;
  try {
    await inTurn(() => getTrackRecorder().stop());
  } catch (failure) {
    logFailure('VelunorTrack: parada nativa falhou', failure);
  }
}

/** Ends the recording, waits until the recorder is still, and empties it. */
export async function clearNativeTrack(): Promise<void> {
  if (!isNativeApp()) return;
  try {
    await inTurn(async () => {
      const recorder = getTrackRecorder();
      await recorder.stop().catch(() => {});
      for (let polls = 0; polls < maxClearPolls; polls += 1) {
        const status = await recorder.getStatus().catch(() => undefined);
        if (status?.running !== true) break;
        await wait(clearPollMs);
      }
      await recorder.clear();
    });
  } catch (failure) {
    logFailure('VelunorTrack: limpeza da trilha nativa falhou', failure);
  }
}

export const pauseNativeTrack = () => askForState('pause', 'VelunorTrack: pausa nativa falhou');
export const resumeNativeTrack = () => askForState('resume', 'VelunorTrack: continuar trilha nativa falhou');
export const getNativeTrackStatus = () => askForState('getStatus', 'VelunorTrack: status nativo falhou');

async function askForState(
  question: 'pause' | 'resume' | 'getStatus',
  failureText: string,
): Promise<NativeTrackState | null> {
  if (!isNativeApp()) return null;
  try {
    const { state } = await getTrackRecorder()[question]();
    return normalizeNativeTrackState(state) ?? null;
  } catch (failure) {
    logFailure(failureText, failure);
    return null;
  }
}

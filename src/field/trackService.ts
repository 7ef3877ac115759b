import { failureText } from '../platform/failureText';
import { type PositionError, requestLocationPermission, watchGpsPosition } from '../platform/geolocation';
import { isNativeApp } from '../platform/native';
import { createClockCheck, type PositionFix } from '../platform/positionFix';
import { getBackgroundWatcher, getTrackRecorder, type TrackProfile } from '../platform/trackRecorder';
import { ensureBackgroundLocation, ensureNotificationPermission, logFailure } from './backgroundPermissions';
import { finiteOrNull, inTurn, normalizeNativeFix, sortBySeq, wait } from './nativeTrack';
import { isFiniteNumber } from './track';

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

const nativeTrackPollMs = 1500;
const maxWatcherAttempts = 5;

/** Follows the position until the answered function is called, by the best means that the device has. */
export function startPositionWatch(
  onFix: OnFix,
  onError: OnError,
  options: PositionWatchOptions,
): () => void {
  if (!isNativeApp()) return watchGpsPosition(onFix, onError);
  const watch = options.mode === 'track' ? watchNativeTrack : watchInBackground;
  return watch(onFix, onError, options);
}

/** Asks for the location and for the notice of it. False when the user refuses the location, or stopped meanwhile. */
async function isWatchAllowed(isStopped: () => boolean, onError: OnError): Promise<boolean> {
  const isAllowed = await requestLocationPermission();
  if (isStopped()) return false;
  if (!isAllowed) {
    onError('denied');
    return false;
  }
  const mayNotify = await ensureNotificationPermission();
  if (isStopped()) return false;
  if (!mayNotify) onError('notification-denied');
  return true;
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
    if (!(await isWatchAllowed(() => isStopped, onError))) return;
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
    if (!isStopped) stopFallback = watchInBackground(onFix, onError, options);
  });
  return () => {
    isStopped = true;
    stopFallback();
    clearInterval(timer);
  };
}

/** The phone's general watcher, for a position and where there is no recorder; if it fails, the foreground watch. */
function watchInBackground(onFix: OnFix, onError: OnError, options: PositionWatchOptions): () => void {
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
    if (!(await isWatchAllowed(() => isStopped, onError))) return;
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

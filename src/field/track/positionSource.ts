import { isFiniteNumber } from '../../core/numbers';
import {
  createClockCheck,
  type PositionError,
  requestLocationPermission,
  watchGpsPosition,
} from '../../platform/device/geolocation';
import type { PositionFix } from '../../platform/device/positionFix';
import {
  getBackgroundWatcher,
  getTrackRecorder,
  type TrackProfile,
} from '../../platform/device/trackRecorder';
import { failureText } from '../../platform/logs/failureText';
import { isNativeApp } from '../../platform/native';
import {
  ensureBackgroundLocation,
  ensureNotificationPermission,
  finiteOrNull,
  inTurn,
  logFailure,
  normalizeNativeFix,
  sortBySeq,
  wait,
} from './phoneRecorder';

interface PositionWatchOptions {
  /** Texts of the notice that the phone shows meanwhile. */
  title: string;
  message: string;
  mode: 'track' | 'location';
  profile?: TrackProfile;
  onHint?: (hint: string) => void;
}

type OnFix = (fix: PositionFix) => void;
type OnError = (error: PositionError) => void;

/** Who hears the positions: nobody any more once the signal has come. */
interface Listener {
  onFix: OnFix;
  onError: OnError;
  signal: AbortSignal;
}

/** Follows the position until the answered function is called, by the best means that the device has. */
export function startPositionWatch(
  onFix: OnFix,
  onError: OnError,
  options: PositionWatchOptions,
): () => void {
  if (!isNativeApp()) return watchGpsPosition(onFix, onError);
  const end = new AbortController();
  const { signal } = end;
  void watchOnPhone(
    {
      onFix: (fix) => !signal.aborted && onFix(fix),
      onError: (error) => !signal.aborted && onError(error),
      signal,
    },
    options,
  );
  return () => end.abort();
}

/** A track needs the phone's own recorder; where that fails its general watcher serves, and then the open program. */
async function watchOnPhone(listener: Listener, options: PositionWatchOptions): Promise<void> {
  const { onFix, onError, signal } = listener;
  if (options.mode === 'track') {
    try {
      return await hearRecorder(listener, options);
    } catch (failure) {
      logFailure('VelunorTrack: fallback p/ plugin legado', failure);
    }
  }
  if (signal.aborted) return;
  try {
    await watchInBackground(listener, options);
  } catch (failure) {
    logFailure('backgroundTrack: fallback p/ 1º plano', failure);
    if (!signal.aborted) signal.addEventListener('abort', watchGpsPosition(onFix, onError));
  }
}

const recorderPollMs = 1500;

/** Starts the phone's recorder and hears its points. Stopping ends the hearing, not the recorder. */
async function hearRecorder(listener: Listener, options: PositionWatchOptions): Promise<void> {
  const { title, message, profile = 'precise', onHint } = options;
  const { signal } = listener;
  const recorder = getTrackRecorder();
  if (!(await isWatchAllowed(listener))) return;
  await ensureBackgroundLocation(onHint);
  const answer = await inTurn(async () =>
    signal.aborted ? undefined : recorder.start({ title, message, profile }),
  );
  const hearNewPoints = createPointReader(isFiniteNumber(answer?.lastSeq) ? answer.lastSeq : 0, listener);
  if (!signal.aborted) await hearNewPoints();
  if (signal.aborted) return;
  const timer = setInterval(hearNewPoints, recorderPollMs);
  signal.addEventListener('abort', () => clearInterval(timer));
}

/** Asks for the location and for the notice of it. False when the user refuses the location, or stopped meanwhile. */
async function isWatchAllowed({ onError, signal }: Listener): Promise<boolean> {
  const isAllowed = await requestLocationPermission();
  if (!isAllowed) onError('denied');
  if (!isAllowed || signal.aborted) return false;
  if (!(await ensureNotificationPermission())) onError('notification-denied');
  return !signal.aborted;
}

/** Hands over what the recorder has got since it was last read. */
function createPointReader(firstSeq: number, { onFix, signal }: Listener): () => Promise<void> {
  let lastSeq = firstSeq;
  const findClockError = createClockCheck();
  return async () => {
    try {
      const { points = [] } = await getTrackRecorder().getTrack({ sinceSeq: lastSeq });
      const sorted = sortBySeq(points);
      // Only the newest was taken just now: before it may come what was recorded while nobody listened.
      const newest = sorted.at(-1);
      const clockErrorMs = isFiniteNumber(newest?.t) ? findClockError(newest.t) : 0;
      for (const point of sorted) {
        if (signal.aborted) return;
        if (isFiniteNumber(point.seq)) {
          // On a slow phone the next reading has begun before this one was answered.
          if (point.seq <= lastSeq) continue;
          lastSeq = point.seq;
        }
        const fix = normalizeNativeFix(point);
        if (fix) onFix({ ...fix, clockErrorMs });
      }
    } catch (failure) {
      logFailure('VelunorTrack: leitura da trilha nativa falhou', failure);
    }
  };
}

/** The phone's general watcher, for a position and where there is no recorder. */
async function watchInBackground(listener: Listener, options: PositionWatchOptions): Promise<void> {
  if (!(await isWatchAllowed(listener))) return;
  const id = await addWatcherWithRetry(listener, options);
  const { signal } = listener;
  // Nothing is left to stop when that fails.
  const remove = () =>
    void getBackgroundWatcher()
      .removeWatcher({ id })
      .catch(() => {});
  // Stopped while the service was still starting the watch.
  if (signal.aborted) remove();
  else signal.addEventListener('abort', remove);
}

const maxWatcherAttempts = 5;

/** The watcher's service needs a moment after the program came to the front. */
async function addWatcherWithRetry(listener: Listener, options: PositionWatchOptions): Promise<string> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await addWatcher(listener, options);
    } catch (failure) {
      const isStarting = /service not running/i.test(failureText(failure));
      if (!isStarting || attempt === maxWatcherAttempts) throw failure;
      await wait(250 * attempt);
    }
  }
}

function addWatcher({ onFix, onError }: Listener, { title, message }: PositionWatchOptions): Promise<string> {
  const findClockError = createClockCheck();
  return getBackgroundWatcher().addWatcher(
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
}

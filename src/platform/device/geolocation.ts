import { isFiniteNumber } from '../../core/numbers';
import { isNativeApp, nativeBridge } from '../native';
import { classifyGpsFix, type PositionFix } from './positionFix';

export type PositionError =
  | 'denied'
  | 'unavailable'
  | 'timeout'
  | 'unsupported'
  /** The phone may not show the notice that keeps a recording alive; positions come all the same. */
  | 'notification-denied';

/**
 * What the user reads when the device gives no position at all, by what it was asked for. What only passes, such as a
 * weak signal, each tool tells by itself.
 */
export const locationRefusals = {
  /** "Minha localização" and the recording of a track. */
  map: {
    denied:
      'Permita a localização precisa nas configurações do navegador/Android e toque em Minha localização de novo.',
    unsupported: 'Este navegador não tem geolocalização. Abra em um Chrome/Safari atualizado.',
  },
  /** A vertex captured into a typed list. */
  vertex: {
    denied: 'Permita a localização para capturar o GPS.',
    unsupported: 'Este dispositivo não tem geolocalização.',
  },
  /** The position on a drawing of the CAD editor. */
  drawing: {
    denied: 'Permissão de localização negada — ative nas configurações.',
  },
} as const;

export const watchPositionOptions = { enableHighAccuracy: true, timeout: 60_000, maximumAge: 20_000 };
export const firstFixOptions = { enableHighAccuracy: true, timeout: 10_000, maximumAge: 20_000 };

/** For `watchGpsPosition`: nothing that the device remembers. */
export const measuredNow = { maximumAge: 0 };

interface NativePosition {
  coords: { latitude: number; longitude: number; accuracy?: number };
  timestamp?: number;
}

/** The phone shell's location service. */
interface NativeGeolocation {
  requestPermissions?: () => Promise<{ location?: string; coarseLocation?: string }>;
  getCurrentPosition: (options: PositionOptions) => Promise<NativePosition>;
  watchPosition: (
    options: PositionOptions,
    callback: (position: NativePosition | null, error?: unknown) => void,
  ) => Promise<string>;
  clearWatch: (watch: { id: string }) => Promise<void>;
}

export function getNativeGeolocation(): NativeGeolocation | undefined {
  return isNativeApp() ? (nativeBridge()?.Plugins?.Geolocation as NativeGeolocation | undefined) : undefined;
}

/** True also for an approximate location, and where the device asks by itself on first use. */
export async function requestLocationPermission(): Promise<boolean> {
  const native = getNativeGeolocation();
  if (!native?.requestPermissions) return true;
  const { location, coarseLocation } = await native.requestPermissions();
  return location === 'granted' || coarseLocation === 'granted';
}

/**
 * Follows the device's position until the answered function is called. The same position may come twice. The first one
 * may be what the device remembers: whoever measures a point asks for none, or gets the corner where he stood before.
 */
export function watchGpsPosition(
  onFix: (fix: PositionFix) => void,
  onError: (error: PositionError) => void,
  { maximumAge }: { maximumAge: number } = watchPositionOptions,
): () => void {
  const stopping = new AbortController();
  const { signal } = stopping;
  const readFix = createFixReader();
  const watch: Watch = {
    maximumAge,
    signal,
    report: (position) => {
      if (!signal.aborted) onFix(readFix(position));
    },
    fail: (error) => {
      if (!signal.aborted) onError(error);
    },
  };
  const native = getNativeGeolocation();
  if (native) {
    watchNativePosition(native, watch).catch(() => watch.fail('unavailable'));
  } else if (typeof navigator !== 'undefined' && navigator.geolocation) {
    watchBrowserPosition(navigator.geolocation, watch);
  } else {
    onError('unsupported');
  }
  return () => stopping.abort();
}

/** Where the device is now, once that is usable; undefined when it doesn't get so in time. */
export function findPosition(timeoutMs: number): Promise<PositionFix | undefined> {
  return new Promise((resolve) => {
    let stop = () => {};
    const finish = (fix?: PositionFix) => {
      clearTimeout(timer);
      stop();
      resolve(fix);
    };
    const timer = setTimeout(finish, timeoutMs);
    stop = watchGpsPosition(
      (fix) => {
        if (classifyGpsFix(fix).usable) finish(fix);
      },
      (error) => {
        if (error === 'denied' || error === 'unsupported') finish();
      },
      measuredNow,
    );
  });
}

interface Watch {
  maximumAge: number;
  /** Ends the watch; nothing is told after it. */
  signal: AbortSignal;
  report: (position: NativePosition) => void;
  fail: (error: PositionError) => void;
}

/** Reads the positions of one watch, with their time by the phone's own clock. */
function createFixReader(): (position: NativePosition) => PositionFix {
  const findClockError = createClockCheck();
  return ({ coords, timestamp }) => {
    const takenAt = isFiniteNumber(timestamp) ? timestamp : Date.now();
    const clockErrorMs = findClockError(takenAt);
    return {
      coord: { lat: coords.latitude, lon: coords.longitude },
      accuracy: isFiniteNumber(coords.accuracy) ? coords.accuracy : null,
      timestamp: takenAt + clockErrorMs,
    };
  };
}

/** No current position is older than this; a larger age that stays the same is a wrong clock. */
const oldestReadingMs = 20_000;
const steadyAgeMs = 3000;

/**
 * Tells from the readings of one watch, each as it comes, how far the phone's clock is ahead of the satellites'. By as
 * much every reading seems to be too old, or too new: such a phone would never have a current position.
 */
export function createClockCheck(): (takenAt: number) => number {
  let last: { takenAt: number; ageMs: number } | undefined;
  let clockErrorMs = 0;
  return (takenAt) => {
    const ageMs = Date.now() - takenAt;
    // Too old the first one may be; too new it can't be.
    const isSure = last
      ? takenAt > last.takenAt && Math.abs(ageMs - last.ageMs) < steadyAgeMs
      : ageMs < -oldestReadingMs;
    if (isSure) {
      clockErrorMs = Math.abs(ageMs) > oldestReadingMs ? ageMs : 0;
    }
    last = { takenAt, ageMs };
    return clockErrorMs;
  };
}

async function watchNativePosition(native: NativeGeolocation, watch: Watch): Promise<void> {
  const { maximumAge, signal, report, fail } = watch;
  const isAllowed = await requestLocationPermission();
  if (signal.aborted) return;
  if (!isAllowed) {
    fail('denied');
    return;
  }
  native.getCurrentPosition({ ...firstFixOptions, maximumAge }).then(report, () => {});
  const id = await native.watchPosition({ ...watchPositionOptions, maximumAge }, (position, error) => {
    if (position) report(position);
    else if (error) fail('unavailable');
  });
  // A watch that can't be ended has none left to end.
  const end = () => void native.clearWatch({ id }).catch(() => {});
  // The service may have been starting it while it was stopped.
  if (signal.aborted) end();
  else signal.addEventListener('abort', end);
}

/** Chromium tells a page that it throws away that the location was refused. */
let isPageLeaving = false;
if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', () => {
    isPageLeaving = true;
  });
  window.addEventListener('pageshow', () => {
    isPageLeaving = false;
  });
}

/** By the code that a browser gives them. */
const browserErrors: Partial<Record<number, PositionError>> = { 1: 'denied', 2: 'unavailable', 3: 'timeout' };

function watchBrowserPosition(geolocation: Geolocation, watch: Watch): void {
  const { maximumAge, signal, report, fail } = watch;
  geolocation.getCurrentPosition(report, () => {}, { ...firstFixOptions, maximumAge });
  const watchId = geolocation.watchPosition(
    report,
    ({ code }) => {
      if (!isPageLeaving) fail(browserErrors[code] ?? 'unavailable');
    },
    { ...watchPositionOptions, maximumAge },
  );
  signal.addEventListener('abort', () => geolocation.clearWatch(watchId));
}

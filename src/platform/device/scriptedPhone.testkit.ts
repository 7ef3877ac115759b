/*
 * Builds an in-memory phone whose plugin calls are driven by one mutable script object. Each
 * plugin method goes through the same wrapper, which logs the call, waits, then fails or does its
 * work on the script. The recorder methods share one recorder state, so what `start`, `pause` or
 * `clear` changes shows in later answers of `getTrack` and `getStatus`. A test keeps the returned
 * script to steer answers and to read the log while the code under test runs.
 */
import type { BatteryService, NativeTrackPoint, TrackRecorder } from './trackRecorder';

/** What the scripted phone answers; change it while it runs. */
export interface PhoneScript {
  /** "denied" refuses the location. */
  location: 'granted' | 'denied';
  notifications: 'granted' | 'denied';
  /** Milliseconds that each answer takes. */
  delayMs: number;
  /** Names of operations that fail, with their error text. */
  failures: Record<string, string>;
  /**
   * The recorder methods here add no points and never set `lastStoredAt`: a test puts them in
   * itself.
   */
  recorder: {
    running: boolean;
    paused: boolean;
    points: NativeTrackPoint[];
    lastStoredAt?: number;
  };
  aggressiveOem: boolean;
  ignoresBattery: boolean;
  /** Every operation called, in order. */
  calls: string[];
}

/**
 * Stands in for the phone shell: a track recorder and battery service that answer, delay and fail as told. For
 * tests, which install it as the shell's bridge. It needs nothing from outside, so that it can run in any page.
 */
export function createScriptedPhone(changes: Partial<PhoneScript> = {}) {
  // The changes are merged one level deep, so a given `recorder` replaces the whole default one
  // and must be complete.
  const script: PhoneScript = {
    location: 'granted',
    notifications: 'granted',
    delayMs: 0,
    failures: {},
    recorder: { running: false, paused: false, points: [] },
    aggressiveOem: false,
    ignoresBattery: true,
    calls: [],
    ...changes,
  };
  // Taken once: change the fields of this object, since a new object put into `script.recorder`
  // would go unseen by the methods below.
  const { recorder } = script;

  const answer =
    <Options, Answer>(name: string, work: (options: Options) => Answer) =>
    async (options: Options): Promise<Answer> => {
      script.calls.push(name);
      // Without a delay nothing is awaited, so the work is done before the call returns its
      // promise.
      if (script.delayMs) await new Promise((resolve) => setTimeout(resolve, script.delayMs));
      // Looked up after the delay, so a failure set or removed while a call waits still counts for
      // it. A failed call is logged but changes nothing.
      const failure = script.failures[name];
      if (failure) throw new Error(failure);
      return work(options);
    };
  // With points numbered 3 and 7 and one without a number this gives 7; after `clear` it is 0
  // again.
  const lastSeq = () => recorder.points.reduce((last, { seq = 0 }) => Math.max(last, seq), 0);
  const state = () => ({
    running: recorder.running,
    paused: recorder.paused,
    profile: 'precise',
    pointCount: recorder.points.length,
    lastStoredAt: recorder.lastStoredAt,
  });
  const permission = () => ({ display: script.notifications });

  // This name becomes the key under `Plugins` by which `getTrackRecorder` looks the recorder up.
  const VelunorTrack = {
    start: answer('start', () => {
      recorder.running = true;
      return { lastSeq: lastSeq() };
    }),
    getTrack: answer('getTrack', ({ sinceSeq }: { sinceSeq: number }) => ({
      points: recorder.points.filter(({ seq = 0 }) => seq > sinceSeq),
      running: recorder.running,
      lastSeq: lastSeq(),
      state: state(),
    })),
    stop: answer('stop', () => {
      // Points and `paused` stay as they are.
      recorder.running = false;
    }),
    clear: answer('clear', () => {
      recorder.points = [];
    }),
    pause: answer('pause', () => {
      recorder.paused = true;
      return { state: state() };
    }),
    resume: answer('resume', () => {
      recorder.paused = false;
      return { state: state() };
    }),
    getStatus: answer('getStatus', () => ({ running: recorder.running, state: state() })),
    checkBackgroundLocation: answer('checkBackgroundLocation', () => ({ granted: true })),
    requestBackgroundLocation: answer('requestBackgroundLocation', () => ({ granted: true })),
  } as TrackRecorder;

  const VelunorBackgroundPower = {
    isIgnoringBatteryOptimizations: answer('isIgnoringBatteryOptimizations', () => ({
      available: true,
      ignoring: script.ignoresBattery,
    })),
    requestIgnoreBatteryOptimizations: answer('requestIgnoreBatteryOptimizations', () => {}),
    getDeviceProtectionInfo: answer('getDeviceProtectionInfo', () => ({
      aggressiveOem: script.aggressiveOem,
    })),
    openAutostartSettings: answer('openAutostartSettings', () => ({ opened: true })),
  } as BatteryService;

  const bridge = {
    isNativePlatform: () => true,
    Plugins: {
      VelunorTrack,
      VelunorBackgroundPower,
      Geolocation: {
        requestPermissions: answer('requestPermissions', () => ({ location: script.location })),
        getCurrentPosition: answer('getCurrentPosition', () => Promise.reject(new Error('no position'))),
        watchPosition: answer('watchPosition', () => 'watch'),
        clearWatch: answer('clearWatch', () => {}),
      },
      BackgroundGeolocation: {
        addWatcher: answer('addWatcher', () => 'watcher'),
        removeWatcher: answer('removeWatcher', () => {}),
      },
    },
  };
  // Logged under names of their own, so that a test can fail these without failing the location's
  // `requestPermissions`.
  const notifications = {
    checkPermissions: answer('checkNotifications', permission),
    requestPermissions: answer('requestNotifications', permission),
  };
  return { script, bridge, notifications };
}

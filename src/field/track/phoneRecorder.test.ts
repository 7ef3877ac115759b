/*
 * Runs the phone's recorder commands and the position watch against a scripted phone, and checks
 * which points reach the listener, which calls reach the phone and what is logged. A test holds
 * the phone's script and changes its recorder, failures or delay while the watch runs; the phone
 * notes the calls it gets in the same script. Time is faked, so polls and slow answers move on
 * only when a test advances the clock. The globals and the log mock are shared, so they are reset
 * around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dayMs } from '../../core/dates';
import { classifyGpsFix } from '../../platform/device/positionFix';
import { createScriptedPhone, type PhoneScript } from '../../platform/device/scriptedPhone.testkit';
import { logClientError } from '../../platform/logs/errorLog';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import {
  clearNativeTrack,
  getNativeTrackStatus,
  normalizeNativeTrackState,
  pauseNativeTrack,
  promptBatteryOptimisation,
  restoreNativeTrack,
  stopNativeTrack,
} from './phoneRecorder';
import { startPositionWatch } from './positionSource';

/**
 * Vitest moves `vi.mock` above the imports, so an object that its factory uses has to be hoisted
 * as well.
 */
const notifications = vi.hoisted(() => ({ checkPermissions: vi.fn(), requestPermissions: vi.fn() }));
vi.mock('@capacitor/local-notifications', () => ({ LocalNotifications: notifications }));
vi.mock('../../platform/logs/errorLog', () => ({ addBreadcrumb: vi.fn(), logClientError: vi.fn() }));

function enterPhone(changes: Partial<PhoneScript> = {}): PhoneScript {
  const phone = createScriptedPhone(changes);
  vi.stubGlobal('Capacitor', phone.bridge);
  // The mocked module keeps handing out this one object, so the scripted answers are copied into
  // it instead of replacing it.
  Object.assign(notifications, phone.notifications);
  return phone.script;
}

beforeEach(() => {
  vi.useFakeTimers();
  // The mock outlives a test; without this, `logged()` would also return the messages of earlier
  // tests.
  vi.mocked(logClientError).mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Time grows with the number: point 42 has t 42000, so order by `seq` and order by time agree.
 */
const point = (seq: number) => ({ lat: -15, lon: -47, t: 1000 * seq, accuracy: 5, seq });

function startWatch() {
  const onFix = vi.fn();
  const onError = vi.fn();
  const stop = startPositionWatch(onFix, onError, { title: '', message: '', mode: 'track' });
  const heard = () => onFix.mock.calls.map(([fix]) => fix.seq);
  return { onFix, onError, stop, heard };
}

const logged = () => vi.mocked(logClientError).mock.calls.map(([message]) => message);

test('points come once, in their order, from where the recording stood', async () => {
  const script = enterPhone({ recorder: { running: true, paused: false, points: [point(41)] } });
  const { heard, stop } = startWatch();
  await vi.advanceTimersByTimeAsync(10);
  // Point 41 was there before the watch and is not heard. The entry numbered 45 has no
  // coordinates, so it is dropped, and the others come sorted although they were pushed as 44, 42,
  // 43.
  script.recorder.points.push(point(44), point(42), { seq: 45, t: 1 }, point(43));
  await vi.advanceTimersByTimeAsync(1500);
  script.recorder.points.push(point(46));
  // This reading fails while point 46 waits. It is logged once, and 46 still arrives with a later
  // reading.
  script.failures.getTrack = 'ocupado';
  await vi.advanceTimersByTimeAsync(1500);
  script.failures = {};
  await vi.advanceTimersByTimeAsync(1500);
  expect(heard()).toEqual([42, 43, 44, 46]);
  expect(logged()).toEqual(['VelunorTrack: leitura da trilha nativa falhou (ocupado)']);
  stop();
  // Emptied after the stop, so that the last check sees only calls made later.
  script.calls = [];
  await vi.advanceTimersByTimeAsync(5000);
  expect(script.calls).toEqual([]);
});

test('a phone slower than the questions hands each point over once', async () => {
  const script = enterPhone({ recorder: { running: true, paused: false, points: [] } });
  const { heard, stop } = startWatch();
  await vi.advanceTimersByTimeAsync(10);
  // Slowed only after the watch has had time to start, so the delay falls on the readings.
  script.delayMs = 4000;
  script.recorder.points.push(point(1), point(2));
  await vi.advanceTimersByTimeAsync(20_000);
  stop();
  expect(heard()).toEqual([1, 2]);
});

test.each([-120_000, 0, 120_000])(
  'a phone whose clock is %i ms off has current positions',
  async (errorMs) => {
    const script = enterPhone();
    const { onFix } = startWatch();
    while (!script.recorder.running) await vi.advanceTimersByTimeAsync(10);
    await vi.advanceTimersByTimeAsync(10);
    // What was recorded while nobody listened is no position of now.
    script.recorder.points.push({ ...point(1), t: Date.now() - errorMs - 600_000 });
    for (let seq = 2; seq < 6; seq += 1) {
      // With an error of 120000 the phone's stamps lie two minutes behind this clock, with -120000
      // two minutes ahead.
      script.recorder.points.push({ ...point(seq), t: Date.now() - errorMs });
      await vi.advanceTimersByTimeAsync(1500);
    }
    const usable = onFix.mock.calls.map(([fix]) => classifyGpsFix(fix).usable);
    // Only the ends are checked: the point stamped ten minutes earlier must be unusable, the
    // newest one usable. Those between may be either.
    expect([usable[0], usable.at(-1)]).toEqual([false, true]);
  },
);

test.each(['requestPermissions', 'checkNotifications', 'checkBackgroundLocation', 'start'])(
  'a stop while the phone answers %s leaves no recorder running',
  async (operation) => {
    const script = enterPhone({ delayMs: 100 });
    const { stop } = startWatch();
    // Small steps against a delay of 100 ms: the stop comes while this very question is still
    // unanswered.
    while (!script.calls.includes(operation)) await vi.advanceTimersByTimeAsync(10);
    stop();
    // Not awaited, because the phone's answer needs the clock that the next line advances.
    void stopNativeTrack();
    await vi.advanceTimersByTimeAsync(5000);
    expect(script.recorder.running).toBe(false);
    expect(script.calls.at(-1)).not.toBe('start');
  },
);

test('a new recording waits until the last one is cleared', async () => {
  const script = enterPhone({ delayMs: 50, recorder: { running: true, paused: false, points: [point(1)] } });
  // Not awaited before the watch starts: both are under way together, and the queue of commands
  // has to put the clearing first.
  const cleared = clearNativeTrack();
  startWatch();
  await vi.advanceTimersByTimeAsync(2000);
  await cleared;
  const order = script.calls.filter((name) => ['start', 'stop', 'clear'].includes(name));
  expect(order).toEqual(['stop', 'clear', 'start']);
  expect(script.recorder).toMatchObject({ running: true, points: [] });
});

test('a recorder that never falls silent is cleared after 12 questions', async () => {
  const script = enterPhone({ failures: { stop: 'não' } });
  // The refused stop leaves `running` true, so each poll finds the recorder busy. Twelve polls
  // with 250 ms after each take 3000 ms, which the 4000 ms below cover.
  script.recorder.running = true;
  const cleared = clearNativeTrack();
  await vi.advanceTimersByTimeAsync(4000);
  await cleared;
  expect(script.calls.filter((name) => name === 'getStatus')).toHaveLength(12);
  expect(script.calls.at(-1)).toBe('clear');
});

test('without the recorder the general watcher follows, asked again while its service starts', async () => {
  const script = enterPhone({
    notifications: 'denied',
    failures: { start: 'quebrado', addWatcher: 'Service NOT running' },
  });
  const { onError, stop } = startWatch();
  await vi.advanceTimersByTimeAsync(700);
  script.failures = {};
  await vi.advanceTimersByTimeAsync(1000);
  // Two attempts are refused within the first 700 ms, and the third succeeds once the failures are
  // lifted. The denied notification is reported but doesn't keep the watcher from starting.
  expect(script.calls.filter((name) => name === 'addWatcher')).toHaveLength(3);
  expect(onError).toHaveBeenCalledWith('notification-denied');
  expect(logged()).toContain('VelunorTrack: fallback p/ plugin legado (quebrado)');
  stop();
  await vi.advanceTimersByTimeAsync(10);
  expect(script.calls.at(-1)).toBe('removeWatcher');
});

test('a refused location ends the start', async () => {
  const script = enterPhone({ location: 'denied' });
  const { onError } = startWatch();
  await vi.advanceTimersByTimeAsync(1000);
  expect(onError.mock.calls).toEqual([['denied']]);
  // Nothing is asked after the refusal, neither for notifications nor for a start.
  expect(script.calls).toEqual(['requestPermissions']);
});

test('states are read with care, and a browser has none', async () => {
  expect(
    normalizeNativeTrackState({ paused: 'true', profile: 'fast', elapsedMs: '3', lastAccuracy: 4 }),
  ).toEqual({
    paused: false,
    profile: 'field',
    lastAccuracy: 4,
  });
  expect(normalizeNativeTrackState('x')).toBeUndefined();
  expect(await Promise.all([restoreNativeTrack(), pauseNativeTrack(), getNativeTrackStatus()])).toEqual([
    null,
    null,
    null,
  ]);
  expect(logged()).toEqual([]);
});

test.each([
  ['is not repeated within a week', 6, 1],
  ['is repeated after a week', 7, 2],
  ['made while the clock was a year ahead is repeated once the clock is right', -365, 2],
])('a request to spare the battery rules %s', async (_, daysLater, requests) => {
  // A request never made counts as made at time 0, so the clock must stand more than a week after
  // 1970 for the first one to go out.
  vi.useFakeTimers({ now: Date.UTC(2028, 0, 10) });
  // Fresh for each case, yet shared by both prompts: the second one finds the time that the first
  // one noted.
  vi.stubGlobal('localStorage', new MemoryStorage());
  const { bridge, script } = createScriptedPhone({ ignoresBattery: false });
  vi.stubGlobal('Capacitor', bridge);
  const onHint = vi.fn();
  const prompt = async () => {
    const done = promptBatteryOptimisation(onHint);
    await vi.advanceTimersByTimeAsync(10);
    await done;
  };
  await prompt();
  // Seven days are no longer less than the interval, so it asks again; -365 days make the elapsed
  // time negative, which doesn't count as recent either.
  vi.setSystemTime(Date.now() + daysLater * dayMs);
  await prompt();
  expect(onHint).toHaveBeenCalledTimes(requests);
  expect(script.calls.filter((call) => call === 'requestIgnoreBatteryOptimizations')).toHaveLength(requests);
});

/*
 * Checks the grading of positions and the watch that delivers them, with a stubbed browser or
 * phone shell in place of the device. The tests take the callbacks that the watch handed to the
 * stub and call them by hand, which lets them choose the order of readings, failures and stopping.
 * The shell's way is asynchronous and needs settle between its steps; the browser's reports at
 * once. The last tests run on a fake clock to tell an old reading from a wrong clock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { findPosition, watchGpsPosition } from './geolocation';
import { classifyGpsFix, type PositionFix } from './positionFix';

afterEach(() => vi.unstubAllGlobals());

const now = 1_000_000;
const fix = (accuracy: number | null, timestamp = now): PositionFix => ({
  coord: { lat: -3, lon: -52 },
  accuracy,
  timestamp,
});

// The rows sit on the edges of the grades: 10 m is still high and 1000 m still approximate, while
// 1000.4 m is bad. An age of 30,000 ms passes and one more millisecond doesn't; a time that is no
// number doesn't count as old.
test.each([
  [fix(9.5), 'high', 'GPS alta precisão ± 10 m'],
  [fix(10), 'high', 'GPS alta precisão ± 10 m'],
  [fix(20), 'field', 'GPS confiável ± 20 m'],
  [fix(48), 'moderate', 'GPS ± 48 m'],
  [fix(100), 'moderate', 'GPS ± 100 m'],
  [fix(1000), 'approximate', 'Localização aproximada — aguardando GPS melhor.'],
  [fix(1000.4), 'bad', 'Sinal GPS fraco. Vá para área aberta.'],
  [fix(0.018), 'high', 'GPS alta precisão ± 2 cm'],
  [fix(-1), 'bad', 'Sinal GPS fraco. Vá para área aberta.'],
  [fix(null), 'bad', 'Sinal GPS fraco. Vá para área aberta.'],
  [fix(5, now - 30_000), 'high', 'GPS alta precisão ± 5 m'],
  [fix(5, now - 30_001), 'bad', 'Aguardando GPS atual…'],
  [fix(5, Number.NaN), 'high', 'GPS alta precisão ± 5 m'],
])('%o is graded %s', (given, level, label) => {
  // An approximate position may be shown but not used, so the two flags differ for that level
  // alone.
  expect(classifyGpsFix(given, now)).toEqual({
    level,
    label,
    usable: ['high', 'field', 'moderate'].includes(level),
    showable: level !== 'bad',
    stale: label.startsWith('Aguardando'),
  });
});

function watch() {
  const onFix = vi.fn();
  const onError = vi.fn();
  return { onFix, onError, stop: watchGpsPosition(onFix, onError) };
}

const position = { coords: { latitude: -3, longitude: -52, accuracy: 8 }, timestamp: now };
/**
 * A timer fires only after the pending promise callbacks, so the permission, the first position
 * and the start of the watch are through by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

test('a device without geolocation says so at once', () => {
  vi.stubGlobal('navigator', {});
  expect(watch().onError.mock.calls).toEqual([['unsupported']]);
});

test('the browser watch goes on after a failure and is silent once stopped', () => {
  const geolocation = { getCurrentPosition: vi.fn(), watchPosition: vi.fn(() => 7), clearWatch: vi.fn() };
  vi.stubGlobal('navigator', { geolocation });
  const { onFix, onError, stop } = watch();
  const [report, fail] = geolocation.watchPosition.mock.calls[0] as unknown as [
    (given: unknown) => void,
    (error: { code: number }) => void,
  ];
  // A refusal doesn't end the watch: the position reported after all three failures still arrives.
  for (const code of [1, 2, 3]) fail({ code });
  report(position);
  stop();
  // A stub can still call back after clearWatch; the aborted signal is what keeps this one silent.
  report(position);
  fail({ code: 1 });
  expect(onError.mock.calls).toEqual([['denied'], ['unavailable'], ['timeout']]);
  expect(onFix.mock.calls).toEqual([[fix(8)]]);
  expect(geolocation.clearWatch).toHaveBeenCalledWith(7);
});

test('a point that is measured stands where the phone is now, not where it was some seconds ago', async () => {
  // Without a timestamp the reading counts as taken now, so its accuracy of 8 m makes it usable at
  // once.
  const corner = (latitude: number) => ({ coords: { latitude, longitude: -52, accuracy: 8 } });
  const answer = (onFix: (given: unknown) => void, _: unknown, { maximumAge }: PositionOptions) => {
    // Plays a device that remembers a position and gives it first if the caller accepts any age
    // above 0. findPosition settles on the first usable fix, so with such an age it would answer
    // -3.
    if (maximumAge) onFix(corner(-3));
    onFix(corner(-3.1));
  };
  const geolocation = { getCurrentPosition: answer, watchPosition: answer, clearWatch: vi.fn() };
  vi.stubGlobal('navigator', { geolocation });
  expect((await findPosition(1000))?.coord.lat).toBe(-3.1);
});

function enterPhoneShell(permission: object) {
  const Geolocation = {
    requestPermissions: vi.fn(async () => permission),
    getCurrentPosition: vi.fn(async () => position),
    watchPosition: vi.fn(async (..._: unknown[]) => 'w1'),
    clearWatch: vi.fn(async () => {}),
  };
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true, Plugins: { Geolocation } });
  return Geolocation;
}

test('the phone is asked for its position once either location permission is there', async () => {
  const denied = enterPhoneShell({ location: 'denied', coarseLocation: 'denied' });
  const refused = watch();
  await settle();
  expect(refused.onError.mock.calls).toEqual([['denied']]);
  expect(denied.watchPosition).not.toHaveBeenCalled();

  const service = enterPhoneShell({ location: 'denied', coarseLocation: 'granted' });
  const { onFix, onError, stop } = watch();
  await settle();
  const callback = service.watchPosition.mock.lastCall![1] as (given: unknown, error?: unknown) => void;
  // Neither a position nor an error: this call must tell nothing, so only the next one counts as
  // unavailable.
  callback(null);
  callback(null, new Error('sem sinal'));
  callback({ coords: { latitude: 1, longitude: 2 } });
  expect(onError.mock.calls).toEqual([['unavailable']]);
  expect(onFix.mock.calls).toEqual([
    [fix(8)],
    [{ coord: { lat: 1, lon: 2 }, accuracy: null, timestamp: expect.any(Number) }],
  ]);
  stop();
  // A signal aborts only once, so a second stop doesn't clear the watch again.
  stop();
  expect(service.clearWatch.mock.calls).toEqual([[{ id: 'w1' }]]);
});

test('a watch stopped before it had begun leaves nothing running', async () => {
  const service = enterPhoneShell({ location: 'granted' });
  let begin = (_: string) => {};
  // The promise runs its executor at once, so begin is the real resolver from here on, and the
  // watch has no id until the test calls it.
  service.watchPosition.mockReturnValue(new Promise((resolve) => (begin = resolve)));
  const { onFix, stop } = watch();
  await settle();
  // The first position has come through getCurrentPosition already; forgetting it leaves only what
  // is told after the stop.
  onFix.mockClear();
  stop();
  // The id arrives after the stop, when there was nothing yet to clear, so the watch has to be
  // ended now.
  begin('w2');
  await settle();
  expect(service.clearWatch.mock.calls).toEqual([[{ id: 'w2' }]]);
  expect(onFix).not.toHaveBeenCalled();
});

function watchInBrowser() {
  const geolocation = { getCurrentPosition: vi.fn(), watchPosition: vi.fn(() => 7), clearWatch: vi.fn() };
  vi.stubGlobal('navigator', { geolocation });
  const { onFix } = watch();
  const [report] = geolocation.watchPosition.mock.calls[0] as unknown as [(given: unknown) => void];
  return { onFix, report };
}

test('a phone with a wrong clock has current positions too, one thawed after a pause an old one', () => {
  vi.useFakeTimers({ now });
  const { onFix, report } = watchInBrowser();
  const isStale = (ageMs: number) => {
    vi.advanceTimersByTime(1000);
    report({ ...position, timestamp: Date.now() - ageMs });
    return classifyGpsFix(onFix.mock.lastCall![0]).stale;
  };
  // The reading of 600,000 ms was taken before its predecessor, so it proves nothing about the
  // clock and stays old.
  expect([500, 700, 600_000, 400].map(isStale)).toEqual([false, false, true, false]);
  // Goes on with the same watch. The first 90,000 is stale; 90,400 is a newer reading of nearly
  // the same age, so the clock is taken to be that far ahead. After 89,900 the correction is
  // 89,900: it leaves 690,000 with an age of 600,100, still stale, and 90,100 with one of 200.
  expect([90_000, 90_400, 89_900, 690_000, 90_100].map(isStale)).toEqual([true, false, false, true, false]);
  vi.useRealTimers();
});

test('positions of a phone whose clock is behind have the time of that clock, from the first one on', () => {
  vi.useFakeTimers({ now });
  const { onFix, report } = watchInBrowser();
  for (const second of [0, 1, 2]) {
    // An age of -7,200,000 ms is below -20,000, which is proof enough without a second reading.
    // Adding that negative error to the timestamp gives the phone's own time.
    report({ ...position, timestamp: Date.now() + 7_200_000 });
    expect(onFix.mock.lastCall![0].timestamp).toBe(now + 1000 * second);
    vi.advanceTimersByTime(1000);
  }
  vi.useRealTimers();
});

/*
 * Checks how often promptBatteryOptimisation asks, by prompting twice with the clock moved in
 * between. The phone, the storage and the time are all simulated.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { dayMs } from '../core/durations';
import { MemoryStorage } from '../platform/memoryStorage.testkit';
import { createScriptedPhone } from '../platform/scriptedPhone.testkit';
import { promptBatteryOptimisation } from './backgroundPermissions';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// Days between the prompts, then the hints and requests expected in all. Exactly 7 days already
// counts as over, and -365 puts the noted time in the future.
test.each([
  ['is not repeated within a week', 6, 1],
  ['is repeated after a week', 7, 2],
  ['made while the clock was a year ahead is repeated once the clock is right', -365, 2],
])('a request to spare the battery rules %s', async (_, daysLater, requests) => {
  vi.useFakeTimers({ now: Date.UTC(2028, 0, 10) });
  vi.stubGlobal('localStorage', new MemoryStorage());
  const { bridge, script } = createScriptedPhone({ ignoresBattery: false });
  vi.stubGlobal('Capacitor', bridge);
  const onHint = vi.fn();
  const prompt = async () => {
    const done = promptBatteryOptimisation(onHint);
    // Fake timers stand still by themselves, so they are advanced before the prompt is awaited.
    await vi.advanceTimersByTimeAsync(10);
    await done;
  };
  await prompt();
  vi.setSystemTime(Date.now() + daysLater * dayMs);
  await prompt();
  expect(onHint).toHaveBeenCalledTimes(requests);
  expect(script.calls.filter((call) => call === 'requestIgnoreBatteryOptimizations')).toHaveLength(requests);
});

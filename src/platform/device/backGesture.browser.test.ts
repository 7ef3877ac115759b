/*
 * Plays the browser's history with mocked `go` and `pushState` and a fake clock, and follows how
 * the reserve of entries is laid, used up and given back. Both tests share the module's state, so
 * the first has to end at place 0 with no way out left.
 */
import { expect, test, vi } from 'vitest';
import { addWayOut, followBackGesture, noteFirstScreen } from './backGesture';

test('a page that starts slowly after a reload keeps its steps back, and gives them back only at home', () => {
  vi.useFakeTimers();
  const go = vi.spyOn(history, 'go').mockImplementation(() => {
    history.replaceState(null, '');
    window.dispatchEvent(new PopStateEvent('popstate', { state: null }));
  });
  history.replaceState({ backPlace: 12 }, '');
  followBackGesture();
  // A slow start: until the first screen is noted nothing may be given back, and afterwards the
  // way out that was added keeps the reserve.
  vi.advanceTimersByTime(10_000);
  const removeWayOut = addWayOut(() => {});
  noteFirstScreen();
  vi.advanceTimersByTime(10_000);
  expect(go).not.toHaveBeenCalled();

  removeWayOut();
  vi.advanceTimersByTime(10_000);
  expect(go).toHaveBeenCalledExactlyOnceWith(-12);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('screens opened and left quickly keep their back gesture on an iPhone that takes 100 steps in 30 s', () => {
  Object.defineProperty(navigator, 'standalone', { value: false, configurable: true });
  vi.useFakeTimers();
  let steps = 0;
  let state: unknown = null;
  vi.spyOn(history, 'pushState').mockImplementation((next) => {
    steps += 1;
    if (steps > 100) throw new DOMException('more than 100 times per 30 seconds', 'SecurityError');
    state = next;
  });
  const goTo = (place: number) => {
    state = place > 0 ? { backPlace: place } : null;
    window.dispatchEvent(new PopStateEvent('popstate', { state }));
  };
  vi.spyOn(history, 'go').mockImplementation(() => goTo(0));
  followBackGesture();

  // Full reserves would need 14 × 12 = 168 entries. Five rounds lay 60, then the other nine lay 4
  // each: 96 in all, below the 100 allowed.
  for (let round = 1; round <= 14; round++) {
    const leave = vi.fn(() => removeWayOut());
    const removeWayOut = addWayOut(leave);
    document.body.click();
    expect(state, `round ${round}`).not.toBeNull();
    goTo((state as { backPlace: number }).backPlace - 1);
    expect(leave).toHaveBeenCalledOnce();
    // Longer than the 400 ms rest, so the remaining entries are given back and the next round
    // starts from 0.
    vi.advanceTimersByTime(1000);
  }
  Reflect.deleteProperty(navigator, 'standalone');
  vi.useRealTimers();
  vi.restoreAllMocks();
});

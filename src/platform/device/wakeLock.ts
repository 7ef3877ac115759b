/** Keeps the screen on until the answered function is called, where the device allows it. */
export function keepScreenOn(): () => void {
  if (typeof document === 'undefined' || !navigator.wakeLock) return () => {};
  let isReleased = false;
  let lock: WakeLockSentinel | undefined;
  // The device lets go of the lock whenever the page is hidden.
  const hold = async () => {
    if (isReleased || document.visibilityState !== 'visible') return;
    try {
      const held = await navigator.wakeLock.request('screen');
      if (isReleased) void held.release();
      else lock = held;
    } catch {
      // A phone that saves its battery refuses: the screen then goes off as usual.
    }
  };
  document.addEventListener('visibilitychange', hold);
  void hold();
  return () => {
    isReleased = true;
    document.removeEventListener('visibilitychange', hold);
    void lock?.release();
  };
}

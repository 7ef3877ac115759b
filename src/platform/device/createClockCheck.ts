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

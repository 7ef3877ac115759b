/** Lengths of time in milliseconds. */

export const hourMs = 3_600_000;
export const dayMs = 24 * hourMs;

/** A time ahead of the clock was written while the clock was wrong: nobody knows how old that is. */
export function isYoungerThan(lifetimeMs: number, time: number): boolean {
  const ageMs = Date.now() - time;
  return ageMs >= 0 && ageMs < lifetimeMs;
}

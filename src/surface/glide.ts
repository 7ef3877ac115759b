/** What a finger that lifts while it moves leaves the ground: less than its speed, and a steady slowing down. */
const glideShare = 0.3;
// In pixels and seconds.
const slowestGlide = 80;
const fastestGlide = 1400;
const glideDeceleration = 750;

interface Glide {
  seconds: number;
  /** How far the ground has come after so many seconds, in pixels. */
  travelAfter: (seconds: number) => { dx: number; dy: number };
}

/** The way of the ground after a release at so many pixels a second; undefined when it just stays. */
export function planGlide(velocity: { vx: number; vy: number } | undefined): Glide | undefined {
  if (!velocity) return undefined;
  const { vx, vy } = velocity;
  const speed = glideShare * Math.hypot(vx, vy);
  if (speed < slowestGlide) return undefined;
  const startSpeed = Math.min(speed, fastestGlide);
  const seconds = startSpeed / glideDeceleration;
  const direction = Math.atan2(vy, vx);
  return {
    seconds,
    travelAfter(elapsed) {
      const way = startSpeed * elapsed - (startSpeed * elapsed * elapsed) / (2 * seconds);
      return { dx: way * Math.cos(direction), dy: way * Math.sin(direction) };
    },
  };
}

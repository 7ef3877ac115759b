/*
 * Shows a radar whose turning beam lights up four points, which are then joined and filled as a
 * property, with a logo over the centre. The beam and the pulses share one duration, and
 * sweepReaches works out the shift that ties each pulse to the beam. Everything is timed by CSS,
 * so no state or timer is kept.
 */
import { after, Outline, type Point, Stage, sideSec } from './art';
import motion from './motion.module.css';

const center = [160, 140] as const;
/**
 * In the order of the outline, not of the sweep: the beam meets the third point first, after about
 * 0.36 s.
 */
const blips: readonly Point[] = [
  [82, 88],
  [222, 62],
  [250, 190],
  [104, 226],
];
/**
 * Used for the beam, the pulses and sweepReaches alike; with different values they would drift
 * apart.
 */
const turnSec = 4.5;

/** Seconds until the sweep, which sets out to the right, first passes the point. */
function sweepReaches([x, y]: Point): number {
  // Since y grows downwards, a positive angle is clockwise on the screen. The result runs from
  // -0.5 to 0.5 of a turn.
  const turn = Math.atan2(y - center[1], x - center[0]) / (2 * Math.PI);
  // Adding 1 before the remainder is needed because % keeps the sign in JavaScript. The first
  // point has -0.406, which becomes 0.594 of a turn or 2.67 s. The pulse starts half a turn before
  // that, at 0.42 s, so its middle falls on the beam; a negative delay just starts it partway
  // through.
  return ((turn + 1) % 1) * turnSec;
}

/** The radar finds the corners of a property and joins them. */
export function TutorialHeroRadar() {
  const [cx, cy] = center;
  return (
    <Stage>
      <defs>
        <radialGradient id="tutorial-radar">
          <stop offset="0" stopColor="#1d4ed8" stopOpacity="0.5" />
          <stop offset="1" stopColor="#0a1a30" stopOpacity="0.35" />
        </radialGradient>
        <linearGradient id="tutorial-sweep" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="100" y2="58">
          <stop offset="0" stopColor="#60a5fa" stopOpacity="0" />
          <stop offset="1" stopColor="#60a5fa" stopOpacity="0.6" />
        </linearGradient>
        <clipPath id="tutorial-logo">
          <circle cx={cx} cy={cy} r="30" />
        </clipPath>
      </defs>
      <circle cx={cx} cy={cy} r="134" fill="url(#tutorial-radar)" />
      <g stroke="#93c5fd" strokeOpacity="0.4" strokeWidth="1.2">
        {[44, 74, 104, 134].map((radius, ring) => (
          <circle key={radius} className={motion.pop} style={after(ring * 0.1)} cx={cx} cy={cy} r={radius} />
        ))}
        <path d={`M${cx - 134} ${cy}h268M${cx} ${cy - 134}v268`} strokeDasharray="2 6" />
      </g>
      <g transform={`translate(${cx} ${cy})`}>
        <g
          className={motion.spin}
          style={{ animationDuration: `${turnSec}s`, transformBox: 'view-box', transformOrigin: '0 0' }}
        >
          <path d="M0 0L67-116A134 134 0 0 1 134 0z" fill="url(#tutorial-sweep)" />
          <path d="M0 0h134" stroke="#bfdbfe" strokeWidth="2" />
        </g>
      </g>
      <polygon
        className={motion.fadeUp}
        style={after(1.7)}
        points={blips.join(' ')}
        fill="#3b82f6"
        fillOpacity="0.16"
      />
      <Outline corners={blips} color="#60a5fa" delay={0.8} />
      {blips.map((blip, index) => (
        <g key={index} transform={`translate(${blip})`}>
          <g className={motion.pop} style={after(0.5 + index * sideSec)}>
            <circle
              className={motion.pulse}
              style={{
                animationDuration: `${turnSec}s`,
                animationDelay: `${sweepReaches(blip) - turnSec / 2}s`,
              }}
              r="17"
              fill="#93c5fd"
              opacity="0.3"
            />
            <circle r="6.5" fill="#fff" stroke="#2563eb" strokeWidth="3" />
          </g>
        </g>
      ))}
      <circle cx={cx} cy={cy} r="33" fill="#0a1a30" stroke="#93c5fd" strokeOpacity="0.7" strokeWidth="1.5" />
      <image href="/logo.png" x={cx - 30} y={cy - 30} width="60" height="60" clipPath="url(#tutorial-logo)" />
    </Stage>
  );
}

/*
 * Shows a walk to a target: contour lines, a dashed way from the user's position to the vertex, a
 * compass and a card with the distance counting down. No position or heading is read; the places,
 * the needle's animation and the distances are fixed. The way is painted before the two markers,
 * so its ends disappear beneath them.
 */
import { after, integerFormatPtBr, MarchingLine, Stage } from './art';
import { CountUpText } from './CountUpText';
import motion from './motion.module.css';

/**
 * With a start above the target of 12 the count runs down, from 148 m. After a wait of 600 ms it
 * takes 2 s.
 */
const count = { from: 148, durationMs: 2000, delayMs: 600 };

/** The way to a vertex on the ground, with compass and distance. */
export function TutorialHeroStakeout() {
  // The compass marks depend on their radius: a circle of 55 is about 345.6 long, and 1.5 + 12.898
  // = 14.398 goes into it 24 times, one mark for every 15 degrees. Another radius needs another
  // gap, or the marks no longer close evenly. The distance is anchored in the middle, at x 245 of
  // a card from 178 to 312, so it stays centred when it loses a digit.
  return (
    <Stage>
      <g stroke="#22d3ee" strokeOpacity="0.22" strokeWidth="1.5">
        <path d="M2 150C60 120 96 176 150 150S230 70 318 96" />
        <path d="M2 186C70 152 104 206 164 178S244 108 318 130" />
        <path d="M2 222C76 188 118 236 178 208s84-62 140-46" />
        <path d="M20 262C90 224 132 264 196 236s74-44 122-38" />
        <path d="M120 108c30-26 62-6 86-34s46-52 112-40" />
      </g>
      <g className={motion.fadeUp} style={after(0.3)}>
        <MarchingLine from={[72, 232]} to={[246, 74]} color="#67e8f9" width={4} />
      </g>
      <circle className={motion.pulse} cx="252" cy="68" r="34" fill="#22d3ee" opacity="0.3" />
      <g className={motion.pop} style={after(0.5)}>
        <circle cx="252" cy="68" r="17" fill="#071223" stroke="#22d3ee" strokeWidth="3" />
        <path d="M252 44v14M252 78v14M228 68h14M262 68h14" stroke="#fff" strokeWidth="2.5" />
        <circle cx="252" cy="68" r="5" fill="#fff" />
      </g>
      <circle cx="66" cy="238" r="25" fill="#3b82f6" fillOpacity="0.25" />
      <g className={motion.pop} style={after(0.1)}>
        <circle cx="66" cy="238" r="13" fill="#fff" />
        <path d="M73 231l-4 14-3.5-6.5-6.5-3.5z" fill="#2563eb" stroke="#2563eb" strokeWidth="2" />
      </g>
      <g transform="translate(74 74)">
        <circle
          r="64"
          fill="#071223"
          fillOpacity="0.88"
          stroke="#22d3ee"
          strokeOpacity="0.6"
          strokeWidth="2"
        />
        <circle r="55" stroke="#94b4e0" strokeWidth="6" strokeDasharray="1.5 12.898" strokeLinecap="butt" />
        <text y="-30" textAnchor="middle" fontSize="19" fontWeight="700" fill="#fff">
          N
        </text>
        <g className={motion.needle} style={after(0.3)}>
          <path d="M0-26L9 0H-9z" fill="#f87171" />
          <path d="M0 26L9 0H-9z" fill="#c3d3ea" />
        </g>
        <circle r="3.5" fill="#071223" />
      </g>
      <g className={motion.rise} style={after(0.4)}>
        <rect
          x="178"
          y="196"
          width="134"
          height="66"
          rx="18"
          fill="#071223"
          stroke="#22d3ee"
          strokeWidth="2"
        />
        <CountUpText
          x="245"
          y="241"
          textAnchor="middle"
          fontSize="34"
          fontWeight="700"
          fill="#fff"
          countTo={12}
          count={count}
          numberFormat={integerFormatPtBr}
          unit=" m"
        />
      </g>
    </Stage>
  );
}

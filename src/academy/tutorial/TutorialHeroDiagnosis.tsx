/*
 * Shows a score dial that counts up to 98 above four check rows that are ticked one after another.
 * The figures and results are fixed; nothing is examined here. The count lives in ScoreLimb, so
 * its updates render the dial again and not the rows.
 */
import { after, integerFormatPtBr, Stage } from './art';
import { useCountUp } from './CountUpText';
import motion from './motion.module.css';

/**
 * Each text is also the React key, so it must be unique. The fourth row ends at 136 + 3 * 36 + 31
 * = 275 of 280 units, which leaves no room for a fifth.
 */
const checks = ['Geometria do perímetro', 'Qualidade GNSS / RTK', 'Consistência de área', 'Confrontantes'];

export function TutorialHeroDiagnosis() {
  return (
    <Stage>
      <ScoreLimb />
      {checks.map((check, index) => (
        <g key={check} transform={`translate(0 ${136 + index * 36})`}>
          <g className={motion.fadeUp} style={after(0.5 + index * 0.3)}>
            <rect
              x="22"
              width="276"
              height="31"
              rx="10"
              fill="#10243f"
              stroke="#4ade80"
              strokeOpacity="0.3"
            />
            <text x="62" y="21" fontSize="16.5" fill="#fff">
              {check}
            </text>
          </g>
          <g className={motion.pop} style={after(0.75 + index * 0.3)}>
            <circle cx="42" cy="15.5" r="10" fill="#4ade80" />
            <path d="M37.5 16l3.2 3.2 5.8-6.4" stroke="#052e16" strokeWidth="2.5" />
          </g>
        </g>
      ))}
    </Stage>
  );
}

/** The score on a graduated circle like that of a theodolite. */
function ScoreLimb() {
  // Drives both the number and the green arc. With pathLength 100 the score is the dash length
  // itself, so 98 leaves a gap of 2 % before the top, where the quarter turn back puts the start.
  const score = useCountUp(98, { durationMs: 1600, delayMs: 400 });
  return (
    <g transform="translate(160 64)">
      <circle
        r="61"
        stroke="#94b4e0"
        strokeOpacity="0.6"
        strokeWidth="4"
        pathLength="60"
        strokeDasharray="0.15 0.85"
        strokeLinecap="butt"
      />
      <circle r="50" stroke="#1c3358" strokeWidth="9" />
      <circle
        r="50"
        transform="rotate(-90)"
        stroke="#4ade80"
        strokeWidth="9"
        pathLength="100"
        strokeDasharray={`${score} 100`}
        strokeLinecap="butt"
      />
      <text y="10" textAnchor="middle" fontSize="38" fontWeight="700" fill="#fff">
        {integerFormatPtBr.format(score)}
      </text>
      <text y="28" textAnchor="middle" fontSize="16" fill="#c3d3ea">
        score
      </text>
    </g>
  );
}

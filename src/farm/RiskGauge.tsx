/*
 * Draws a farm's risk score as a half-circle SVG dial: a faint track over the whole half, and on
 * it a coloured arc as long as the score asks for. The level picks the colour and decides whether
 * a number or a question mark stands in the middle.
 */
import type { FarmRisk } from './farmRisk';

const riskColors: Record<FarmRisk['nivel'], string> = {
  tranquilo: '#34d399',
  atencao: '#fbbf24',
  alto: '#f87171',
};

const radius = 36;
const center = { x: 48, y: 46 };
/** A small score still shows a short arc. */
const leastScore = 6;

/** Angles in degrees from straight up, clockwise. */
function arc(start: number, end: number): string {
  const at = (degrees: number) => {
    // Math.cos counts from three o'clock, hence the quarter turn back: -90 becomes -180 and gives
    // the point 12.00 46.00.
    const angle = ((degrees - 90) * Math.PI) / 180;
    return `${(center.x + radius * Math.cos(angle)).toFixed(2)} ${(center.y + radius * Math.sin(angle)).toFixed(2)}`;
  };
  return `M ${at(start)} A ${radius} ${radius} 0 ${end - start > 180 ? 1 : 0} 1 ${at(end)}`;
}

/** Without a level nothing is known of the farm yet, and nothing is said. */
export function RiskGauge({ score, nivel }: { score: number; nivel?: FarmRisk['nivel'] }) {
  const color = nivel && riskColors[nivel];
  // Maps 0 to 100 onto -90 to 90 degrees: 40 ends at -18, while 3 is raised to 6 and ends at
  // -79.2. Zero fills the whole half.
  const end = score === 0 ? 90 : -90 + (Math.max(score, leastScore) / 100) * 180;
  const stroke = { fill: 'none', strokeWidth: 9, strokeLinecap: 'round' } as const;
  return (
    <svg
      width="96"
      height="56"
      viewBox="0 0 96 56"
      role="img"
      aria-label={nivel ? `Risco ${score} de 100` : 'Risco ainda não verificado'}
    >
      <path d={arc(-90, 90)} stroke="rgba(255,255,255,0.12)" {...stroke} />
      {color && <path d={arc(-90, end)} stroke={color} {...stroke} />}
      <text
        x="48"
        y="41"
        textAnchor="middle"
        fontSize="21"
        fontWeight="800"
        fill={score === 0 ? '#fff' : color}
      >
        {nivel ? score : '?'}
      </text>
      <text x="48" y="53" textAnchor="middle" fontSize="7.5" letterSpacing="0.8" fill="#c3d3ea">
        RISCO / 100
      </text>
    </svg>
  );
}

import { arcPath } from '../../core/geometry/arcPath';
import type { FarmRisk } from '../check/farmRisk';

const riskColors: Record<FarmRisk['nivel'], string> = {
  tranquilo: 'var(--green)',
  atencao: 'var(--amber)',
  alto: 'var(--red)',
};

const radius = 36;
const center = { x: 48, y: 46 };
/** A small score still shows a short arc. */
const leastScore = 6;

/** The upper half of a circle, from its left end on. */
const drawTo = (endDeg: number) => arcPath(center.x, center.y, radius, -90, endDeg);

/** Without a level nothing is known of the farm yet, and nothing is said. */
export function RiskGauge({ score, nivel }: { score: number; nivel?: FarmRisk['nivel'] }) {
  const color = nivel && riskColors[nivel];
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
      <path d={drawTo(90)} stroke="rgba(255,255,255,0.12)" {...stroke} />
      {color && <path d={drawTo(end)} stroke={color} {...stroke} />}
      <text
        x={center.x}
        y="41"
        textAnchor="middle"
        fontSize="21"
        fontWeight="800"
        fill={score === 0 ? '#fff' : color}
      >
        {nivel ? score : '?'}
      </text>
      <text x={center.x} y="53" textAnchor="middle" fontSize="7.5" letterSpacing="0.8" fill="#c3d3ea">
        RISCO / 100
      </text>
    </svg>
  );
}

import type { CSSProperties, ReactNode } from 'react';
import { sidesOf } from '../../core/geometry/ring';
import motion from './motion.module.css';

export type Point = readonly [x: number, y: number];

export const integerFormatPtBr = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 0 });
export const twoDecimalFormatPtBr = new Intl.NumberFormat('pt-BR', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

/** The property that the scenes share, in metres: its sides add up to 214 m and enclose 2.547,38 m². */
export const propertyCorners: readonly Point[] = [
  [0, 41.42],
  [41.42, 0],
  [77.54, 5.68],
  [50.45, 46.68],
  [12.05, 65.52],
];

/** Brings corners in metres into the drawing. */
export function place(corners: readonly Point[], [x, y]: Point, unitsPerMetre: number): Point[] {
  return corners.map(([east, south]) => [x + east * unitsPerMetre, y + south * unitsPerMetre]);
}

/** An outline is drawn at this pace: from one corner to the next. */
export const sideSec = 0.22;

export function after(seconds: number): CSSProperties {
  return { animationDelay: `${seconds}s` };
}

/** The drawing area of every scene. */
export function Stage({ children }: { children: ReactNode }) {
  return (
    <svg viewBox="0 0 320 280" fill="none" strokeLinecap="round" strokeLinejoin="round">
      {children}
    </svg>
  );
}

/** Coordinates along a line from one point to another: x runs towards the second. */
function along([x1, y1]: Point, [x2, y2]: Point) {
  const angle = (Math.atan2(y2 - y1, x2 - x1) * 180) / Math.PI;
  return { length: Math.hypot(x2 - x1, y2 - y1), transform: `translate(${x1} ${y1}) rotate(${angle})` };
}

interface OutlineProps {
  corners: readonly Point[];
  color: string;
  /** When the first side begins; each next one begins as the last ends. */
  delay: number;
  width?: number;
}

/** A closed outline drawn side by side, as the survey went. */
export function Outline({ corners, color, delay, width = 3 }: OutlineProps) {
  return sidesOf(corners).map(([from, to], index) => {
    const { length, transform } = along(from, to);
    return (
      <g key={index} transform={transform} stroke={color} strokeWidth={width}>
        <path className={motion.draw} style={after(delay + index * sideSec)} d={`M0 0h${length}`} />
      </g>
    );
  });
}

/** A dashed line whose dashes march from one point to the other. */
export function MarchingLine({
  from,
  to,
  color,
  width = 3,
}: {
  from: Point;
  to: Point;
  color: string;
  width?: number;
}) {
  const { length, transform } = along(from, to);
  return (
    <g transform={transform}>
      <svg y={-width / 2} width={length} height={width}>
        <path
          className={motion.march}
          d={`M-32 ${width / 2}H${length}`}
          stroke={color}
          strokeWidth={width}
          strokeDasharray="9 7"
          strokeLinecap="butt"
        />
      </svg>
    </g>
  );
}

/** A surveyed vertex. */
export function Vertex({ at: [x, y], color, delay }: { at: Point; color: string; delay: number }) {
  return (
    <circle
      className={motion.pop}
      style={after(delay)}
      cx={x}
      cy={y}
      r="5"
      fill="#fff"
      stroke={color}
      strokeWidth="2.5"
    />
  );
}

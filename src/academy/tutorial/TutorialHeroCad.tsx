/*
 * Draws a CAD screen that builds itself up: grid, red property outline, cyan inner parallel,
 * yellow dash-dot line and a tool bar. The corners are turned from metres into drawing units once,
 * when the module loads. The component holds no state; animation delays set the order in time, and
 * the order of elements sets what lies on top.
 */
import { sidesOf } from '../../core/geometry/ring';
import {
  after,
  MarchingLine,
  Outline,
  type Point,
  place,
  propertyCorners,
  Stage,
  sideSec,
  Vertex,
} from './art';
import motion from './motion.module.css';

/**
 * Drawing units per metre. The property and its parallel must share this and the origin to stay in
 * register: their first sides lie on x + y = 41.42 and 48.49, and 7.07 / √2 is the 5 m between
 * them.
 */
const scale = 2.65;
const origin: Point = [58, 25];
const corners = place(propertyCorners, origin, scale);

/** The parallel five metres inside the property. */
const inner = place(
  [
    [6.08, 42.41],
    [43.16, 5.33],
    [69.08, 9.41],
    [47.03, 42.79],
    [14.3, 58.85],
  ],
  origin,
  scale,
);

/**
 * Paired by index with propertyCorners. Text runs rightwards from its x, so labels on the left
 * need the larger shifts.
 */
const labelOffsets: readonly Point[] = [
  [-32, 5],
  [-11, -9],
  [8, -7],
  [11, 17],
  [-33, 4],
];

/** Polygon, line, arc, circle, text. */
const tools = [
  'M-9 1L-2-9l11 3-3 13-11 1z',
  'M-9 8L9-8',
  'M-9 7A17 17 0 0 1 9-6',
  'M8 0A8 8 0 1 1-8 0 8 8 0 0 1 8 0',
  'M-8-4v-4H8v4M0-8V8M-4 8h8',
];

export function TutorialHeroCad() {
  // The third vertex pops at 0.3 + 2 * 0.22 = 0.74 s, its label at 0.84 s. The fifth side starts
  // at 1.18 s, so the parallel fades in at 1.4 s, one step later.
  return (
    <Stage>
      <defs>
        <pattern id="tutorial-grid" width="20" height="20" patternUnits="userSpaceOnUse">
          <path d="M20 0H0v20" stroke="#fff" strokeOpacity="0.11" />
        </pattern>
      </defs>
      <rect width="320" height="280" rx="22" fill="#000" />
      <rect width="320" height="280" rx="22" fill="url(#tutorial-grid)" stroke="#3b5378" strokeWidth="1.5" />
      <Outline corners={corners} color="#ff4545" delay={0.3} />
      <g className={motion.fadeUp} style={after(1.4)}>
        {sidesOf(inner).map(([from, to], index) => (
          <MarchingLine key={index} from={from} to={to} color="#22d3ee" width={2} />
        ))}
      </g>
      <path
        className={motion.fadeUp}
        style={after(1.7)}
        d="M103 46l47 158"
        stroke="#fde047"
        strokeWidth="2"
        strokeDasharray="10 5 2 5"
        strokeLinecap="butt"
      />
      {corners.map((corner, index) => (
        <g key={index}>
          <Vertex at={corner} color="#ff4545" delay={0.3 + index * sideSec} />
          <text
            className={motion.fadeUp}
            style={after(0.4 + index * sideSec)}
            x={corner[0]}
            y={corner[1]}
            dx={labelOffsets[index]?.[0]}
            dy={labelOffsets[index]?.[1]}
            fontSize="16"
            fontWeight="700"
            fill="#fff"
          >
            V{index + 1}
          </text>
        </g>
      ))}
      <g className={motion.rise} style={after(0.2)}>
        <rect x="42" y="220" width="236" height="50" rx="15" fill="#10243f" stroke="#3b5378" />
        <rect x="47" y="225" width="44" height="40" rx="11" fill="#2563eb" />
        {tools.map((tool, index) => (
          <path
            key={index}
            transform={`translate(${69 + index * 45.5} 245)`}
            d={tool}
            stroke="#fff"
            strokeWidth="2.2"
          />
        ))}
      </g>
    </Stage>
  );
}

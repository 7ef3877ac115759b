/*
 * Shows survey points as rows on a collector's screen, then an arrow, then the same points joined
 * as a filled outline. Both halves come from one list, so a changed coordinate moves the row's
 * figures and the corner together. The conversion to drawing units runs once, when the module
 * loads, and delays lead the eye from the list to the outline.
 */
import { after, integerFormatPtBr, MarchingLine, Outline, place, Stage, sideSec, Vertex } from './art';
import motion from './motion.module.css';

/**
 * Stands apart because the other points are measured from it. SVG's y grows downwards, so northing
 * is subtracted the other way round: P2, 68 m east and 19 m north, lands at 190 + 68 = 258 and 177
 * - 19 = 158.
 */
const first = { name: 'P1', e: 349_842, n: 7_762_451 };
/**
 * Names serve as React keys and must differ. The order is that of the outline, and the fourth row
 * at y 138 is the last that fits the screen, which ends at 150.
 */
const points = [
  first,
  { name: 'P2', e: 349_910, n: 7_762_470 },
  { name: 'P3', e: 349_955, n: 7_762_402 },
  { name: 'P4', e: 349_880, n: 7_762_360 },
];

/** One unit a metre, from the first point. */
const corners = place(
  points.map(({ e, n }) => [e - first.e, first.n - n]),
  [190, 177],
  1,
);

/** The list of a field collector turns into the outline that its points really form. */
export function TutorialHeroImport() {
  return (
    <Stage>
      <g className={motion.fadeUp}>
        <rect x="3" y="5" width="232" height="152" rx="20" fill="#1c3358" />
        <rect x="10" y="12" width="218" height="138" rx="13" fill="#071223" />
        <path d="M10 40V25a13 13 0 0 1 13-13h192a13 13 0 0 1 13 13v15z" fill="#123a63" />
        <text x="24" y="32" fontSize="15" fontWeight="700" fill="#e0f2fe" letterSpacing="0.6">
          LANDSTAR · LS8
        </text>
        <circle className={motion.glow} cx="212" cy="26" r="5" fill="#34d399" />
      </g>
      {points.map(({ name, e, n }, index) => (
        <g
          key={name}
          className={motion.fadeUp}
          style={after(0.3 + index * 0.18)}
          fontSize="16"
          fill="#dbeafe"
        >
          <g transform={`translate(0 ${63 + index * 25})`}>
            <text x="24" fontWeight="700" fill="#38bdf8">
              {name}
            </text>
            <text x="124" textAnchor="end">
              {integerFormatPtBr.format(e)}
            </text>
            <text x="216" textAnchor="end">
              {integerFormatPtBr.format(n)}
            </text>
          </g>
        </g>
      ))}
      <g className={motion.fadeUp} style={after(1)}>
        <MarchingLine from={[62, 166]} to={[62, 224]} color="#38bdf8" />
        <MarchingLine from={[62, 224]} to={[158, 224]} color="#38bdf8" />
        <path d="M152 215l12 9-12 9" stroke="#38bdf8" strokeWidth="3" />
      </g>
      <polygon
        className={motion.fadeUp}
        style={after(2)}
        points={corners.join(' ')}
        fill="#38bdf8"
        fillOpacity="0.22"
      />
      <Outline corners={corners} color="#38bdf8" delay={1.15} />
      {corners.map((corner, index) => (
        <Vertex key={index} at={corner} color="#0369a1" delay={1.1 + index * sideSec} />
      ))}
    </Stage>
  );
}

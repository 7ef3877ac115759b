/*
 * Draws lots and their labels for both the preview and the applied division. Hatch patterns are
 * defined first, one for each colour in use, and the shapes refer to them by an id built from kind
 * and colour. Labels come after all the shapes, so no neighbouring lot covers them. Shapes and
 * labels are memoised and get strings, numbers and booleans, which lets unchanged ones be skipped
 * while a cut is dragged. Each label carries the attribute by which a tap finds its lot.
 */
import { memo } from 'react';
import { placeOnBoard } from '../../../surface/board';
import type { Stage } from '../../../surface/surface';
import { dotsAt, pathThrough } from '../../../surface/svgPath';
import styles from './DivisionLayers.module.css';
import type { DrawnLot } from './drawnLots';
import { grabMarks } from './grabDivision';
import { type LotLabel, labelHeight, widthOfLabel } from './lotLabels';

type Kind = 'preview' | 'applied';

interface LotShapesProps {
  lots: readonly DrawnLot[];
  /** Those that have room: the others wait until the map is closer. */
  labels: readonly LotLabel[];
  /**
   * Keeps the pattern ids of the two layers apart and chooses the attribute that marks the labels.
   */
  kind: Kind;
  stage: Stage;
}

/** Shapes, then labels. */
export function LotShapes({ lots, labels, kind, stage }: LotShapesProps) {
  // A set, because lots may share a colour and an id should be defined once: five hatched lots in
  // two colours give two patterns.
  const hatched = new Set(lots.filter(({ fill }) => fill === 'hatch').map(({ color }) => color));
  return (
    <>
      <defs>
        {[...hatched].map((color) => (
          <Hatch key={color} id={hatchId(kind, color)} color={color} />
        ))}
      </defs>
      {lots.map(({ ring, color, fill, isSelected, isDashed }, i) => {
        // Fewer than three corners enclose nothing. The lot keeps its place in the list, so the
        // keys of the others do not shift.
        if (ring.length < 3) return null;
        const points = ring.map((position) => placeOnBoard(stage.board, position));
        return (
          <LotShape
            key={i}
            outline={pathThrough(points, true)}
            vertices={kind === 'applied' ? dotsAt(points) : undefined}
            {...{ kind, color, fill, isSelected, isDashed }}
          />
        );
      })}
      {labels.map(({ lot: { color, isSelected, title, detail }, index, at }) => (
        <LabelBox
          key={index}
          x={Math.round(at.x)}
          y={Math.round(at.y)}
          {...{ kind, index, color, isSelected, title, detail }}
        />
      ))}
    </>
  );
}

/**
 * Used both for the pattern and for the reference to it, so the two cannot differ. The leading #
 * is cut off, as it would disturb url(#…): a preview lot in #22c55e gets lot-preview-22c55e.
 */
const hatchId = (kind: Kind, color: string) => `lot-${kind}-${color.slice(1)}`;
const hatch = { spacingPx: 9, linePx: 2.4 };

function Hatch({ id, color }: { id: string; color: string }) {
  const { spacingPx, linePx } = hatch;
  return (
    <pattern
      id={id}
      width={spacingPx}
      height={spacingPx}
      patternUnits="userSpaceOnUse"
      patternTransform="rotate(45)"
    >
      <rect width={spacingPx} height={spacingPx} fill={color} opacity={0.14} />
      <rect width={linePx} height={spacingPx} fill={color} opacity={0.85} />
    </pattern>
  );
}

interface LotShapeProps extends Pick<DrawnLot, 'color' | 'fill' | 'isSelected' | 'isDashed'> {
  kind: Kind;
  /**
   * Path text instead of points: memo compares strings by value, while a new array of points would
   * look changed each time.
   */
  outline: string;
  vertices?: string;
}

const selectedColor = '#ffffff';
/**
 * A hatch stays at 1 because its pattern already has its own opacities, 0.14 for the ground and
 * 0.85 for the lines; a lower value would fade them twice.
 */
const fillOpacity: Record<DrawnLot['fill'], number> = { faint: 0.12, solid: 0.3, hatch: 1, outline: 0 };

/** Drawn anew only when it changed: a dragged cut moves two lots of many. */
const LotShape = memo(function LotShape(props: LotShapeProps) {
  const { kind, outline, vertices, color, fill, isSelected, isDashed } = props;
  return (
    <>
      <path
        d={outline}
        fill={fill === 'hatch' ? `url(#${hatchId(kind, color)})` : color}
        fillOpacity={fillOpacity[fill]}
        stroke={isSelected ? selectedColor : color}
        strokeWidth={isSelected ? 3 : 1.6}
        strokeDasharray={isDashed ? '6 4' : undefined}
        strokeLinejoin="round"
      />
      {vertices && (
        <>
          <path d={vertices} className={styles.vertices} stroke={color} strokeWidth={8} />
          <path d={vertices} className={styles.vertices} stroke="#ffffff" strokeWidth={5} />
        </>
      )}
    </>
  );
});

interface LabelBoxProps extends Pick<DrawnLot, 'color' | 'isSelected' | 'title' | 'detail'> {
  kind: Kind;
  /**
   * The lot's index in the list of lots, not the label's place among the labels, which leave some
   * lots out and put the selected one first.
   */
  index: number;
  x: number;
  y: number;
}

const LabelBox = memo(function LabelBox(props: LabelBoxProps) {
  const { kind, index, x, y, color, isSelected, title, detail } = props;
  // The same measure by which chooseLabels kept the labels apart; another width here could make
  // the boxes overlap.
  const width = widthOfLabel({ title, detail });
  return (
    <g transform={`translate(${x} ${y})`} className={styles.label} {...{ [grabMarks[kind]]: index }}>
      <rect
        x={-width / 2}
        y={-labelHeight / 2}
        width={width}
        height={labelHeight}
        rx={8}
        stroke={isSelected ? selectedColor : color}
      />
      <text y={-3} className={styles.title}>
        {title}
      </text>
      <text y={13} className={styles.detail} style={{ fill: color }}>
        {detail}
      </text>
    </g>
  );
});

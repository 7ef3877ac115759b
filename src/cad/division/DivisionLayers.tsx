/*
 * Draws the lots of a division as SVG over the map and finds out what a finger has touched in
 * them. Positions on the ground are turned into board pixels, then into path strings and labels;
 * preview and applied lots share the same drawing code. Cut handles and labels carry their index
 * in a data attribute, which grabDivision reads back to start a drag or a tap. The shapes, labels
 * and handles take plain strings, numbers and flags as props, which lets memo skip those that did
 * not change.
 */
import { memo, type ReactNode } from 'react';
import type { LatLon } from '../../core/records';
import type { Stage, Surface } from '../../surface/surface';
import type { Drag } from '../../surface/useGestures';
import { groundAt, type Pixel, placeOnBoard } from '../../surface/view';
import { frontEdgeOf } from './cutAzimuth';
import styles from './DivisionLayers.module.css';
import {
  chooseLabels,
  type DrawnLot,
  knobRadiusPx,
  labelHeight,
  listDrawnAppliedLots,
  listDrawnPreviewLots,
  placeHandles,
  widthOfLabel,
} from './lotLabels';
import type { Division } from './useDivision';

/**
 * The stage supplies the board on which positions are placed, and it also decides which labels
 * have room.
 */
interface DivisionLayerProps {
  division: Division;
  stage: Stage;
}

/** The lots as the open panel gives them, with the cuts to drag. */
export function DivisionPreviewLayer({ division, stage }: DivisionLayerProps) {
  // When a single applied lot is being divided, its neighbours are drawn faintly first and the lot
  // itself is skipped, since the preview takes its place.
  const { settings, outcome, ground, layer, ring } = division;
  if (!outcome) return null;
  const place = (position: LatLon) => placeOnBoard(stage.board, position);
  const { cuts } = outcome.preview;
  const road = frontEdgeOf(ring, settings);
  // Lines, handles and cuts share one order. A handle that found no place is skipped when drawing,
  // after its index was counted, so the index on a handle still names the right cut.
  const lines = cuts.map(({ a, b }) => [place(a), place(b)] as const);
  const drawn = listDrawnPreviewLots(division);
  // The handles are placed with the same label choice that Lots makes from these lots and this
  // stage, so they can take the labels on screen into account.
  const handles = placeHandles(lines, chooseLabels(drawn, stage));
  // One path holds all cuts, drawn twice: a glow below and the line on top.
  const cutPath = lines
    .map(([from, to]) => `M${from.x.toFixed(1)} ${from.y.toFixed(1)}L${to.x.toFixed(1)} ${to.y.toFixed(1)}`)
    .join('');
  return (
    <>
      {ground.kind === 'lot' &&
        layer?.parcels.map(
          ({ id, ring: other, color }, i) =>
            i !== ground.index && (
              <path
                key={id}
                d={toAreaPath(other.map(place))}
                className={styles.other}
                stroke={color}
                fill={color}
              />
            ),
        )}
      <Lots kind="preview" stage={stage} lots={drawn} />
      {road && <Road from={place(road.a)} to={place(road.b)} />}
      <path d={cutPath} className={styles.cutGlow} />
      <path d={cutPath} className={styles.cut} />
      {handles.map((at, i) => at && <CutHandle key={i} index={i} x={at.x} y={at.y} />)}
    </>
  );
}

/** The lots of the applied division. */
export function AppliedDivisionLayer({ division, stage }: DivisionLayerProps) {
  return division.layer && <Lots kind="applied" stage={stage} lots={listDrawnAppliedLots(division)} />;
}

/**
 * Fewer than three points enclose no area and give an empty path. Points (0,0), (10,0) and (10,5)
 * give "M0.0 0.0L10.0 0.0L10.0 5.0Z". Rounding to a tenth of a pixel also keeps the string equal
 * under tiny shifts, so the memoised shape need not be drawn again.
 */
const toAreaPath = (points: readonly Pixel[]) =>
  points.length < 3 ? '' : `M${points.map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`;

/** Shapes, then labels. A label that another one would cover waits until the map is closer. */
function Lots({
  lots,
  kind,
  stage,
}: {
  lots: readonly DrawnLot[];
  kind: 'preview' | 'applied';
  stage: Stage;
}) {
  // One pattern for each colour in use, not for each lot: two hatched lots of the same colour
  // would otherwise define the same id twice.
  const hatches = new Set(lots.filter(({ fill }) => fill === 'hatch').map(({ color }) => color));
  // A lot with too few points gives null but still holds its place, so the keys of the lots after
  // it do not shift.
  const shapes: ReactNode[] = lots.map((lot, i) => {
    const points = lot.ring.map((position) => placeOnBoard(stage.board, position));
    if (points.length < 3) return null;
    const { color, fill, isSelected, isDashed = false, hasVertices = false } = lot;
    return (
      <LotShape
        key={i}
        path={toAreaPath(points)}
        {...{ color, fill, isSelected, isDashed, hasVertices, kind }}
      />
    );
  });
  return (
    <>
      <defs>
        {[...hatches].map((color) => (
          <pattern
            key={color}
            id={hatchId(kind, color)}
            width={9}
            height={9}
            patternUnits="userSpaceOnUse"
            patternTransform="rotate(45)"
          >
            <rect width={9} height={9} fill={color} opacity={0.14} />
            <rect width={2.4} height={9} fill={color} opacity={0.85} />
          </pattern>
        ))}
      </defs>
      {shapes}
      {chooseLabels(lots, stage).map(({ lot, index, at }) => (
        <LotLabel
          key={index}
          kind={kind}
          index={index}
          x={Math.round(at.x)}
          y={Math.round(at.y)}
          color={lot.color}
          isSelected={lot.isSelected}
          title={lot.title}
          detail={lot.detail}
        />
      ))}
    </>
  );
}

/**
 * The leading # of the colour is dropped, as it would upset the url(#…) reference: "#ff8800" in
 * the preview becomes "lot-preview-ff8800". The kind keeps the patterns of the two layers apart.
 * Definition and use both have to go through here.
 */
const hatchId = (kind: string, color: string) => `lot-${kind}-${color.slice(1)}`;

/**
 * Strings and flags only, never the lot object or its points: memo compares props by identity, and
 * the points are built anew at each render.
 */
interface LotShapeProps extends Pick<DrawnLot, 'color' | 'fill' | 'isSelected'> {
  kind: string;
  path: string;
  isDashed: boolean;
  hasVertices: boolean;
}

/**
 * The hatch is at 1 because its pattern brings its own opacities. Outline and none leave just the
 * border.
 */
const fillOpacity = { faint: 0.12, solid: 0.3, hatch: 1, outline: 0, none: 0 };

/** Drawn anew only when it changed: a dragged cut moves two lots of many. */
const LotShape = memo(function LotShape({
  kind,
  path,
  color,
  fill,
  isSelected,
  isDashed,
  hasVertices,
}: LotShapeProps) {
  return (
    <>
      <path
        d={path}
        fill={fill === 'hatch' ? `url(#${hatchId(kind, color)})` : color}
        fillOpacity={fillOpacity[fill]}
        stroke={isSelected ? '#ffffff' : color}
        strokeWidth={isSelected ? 3 : 1.6}
        strokeDasharray={isDashed ? '6 4' : undefined}
        strokeLinejoin="round"
      />
      {hasVertices && (
        <>
          <path d={toDots(path)} className={styles.vertices} stroke={color} strokeWidth={8} />
          <path d={toDots(path)} className={styles.vertices} stroke="#ffffff" strokeWidth={5} />
        </>
      )}
    </>
  );
});

/** A line without length at each vertex: with round ends it is a dot. */
const toDots = (path: string) => path.replace('Z', '').replace(/[ML]([^L]+)/g, 'M$1h0');

/**
 * x and y are the middle of the label, already rounded to whole pixels by Lots, so a shift below
 * that does not redraw it.
 */
interface LotLabelProps {
  kind: 'preview' | 'applied';
  index: number;
  x: number;
  y: number;
  color: string;
  isSelected: boolean;
  title: string;
  detail: string;
}

/**
 * The group is moved to the middle and the box drawn from minus half its size. The index goes into
 * the attribute that belongs to the kind; without it a tap on the label would not be recognised.
 */
const LotLabel = memo(function LotLabel({
  kind,
  index,
  x,
  y,
  color,
  isSelected,
  title,
  detail,
}: LotLabelProps) {
  const width = widthOfLabel({ title, detail });
  return (
    <g transform={`translate(${x} ${y})`} className={styles.label} {...{ [labelMarks[kind]]: index }}>
      <rect
        x={-width / 2}
        y={-labelHeight / 2}
        width={width}
        height={labelHeight}
        rx={8}
        stroke={isSelected ? '#ffffff' : color}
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

/**
 * The outer circle of radius 22 is there for the finger, not the eye. It is filled with
 * transparent rather than none, because an SVG shape without fill takes no touches inside it by
 * default.
 */
const CutHandle = memo(function CutHandle({ index, x, y }: Pixel & { index: number }) {
  const middle = { cx: x, cy: y };
  return (
    <g className={styles.handle} data-cut-handle={index}>
      <circle {...middle} r={22} fill="transparent" />
      <circle {...middle} r={knobRadiusPx} className={styles.knob} />
      <circle {...middle} r={4} fill="#ffffff" />
    </g>
  );
});

/**
 * The sign sits halfway along the side: from (10,20) to (50,40) it stands at (30,30). Its box of
 * 38 by 20 starts at -19, -10 to be centred there.
 */
function Road({ from, to }: { from: Pixel; to: Pixel }) {
  const way = `M${from.x} ${from.y}L${to.x} ${to.y}`;
  return (
    <>
      <path d={way} className={styles.road} />
      <path d={way} className={styles.roadDots} />
      <g transform={`translate(${(from.x + to.x) / 2} ${(from.y + to.y) / 2})`} className={styles.roadSign}>
        <rect x={-19} y={-10} width={38} height={20} rx={5} />
        <text y={5}>VIA</text>
      </g>
    </>
  );
}

/**
 * Written by LotLabel and read by grabDivision; sharing the names here keeps the two in step.
 */
const labelMarks = { preview: 'data-parcel-label', applied: 'data-layer-parcel' } as const;

/** What a finger takes hold of: a cut, or the label of a lot. */
export function grabDivision(division: Division, surface: Surface, target: Element): Drag | undefined {
  // The touch usually lands on a circle or text inside the marked group, so the search climbs to
  // the nearest ancestor with the mark. Index 0 is not lost, as it is still the text "0" when
  // tested.
  const indexOf = (mark: string) => {
    const text = target.closest(`[${mark}]`)?.getAttribute(mark);
    return text ? Number(text) : undefined;
  };
  // Results are compared with undefined because 0 is a valid index. The cut is looked for first,
  // then preview labels, then applied ones; a touch on none of them returns undefined.
  const cut = indexOf('data-cut-handle');
  if (cut !== undefined) {
    // The cut is grabbed once, at the start, and each move then feeds the returned function. The
    // view is asked for anew at every move, so the finger's pixel is turned into ground with the
    // current view.
    const moveTo = division.grabCut(cut);
    return { move: ({ x, y }) => moveTo(groundAt(surface.latest(), x, y)) };
  }
  const picked = indexOf(labelMarks.preview);
  if (picked !== undefined) return { tap: () => division.pickLot(picked) };
  const applied = indexOf(labelMarks.applied);
  return applied === undefined ? undefined : { tap: () => division.selectLot(applied) };
}

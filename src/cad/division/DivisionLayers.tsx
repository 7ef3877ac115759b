import { memo, type ReactNode } from 'react';
import { formatHectares } from '../../core/format';
import { isPointInRing } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { Stage, Surface } from '../../surface/surface';
import type { Drag } from '../../surface/useGestures';
import { type BoardArea, groundAt, type Pixel, placeOnBoard } from '../../surface/view';
import styles from './DivisionLayers.module.css';
import type { LotFillStyle } from './divisionStore';
import { formatSecondArea, formatUnitArea } from './divisionUnits';
import { lotName, remainderColor } from './lots';
import { frontEdgeOf } from './recomputeDivision';
import type { Division } from './useDivision';

interface DivisionLayerProps {
  division: Division;
  stage: Stage;
}

interface DrawnLot {
  color: string;
  fill: 'none' | 'faint' | LotFillStyle;
  isSelected: boolean;
  isDashed?: boolean;
  hasVertices?: boolean;
  ring: readonly LatLon[];
  title: string;
  detail: string;
  /** Used where the whole labels would overlap. */
  shortDetail?: string;
}

const listDrawnPreviewLots = ({ lots, settings, pickedLot }: Division) =>
  lots.map(
    (lot, i): DrawnLot => ({
      ring: lot.ring,
      color: lot.color,
      fill: settings.fillStyle,
      isSelected: i === pickedLot,
      title: lot.name,
      detail: `${formatUnitArea(lot.areaM2, settings)} · ${formatSecondArea(lot.areaM2, settings)}`,
      shortDetail: formatUnitArea(lot.areaM2, settings),
    }),
  );

const listDrawnAppliedLots = ({ layer, selectedLot }: Division) =>
  (layer?.parcels ?? []).map(
    (lot, i): DrawnLot => ({
      ring: lot.ring,
      color: lot.remanescente ? remainderColor : lot.color,
      fill: lot.remanescente ? 'faint' : layer!.params.fillStyle,
      isSelected: i === selectedLot,
      isDashed: lot.remanescente,
      hasVertices: true,
      title: lotName(lot),
      detail: formatHectares(lot.areaM2),
    }),
  );

/** Where the labels of the lots stand, so that others can be placed beside them. */
export function findLotLabels(division: Division, stage: Stage): BoardArea[] {
  const lots = division.isOpen ? listDrawnPreviewLots(division) : listDrawnAppliedLots(division);
  return chooseLabels(lots, stage).map(({ lot, at }) => ({
    left: at.x - widthOfLabel(lot) / 2,
    right: at.x + widthOfLabel(lot) / 2,
    top: at.y - labelHeight / 2,
    bottom: at.y + labelHeight / 2,
  }));
}

/** The lots as the open panel gives them, with the cuts to drag. */
export function DivisionPreviewLayer({ division, stage }: DivisionLayerProps) {
  const { settings, outcome, source, layer, ring } = division;
  if (!outcome) return null;
  const place = (position: LatLon) => placeOnBoard(stage.board, position);
  const { cuts } = outcome.preview;
  const road = frontEdgeOf(ring, settings);
  const lines = cuts.map(({ a, b }) => [place(a), place(b)] as const);
  const drawn = listDrawnPreviewLots(division);
  const handles = placeHandles(lines, chooseLabels(drawn, stage));
  const cutPath = lines
    .map(([from, to]) => `M${from.x.toFixed(1)} ${from.y.toFixed(1)}L${to.x.toFixed(1)} ${to.y.toFixed(1)}`)
    .join('');
  return (
    <>
      {source?.lotIndex !== undefined &&
        layer?.parcels.map(
          ({ id, ring: other, color }, i) =>
            i !== source.lotIndex && (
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

const toAreaPath = (points: readonly Pixel[]) =>
  points.length < 3 ? '' : `M${points.map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`;

function meanOf(points: readonly Pixel[]): Pixel {
  const sum = points.reduce((total, { x, y }) => ({ x: total.x + x, y: total.y + y }), { x: 0, y: 0 });
  return { x: sum.x / points.length, y: sum.y / points.length };
}

const labelHeight = 40;
const widthOfLabel = ({ title, detail }: Pick<DrawnLot, 'title' | 'detail'>) =>
  Math.round(Math.max(7.6 * title.length, 6.5 * detail.length) + 14);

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
  const hatches = new Set(lots.filter(({ fill }) => fill === 'hatch').map(({ color }) => color));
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

const hatchId = (kind: string, color: string) => `lot-${kind}-${color.slice(1)}`;

interface Label {
  lot: DrawnLot;
  index: number;
  at: Pixel;
}

/** Labels in the middles of the lots, or short ones near there where not all have room. */
function chooseLabels(lots: readonly DrawnLot[], stage: Stage): Label[] {
  const full = chooseFreeLabels(lots, stage, labelShifts.slice(0, 1));
  if (full.length === lots.length) return full;
  const short = lots.map(({ shortDetail, ...lot }) => ({ ...lot, detail: shortDetail ?? lot.detail }));
  return chooseFreeLabels(short, stage, labelShifts);
}

type Shift = readonly [across: number, down: number];

/** From the middle of a lot, in widths and heights of its label: narrow strips have room above each other. */
const labelShifts: readonly Shift[] = [
  [0, 0],
  [0, -1],
  [0, 1],
  [-1, 0],
  [1, 0],
  [0, -2],
  [0, 2],
];

/** The names of lots in view that leave each other free; the selected lot's always. */
function chooseFreeLabels(
  lots: readonly DrawnLot[],
  { area, board }: Stage,
  shifts: readonly Shift[],
): Label[] {
  const shown: Label[] = [];
  const isInArea = ({ x, y }: Pixel) => x > area.left && x < area.right && y > area.top && y < area.bottom;
  const isFree = ({ x, y }: Pixel, width: number) =>
    shown.every(
      ({ at, lot }) =>
        2 * Math.abs(x - at.x) >= width + widthOfLabel(lot) || Math.abs(y - at.y) >= labelHeight,
    );
  const ordered = [...lots.entries()].sort(([, a], [, b]) => Number(b.isSelected) - Number(a.isSelected));
  for (const [index, lot] of ordered) {
    if (lot.ring.length < 3) continue;
    const points = lot.ring.map((position) => placeOnBoard(board, position));
    const middle = meanOf(points);
    const width = widthOfLabel(lot);
    const at = shifts
      .map(([across, down]) => ({ x: middle.x + across * width, y: middle.y + down * labelHeight }))
      .find(
        (place, i) => isInArea(place) && isFree(place, width) && (i === 0 || isPointInRing(place, points)),
      );
    if (at) shown.push({ lot, index, at });
  }
  return shown;
}

interface LotShapeProps extends Pick<DrawnLot, 'color' | 'fill' | 'isSelected'> {
  kind: string;
  path: string;
  isDashed: boolean;
  hasVertices: boolean;
}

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

const handlePlaces = [0.5, 0.2, 0.8, 0.35, 0.65, 0.05, 0.95];
const handleSpacePx = 30;
const knobRadiusPx = 14;

/**
 * Places the handle of each cut clear of the other handles and of the labels, in the cut's middle if possible. Among
 * many cuts some have none.
 */
function placeHandles(
  cuts: readonly (readonly [from: Pixel, to: Pixel])[],
  labels: readonly Label[],
): (Pixel | undefined)[] {
  const taken: Pixel[] = [];
  const isBesideLabels = ({ x, y }: Pixel) =>
    labels.every(
      ({ lot, at }) =>
        Math.abs(x - at.x) > widthOfLabel(lot) / 2 + knobRadiusPx ||
        Math.abs(y - at.y) > labelHeight / 2 + knobRadiusPx,
    );
  return cuts.map(([from, to]) => {
    const places = handlePlaces
      .map((share) => ({ x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) }))
      .filter(({ x, y }) => taken.every((other) => Math.hypot(x - other.x, y - other.y) >= handleSpacePx));
    const free = places.find(isBesideLabels) ?? places[0];
    if (free) taken.push(free);
    return free;
  });
}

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

const labelMarks = { preview: 'data-parcel-label', applied: 'data-layer-parcel' } as const;

/** What a finger takes hold of: a cut, or the label of a lot. */
export function grabDivision(division: Division, surface: Surface, target: Element): Drag | undefined {
  const indexOf = (mark: string) => {
    const text = target.closest(`[${mark}]`)?.getAttribute(mark);
    return text ? Number(text) : undefined;
  };
  const cut = indexOf('data-cut-handle');
  if (cut !== undefined) {
    const moveTo = division.grabCut(cut);
    return { move: ({ x, y }) => moveTo(groundAt(surface.latest(), x, y)) };
  }
  const picked = indexOf(labelMarks.preview);
  if (picked !== undefined) return { tap: () => division.pickLot(picked) };
  const applied = indexOf(labelMarks.applied);
  return applied === undefined ? undefined : { tap: () => division.selectLot(applied) };
}

import { memo } from 'react';
import { boxOfPlaces } from '../../core/earth/lonLatBox';
import { sidesOf } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import { type Board, boxOnBoard, overlaps, placeOnBoard } from '../../surface/board';
import type { Stage } from '../../surface/surface';
import { pathThrough } from '../../surface/svgPath';
import type { Pixel } from '../../surface/view';
import styles from '../fieldLayers.module.css';
import { useFieldState } from '../fieldState';

/**
 * The walked way with its direction. While a recording runs only its newest piece is drawn anew, and of a long day
 * only what lies near the view is drawn at all.
 */
export function TrackLayer({ stage }: { stage: Stage }) {
  const { board } = stage;
  const { points, pieces } = useFieldState((field) => field.track);
  // Until there is a line, the only position is where it may begin.
  const start = (pieces.find((piece) => piece.length > 1) ?? points)[0];
  return (
    <>
      {pieces.map((piece, index) => (
        <TrackPiece key={index} piece={piece} stage={stage} />
      ))}
      {start && <TrackStart place={start} board={board} />}
      <WayToPosition from={points.at(-1)} board={board} />
    </>
  );
}

const leastStepPx = 1;
const arrowEveryPx = 75;

const TrackPiece = memo(({ piece, stage: { board, area } }: { piece: readonly LatLon[]; stage: Stage }) =>
  overlaps(area, boxOnBoard(board, boxOfPlaces(piece))) ? <PieceLine piece={piece} board={board} /> : null,
);

const PieceLine = memo(({ piece, board }: { piece: readonly LatLon[]; board: Board }) => {
  const { line, arrows } = drawPiece(piece, board);
  if (!line) return null;
  return (
    <>
      <path d={line} className={styles.trackGlow} />
      <path d={line} className={styles.track} />
      <path d={arrows} className={styles.trackArrows} />
    </>
  );
});

function drawPiece(piece: readonly LatLon[], board: Board): { line: string; arrows: string } {
  const places = listDrawnPlaces(piece.map((point) => placeOnBoard(board, point)));
  return {
    line: places.length > 1 ? pathThrough(places) : '',
    arrows: listArrowSteps(places).map(drawArrow).join(''),
  };
}

/** Places that fall on one pixel are drawn once: a long day seen from afar stays light. The last one always is. */
function listDrawnPlaces(places: readonly Pixel[]): Pixel[] {
  const drawn: Pixel[] = [];
  for (const [index, place] of places.entries()) {
    const last = drawn.at(-1);
    const isFar = !last || distanceBetween(place, last) >= leastStepPx;
    if (isFar || index === places.length - 1) drawn.push(place);
  }
  return drawn;
}

type Step = readonly [from: Pixel, to: Pixel];

/** The steps that get an arrow: one after each stretch of `arrowEveryPx`. */
function listArrowSteps(places: readonly Pixel[]): Step[] {
  const steps: Step[] = [];
  let sinceArrowPx = 0;
  for (const [from, to] of sidesOf(places).slice(0, -1)) {
    sinceArrowPx += distanceBetween(to, from);
    if (sinceArrowPx < arrowEveryPx) continue;
    steps.push([from, to]);
    sinceArrowPx = 0;
  }
  return steps;
}

const arrow = { reachPx: 6, cornersRad: [0, 2.5, -2.5] };

/** A small head in the middle of the step, turned to where it leads. */
function drawArrow([from, to]: Step): string {
  const angle = Math.atan2(to.y - from.y, to.x - from.x);
  const corners = arrow.cornersRad.map((turn) => ({
    x: (from.x + to.x) / 2 + arrow.reachPx * Math.cos(angle + turn),
    y: (from.y + to.y) / 2 + arrow.reachPx * Math.sin(angle + turn),
  }));
  return pathThrough(corners, true);
}

function TrackStart({ place, board }: { place: LatLon; board: Board }) {
  const { x, y } = placeOnBoard(board, place);
  return <circle cx={x} cy={y} r="5" className={styles.trackStart} />;
}

function WayToPosition({ from, board }: { from: LatLon | undefined; board: Board }) {
  const position = useFieldState((field) => (field.isRecording ? field.position : undefined));
  if (!from || !position) return null;
  const start = placeOnBoard(board, from);
  const end = placeOnBoard(board, position);
  return <line x1={start.x} y1={start.y} x2={end.x} y2={end.y} className={styles.track} />;
}

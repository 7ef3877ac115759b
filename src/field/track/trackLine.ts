import type { TrackChange } from './pointKeeper';
import type { TrackPoint } from './track';
import { computeStepM, findWalkedMs, startsSegment } from './trackSegments';

/** The recorded points with what is read at every draw, so that one more point costs the same on a long day. */
export interface TrackLine {
  points: readonly TrackPoint[];
  lengthM: number;
  /** On the way, without the night between two days. */
  walkedMs: number;
  /**
   * The line in short pieces; one that goes on from the last begins with its end point. Only the newest changes
   * while a recording runs.
   */
  pieces: readonly (readonly TrackPoint[])[];
}

export const emptyTrackLine: TrackLine = { points: [], lengthM: 0, walkedMs: 0, pieces: [] };

/** A new point paints the ground under its whole piece anew, so a piece is short. */
const pointsPerPiece = 256;

export function buildTrackLine(points: readonly TrackPoint[]): TrackLine {
  const pieces: TrackPoint[][] = [];
  let lengthM = 0;
  let walkedMs = 0;
  points.forEach((point, index) => {
    lengthM += computeStepM(points[index - 1], point);
    walkedMs += findWalkedMs(points[index - 1], point);
    const piece = nextPiece(pieces.at(-1), point);
    if (piece) pieces.push(piece);
    else pieces.at(-1)!.push(point);
  });
  return { points, lengthM, walkedMs, pieces };
}

export function changeTrackLine(line: TrackLine, { keptCount, point }: TrackChange): TrackLine {
  let kept = line;
  while (kept.points.length > keptCount) kept = dropLastPoint(kept);
  return point ? extendTrackLine(kept, point) : kept;
}

export function extendTrackLine(
  { points, lengthM, walkedMs, pieces }: TrackLine,
  point: TrackPoint,
): TrackLine {
  const previous = points.at(-1);
  const last = pieces.at(-1);
  const piece = nextPiece(last, point);
  return {
    points: [...points, point],
    lengthM: lengthM + computeStepM(previous, point),
    walkedMs: walkedMs + findWalkedMs(previous, point),
    pieces: piece ? [...pieces, piece] : [...pieces.slice(0, -1), [...(last ?? []), point]],
  };
}

function dropLastPoint({ points, lengthM, walkedMs, pieces }: TrackLine): TrackLine {
  const [previous, dropped] = [points.at(-2), points.at(-1)!];
  const last = pieces.at(-1)!;
  // A piece that goes on from the one before begins with that one's end, and is over when only that is left.
  const isOver = last.length === 1 || (last.length === 2 && pieces.at(-2)?.at(-1) === last[0]);
  return {
    points: points.slice(0, -1),
    lengthM: lengthM - computeStepM(previous, dropped),
    walkedMs: walkedMs - findWalkedMs(previous, dropped),
    pieces: isOver ? pieces.slice(0, -1) : [...pieces.slice(0, -1), last.slice(0, -1)],
  };
}

/** The piece that the point begins, or undefined when it belongs to the last one. */
function nextPiece(last: readonly TrackPoint[] | undefined, point: TrackPoint): TrackPoint[] | undefined {
  const previous = last?.at(-1);
  if (!last || !previous || startsSegment(previous, point)) return [point];
  return last.length < pointsPerPiece ? undefined : [previous, point];
}

import { computeStepM, startsSegment, type TrackPoint } from './track';

/** The recorded points with what is read at every draw, so that one more point costs the same on a long day. */
export interface TrackLine {
  points: readonly TrackPoint[];
  lengthM: number;
  /**
   * The line in short pieces; one that goes on from the last begins with its end point. Only the newest changes
   * while a recording runs.
   */
  pieces: readonly (readonly TrackPoint[])[];
}

export const emptyTrackLine: TrackLine = { points: [], lengthM: 0, pieces: [] };

/** A new point paints the ground under its whole piece anew, so a piece is short. */
const pointsPerPiece = 256;

export function buildTrackLine(points: readonly TrackPoint[]): TrackLine {
  const pieces: TrackPoint[][] = [];
  let lengthM = 0;
  points.forEach((point, index) => {
    const previous = points[index - 1];
    if (previous) lengthM += computeStepM(previous, point);
    const piece = nextPiece(pieces.at(-1), point);
    if (piece) pieces.push(piece);
    else pieces.at(-1)!.push(point);
  });
  return { points, lengthM, pieces };
}

export function extendTrackLine({ points, lengthM, pieces }: TrackLine, point: TrackPoint): TrackLine {
  const previous = points.at(-1);
  const last = pieces.at(-1);
  const piece = nextPiece(last, point);
  return {
    points: [...points, point],
    lengthM: lengthM + (previous ? computeStepM(previous, point) : 0),
    pieces: piece ? [...pieces, piece] : [...pieces.slice(0, -1), [...last!, point]],
  };
}

/** The piece that the point begins, or undefined when it belongs to the last one. */
function nextPiece(last: readonly TrackPoint[] | undefined, point: TrackPoint): TrackPoint[] | undefined {
  const previous = last?.at(-1);
  if (!previous || startsSegment(previous, point)) return [point];
  return last!.length < pointsPerPiece ? undefined : [previous, point];
}

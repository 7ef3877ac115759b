import { lowerBound } from '../lowerBound';
import { findBox, type PlaneBox } from './ring';
import type { Piece } from './trapezoids';

/** Pieces sorted so that those near a place are found without looking at all of them. */
export interface PieceIndex {
  /** By their lowest y. */
  pieces: Piece[];
  boxes: PlaneBox[];
  /** Where each stood in the list that it comes from. */
  places: number[];
  /** The highest y up to each piece. */
  yMaxRunning: number[];
}

export function indexPieces(pieces: readonly Piece[]): PieceIndex {
  const sorted = pieces
    .map((piece, place) => ({ piece, place, box: findBox(piece) }))
    .sort((a, b) => a.box.minY - b.box.minY);
  let highest = -Infinity;
  return {
    pieces: sorted.map(({ piece }) => piece),
    boxes: sorted.map(({ box }) => box),
    places: sorted.map(({ place }) => place),
    yMaxRunning: sorted.map(({ box }) => {
      highest = Math.max(highest, box.maxY);
      return highest;
    }),
  };
}

/** The pieces, of those before a place, whose boxes overlap a piece's own by more than a touch. */
export function listMeeting(
  { pieces, boxes, places, yMaxRunning }: PieceIndex,
  piece: Piece,
  before = Infinity,
): Piece[] {
  const { minX, maxX, minY, maxY } = findBox(piece);
  const meeting: Piece[] = [];
  for (let i = lowerBound(yMaxRunning, minY); i < pieces.length; i++) {
    const box = boxes[i]!;
    if (box.minY >= maxY) break;
    if (places[i]! < before && box.maxY > minY && box.minX < maxX && box.maxX > minX)
      meeting.push(pieces[i]!);
  }
  return meeting;
}

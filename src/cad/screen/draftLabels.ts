import { meanPoint } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import type { Pixel } from '../../surface/view';

interface DraftSide {
  from: Pixel;
  to: Pixel;
  text: string;
}

interface DraftLabel extends Pixel {
  /** Of the side. */
  index: number;
  text: string;
  anchor: 'start' | 'middle' | 'end';
}

const letterPx = 7;
const lineHeightPx = 14;
const besidePx = 9;
const abovePx = 6;
const belowPx = 16;

/**
 * Where the lengths and azimuths of the sides that are being drawn stand: outside of the figure. Of two that would lie
 * one over the other the side that was drawn later keeps its own; the one that closes the figure comes last.
 */
export function placeDraftLabels(sides: readonly DraftSide[], isClosed: boolean): DraftLabel[] {
  const corners = [
    ...sides.map(({ from }) => from),
    ...(isClosed ? [] : sides.slice(-1).map(({ to }) => to)),
  ];
  const figure = meanPoint(corners);
  const latestFirst = sides.map((side, index) => ({ side, index })).reverse();
  if (isClosed) latestFirst.push(...latestFirst.splice(0, 1));
  const taken: { left: number; right: number; y: number }[] = [];
  return latestFirst.flatMap(({ side, index }) => {
    const label = placeLabel(index, side, figure);
    const width = side.text.length * letterPx;
    const left = label.x - { start: 0, middle: width / 2, end: width }[label.anchor];
    const isFree = taken.every(
      (other) =>
        left + width < other.left || left > other.right || Math.abs(label.y - other.y) >= lineHeightPx,
    );
    if (!isFree) return [];
    taken.push({ left, right: left + width, y: label.y });
    return label;
  });
}

/** A side that runs flatter has its label above or below it. */
const flatShare = 0.4;

function placeLabel(index: number, side: DraftSide, figure: Pixel): DraftLabel {
  const { from, to, text } = side;
  const [x, y] = [(from.x + to.x) / 2, (from.y + to.y) / 2];
  const outward = findOutward(side, figure);
  if (Math.abs(outward.x) < flatShare) {
    return { index, text, x, y: outward.y > 0 ? y + belowPx : y - abovePx, anchor: 'middle' };
  }
  const isLeft = outward.x < 0;
  return {
    index,
    text,
    x: isLeft ? x - besidePx : x + besidePx,
    y: y + lineHeightPx / 3 + outward.y * besidePx,
    anchor: isLeft ? 'end' : 'start',
  };
}

/** The direction away from the figure, across a side. */
function findOutward({ from, to }: DraftSide, figure: Pixel): Pixel {
  const length = distanceBetween(to, from) || 1;
  const across = { x: (to.y - from.y) / length, y: (from.x - to.x) / length };
  const away = across.x * ((from.x + to.x) / 2 - figure.x) + across.y * ((from.y + to.y) / 2 - figure.y);
  // A lone line has its label above it.
  const isTurned = Math.abs(away) < 1 ? across.y > 0 : away < 0;
  return isTurned ? { x: -across.x, y: -across.y } : across;
}

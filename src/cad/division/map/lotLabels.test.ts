/*
 * Checks where lot labels and cut handles end up, in pixels of a view 400 wide and 800 high. Lots
 * are described by view pixels, turned into ground positions, and the chosen places are brought
 * back to view pixels for comparison. The cases cover full and shortened labels, odd outlines,
 * lots out of view, the precedence of the selected lot, and handles that make way for labels and
 * each other.
 */
import { expect, test } from 'vitest';
import { boardFor, placeOnBoard, shownArea } from '../../../surface/board';
import { groundAt, type Pixel } from '../../../surface/view';
import type { DrawnLot } from './drawnLots';
import { chooseLabels, placeHandles, widthOfLabel } from './lotLabels';

const view = { lat: -15, lon: -50, zoom: 16, width: 400, height: 800 };
const board = boardFor(view);
const stage = { board, area: shownArea(board, view) };
/**
 * Where the view's top left corner lies on the board; inView subtracts it to get from board pixels
 * back to view pixels.
 */
const origin = placeOnBoard(board, groundAt(view, 0, 0));

/** A lot that stands between these pixels of the view. */
function lotIn(
  left: number,
  top: number,
  right: number,
  bottom: number,
  more: Partial<DrawnLot> = {},
): DrawnLot {
  const corners = [
    [left, top],
    [right, top],
    [right, bottom],
    [left, bottom],
  ] as const;
  return {
    ring: corners.map(([x, y]) => groundAt(view, x, y)),
    color: '#22c55e',
    fill: 'hatch',
    isSelected: false,
    isDashed: false,
    title: 'Lote 1',
    detail: '2,00 alq · 9,68 ha',
    shortDetail: '2,00 alq',
    ...more,
  };
}

/**
 * Rounded, because the way over ground positions and back leaves small fractions.
 */
const inView = ({ x, y }: Pixel) => [Math.round(x - origin.x), Math.round(y - origin.y)];
const labelsOf = (...lots: DrawnLot[]) =>
  chooseLabels(lots, stage).map(({ lot, index, at }) => [index, lot.detail, ...inView(at)]);

test('labels stand whole in the middles of their lots where all have room', () => {
  expect(labelsOf(lotIn(0, 100, 200, 300), lotIn(200, 100, 400, 300))).toEqual([
    [0, '2,00 alq · 9,68 ha', 100, 200],
    [1, '2,00 alq · 9,68 ha', 300, 200],
  ]);
});

test('the label of a lot round a bay stands on the lot, and not on what lies in the bay', () => {
  // The mean of these corners is (187.5, 262.5), which lies in the bay between x 50 and 300. The
  // label is expected in the right arm, 100 px wide against 50 on the left.
  const corners = [
    [0, 100],
    [400, 100],
    [400, 400],
    [300, 400],
    [300, 150],
    [50, 150],
    [50, 400],
    [0, 400],
  ];
  const ring = corners.map(([x, y]) => groundAt(view, x!, y!));
  expect(labelsOf(lotIn(0, 0, 1, 1, { ring }))).toEqual([[0, '2,00 alq · 9,68 ha', 350, 223]]);
});

test('the label of a lot with many vertices along its river stands in the middle of the lot', () => {
  // 41 points on the lower side would pull a mean of the corners down to about y 481, while the
  // middle of the lot is at 300.
  const bank = Array.from({ length: 41 }, (_, i) => groundAt(view, 10 * i, 500));
  const ring = [groundAt(view, 400, 100), groundAt(view, 0, 100), ...bank];
  expect(labelsOf(lotIn(0, 0, 1, 1, { ring }))).toEqual([[0, '2,00 alq · 9,68 ha', 200, 300]]);
});

test('a lot out of view takes nothing from the labels of the others', () => {
  expect(labelsOf(lotIn(0, 100, 200, 300), lotIn(2000, 100, 2200, 300))).toEqual([
    [0, '2,00 alq · 9,68 ha', 100, 200],
  ]);
});

test('labels of narrow strips are short, and stand above each other', () => {
  // The middles are 50 px apart. Whole labels are 131 px wide, so only one fits; short ones are 66
  // px. The second still collides and moves up by one label height, from 300 to 260. The third is
  // 100 px from the first and clear of the second by height, so it stays at 300.
  expect(labelsOf(lotIn(100, 0, 150, 600), lotIn(150, 0, 200, 600), lotIn(200, 0, 250, 600))).toEqual([
    [0, '2,00 alq', 125, 300],
    [1, '2,00 alq', 175, 260],
    [2, '2,00 alq', 225, 300],
  ]);
});

test('where only one has room it is that of the selected lot; none stands outside of the view', () => {
  const small = lotIn(100, 100, 120, 120);
  // Short labels name no more lots here, as a shift of 40 px leaves a square of 20 px, so the
  // whole label is kept.
  expect(labelsOf(small, lotIn(120, 100, 140, 120, { isSelected: true }))).toEqual([
    [1, '2,00 alq · 9,68 ha', 130, 110],
  ]);
  expect(labelsOf(lotIn(500, 100, 700, 300))).toEqual([]);
});

test('the handle of a cut stands in its middle, or beside a label that is there', () => {
  const lot = lotIn(0, 0, 400, 400);
  const label = { lot, index: 0, at: { x: 200, y: 200 } };
  const across = [
    { x: 0, y: 200 },
    { x: 400, y: 200 },
  ] as const;
  // The detail has 18 characters: 18 × 6.5 + 14 = 131, more than the title needs.
  expect(widthOfLabel(lot)).toBe(131);
  expect(placeHandles([across], [])).toEqual([{ x: 200, y: 200 }]);
  // The handle needs more than 131 / 2 + 14 = 79.5 px from the label's middle. The next share, 0.2
  // of 400, gives x 80, which is 120 px away.
  expect(placeHandles([across], [label])).toEqual([{ x: 80, y: 200 }]);
  // A second cut in the same place keeps its handle apart.
  expect(placeHandles([across, across], [])).toEqual([
    { x: 200, y: 200 },
    { x: 80, y: 200 },
  ]);
});

/*
 * Plays rows of pointer events through the gesture steps and compares what comes out. Each step
 * gets the state that the one before it returned, so a row's meaning depends on all the rows
 * before it. Times and places are chosen close to the limits for taps, flings and pinches.
 */
import { expect, test } from 'vitest';
import { type Gesture, type GestureRules, noGesture, type PointerChange, stepGesture } from './gestures';

const rules: GestureRules = {
  zoom: 16,
  zoomRange: { min: 4, max: 20 },
  // Both rules meet at 6 px without a gap, so a finger that lifts has either dragged or tapped.
  isDrag: ({ reach }) => reach >= 6,
  isTap: ({ reach }) => reach < 6,
};

type Row = [type: PointerChange['type'], id: number, x: number, y: number, timeMs: number];

function play(rows: Row[], changes: Partial<GestureRules> = {}): Gesture[] {
  let state = noGesture;
  return rows.flatMap(([type, id, x, y, timeMs]) => {
    const step = stepGesture(state, { type, id, x, y, timeMs }, { ...rules, ...changes });
    state = step.state;
    // An empty list vanishes in `flatMap`, so events without a gesture leave no entry.
    return step.gesture ?? [];
  });
}

const last = (rows: Row[], changes?: Partial<GestureRules>) => play(rows, changes).at(-1);

test('a finger taps until it has moved six pixels along an axis', () => {
  const tap = (x: number, y: number) =>
    last([
      ['down', 1, 100, 100, 0],
      ['move', 1, x, y, 50],
      ['up', 1, x, y, 90],
    ]);
  // The finger is about 7 px from its start, yet only 5 along either axis, and reach counts the
  // axes separately.
  expect(tap(105, 105)).toMatchObject({ kind: 'tap', x: 105, y: 105, isDouble: false });
  expect(tap(106, 100)).toMatchObject({ kind: 'drop' });
});

test('a touch that the system takes over is no tap, and a pinch that it takes over no zoom', () => {
  expect(
    last([
      ['down', 1, 9, 9, 0],
      ['cancel', 1, 9, 9, 40],
    ]),
  ).toEqual({ kind: 'abandon' });
  const pinch: Row[] = [
    ['down', 1, 100, 100, 0],
    ['down', 2, 200, 100, 10],
    ['move', 2, 300, 100, 400],
  ];
  // The fingers had doubled their distance, which would end at zoom 17; a cancel returns to the
  // zoom at the start.
  expect(last([...pinch, ['cancel', 2, 300, 100, 500]])).toMatchObject({ kind: 'pinchEnd', zoom: 16 });
});

test('a finger that rested before it lifted does not glide on', () => {
  const drag = (liftMs: number) =>
    last([
      ['down', 1, 0, 0, 0],
      ['move', 1, 50, 0, 20],
      ['move', 1, 100, 0, 40],
      ['move', 1, 150, 0, 60],
      ['up', 1, 150, 0, liftMs],
    ]);
  // The samples at 20 and 60 ms are 100 px apart, which makes 2500 px per second. The lift itself
  // adds no sample.
  expect(drag(70)).toEqual({ kind: 'drop', x: 150, y: 0, velocity: { vx: 2500, vy: 0 } });
  // At 200 ms even the last sample is 140 ms old, beyond the window of 120, so no speed can be
  // told.
  expect(drag(200)).toEqual({ kind: 'drop', x: 150, y: 0, velocity: undefined });
});

test('two taps near each other in time and place are a double tap, and a third begins anew', () => {
  const tapAt = (x: number, timeMs: number): Row[] => [
    ['down', 1, x, 0, timeMs],
    ['up', 1, x, 0, timeMs],
  ];
  const doubles = (rows: Row[]) =>
    play(rows).flatMap((gesture) => (gesture.kind === 'tap' ? [gesture.isDouble] : []));
  // 349 ms and 29 px are just inside the limits of 350 and 30. The third tap is near enough too,
  // but a double tap clears the remembered one.
  expect(doubles([...tapAt(0, 0), ...tapAt(29, 349), ...tapAt(29, 400)])).toEqual([false, true, false]);
  expect(doubles([...tapAt(0, 0), ...tapAt(0, 350)])).toEqual([false, false]);
  expect(doubles([...tapAt(0, 0), ...tapAt(30, 100)])).toEqual([false, false]);
});

test('two fingers zoom by whole levels about their first middle, within the range', () => {
  const pinch = (spread: number, endMs: number, zoom = 16) =>
    play(
      [
        ['down', 1, 100, 100, 0],
        ['move', 1, 90, 100, 10],
        ['down', 2, 190, 100, 20],
        ['move', 2, 90 + 100 * spread, 100, 30],
        ['up', 1, 90, 100, endMs],
        ['move', 2, 500, 500, endMs + 20],
        ['up', 2, 500, 500, endMs + 40],
      ],
      { zoom },
    );
  // The first finger already drags when the second lands, hence `abandon`. Once one of the two
  // lifts, the other does nothing more, so its later move yields no gesture.
  expect(pinch(4, 400).map(({ kind }) => kind)).toEqual(['press', 'drag', 'abandon', 'pinch', 'pinchEnd']);
  // Four times the distance is two levels, and the middle stays where it was when the second
  // finger came down.
  expect(pinch(4, 400)[4]).toEqual({ kind: 'pinchEnd', x: 140, y: 100, zoom: 18 });
  expect(pinch(1.1, 400)[4]).toMatchObject({ zoom: 16 });
  // A spread of 1.1 is about 0.14 levels, under the 0.15 that a tap may have. The pinch began at
  // 20 ms, so here it lasted 280 ms and zooms out, while the 380 ms above are too long for a tap.
  expect(pinch(1.1, 300)[4]).toMatchObject({ zoom: 15 });
  expect(pinch(8, 400, 20)[3]).toMatchObject({ scale: 1 });
  // From zoom 5 only one level is left down to 4, so the scale stops at a half.
  expect(pinch(0.1, 400, 5)[3]).toMatchObject({ scale: 0.5 });
});

test('two fingers that swipe side by side, or join one that drags, are no tap', () => {
  const swipe: Row[] = [
    ['down', 1, 100, 100, 0],
    ['down', 2, 200, 100, 10],
    ['move', 1, 350, 100, 200],
    ['move', 2, 450, 100, 201],
    ['up', 1, 350, 100, 250],
  ];
  const joined: Row[] = [
    ['down', 1, 100, 100, 0],
    ['move', 1, 300, 100, 300],
    ['down', 2, 200, 100, 310],
    ['up', 2, 200, 100, 400],
  ];
  // Both pinches are short and keep a scale of 1, but a finger is 200 px or more from where it
  // went down. That place counts from its own start, even if it dragged before the second finger
  // came.
  for (const rows of [swipe, joined]) expect(last(rows)).toMatchObject({ kind: 'pinchEnd', zoom: 16 });
});

test('a pinch goes on without a jump when one of its fingers lifts beside a third', () => {
  const gestures = play([
    ['down', 1, 100, 100, 0],
    ['down', 2, 200, 100, 10],
    ['down', 3, 200, 500, 20],
    ['move', 2, 220, 100, 400],
    ['up', 1, 100, 100, 410],
    ['move', 2, 220, 101, 420],
    ['move', 2, 220, 300, 430],
  ]);
  // When the first finger lifts, the pair becomes the second and third, about 400 px apart. That
  // distance is divided by 1.2 to give the new base of about 334, so the scale goes on from 1.2
  // and falls to 0.6 at about 201 px.
  expect(gestures.slice(2)).toMatchObject([
    { kind: 'pinch', scale: 1.2 },
    { kind: 'pinch', scale: expect.closeTo(1.2, 1) },
    { kind: 'pinch', scale: expect.closeTo(0.6, 1) },
  ]);
});

/*
 * Feeds rows of wheel events through `stepWheel`, carrying the state from one to the next, and
 * compares the sum of the levels with the expected one.
 */
import { expect, test } from 'vitest';
import { restingWheel, stepWheel } from './wheel';

/** [deltaY, deltaX, milliseconds since the one before] */
type Turn = readonly [deltaY: number, deltaX?: number, pauseMs?: number];
const swipe = (steps: number, px: number, deltaX = 0): Turn[] =>
  Array.from({ length: steps }, () => [px, deltaX]);

// A level takes 50 pixels and 120 ms since the last one. The long swipe sends 25 pixels every 16
// ms, so levels fall on steps 2, 10, 18 and 26 of 30, which makes -4.
test.each<[string, Turn[], number, Partial<WheelEvent>?]>([
  ['a notch', [[-100]], 1],
  ['three notches in a row', [[120], [120, 0, 130], [120, 0, 130]], -3],
  ['a small notch that comes alone', [[-53]], 1],
  ['lines instead of pixels', [[3]], -1, { deltaMode: 1 }],
  ['a short swipe over a touch pad', swipe(10, -6), 1],
  ['a long and quick one', swipe(30, 25), -4],
  ['a sideways one', swipe(20, 2, 30), 0],
  ['steps without height', swipe(20, 0, 10), 0],
  ['two touches with a pause between', [[20], [20], [20, 0, 400], [20]], 0],
  ['fingers that spread twice as far on the pad', swipe(10, -7), 1, { ctrlKey: true }],
])('the wheel zooms after %s', (_, turns, levels, more) => {
  let state = restingWheel;
  let timeStamp = 1000;
  let zoomed = 0;
  for (const [deltaY, deltaX = 0, pauseMs = 16] of turns) {
    timeStamp += pauseMs;
    const step = stepWheel(state, { deltaX, deltaY, deltaMode: 0, ctrlKey: false, ...more, timeStamp });
    state = step.state;
    zoomed += step.levels;
  }
  expect(zoomed).toBe(levels);
});

/** Turns a mouse's wheel, or two fingers on a touch pad, into levels of the zoom, one event at a time. */

interface WheelState {
  /** Turned since the last level, in pixels; below zero upwards. */
  turnedPx: number;
  lastMs: number;
  levelMs: number;
}

export const restingWheel: WheelState = {
  turnedPx: 0,
  lastMs: Number.NEGATIVE_INFINITY,
  levelMs: Number.NEGATIVE_INFINITY,
};

/** The smallest notch of a mouse's wheel; a touch pad sends many steps that are smaller. */
const levelPx = 50;
/** A swipe over a touch pad must not run through all levels. */
const levelPauseMs = 120;
/** Steps farther apart don't add up. */
const wheelPauseMs = 200;
/** Lines and pages, as some browsers count. */
const pxByMode = [1, 34, 800];
/** Two fingers that spread on a touch pad: twice as far apart are 69 pixels. */
const pinchFactor = levelPx / 69;

type WheelStep = Pick<WheelEvent, 'deltaX' | 'deltaY' | 'deltaMode' | 'ctrlKey' | 'timeStamp'>;

/** How many levels the step zooms: one at most, and none sideways. */
export function stepWheel(
  state: WheelState,
  { deltaX, deltaY, deltaMode, ctrlKey, timeStamp: nowMs }: WheelStep,
): { state: WheelState; levels: -1 | 0 | 1 } {
  if (deltaY === 0 || Math.abs(deltaX) > Math.abs(deltaY)) return { state, levels: 0 };
  const px = deltaY * (pxByMode[deltaMode] ?? 1) * (ctrlKey ? pinchFactor : 1);
  const isFresh = nowMs - state.lastMs > wheelPauseMs || px * state.turnedPx < 0;
  const turnedPx = isFresh ? px : state.turnedPx + px;
  const isLevel = Math.abs(turnedPx) >= levelPx && nowMs - state.levelMs >= levelPauseMs;
  return isLevel
    ? { state: { turnedPx: 0, lastMs: nowMs, levelMs: nowMs }, levels: turnedPx < 0 ? 1 : -1 }
    : { state: { ...state, turnedPx, lastMs: nowMs }, levels: 0 };
}

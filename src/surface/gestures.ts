import type { Pixel, ZoomRange } from './view';

/**
 * Turns pointers into gestures, one event at a time and without touching anything:
 *
 *   const { state, gesture } = stepGesture(before, { type: 'move', id, x, y, timeMs }, rules);
 *
 * Start from `noGesture`. Screens use it through `useGestures`.
 */
export interface PointerStep extends Pixel {
  /** `cancel`: the system took the touch over, so it was no tap. */
  type: 'down' | 'move' | 'up' | 'cancel';
  id: number;
  timeMs: number;
}

export interface GestureRules {
  /** Zoom when the pointer went down. */
  zoom: number;
  zoomRange: ZoomRange;
  /** Whether a finger that travelled so far drags. */
  isDrag: (travel: Travel) => boolean;
  /** Whether a finger that travelled so far and lifts has tapped. */
  isTap: (travel: Travel) => boolean;
}

/** How far a finger has come since it went down, in pixels. */
export interface Travel {
  dx: number;
  dy: number;
  /** The farthest that it was from its start, along either axis. */
  reach: number;
  /** Length of its way, each axis counted by itself. */
  path: number;
}

export type Gesture =
  | { kind: 'press'; x: number; y: number }
  | { kind: 'drag'; x: number; y: number; travel: Travel }
  /** A drag is over; with a speed when the finger was still moving. Pixels per second. */
  | { kind: 'drop'; x: number; y: number; velocity?: { vx: number; vy: number } }
  | { kind: 'tap'; x: number; y: number; isDouble: boolean }
  /** The finger does nothing more: a second one came down, or the system took the touch over. */
  | { kind: 'abandon' }
  | { kind: 'pinch'; x: number; y: number; scale: number }
  | { kind: 'pinchEnd'; x: number; y: number; zoom: number };

interface Pointer extends Pixel {
  id: number;
}

export interface Sample extends Pixel {
  timeMs: number;
}

interface Finger {
  start: Pixel;
  travel: Travel;
  isDragging: boolean;
  samples: Sample[];
}

interface Pinch {
  center: Pixel;
  distance: number;
  zoom: number;
  scale: number;
  startMs: number;
}

export interface GestureState {
  /** In the order in which they went down. */
  pointers: readonly Pointer[];
  finger?: Finger;
  pinch?: Pinch;
  lastTap?: Sample;
}

export const noGesture: GestureState = { pointers: [] };

const flingWindowMs = 120;
const shortestFlingS = 0.02;
const doubleTapMs = 350;
const doubleTapPx = 30;
const twoFingerTapMs = 300;
const twoFingerTapSpread = 0.15;

interface Step {
  state: GestureState;
  gesture?: Gesture;
}

export function stepGesture(state: GestureState, event: PointerStep, rules: GestureRules): Step {
  switch (event.type) {
    case 'down':
      return pressPointer(state, event, rules);
    case 'move':
      return movePointer(state, event, rules);
    default:
      return liftPointer(state, event, rules);
  }
}

function pressPointer(state: GestureState, { id, x, y, timeMs }: PointerStep, rules: GestureRules): Step {
  const pointer: Pointer = { id, x, y };
  const others = state.pointers.filter((other) => other.id !== id);
  const pointers = [...others, pointer];
  const [first] = others;
  if (!first) {
    const travel = { dx: 0, dy: 0, reach: 0, path: 0 };
    return {
      state: { ...state, pointers, finger: { start: { x, y }, travel, isDragging: false, samples: [] } },
      gesture: { kind: 'press', x, y },
    };
  }
  if (pointers.length > 2) return { state: { ...state, pointers } };
  const pinch: Pinch = {
    center: { x: (first.x + x) / 2, y: (first.y + y) / 2 },
    distance: distanceOf(first, pointer),
    zoom: rules.zoom,
    scale: 1,
    startMs: timeMs,
  };
  return {
    state: { pointers, pinch },
    gesture: state.finger && { kind: 'abandon' },
  };
}

function distanceOf(a: Pixel, b: Pixel): number {
  return Math.max(1, Math.hypot(a.x - b.x, a.y - b.y));
}

function movePointer(state: GestureState, event: PointerStep, rules: GestureRules): Step {
  const { id, x, y } = event;
  const before = state.pointers.find((pointer) => pointer.id === id);
  if (!before) return { state };
  const moved = {
    ...state,
    pointers: state.pointers.map((pointer) => (pointer.id === id ? { id, x, y } : pointer)),
  };
  if (state.pinch) return spreadPinch(moved, state.pinch, rules);
  return state.finger ? moveFinger(moved, state.finger, { before, event, rules }) : { state: moved };
}

function spreadPinch(state: GestureState, pinch: Pinch, { zoomRange: { min, max } }: GestureRules): Step {
  const [first, second] = state.pointers;
  if (!first || !second) return { state };
  const spread = distanceOf(first, second) / pinch.distance;
  const scale = Math.min(2 ** (max - pinch.zoom), Math.max(2 ** (min - pinch.zoom), spread));
  return {
    state: { ...state, pinch: { ...pinch, scale } },
    gesture: { kind: 'pinch', ...pinch.center, scale },
  };
}

interface FingerMove {
  before: Pixel;
  event: PointerStep;
  rules: GestureRules;
}

function moveFinger(state: GestureState, finger: Finger, { before, event, rules }: FingerMove): Step {
  const { x, y, timeMs } = event;
  const dx = x - finger.start.x;
  const dy = y - finger.start.y;
  const travel = {
    dx,
    dy,
    reach: Math.max(finger.travel.reach, Math.abs(dx), Math.abs(dy)),
    path: finger.travel.path + Math.abs(x - before.x) + Math.abs(y - before.y),
  };
  const isDragging = finger.isDragging || rules.isDrag(travel);
  const samples = isDragging ? [...recentSamples(finger.samples, timeMs), { x, y, timeMs }] : [];
  return {
    state: { ...state, finger: { ...finger, travel, isDragging, samples } },
    gesture: isDragging ? { kind: 'drag', x, y, travel } : undefined,
  };
}

function recentSamples(samples: Sample[], nowMs: number): Sample[] {
  return samples.filter(({ timeMs }) => nowMs - timeMs <= flingWindowMs);
}

function liftPointer(state: GestureState, event: PointerStep, rules: GestureRules): Step {
  if (!state.pointers.some(({ id }) => id === event.id)) return { state };
  const pointers = state.pointers.filter(({ id }) => id !== event.id);
  const { pinch, finger, lastTap } = state;
  if (pinch) return liftFromPinch(pointers, pinch, { event, rules });
  return finger
    ? liftFinger({ pointers, lastTap }, finger, { event, rules })
    : { state: { pointers, lastTap } };
}

interface Lift {
  event: PointerStep;
  rules: GestureRules;
}

function liftFromPinch(pointers: readonly Pointer[], pinch: Pinch, { event, rules }: Lift): Step {
  const [first, second] = pointers;
  if (first && second) {
    // These two may be another pair: they go on from the scale that was reached.
    const distance = distanceOf(first, second) / pinch.scale;
    return { state: { pointers, pinch: { ...pinch, distance } } };
  }
  const zoom = event.type === 'cancel' ? pinch.zoom : pinchedZoom(pinch, event.timeMs, rules.zoomRange);
  return { state: { pointers }, gesture: { kind: 'pinchEnd', ...pinch.center, zoom } };
}

function liftFinger({ pointers, lastTap }: GestureState, finger: Finger, { event, rules }: Lift): Step {
  const { x, y, type, timeMs } = event;
  if (finger.isDragging) {
    const velocity = type === 'cancel' ? undefined : releaseVelocity(recentSamples(finger.samples, timeMs));
    return { state: { pointers }, gesture: { kind: 'drop', x, y, velocity } };
  }
  if (type === 'cancel' || !rules.isTap(finger.travel)) {
    return { state: { pointers }, gesture: { kind: 'abandon' } };
  }
  const isDouble = isSecondTap(lastTap, { x, y, timeMs });
  return {
    state: { pointers, lastTap: isDouble ? undefined : { x, y, timeMs } },
    gesture: { kind: 'tap', x, y, isDouble },
  };
}

/** Whether both taps are one double tap. */
export function isSecondTap(first: Sample | undefined, { x, y, timeMs }: Sample): boolean {
  return (
    first !== undefined &&
    timeMs - first.timeMs < doubleTapMs &&
    Math.hypot(x - first.x, y - first.y) < doubleTapPx
  );
}

/** Two fingers that only touched the map zoom out by one. */
function pinchedZoom({ zoom, scale, startMs }: Pinch, nowMs: number, { min, max }: ZoomRange): number {
  const levels = Math.log2(scale);
  const isTap = nowMs - startMs < twoFingerTapMs && Math.abs(levels) < twoFingerTapSpread;
  return Math.min(max, Math.max(min, isTap ? zoom - 1 : Math.round(zoom + levels)));
}

function releaseVelocity(samples: Sample[]) {
  const first = samples[0];
  const last = samples.at(-1);
  if (!first || !last) return undefined;
  const seconds = (last.timeMs - first.timeMs) / 1000;
  if (seconds <= shortestFlingS) return undefined;
  return { vx: (last.x - first.x) / seconds, vy: (last.y - first.y) / seconds };
}

import { clampValue } from '../core/numbers';
import { clampZoom, type Pixel, pixelDistance, type ZoomRange } from './view';

/**
 * Turns pointers into gestures, one event at a time and without touching anything:
 *
 *   const { state, gesture } = stepGesture(before, { type: 'move', id, x, y, timeMs }, rules);
 *
 * Start from `noGesture`. Screens use it through `useGestures`.
 */
export interface PointerChange extends Pixel {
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
  /** Where it went down. */
  start: Pixel;
}

export interface TimedPixel extends Pixel {
  timeMs: number;
}

interface Finger {
  kind: 'finger';
  travel: Travel;
  isDragging: boolean;
  /** Its places of the last moment, while it drags. */
  samples: readonly TimedPixel[];
}

/** Of the first two of the pointers that are down. */
interface Pinch {
  kind: 'pinch';
  center: Pixel;
  /** How far apart the fingers are at the scale of 1. */
  distance: number;
  zoom: number;
  scale: number;
  startMs: number;
}

interface GestureState {
  /** In the order in which they went down. */
  pointers: readonly Pointer[];
  /** What they do; nothing more where a pinch has left one finger down. */
  touch?: Finger | Pinch;
  lastTap?: TimedPixel;
}

export const noGesture: GestureState = { pointers: [] };

const flingWindowMs = 120;
const shortestFlingS = 0.02;
const doubleTapMs = 350;
const doubleTapPx = 30;
const twoFingerTapMs = 300;
/** In levels of the zoom. */
const twoFingerTapSpread = 0.15;
const twoFingerTapPx = 30;

interface GestureStep {
  state: GestureState;
  gesture?: Gesture;
}

export function stepGesture(state: GestureState, event: PointerChange, rules: GestureRules): GestureStep {
  switch (event.type) {
    case 'down':
      return pressPointer(state, event, rules);
    case 'move':
      return movePointer(state, event, rules);
    default:
      return liftPointer(state, event, rules);
  }
}

function pressPointer(
  state: GestureState,
  { id, x, y, timeMs }: PointerChange,
  rules: GestureRules,
): GestureStep {
  const at = { x, y };
  const pointers = [...state.pointers.filter((other) => other.id !== id), { id, ...at, start: at }];
  const [first, second, third] = pointers;
  if (third) return { state: { ...state, pointers } };
  if (first && second) {
    const center = { x: (first.x + x) / 2, y: (first.y + y) / 2 };
    const distance = measureSpan(pointers);
    return {
      state: {
        pointers,
        touch: { kind: 'pinch', center, distance, zoom: rules.zoom, scale: 1, startMs: timeMs },
      },
      gesture: state.touch && { kind: 'abandon' },
    };
  }
  const travel = { dx: 0, dy: 0, reach: 0, path: 0 };
  return {
    state: {
      ...state,
      pointers,
      touch: { kind: 'finger', travel, isDragging: false, samples: [] },
    },
    gesture: { kind: 'press', ...at },
  };
}

/** How far the first two pointers are apart. */
function measureSpan([first, second]: readonly Pointer[]): number {
  return first && second ? Math.max(1, pixelDistance(first, second)) : 1;
}

function movePointer(state: GestureState, event: PointerChange, rules: GestureRules): GestureStep {
  const { id, x, y } = event;
  const before = state.pointers.find((pointer) => pointer.id === id);
  if (!before) return { state };
  const pointers = state.pointers.map((pointer) => (pointer === before ? { ...before, x, y } : pointer));
  switch (state.touch?.kind) {
    case 'finger': {
      const touch = moveFinger(state.touch, before, event, rules);
      const { isDragging, travel } = touch;
      return {
        state: { ...state, pointers, touch },
        gesture: isDragging ? { kind: 'drag', x, y, travel } : undefined,
      };
    }
    case 'pinch': {
      const touch = spreadPinch(state.touch, pointers, rules.zoomRange);
      return {
        state: { ...state, pointers, touch },
        gesture: { kind: 'pinch', ...touch.center, scale: touch.scale },
      };
    }
    default:
      return { state: { ...state, pointers } };
  }
}

function moveFinger(
  finger: Finger,
  before: Pointer,
  { x, y, timeMs }: PointerChange,
  { isDrag }: GestureRules,
): Finger {
  const [dx, dy] = [x - before.start.x, y - before.start.y];
  const travel = {
    dx,
    dy,
    reach: Math.max(finger.travel.reach, Math.abs(dx), Math.abs(dy)),
    path: finger.travel.path + Math.abs(x - before.x) + Math.abs(y - before.y),
  };
  const isDragging = finger.isDragging || isDrag(travel);
  const samples = isDragging ? [...recentSamples(finger, timeMs), { x, y, timeMs }] : [];
  return { ...finger, travel, isDragging, samples };
}

const recentSamples = ({ samples }: Finger, nowMs: number) =>
  samples.filter(({ timeMs }) => nowMs - timeMs <= flingWindowMs);

function spreadPinch(pinch: Pinch, pointers: readonly Pointer[], { min, max }: ZoomRange): Pinch {
  const spread = measureSpan(pointers) / pinch.distance;
  return { ...pinch, scale: clampValue(spread, 2 ** (min - pinch.zoom), 2 ** (max - pinch.zoom)) };
}

function liftPointer(state: GestureState, event: PointerChange, rules: GestureRules): GestureStep {
  const pointers = state.pointers.filter(({ id }) => id !== event.id);
  if (pointers.length === state.pointers.length) return { state };
  const { touch, lastTap } = state;
  switch (touch?.kind) {
    case 'finger': {
      const { x, y, timeMs } = event;
      const gesture = liftFinger(touch, event, { ...rules, lastTap });
      const isFirstTap = gesture.kind === 'tap' && !gesture.isDouble;
      return { state: { pointers, lastTap: isFirstTap ? { x, y, timeMs } : undefined }, gesture };
    }
    case 'pinch': {
      if (pointers.length > 1) {
        // The first two may be another pair now: they go on from the scale that was reached.
        const distance = measureSpan(pointers) / touch.scale;
        return { state: { pointers, touch: { ...touch, distance } } };
      }
      const zoom = event.type === 'cancel' ? touch.zoom : pinchedZoom(touch, state.pointers, event.timeMs);
      return {
        state: { pointers },
        gesture: { kind: 'pinchEnd', ...touch.center, zoom: clampZoom(zoom, rules.zoomRange) },
      };
    }
    default:
      return { state: { pointers, lastTap } };
  }
}

/** What a single finger has done once it lifts. */
function liftFinger(
  finger: Finger,
  { type, x, y, timeMs }: PointerChange,
  { isTap, lastTap }: Pick<GestureRules, 'isTap'> & Pick<GestureState, 'lastTap'>,
): Gesture {
  const isCancelled = type === 'cancel';
  if (finger.isDragging) {
    const velocity = isCancelled ? undefined : releaseVelocity(recentSamples(finger, timeMs));
    return { kind: 'drop', x, y, velocity };
  }
  if (isCancelled || !isTap(finger.travel)) return { kind: 'abandon' };
  return { kind: 'tap', x, y, isDouble: isSecondTap(lastTap, { x, y, timeMs }) };
}

/** Whether both taps are one double tap. */
export function isSecondTap(first: TimedPixel | undefined, second: TimedPixel): boolean {
  return (
    first !== undefined &&
    second.timeMs - first.timeMs < doubleTapMs &&
    pixelDistance(first, second) < doubleTapPx
  );
}

/** Two fingers that only touched the map zoom out by one. */
function pinchedZoom({ zoom, scale, startMs }: Pinch, fingers: readonly Pointer[], nowMs: number): number {
  const levels = Math.log2(scale);
  const isTap =
    nowMs - startMs < twoFingerTapMs &&
    Math.abs(levels) < twoFingerTapSpread &&
    fingers.every((finger) => pixelDistance(finger, finger.start) < twoFingerTapPx);
  return isTap ? zoom - 1 : Math.round(zoom + levels);
}

function releaseVelocity(samples: readonly TimedPixel[]) {
  const first = samples[0];
  const last = samples.at(-1);
  if (!first || !last) return undefined;
  const seconds = (last.timeMs - first.timeMs) / 1000;
  if (seconds <= shortestFlingS) return undefined;
  return { vx: (last.x - first.x) / seconds, vy: (last.y - first.y) / seconds };
}

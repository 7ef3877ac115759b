import { type RefObject, useLayoutEffect, useRef } from 'react';
import {
  type Gesture,
  isSecondTap,
  noGesture,
  type PointerChange,
  stepGesture,
  type TimedPixel,
  type Travel,
} from './gestures';
import type { Surface } from './surface';
import { type Pixel, panBy, type SurfaceView } from './view';
import { restingWheel, stepWheel } from './wheel';

/** What one finger does instead of moving the ground. */
export interface Drag {
  move?: (at: Pixel, travel: Travel) => void;
  /** The finger lifted after a move, or a second one came down. */
  end?: () => void;
  /** A finger lifted without having moved; the second of two quick taps is double. */
  tap?: (isDouble: boolean) => void;
}

interface GestureHandlers {
  /** What the finger that went down here will do; without an answer it moves the ground. */
  onPress?: (at: Pixel, target: Element) => Drag | undefined;
  onTap?: (at: Pixel, isDouble: boolean) => void;
  /** Controls that lie inside the element take their own touches. */
  controls?: string;
  isDrag?: (travel: Travel) => boolean;
  isTap?: (travel: Travel) => boolean;
}

/** The element that is touched, and what its touches do until the signal ends that. */
interface TouchedGround {
  ground: HTMLElement;
  surface: Surface;
  /** The newest handlers. */
  handlers: () => GestureHandlers;
  signal: AbortSignal;
}

/**
 * Moves the surface with fingers, mouse and wheel, and tells of taps: pan with glide, pinch, wheel and the
 * two-finger tap need no handler. The newest handlers are always the ones called.
 */
export function useGestures(
  element: RefObject<HTMLElement | null>,
  surface: Surface,
  handlers: GestureHandlers,
) {
  const latest = useRef(handlers);
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  // Before the first picture: a quick finger is not missed.
  useLayoutEffect(() => {
    if (!element.current) return undefined;
    const listening = new AbortController();
    const { signal } = listening;
    const touched = { ground: element.current, surface, handlers: () => latest.current, signal };
    listenToPointers(touched);
    listenToWheel(touched);
    keepClicksFromCards(touched);
    return () => listening.abort();
  }, [element, surface]);
}

const stepTypes = {
  pointerdown: 'down',
  pointermove: 'move',
  pointerup: 'up',
  pointercancel: 'cancel',
} as const;

const tapReachPx = 6;
const isFarFromStart = ({ reach }: Travel) => reach >= tapReachPx;

function listenToPointers(touched: TouchedGround): void {
  const { ground, surface, handlers, signal } = touched;
  const isTapOfControl = rememberControlTaps(touched);
  let state = noGesture;
  let hold: Hold = { start: surface.latest() };
  /** Where the element lay when a finger went down: asking at each move would cost a layout. */
  let corner = { left: 0, top: 0 };

  const handle = (event: PointerEvent, type: PointerChange['type']) => {
    if (type === 'down') {
      if (isOnControl(touched, event) || event.button > 0 || isTapOfControl(event)) return;
      capturePointer(ground, event);
      corner = ground.getBoundingClientRect();
    }
    const { isDrag = isFarFromStart, isTap = (travel) => !isDrag(travel) } = handlers();
    const at = { x: event.clientX - corner.left, y: event.clientY - corner.top };
    const step = stepGesture(
      state,
      { type, id: event.pointerId, ...at, timeMs: event.timeStamp },
      { zoom: surface.latest().zoom, zoomRange: surface.zoomRange, isDrag, isTap },
    );
    state = step.state;
    surface.hold(state.pointers.length > 0);
    if (step.gesture?.kind === 'press') hold = takeHold(touched, step.gesture, event.target as Element);
    else if (step.gesture) carryOut(touched, step.gesture, hold);
  };
  for (const [name, type] of Object.entries(stepTypes)) {
    ground.addEventListener(name, (event) => handle(event as PointerEvent, type), { signal });
  }
}

function capturePointer(ground: HTMLElement, { pointerId }: PointerEvent): void {
  try {
    ground.setPointerCapture(pointerId);
  } catch {
    // A pointer that is gone already needs no capture.
  }
}

/**
 * Remembers the last press of a control, which may be gone when the second tap of a double tap comes. Returns whether a
 * press of the ground is that second tap.
 */
function rememberControlTaps(touched: TouchedGround): (press: PointerEvent) => boolean {
  const sampleOf = ({ clientX: x, clientY: y, timeStamp: timeMs }: PointerEvent) => ({ x, y, timeMs });
  let last: TimedPixel | undefined;
  window.addEventListener(
    'pointerdown',
    (event) => {
      const isBeside = !touched.ground.contains(event.target as Element);
      if (isBeside || isOnControl(touched, event)) last = sampleOf(event);
    },
    { capture: true, signal: touched.signal },
  );
  return (press) => isSecondTap(last, sampleOf(press));
}

function isOnControl({ handlers }: TouchedGround, { target }: Event): boolean {
  return (target as Element).closest(handlers().controls ?? '[data-map-control]') !== null;
}

/** What the finger that is down holds: a thing that it drags, else the ground as it lay at the start. */
interface Hold {
  start: SurfaceView;
  drag?: Drag;
}

function takeHold({ surface, handlers }: TouchedGround, at: Pixel, target: Element): Hold {
  const start = surface.latest();
  surface.move(start); // a glide ends where it is
  return { start, drag: handlers().onPress?.(at, target) };
}

function carryOut(
  { surface, handlers }: TouchedGround,
  gesture: Exclude<Gesture, { kind: 'press' }>,
  { start, drag }: Hold,
): void {
  switch (gesture.kind) {
    case 'drag':
      if (drag) drag.move?.(gesture, gesture.travel);
      else surface.move(panBy(start, gesture.travel.dx, gesture.travel.dy));
      break;
    case 'drop':
      drag?.end?.();
      surface.glide(drag ? undefined : gesture.velocity);
      break;
    case 'abandon':
      drag?.end?.();
      surface.rest();
      break;
    case 'tap':
      surface.rest();
      if (drag) drag.tap?.(gesture.isDouble);
      else handlers().onTap?.(gesture, gesture.isDouble);
      break;
    case 'pinch':
      surface.previewPinch(gesture);
      break;
    case 'pinchEnd':
      surface.zoomTo(gesture.zoom, gesture);
      break;
  }
}

function listenToWheel(touched: TouchedGround): void {
  const { ground, surface, signal } = touched;
  let wheel = restingWheel;
  ground.addEventListener(
    'wheel',
    (event) => {
      if (isOnControl(touched, event)) return;
      event.preventDefault();
      const step = stepWheel(wheel, event);
      wheel = step.state;
      if (step.levels === 0) return;
      const { left, top } = ground.getBoundingClientRect();
      const about = { x: event.clientX - left, y: event.clientY - top };
      surface.zoomTo(surface.latest().zoom + step.levels, about);
    },
    { passive: false, signal },
  );
}

/**
 * The browser would send a click after the tap, to whatever lies there by then: a card that the tap opened must not
 * have one of its buttons pressed. With the click goes the loss of focus, which is made up for.
 */
function keepClicksFromCards(touched: TouchedGround): void {
  touched.ground.addEventListener(
    'touchend',
    (event) => {
      if (isOnControl(touched, event)) return;
      if (event.cancelable) event.preventDefault();
      const { activeElement } = document;
      if (activeElement instanceof HTMLElement) activeElement.blur();
    },
    { passive: false, signal: touched.signal },
  );
}

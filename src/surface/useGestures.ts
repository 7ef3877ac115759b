import { type RefObject, useLayoutEffect, useRef } from 'react';
import {
  type Gesture,
  type GestureState,
  isSecondTap,
  noGesture,
  restingWheel,
  type Sample,
  stepGesture,
  stepWheel,
  type Travel,
} from './gestures';
import type { Surface } from './surface';
import { type Pixel, panBy } from './view';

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

const tapReachPx = 6;
const sampleOf = ({ clientX: x, clientY: y, timeStamp: timeMs }: PointerEvent): Sample => ({ x, y, timeMs });
const isFarFromStart = ({ reach }: Travel) => reach >= tapReachPx;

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
    const ground = element.current;
    if (!ground) return;
    let state: GestureState = noGesture;
    let drag: Drag | undefined;
    let panStart = surface.latest();
    let wheel = restingWheel;
    /** Where the element lay when a finger went down: asking at each move would cost a layout. */
    let corner = { left: 0, top: 0 };

    const act = (gesture: Gesture, target: Element) => {
      switch (gesture.kind) {
        case 'press':
          panStart = surface.latest();
          surface.move(panStart); // a glide ends where it is
          drag = latest.current.onPress?.(gesture, target);
          break;
        case 'drag':
          if (drag) drag.move?.(gesture, gesture.travel);
          else surface.move(panBy(panStart, gesture.travel.dx, gesture.travel.dy));
          break;
        case 'drop':
          if (drag) drag.end?.();
          surface.glide(drag ? undefined : gesture.velocity);
          break;
        case 'abandon':
          drag?.end?.();
          surface.rest();
          break;
        case 'tap':
          surface.rest();
          if (drag) drag.tap?.(gesture.isDouble);
          else latest.current.onTap?.(gesture, gesture.isDouble);
          break;
        case 'pinch':
          surface.previewPinch(gesture);
          break;
        case 'pinchEnd':
          surface.zoomTo(gesture.zoom, gesture);
          break;
      }
    };
    const isOnControl = (target: Element) =>
      target.closest(latest.current.controls ?? '[data-map-control]') !== null;
    /** The last press of a control, which may be gone when the second tap of a double tap comes. */
    let controlTap: Sample | undefined;
    const noteControlTap = (event: PointerEvent) => {
      const target = event.target as Element;
      if (!ground.contains(target) || isOnControl(target)) controlTap = sampleOf(event);
    };
    const handle = (event: PointerEvent) => {
      const target = event.target as Element;
      const type = stepTypes[event.type as keyof typeof stepTypes];
      const { isDrag = isFarFromStart, isTap } = latest.current;
      if (type === 'down') {
        if (isOnControl(target) || event.button > 0) return;
        if (isSecondTap(controlTap, sampleOf(event))) return;
        try {
          ground.setPointerCapture(event.pointerId);
        } catch {
          // A pointer that is gone already needs no capture.
        }
        corner = ground.getBoundingClientRect();
      }
      const step = stepGesture(
        state,
        {
          type,
          id: event.pointerId,
          x: event.clientX - corner.left,
          y: event.clientY - corner.top,
          timeMs: event.timeStamp,
        },
        {
          zoom: surface.latest().zoom,
          zoomRange: surface.zoomRange,
          isDrag,
          isTap: isTap ?? ((travel) => !isDrag(travel)),
        },
      );
      state = step.state;
      if (step.gesture) act(step.gesture, target);
    };
    const handleWheel = (event: WheelEvent) => {
      if (isOnControl(event.target as Element)) return;
      event.preventDefault();
      const step = stepWheel(wheel, event);
      wheel = step.state;
      if (step.levels === 0) return;
      const { left, top } = ground.getBoundingClientRect();
      const about = { x: event.clientX - left, y: event.clientY - top };
      surface.zoomTo(surface.latest().zoom + step.levels, about);
    };

    /**
     * The browser would send a click after the tap, to whatever lies there by then: a card that the tap opened
     * must not have one of its buttons pressed. With the click goes the loss of focus, which is made up for.
     */
    const keepTap = (event: TouchEvent) => {
      if (isOnControl(event.target as Element)) return;
      if (event.cancelable) event.preventDefault();
      const { activeElement } = document;
      if (activeElement instanceof HTMLElement) activeElement.blur();
    };

    const types = Object.keys(stepTypes) as (keyof typeof stepTypes)[];
    for (const type of types) ground.addEventListener(type, handle);
    window.addEventListener('pointerdown', noteControlTap, true);
    ground.addEventListener('touchend', keepTap, { passive: false });
    ground.addEventListener('wheel', handleWheel, { passive: false });
    return () => {
      for (const type of types) ground.removeEventListener(type, handle);
      window.removeEventListener('pointerdown', noteControlTap, true);
      ground.removeEventListener('touchend', keepTap);
      ground.removeEventListener('wheel', handleWheel);
    };
  }, [element, surface]);
}

const stepTypes = {
  pointerdown: 'down',
  pointermove: 'move',
  pointerup: 'up',
  pointercancel: 'cancel',
} as const;

import { type PointerEvent, useRef } from 'react';

/** A shorter way is a tap. */
const leastSwipePx = 45;

/** Handlers for an element that a finger is drawn across, to the left or to the right. */
export function useSwipe(onLeft: () => void, onRight: () => void) {
  const pressedX = useRef<number | null>(null);
  const swiped = useRef(false);
  return {
    onPointerDown: (event: PointerEvent) => {
      // A second finger makes it a pinch.
      pressedX.current = event.isPrimary ? event.clientX : null;
      swiped.current = false;
    },
    onPointerUp: (event: PointerEvent) => {
      const dx = pressedX.current === null ? 0 : event.clientX - pressedX.current;
      pressedX.current = null;
      swiped.current = Math.abs(dx) >= leastSwipePx;
      if (dx <= -leastSwipePx) onLeft();
      else if (dx >= leastSwipePx) onRight();
    },
    onPointerCancel: () => {
      pressedX.current = null;
    },
    onClickCapture: (event: { stopPropagation: () => void }) => {
      // A swipe that begins and ends on one button is no press of it.
      if (swiped.current) event.stopPropagation();
      swiped.current = false;
    },
  };
}

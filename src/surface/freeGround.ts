import type { SurfaceView } from './view';

/** Which part of a map its bars, cards and panels leave free. */

/** A rectangle of the screen, in pixels. */
export type GroundFrame = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

/** The largest rectangle of a view that none of these lies over; the whole view where they leave nothing. */
export function findFreeGround(
  { width, height }: Pick<SurfaceView, 'width' | 'height'>,
  covers: readonly GroundFrame[],
): GroundFrame {
  const whole = { left: 0, top: 0, right: width, bottom: height };
  let best: GroundFrame | undefined;
  let bestArea = 0;
  for (const top of [0, ...covers.map((cover) => cover.bottom)]) {
    for (const bottom of [height, ...covers.map((cover) => cover.top)]) {
      const beside = covers.filter((cover) => cover.top < bottom && cover.bottom > top);
      for (const left of [0, ...beside.map((cover) => cover.right)]) {
        const right = Math.min(
          width,
          ...beside.filter((cover) => cover.right > left).map((cover) => cover.left),
        );
        const area = Math.max(0, right - left) * Math.max(0, bottom - top);
        if (area <= bestArea) continue;
        [best, bestArea] = [{ left, top, right, bottom }, area];
      }
    }
  }
  return best ?? whole;
}

/** Narrower things are chips and markers, which a property may lie under. */
const leastCoverWidthPx = 120;

/** What is told for some seconds is gone before the ground is looked at. */
const lastingControls = '[data-map-control]:not([data-passing])';

/** Whatever lies over the ground, also for a moment, and the bars at its foot. */
export const everyCover = '[data-map-control], footer';

/**
 * What bars, cards and panels leave of the map just now, on a turned phone too: each is marked as a control. They are
 * measured in the window, which the maps that have such controls fill.
 */
export function measureFreeGround(view: SurfaceView, marked = lastingControls): GroundFrame {
  const covers = [...document.querySelectorAll(marked)]
    .map((element) => element.getBoundingClientRect())
    .filter(({ width, height }) => width >= leastCoverWidthPx && height > 0);
  return findFreeGround(view, covers);
}

/** The round buttons in the columns at the edges; a place there may be empty. */
export function measureEdgeButtons(): GroundFrame[] {
  return [...document.querySelectorAll('[data-edge] > :not([aria-hidden])')].map((button) =>
    button.getBoundingClientRect(),
  );
}

const lowBelowPx = 700;

/** Whether bars over the map have to fold, or they would cover what the surveyor looks at. */
export const isLowScreen = () => window.innerHeight < lowBelowPx;

/**
 * The second half of a double tap must not press what the first one brought under the finger, nor take back what the
 * first one did. So it counts only on a button that is still there and says the same, like "Desfazer". Where what a
 * button says doesn't tell, it has `data-taps`: "once" if it means something else next, as the bin of a row that goes,
 * or "each" if it goes on with the same, as an arrow that tells how far it came.
 */

const doubleTapMs = 500;
const fingerPx = 24;

interface Press {
  x: number;
  y: number;
  timeMs: number;
  control: Element | null;
  /** What the control says, and whether it is on. */
  face: string;
  isClicked?: boolean;
}

/** The last press that wasn't the second half of a double tap. */
let first: Press | undefined;
/** The newest press is the second half of a double tap, which began with the first one. */
let isSecond = false;

function readPress({ target, clientX: x, clientY: y, timeStamp: timeMs }: MouseEvent): Press {
  const control = target instanceof Element ? target.closest('button, a, input, select, textarea') : null;
  const face = control
    ? [control.ariaLabel, control.ariaPressed, control.ariaExpanded, control.textContent].join()
    : '';
  return { x, y, timeMs, control, face };
}

function isStray(event: MouseEvent): boolean {
  if (!first || !isSecond) return false;
  const { control, face } = readPress(event);
  if (control !== first.control) return true;
  switch (control?.getAttribute('data-taps')) {
    case 'each':
      return false;
    case 'once':
      return first.isClicked === true;
    default:
      return face !== first.face;
  }
}

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function beginPress(event: MouseEvent, isSecondHalf: boolean): void {
  isSecond = isSecondHalf;
  if (!isSecond) first = readPress(event);
  else if (isStray(event)) drop(event);
}

function isDoubleTap({ clientX, clientY, timeStamp }: MouseEvent): boolean {
  if (!first || timeStamp - first.timeMs > doubleTapMs) return false;
  return Math.hypot(clientX - first.x, clientY - first.y) < fingerPx;
}

const early = { capture: true };
let isMouse = false;

window.addEventListener(
  'pointerdown',
  (event) => {
    isMouse = event.pointerType === 'mouse';
    if (!isMouse) beginPress(event, isDoubleTap(event));
  },
  early,
);
window.addEventListener(
  'mousedown',
  (event) => {
    // Of a mouse the system knows how quick its user's double clicks are.
    if (isMouse) beginPress(event, event.detail > 1);
  },
  early,
);
// A busy phone sends the second press before the first click: what that one changed shows only now.
window.addEventListener(
  'click',
  (event) => {
    // Keys and the program itself press with a `detail` of 0.
    if (event.detail === 0) return;
    if (isStray(event)) drop(event);
    else if (first) first.isClicked = true;
  },
  early,
);

/** For a screen that had to be loaded: who taps again just as it comes meant what was there before. */
export function expectSecondTap(): void {
  if (first) first.timeMs = performance.now();
}

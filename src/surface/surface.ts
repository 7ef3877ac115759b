import { clampValue } from '../core/numbers';
import type { LatLon } from '../core/records';
import { type Board, type BoardArea, boardFor, contains, shownArea } from './board';
import { centerOn, clampZoom, type Pixel, panBy, type SurfaceView, type ZoomRange, zoomAbout } from './view';

/** What is to be drawn now: the board, and the part of it that a pan can reach before the next drawing. */
export interface Stage {
  board: Board;
  area: BoardArea;
}

interface PinchPreview extends Pixel {
  scale: number;
}

/**
 * Holds where a zoomable ground stands. While it moves only `latest()` changes, and those who called `onFrame`
 * hear of it once a frame; `resting()` and `stage()` change seldom and are what components draw from.
 */
export interface Surface {
  readonly zoomRange: ZoomRange;
  /** The view at this very moment. Handlers of touches and answers read this one. */
  latest: () => SurfaceView;
  /** The view as it last came to rest: for read-outs, loading and everything that costs a drawing. */
  resting: () => SurfaceView;
  stage: () => Stage;
  pinch: () => PinchPreview | undefined;
  /** A finger is down on the ground, whatever it does there. */
  isHeld: () => boolean;
  hold: (isHeld: boolean) => void;
  /** Moves without coming to rest: a finger is still down. */
  move: (view: SurfaceView) => void;
  rest: () => void;
  /** Goes there at once. The zoom is brought into the range; without one it stays. */
  show: (center: LatLon, zoom?: number) => void;
  /** Changes the zoom; the place under the pixel, or at the centre, stays where it is. */
  zoomTo: (zoom: number, about?: Pixel) => void;
  /** Glides on after a release at so many pixels a second, or comes to rest. */
  glide: (velocity?: { vx: number; vy: number }) => void;
  /** Shows pictures larger or smaller about a pixel, until the next view that is shown. */
  previewPinch: (preview: PinchPreview) => void;
  resize: (width: number, height: number) => void;
  onFrame: (listener: () => void) => () => void;
  /** Tells of changes of `resting()` and `stage()`. */
  onRest: (listener: () => void) => () => void;
  /** Ends what still moves. */
  stop: () => void;
}

/** How far beyond the view things are drawn, for pans to bring in. */
const stageMarginPx = 384;

export function createSurface(start: SurfaceView, zoomRange: ZoomRange): Surface {
  let view = centerOn({ ...start, zoom: clampZoom(start.zoom, zoomRange) }, start);
  let restingView = view;
  let stage = stageFor(view);
  let pinch: PinchPreview | undefined;
  let isHeld = false;
  let frame = 0;
  let gliding = 0;
  const frameListeners = new Set<() => void>();
  const restListeners = new Set<() => void>();

  const tellFrame = () => {
    frame = 0;
    for (const listener of frameListeners) listener();
  };
  const tellRest = () => {
    for (const listener of restListeners) listener();
  };
  const change = (next: SurfaceView) => {
    view = next;
    frame ||= requestAnimationFrame(tellFrame);
    const { board, area } = stage;
    if (boardFor(view, board) === board && contains(area, shownArea(board, view))) return;
    stage = stageFor(view, board);
    tellRest();
  };
  const stopGliding = () => {
    cancelAnimationFrame(gliding);
    gliding = 0;
  };
  const rest = () => {
    stopGliding();
    if (restingView === view) return;
    restingView = view;
    tellRest();
  };
  const settle = (next: SurfaceView) => {
    pinch = undefined;
    change(next);
    rest();
  };

  return {
    zoomRange,
    latest: () => view,
    resting: () => restingView,
    stage: () => stage,
    pinch: () => pinch,
    isHeld: () => isHeld,
    hold(isHeldNow) {
      isHeld = isHeldNow;
    },
    move(next) {
      stopGliding();
      change(next);
    },
    rest,
    show: (center, zoom = view.zoom) =>
      settle(centerOn({ ...view, zoom: clampZoom(zoom, zoomRange) }, center)),
    zoomTo(zoom, about = { x: view.width / 2, y: view.height / 2 }) {
      const target = clampZoom(zoom, zoomRange);
      settle(target === view.zoom ? view : zoomAbout(view, about.x, about.y, target));
    },
    glide(velocity) {
      const glide = planGlide(velocity);
      if (!glide) return rest();
      const from = view;
      const startMs = performance.now();
      const step = () => {
        const elapsed = clampValue((performance.now() - startMs) / 1000, 0, glide.seconds);
        const { dx, dy } = glide.travelAfter(elapsed);
        change(panBy(from, dx, dy));
        if (elapsed < glide.seconds) gliding = requestAnimationFrame(step);
        else rest();
      };
      stopGliding();
      gliding = requestAnimationFrame(step);
    },
    previewPinch(preview) {
      pinch = preview;
      frame ||= requestAnimationFrame(tellFrame);
    },
    resize(width, height) {
      if (width === view.width && height === view.height) return;
      settle({ ...view, width, height });
    },
    onFrame: (listener) => addListener(frameListeners, listener),
    onRest: (listener) => addListener(restListeners, listener),
    stop() {
      stopGliding();
      cancelAnimationFrame(frame);
      frame = 0;
    },
  };
}

function stageFor(view: SurfaceView, current?: Board): Stage {
  const board = boardFor(view, current);
  return { board, area: shownArea(board, view, stageMarginPx) };
}

function addListener(listeners: Set<() => void>, listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** What a finger that lifts while it moves leaves the ground: less than its speed, and a steady slowing down. */
const glideShare = 0.3;
// In pixels and seconds.
const slowestGlide = 80;
const fastestGlide = 1400;
const glideDeceleration = 750;

interface Glide {
  seconds: number;
  /** How far the ground has come after so many seconds, in pixels. */
  travelAfter: (seconds: number) => { dx: number; dy: number };
}

/** The way of the ground after a release at so many pixels a second; undefined when it just stays. */
export function planGlide(velocity: { vx: number; vy: number } | undefined): Glide | undefined {
  if (!velocity) return undefined;
  const { vx, vy } = velocity;
  const speed = glideShare * Math.hypot(vx, vy);
  if (speed < slowestGlide) return undefined;
  const startSpeed = Math.min(speed, fastestGlide);
  const seconds = startSpeed / glideDeceleration;
  const direction = Math.atan2(vy, vx);
  return {
    seconds,
    travelAfter(elapsed) {
      const way = startSpeed * elapsed - (startSpeed * elapsed * elapsed) / (2 * seconds);
      return { dx: way * Math.cos(direction), dy: way * Math.sin(direction) };
    },
  };
}

import { boxOfPlaces } from '../core/earth/lonLatBox';
import { tileSize } from '../core/earth/webMercator';
import type { LatLon, LonLatBox } from '../core/records';
import { type GroundFrame, measureEdgeButtons, measureFreeGround } from './freeGround';
import type { Surface } from './surface';
import { groundAt, type Pixel, panBy, pixelOf, type SurfaceView } from './view';

const nearestFit = 18;
const farthestFit = 11;
const filledShare = 0.8;
/** A single place counts as a box of this size. */
const leastSpanDeg = 1e-6;

/** The nearest zoom at which a box fills at most four fifths of the view; for a larger box the farthest one. */
export function fitZoomForSpan(
  lonSpan: number,
  latSpan: number,
  lat: number,
  width: number,
  height: number,
): number {
  const narrowing = Math.max(0.01, Math.cos((lat * Math.PI) / 180));
  for (let zoom = nearestFit; zoom > farthestFit; zoom--) {
    const pixelsPerDegree = (tileSize * 2 ** zoom) / 360;
    if (
      Math.max(lonSpan, leastSpanDeg) * pixelsPerDegree <= filledShare * width &&
      (Math.max(latSpan, leastSpanDeg) * pixelsPerDegree) / narrowing <= filledShare * height
    ) {
      return zoom;
    }
  }
  return farthestFit;
}

/** Centre and zoom that show a box whole, as far as `fitZoomForSpan` goes. */
export function frameBox(
  [west, south, east, north]: LonLatBox,
  width: number,
  height: number,
): LatLon & { zoom: number } {
  const lat = (south + north) / 2;
  return {
    lat,
    lon: (west + east) / 2,
    zoom: fitZoomForSpan(east - west, north - south, lat, width, height),
  };
}

const groundMarginPx = 8;

/** In less a property would be a dot, and its surroundings nothing that one knows. */
const leastGroundPx = 60;

/**
 * The view that shows a box whole in a part of the screen; none when it can be seen there already, or not at all for want
 * of room.
 */
export function frameInGround(
  view: SurfaceView,
  box: LonLatBox,
  ground: GroundFrame,
): SurfaceView | undefined {
  const { left, top, right, bottom } = ground;
  const hasRoom = Math.min(right - left, bottom - top) >= leastGroundPx;
  return hasRoom && !isSeenWhole(view, box, ground) ? fillGround(view, box, ground) : undefined;
}

function isSeenWhole(
  view: SurfaceView,
  [west, south, east, north]: LonLatBox,
  { left, top, right, bottom }: GroundFrame,
): boolean {
  const from = pixelOf(view, { lat: north, lon: west });
  const to = pixelOf(view, { lat: south, lon: east });
  return from.x >= left && from.y >= top && to.x <= right && to.y <= bottom;
}

/** The view that shows a box as near as it fits in a part of the screen. */
export function fillGround(view: SurfaceView, box: LonLatBox, ground: GroundFrame): SurfaceView {
  // There is little room: it may be filled but for a narrow margin.
  const withoutMargin = (size: number) => Math.max(1, size - 2 * groundMarginPx) / filledShare;
  const { left, top, right, bottom } = ground;
  const frame = frameBox(box, withoutMargin(right - left), withoutMargin(bottom - top));
  return centerInGround({ ...view, ...frame }, ground);
}

/** A corner's mark, and what a finger takes for it. */
const cornerPx = 14;
/** How finely places beside the middle are tried. */
const shiftPx = 8;

/**
 * The view that shows a property as near as it fits in a part of the screen, with none of its corners under a button
 * there: beside the middle, where that is needed, or from one level farther away.
 */
export function fillBetweenButtons(
  view: SurfaceView,
  corners: readonly LatLon[],
  ground: GroundFrame,
  buttons: readonly GroundFrame[],
): SurfaceView {
  const filled = fillGround(view, boxOfPlaces(corners), ground);
  const farther = centerInGround(
    { ...filled, ...middleOfBox(boxOfPlaces(corners)), zoom: filled.zoom - 1 },
    ground,
  );
  for (const framed of [filled, farther]) {
    const shift = findShift(
      corners.map((corner) => pixelOf(framed, corner)),
      ground,
      buttons,
    );
    if (shift) return panBy(framed, shift.x, shift.y);
  }
  return filled;
}

const middleOfBox = ([west, south, east, north]: LonLatBox): LatLon => ({
  lat: (south + north) / 2,
  lon: (west + east) / 2,
});

/** The shortest way to where every corner lies free. */
function findShift(
  corners: readonly Pixel[],
  ground: GroundFrame,
  buttons: readonly GroundFrame[],
): Pixel | undefined {
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  const shifts = listShifts(ground.left - Math.min(...xs), ground.right - Math.max(...xs)).flatMap((x) =>
    listShifts(ground.top - Math.min(...ys), ground.bottom - Math.max(...ys)).map((y) => ({ x, y })),
  );
  const isUnder = (at: Pixel, { left, top, right, bottom }: GroundFrame) =>
    at.x > left - cornerPx && at.x < right + cornerPx && at.y > top - cornerPx && at.y < bottom + cornerPx;
  return shifts
    .sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))
    .find((shift) =>
      corners.every(({ x, y }) => {
        const at = { x: x + shift.x, y: y + shift.y };
        return buttons.every((button) => !isUnder(at, button));
      }),
    );
}

/** Steps within what the ground leaves on both sides. */
function listShifts(least: number, most: number): number[] {
  const first = Math.ceil((least + groundMarginPx) / shiftPx);
  const last = Math.floor((most - groundMarginPx) / shiftPx);
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, step) => (first + step) * shiftPx);
}

/** As near as it fits, but for a view that shows a part of it nearer: that part comes into the ground as it is. */
export function frameOrKeepDetail(view: SurfaceView, box: LonLatBox, ground: GroundFrame): SurfaceView {
  const filled = fillGround(view, box, ground);
  const [west, south, east, north] = box;
  const isWithin = view.lon > west && view.lon < east && view.lat > south && view.lat < north;
  const screen = { left: 0, top: 0, right: view.width, bottom: view.height };
  const isDetail = isWithin && view.zoom > filled.zoom + 1 && !isSeenWhole(view, box, screen);
  return isDetail ? centerInGround(view, ground) : filled;
}

/** The view with what stands in its middle in the middle of a part of the screen. */
export function centerInGround(view: SurfaceView, { left, top, right, bottom }: GroundFrame): SurfaceView {
  return panBy(view, (left + right - view.width) / 2, (top + bottom - view.height) / 2);
}

/** The place in the middle of a part of the screen. */
export function middleOfGround(view: SurfaceView, { left, top, right, bottom }: GroundFrame): LatLon {
  return groundAt(view, (left + right) / 2, (top + bottom) / 2);
}

/** Of a long track so many points tell where it lies. */
const mostPlaces = 400;

/** Shows a property or a track whole in the ground that the controls leave free. */
export function showPlaces(surface: Surface, places: readonly LatLon[]): void {
  const view = surface.latest();
  const step = Math.ceil(places.length / mostPlaces);
  const framed = fillBetweenButtons(
    view,
    places.filter((_, index) => index % step === 0),
    measureFreeGround(view),
    measureEdgeButtons(),
  );
  surface.show(framed, framed.zoom);
}

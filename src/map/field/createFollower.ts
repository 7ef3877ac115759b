import type { FollowRequest } from '../../field/hearFix';
import { centerInGround } from '../../surface/frameGround';
import type { GroundFrame } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { centerOn } from '../../surface/view';

/** After the user moved the map, it follows the position again only after this time. */
const lookAroundMs = 12_000;
const restEveryMs = 3000;

/**
 * Keeps the position in the middle of the free ground, but lets the user look elsewhere for a while. The map moves as
 * if dragged by a finger and comes to rest only every few seconds, since each rest draws and loads anew.
 */
export function createFollower(
  surface: Surface,
  findGround: () => GroundFrame,
): {
  follow: (request: FollowRequest) => void;
  stop: () => void;
} {
  let shown = surface.latest();
  let movedAtMs = Number.NEGATIVE_INFINITY;
  let willRest = false;
  const stop = surface.onFrame(() => {
    if (surface.latest() !== shown) movedAtMs = Date.now();
  });
  let waiting: FollowRequest | undefined;
  const goThere = ({ center, leastZoom }: FollowRequest) => {
    const view = surface.latest();
    // A request with a zoom comes from the user, who wants to see the position now.
    if (!leastZoom && Date.now() - movedAtMs < lookAroundMs) return;
    movedAtMs = Number.NEGATIVE_INFINITY;
    const zoom = Math.max(view.zoom, leastZoom);
    const next = centerInGround({ ...centerOn(view, center), zoom }, findGround());
    if (view.zoom < leastZoom) surface.show(next, zoom);
    else surface.move(next);
    shown = surface.latest();
    if (willRest) return;
    willRest = true;
    setTimeout(() => {
      willRest = false;
      if (surface.latest() === shown) surface.rest();
    }, restEveryMs);
  };
  // The map moves in the next frame, once the panels over it are drawn for the new position. A page out of sight has no
  // frames: of the requests that come meanwhile only the last one counts.
  const follow = (request: FollowRequest) => {
    const isScheduled = waiting !== undefined;
    waiting = { ...request, leastZoom: Math.max(request.leastZoom, waiting?.leastZoom ?? 0) };
    if (isScheduled) return;
    requestAnimationFrame(() => {
      const last = waiting;
      waiting = undefined;
      if (last) goThere(last);
    });
  };
  return { follow, stop };
}

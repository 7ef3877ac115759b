import type { FollowRequest } from '../../field/hearFix';
import { centerInGround } from '../../surface/frameGround';
import type { GroundFrame } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { centerOn, isSamePlace } from '../../surface/view';

/** After the user moved the map, it follows the position again only after this time. */
const lookAroundMs = 12_000;
const restEveryMs = 3000;

interface Follower {
  /** Shows where the position is now, unless the user looks elsewhere. */
  follow: (request: FollowRequest) => void;
  stop: () => void;
}

/**
 * Keeps the position in the middle of the free ground, but lets the user look elsewhere for a while. The map moves as
 * if dragged by a finger and comes to rest only every few seconds, since each rest draws and loads anew.
 */
export function createFollower(surface: Surface, findGround: () => GroundFrame): Follower {
  let shown = surface.latest();
  let movedAtMs = Number.NEGATIVE_INFINITY;
  // A phone that is turned has another view of the same place.
  const isUntouched = () => !surface.isHeld() && isSamePlace(surface.latest(), shown);
  const stopListening = surface.onFrame(() => {
    if (!isUntouched()) movedAtMs = Date.now();
  });
  let resting: ReturnType<typeof setTimeout> | undefined;
  const restLater = () => {
    resting ??= setTimeout(() => {
      resting = undefined;
      if (isUntouched()) surface.rest();
    }, restEveryMs);
  };
  const lead = ({ center, leastZoom }: FollowRequest) => {
    // Two fingers that zoom, or one that drags a corner, change no view until they lift.
    if (surface.isHeld()) movedAtMs = Date.now();
    // A request with a zoom comes from the user, who wants to see the position now.
    const isAskedFor = leastZoom > 0;
    if (!isAskedFor && Date.now() - movedAtMs < lookAroundMs) return;
    movedAtMs = Number.NEGATIVE_INFINITY;
    const view = surface.latest();
    const zoom = Math.max(view.zoom, leastZoom);
    const next = centerInGround({ ...centerOn(view, center), zoom }, findGround());
    if (view.zoom < leastZoom) surface.show(next, zoom);
    else surface.move(next);
    shown = surface.latest();
    restLater();
  };
  let frame = 0;
  let joinedZoom = 0;
  return {
    // In the next frame the panels over the map are drawn for the new position. A page out of sight has no frames: of
    // the requests that come meanwhile only the last one counts, as near as any of them asked.
    follow({ center, leastZoom }) {
      cancelAnimationFrame(frame);
      joinedZoom = Math.max(joinedZoom, leastZoom);
      frame = requestAnimationFrame(() => {
        lead({ center, leastZoom: joinedZoom });
        joinedZoom = 0;
      });
    },
    stop() {
      stopListening();
      cancelAnimationFrame(frame);
      clearTimeout(resting);
    },
  };
}

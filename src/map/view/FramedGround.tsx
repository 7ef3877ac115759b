import { useEffect, useEffectEvent, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { fillGround, frameInGround, frameOrKeepDetail, measureFreeGround } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { SurfaceView } from '../../surface/view';

interface FramedGroundProps {
  surface: Surface;
  places: readonly LatLon[];
  /** Another value tells that the panel has grown or shrunk. */
  occasion?: unknown;
  /** Another value is another thing, which is shown though the map was moved since the last one. */
  subject?: unknown;
  /** They fill the ground instead of only lying in it, and the map stays there afterwards. */
  isFilling?: boolean;
  /** Who looks at a part of them goes on looking at it. */
  keepsDetail?: boolean;
}

/**
 * Stands beside a panel, also one that is still loading: once that is there it brings the places into the ground that
 * is left, also when the phone is turned, and leaves the view alone as soon as somebody moves it. When the panel goes
 * the map stands as before.
 */
export function FramedGround(props: FramedGroundProps) {
  const { surface, places, occasion, subject, isFilling = false, keepsDetail = false } = props;
  const { width, height } = useRestingView(surface);
  const before = useRef<SurfaceView>(undefined);
  const shown = useRef<SurfaceView>(undefined);
  const isUntouched = () => {
    const { lat, lon, zoom } = surface.latest();
    const own = shown.current;
    return own !== undefined && own.lat === lat && own.lon === lon && own.zoom === zoom;
  };
  const framed = useRef(subject);
  const frame = useEffectEvent(() => {
    if (framed.current !== subject && !isUntouched()) before.current = undefined;
    framed.current = subject;
    if (places.length === 0 || (before.current && !isUntouched())) return;
    const view = surface.latest();
    before.current ??= view;
    const ground = measureFreeGround(view);
    const next = keepsDetail
      ? frameOrKeepDetail(view, places, ground)
      : (isFilling ? fillGround : frameInGround)(view, places, ground);
    if (next) surface.show(next, next.zoom);
    shown.current = surface.latest();
  });
  const goBack = useEffectEvent(() => {
    if (!isFilling && before.current && isUntouched()) surface.show(before.current, before.current.zoom);
    before.current = undefined;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another size is another free ground
  useEffect(() => frame(), [width, height, occasion, subject]);
  useEffect(() => () => goBack(), []);
  return null;
}

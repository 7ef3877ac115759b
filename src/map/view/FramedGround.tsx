import { useEffect, useEffectEvent, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { fillGround, frameInGround, frameOrKeepDetail, measureFreeGround } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { SurfaceView } from '../../surface/view';

interface FramedGroundProps {
  surface: Surface;
  /** What has to be in view beside the panel. */
  places: readonly LatLon[];
  /** Changes whenever the panel has grown or shrunk: the places are framed again. */
  occasion?: unknown;
  /** Changes when the places belong to another thing: it is framed even if the user has moved the map. */
  subject?: unknown;
  /** The places fill the free ground as far as they can, and the map stays there when the panel closes. */
  isFilling?: boolean;
  /** A map that shows only a part of the places, from nearer, goes on showing that part. */
  keepsDetail?: boolean;
}

/**
 * Rendered beside a panel over the map. Moves the map so that the places are in view on the ground that the panel
 * leaves free, and again when the phone is turned, but not any more once the user has moved the map. When the panel
 * closes the map goes back to where it was.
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: the free ground changes with these values
  useEffect(() => frame(), [width, height, occasion, subject]);
  useEffect(() => () => goBack(), []);
  return null;
}

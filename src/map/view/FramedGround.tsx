import { useEffect, useEffectEvent, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { fillGround, frameInGround, frameOrKeepDetail } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import { isSamePlace, type SurfaceView } from '../../surface/view';

interface FramedGroundProps {
  surface: Surface;
  /** What has to be in view beside the panel. */
  places: readonly LatLon[];
  /** Changes whenever the panel has grown or shrunk: the places are framed again. */
  occasion?: unknown;
  /** Changes when the places belong to another thing: it is framed even if the user has moved the map. */
  subject?: unknown;
  fit?: keyof typeof fits;
}

const fits = {
  /** The map moves only if the places can't be seen yet. */
  'in-view': frameInGround,
  /** The places fill the free ground as far as they can, and the map stays there when the panel closes. */
  filling: fillGround,
  /** A map that shows only a part of the places, from nearer, goes on showing that part. */
  'keep-detail': frameOrKeepDetail,
};

/**
 * Rendered beside a panel over the map. Moves the map so that the places are in view on the ground that the panel
 * leaves free, and again when the phone is turned, but not any more once the user has moved the map. When the panel
 * closes the map goes back to where it was.
 */
export function FramedGround(props: FramedGroundProps) {
  const { surface, places, occasion, subject, fit = 'in-view' } = props;
  const { width, height } = useRestingView(surface);
  const before = useRef<SurfaceView>(undefined);
  const shown = useRef<SurfaceView>(undefined);
  const isUntouched = () => shown.current !== undefined && isSamePlace(shown.current, surface.latest());
  const framed = useRef(subject);
  const frame = useEffectEvent(() => {
    if (framed.current !== subject && !isUntouched()) before.current = undefined;
    framed.current = subject;
    if (places.length === 0 || (before.current && !isUntouched())) return;
    const view = surface.latest();
    before.current ??= view;
    const next = fits[fit](view, places, measureFreeGround(view));
    if (next) surface.show(next, next.zoom);
    shown.current = surface.latest();
  });
  const goBack = useEffectEvent(() => {
    if (fit !== 'filling' && before.current && isUntouched())
      surface.show(before.current, before.current.zoom);
    before.current = undefined;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the free ground changes with these values
  useEffect(() => frame(), [width, height, occasion, subject]);
  useEffect(() => () => goBack(), []);
  return null;
}

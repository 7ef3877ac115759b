import { useEffect, useEffectEvent, useRef } from 'react';
import type { LonLatBox } from '../../core/records';
import { fillGround, frameInGround, frameOrKeepDetail } from '../../surface/frameGround';
import { measureFreeGround } from '../../surface/freeGround';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import { isSamePlace, type SurfaceView } from '../../surface/view';

interface FramedGroundProps {
  surface: Surface;
  /** What has to be in view beside the panel, if anything. Not looked for while a finger only redraws the panel. */
  findBox: () => LonLatBox | undefined;
  /** Changes whenever the panel has grown or shrunk: the box is framed again. */
  occasion?: unknown;
  /** Changes when the box belongs to another thing: it is framed even if the user has moved the map. */
  subject?: unknown;
  fit?: keyof typeof fits;
}

const fits = {
  /** The map moves only if the box can't be seen yet. */
  'in-view': frameInGround,
  /** The box fills the free ground as far as it can, and the map stays there when the panel closes. */
  filling: fillGround,
  /** A map that shows only a part of the box, from nearer, goes on showing that part. */
  'keep-detail': frameOrKeepDetail,
};

/** How the map was moved for the panel. */
interface Framing {
  subject: unknown;
  /** Where the map goes back to. */
  before: SurfaceView;
  /** Where it is as long as the user hasn't moved it. */
  shown: SurfaceView;
}

/**
 * Rendered beside a panel over the map. Moves the map so that the box is in view on the ground that the panel
 * leaves free, and again when the phone is turned, but not any more once the user has moved the map. When the panel
 * closes the map goes back to where it was.
 */
export function FramedGround(props: FramedGroundProps) {
  const { surface, findBox, occasion, subject, fit = 'in-view' } = props;
  const { width, height } = useRestingView(surface);
  const framing = useRef<Framing>(undefined);
  const frame = useEffectEvent(() => {
    const former = framing.current;
    const view = surface.latest();
    const isUntouched = former !== undefined && isSamePlace(former.shown, view);
    const isMovedByUser = former !== undefined && !isUntouched;
    const box = isMovedByUser && former.subject === subject ? undefined : findBox();
    if (!box) return;
    const next = fits[fit](view, box, measureFreeGround(view));
    if (next) surface.show(next, next.zoom);
    framing.current = { subject, before: isUntouched ? former.before : view, shown: surface.latest() };
  });
  const goBack = useEffectEvent(() => {
    const former = framing.current;
    framing.current = undefined;
    if (fit === 'filling' || !former || !isSamePlace(former.shown, surface.latest())) return;
    surface.show(former.before, former.before.zoom);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the free ground changes with these values
  useEffect(() => frame(), [width, height, occasion, subject]);
  useEffect(() => () => goBack(), []);
  return null;
}

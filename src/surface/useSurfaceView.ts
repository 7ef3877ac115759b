import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react';
import type { LatLon } from '../core/records';
import { createSurface, type Stage, type Surface } from './surface';
import type { SurfaceView, ZoomRange } from './view';

interface SurfaceOptions {
  /** The element that shows the ground; its size is the view's. */
  element: RefObject<HTMLElement | null>;
  zoomRange: ZoomRange;
  /** Where to begin, for a window of this size. Asked once. */
  firstView: (width: number, height: number) => LatLon & { zoom: number };
}

/**
 * A ground that can be moved, for one screen:
 *
 *   const element = useRef<HTMLDivElement>(null);
 *   const surface = useSurfaceView({ element, zoomRange: { min: 4, max: 20 }, firstView });
 *   useGestures(element, surface, { onTap });
 *   <div ref={element}>
 *     <PinchedStack surface={surface}><TileLayer surface={surface} offline={offline} /></PinchedStack>
 *     <Drawings surface={surface} />       draws with `useStage`, inside a `MovedGroup`
 *   </div>
 *
 * The surface itself never changes; a component that needs its values takes `useRestingView` or `useStage`.
 */
export function useSurfaceView({ element, zoomRange, firstView }: SurfaceOptions): Surface {
  const [surface] = useState(() => {
    const { innerWidth: width, innerHeight: height } = window;
    return createSurface({ ...firstView(width, height), width, height }, zoomRange);
  });
  useEffect(() => {
    const measure = () => {
      const { clientWidth, clientHeight } = element.current ?? {};
      if (clientWidth && clientHeight) surface.resize(clientWidth, clientHeight);
    };
    const observer = new ResizeObserver(measure);
    if (element.current) observer.observe(element.current);
    return () => {
      observer.disconnect();
      surface.stop();
    };
  }, [element, surface]);
  return surface;
}

/** The view as it last came to rest. */
export function useRestingView(surface: Surface): SurfaceView {
  return useSyncExternalStore(surface.onRest, surface.resting);
}

/** The board to draw on and the part of it to fill; changes with the zoom and when a pan leaves that part. */
export function useStage(surface: Surface): Stage {
  return useSyncExternalStore(surface.onRest, surface.stage);
}

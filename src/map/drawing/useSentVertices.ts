import { useEffect } from 'react';
import type { RingVertex } from '../../core/ringVertex';
import type { MapGroups } from '../groups';
import { findFirstView } from '../view/firstView';

/** Asks, when the map opens, whether vertices from another screen may replace the unfinished drawing. */
export function useSentVertices(
  { surface, area }: Pick<MapGroups, 'surface' | 'area'>,
  vertices: readonly RingVertex[] | undefined,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what the map was opened with
  useEffect(() => {
    if (!vertices) return;
    area.makeRoom(() => {
      area.replace(vertices);
      const view = findFirstView({ ...surface.latest(), features: [], vertices });
      surface.show(view, view.zoom);
    });
  }, []);
}

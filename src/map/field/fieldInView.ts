import { useEffect } from 'react';
import { boxOfPlaces } from '../../core/lonLatBox';
import type { LatLon } from '../../core/records';
import { fieldState } from '../../field/fieldState';
import { followPosition } from '../../field/positionWatch';
import { openFieldTools } from '../../field/track/openFieldTools';
import { everyCover, measureFreeGround } from '../../surface/freeGround';
import { showBox } from '../../surface/showBox';
import type { Surface } from '../../surface/surface';
import { isSamePlace } from '../../surface/view';
import type { MapGroups } from '../groups';
import { mapZoomRange } from '../view/firstView';
import { createFollower } from './createFollower';

/** A map that would show nothing but the whole country opens on the track. `hasPlace`: it was opened to show a place. */
export function useTrackInView(
  { surface, area }: Pick<MapGroups, 'surface' | 'area'>,
  hasPlace: () => boolean,
): void {
  const latestArea = area.latest;
  useEffect(() => {
    const opened = surface.latest();
    void openFieldTools().then(() => {
      const isUnmoved = isSamePlace(opened, surface.latest());
      const isPlain = opened.zoom === mapZoomRange.min && !hasPlace() && latestArea().vertices.length === 0;
      const { points } = fieldState().track;
      if (isUnmoved && isPlain && points.length) showPlaces(surface, points);
    });
  }, [surface, hasPlace, latestArea]);
}

/** While the surveyor's position is looked for, the map goes along with it. */
export function usePositionInView(surface: Surface, hasPlace: () => boolean): void {
  useEffect(() => {
    const { follow, stop } = createFollower(surface, () => measureFreeGround(surface.latest(), everyCover));
    const leave = followPosition({ follow, isElsewhere: hasPlace() });
    return () => {
      leave();
      stop();
    };
  }, [surface, hasPlace]);
}

/** Shows a track or an area whole. */
export function showPlaces(surface: Surface, places: readonly LatLon[]): void {
  // One frame later, when the track's panel has its new height.
  requestAnimationFrame(() => showBox(surface, boxOfPlaces(places)));
}

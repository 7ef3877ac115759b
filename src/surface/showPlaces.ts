import type { LatLon } from '../core/records';
import { fillBetweenButtons } from './frameGround';
import { measureEdgeButtons, measureFreeGround } from './freeGround';
import type { Surface } from './surface';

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

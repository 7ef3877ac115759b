import type { LonLatBox } from '../core/webMercator';
import { fillGround } from './frameGround';
import { measureGroundBetweenEdges } from './freeGround';
import type { Surface } from './surface';

/** Shows a box in the ground that the controls leave free. */
export function showBox(surface: Surface, box: LonLatBox): void {
  const view = surface.latest();
  const framed = fillGround(view, box, measureGroundBetweenEdges(view));
  surface.show(framed, framed.zoom);
}

import { getMainPolygonRings } from '../../core/earth/featureGeometry';
import { bboxesOverlap, boxOfPlaces, boxOfRings } from '../../core/earth/lonLatBox';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { latLonToTile } from '../../core/earth/webMercator';
import { squaredDistanceToRing } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { outlineOfFeature } from '../../registries/card/featureOutline';
import { showPlaces } from '../../surface/frameGround';
import { extentOf, type SurfaceView } from '../../surface/view';
import type { BaseGroups } from '../baseGroups';
import type { MapMode } from '../useMapMode';

/** What "Usar esta área" and "Dividir" mean: the area in sight, and not one that was drawn kilometres away. */
type MeantArea =
  | { kind: 'drawing' }
  /** A property that was brought onto the map. */
  | { kind: 'feature'; feature: PublicFeature }
  /** The drawn area is out of sight, and nothing else is there: it has to be shown first. */
  | { kind: 'away' };

interface MapContents {
  drawn: readonly RingVertex[];
  imported: readonly PublicFeature[];
  mode: MapMode;
}

export function chooseMeantArea({ drawn, imported, mode }: MapContents, view: SurfaceView): MeantArea {
  const isDrawnSeen = drawn.length >= 3 && isInSight(drawn, view);
  const isDrawing = mode === 'draw' || mode === 'edit';
  if (drawn.length >= 3 ? isDrawing && isDrawnSeen : isDrawing || drawn.length > 0)
    return { kind: 'drawing' };

  const [feature, ...others] = imported.filter(({ isUsableAsProject, geometry }) => {
    const outline = isUsableAsProject && getMainPolygonRings(geometry)?.[0];
    return outline && bboxesOverlap(boxOfRings([outline]), extentOf(view));
  });
  const isNearest = () => distanceToMiddle(outlineOfFeature(feature!), view) < distanceToMiddle(drawn, view);
  if (feature && others.length === 0 && (!isDrawnSeen || isNearest())) return { kind: 'feature', feature };
  return { kind: drawn.length >= 3 && !isDrawnSeen ? 'away' : 'drawing' };
}

export const isInSight = (ring: readonly LatLon[], view: SurfaceView) =>
  bboxesOverlap(boxOfPlaces(ring), extentOf(view));

function distanceToMiddle(ring: readonly LatLon[], view: LatLon): number {
  const toPlane = ({ lat, lon }: LatLon) => latLonToTile(lat, lon, 0);
  return squaredDistanceToRing(toPlane(view), ring.map(toPlane));
}

export const findMeantArea = ({ area, features, mode, surface }: BaseGroups): MeantArea =>
  chooseMeantArea(
    { drawn: area.vertices, imported: features.imported, mode: mode.current },
    surface.resting(),
  );

export function showDrawnArea({ area, surface }: Pick<BaseGroups, 'area' | 'surface'>): void {
  showPlaces(surface, area.latest().vertices);
}

/**
 * When areas have come onto the map the next tap is meant for one of them: it must not draw a corner, nor do nothing
 * because the map was only moved. `view`: where the map went to show them, which may be far from the drawing.
 */
export function selectUnlessDrawing(
  { area, mode }: Pick<BaseGroups, 'area' | 'mode'>,
  view?: SurfaceView,
): void {
  const { vertices } = area.latest();
  if (vertices.length === 0 || (view && !isInSight(vertices, view))) mode.pickAreas();
}

import { geometryPolygons } from '../../core/geometry/trapezoids';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import { type Frame, fitMercatorFrame } from '../reportParts/mapFrame';

/** Which part of an attached picture the report shows. */

/** The free room around the property and around the polygons of a detail, as a share of their extent. */
const propertyMargin = 0.05;
const detailMargin = 0.35;

/** A detail shows at most this share of the whole picture's width: a larger one would tell nothing new. */
const largestDetailShare = 0.6;
/** A detail has at least this share, or single pixels would show. */
const smallestDetailShare = 0.12;

/** The ground around the property; undefined when the picture doesn't reach beyond it on all sides. */
export function findPropertyFrame(
  picture: Frame | undefined,
  property: FeatureGeometry,
  aspect: number,
): Frame | undefined {
  const rings = geometryPolygons(property).flatMap(([outer]) => (outer?.length ? [outer] : []));
  if (!picture || rings.length === 0) return undefined;
  const frame = fitMercatorFrame(rings, aspect, propertyMargin);
  const [west, south, east, north] = frame;
  const isWithin = west >= picture[0] && south >= picture[1] && east <= picture[2] && north <= picture[3];
  return isWithin ? frame : undefined;
}

/** The ground around the polygons, for a second picture; undefined when they are large enough on the first. */
export function findDetailFrame(
  shown: Frame | undefined,
  outlines: readonly (readonly LonLatRing[])[],
  aspect: number,
): Frame | undefined {
  const rings = outlines.flat();
  if (!shown || rings.length === 0) return undefined;
  const frame = fitMercatorFrame(rings, aspect, detailMargin);
  const share = widthOf(frame) / widthOf(shown);
  if (share > largestDetailShare) return undefined;
  return share < smallestDetailShare ? enlarge(frame, smallestDetailShare / share) : frame;
}

const widthOf = ([west, , east]: Frame) => east - west;

/** Around the frame's middle. */
function enlarge([west, south, east, north]: Frame, factor: number): Frame {
  const [lon, lat] = [(west + east) / 2, (south + north) / 2];
  const move = (edge: number, middle: number) => middle + (edge - middle) * factor;
  return [move(west, lon), move(south, lat), move(east, lon), move(north, lat)];
}

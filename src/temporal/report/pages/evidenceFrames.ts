import { boxOfRings } from '../../../core/earth/lonLatBox';
import type { FeatureGeometry, LonLatRing } from '../../../core/earth/publicFeature';
import { geometryPolygons } from '../../../core/geometry/polygonRings';
import type { LonLatBox } from '../../../core/records';
import { fitMercatorFrame } from '../../reportParts/mapFrame';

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
  picture: LonLatBox | undefined,
  property: FeatureGeometry,
  aspect: number,
): LonLatBox | undefined {
  const rings = geometryPolygons(property).flatMap(([outer]) => (outer?.length ? [outer] : []));
  if (!picture || rings.length === 0) return undefined;
  const frame = fitMercatorFrame(rings, aspect, propertyMargin);
  const [west, south, east, north] = frame;
  const isWithin = west >= picture[0] && south >= picture[1] && east <= picture[2] && north <= picture[3];
  return isWithin ? frame : undefined;
}

interface FirstPicture {
  /** The ground that the attached picture covers. */
  picture: LonLatBox | undefined;
  /** The part of it that the report shows first; the whole picture if undefined. */
  shown?: LonLatBox;
}

/** The ground around the polygons, for a second picture; undefined when they are large enough on the first. */
export function findDetailFrame(
  { picture, shown = picture }: FirstPicture,
  outlines: readonly (readonly LonLatRing[])[],
  aspect: number,
): LonLatBox | undefined {
  const rings = outlines.flat();
  if (!picture || !shown || rings.length === 0) return undefined;
  const frame = fitMercatorFrame(rings, aspect, detailMargin);
  const share = widthOf(frame) / widthOf(shown);
  if (share > largestDetailShare) return undefined;
  const detail = share < smallestDetailShare ? enlarge(frame, smallestDetailShare / share) : frame;
  return moveInto(detail, groundWith(picture, rings));
}

/** The picture's ground and that of polygons which reach beyond it: the detail must not cut them off. */
function groundWith([west, south, east, north]: LonLatBox, rings: readonly LonLatRing[]): LonLatBox {
  const corners: LonLatRing = [
    [west, south],
    [east, north],
  ];
  return boxOfRings([corners, ...rings]);
}

/** Without an empty strip at the ground's edge. A frame larger than the ground is centred on it. */
function moveInto([west, south, east, north]: LonLatBox, ground: LonLatBox): LonLatBox {
  const across = distanceInto([west, east], [ground[0], ground[2]]);
  const upwards = distanceInto([south, north], [ground[1], ground[3]]);
  return [west + across, south + upwards, east + across, north + upwards];
}

type Span = readonly [from: number, to: number];

function distanceInto([from, to]: Span, [lowest, highest]: Span): number {
  if (to - from > highest - lowest) return (lowest + highest - from - to) / 2;
  return Math.max(lowest - from, 0) + Math.min(highest - to, 0);
}

const widthOf = ([west, , east]: LonLatBox) => east - west;

/** Around the frame's middle. */
function enlarge([west, south, east, north]: LonLatBox, factor: number): LonLatBox {
  const [lon, lat] = [(west + east) / 2, (south + north) / 2];
  const move = (edge: number, middle: number) => middle + (edge - middle) * factor;
  return [move(west, lon), move(south, lat), move(east, lon), move(north, lat)];
}

import simplify from 'simplify-js';
import { featureBox, listOuterRings } from '../../core/featureGeometry';
import { signedRingArea } from '../../core/geometry/ring';
import type { FeatureGeometry, PublicFeature } from '../../core/publicFeature';
import { type Board, type BoardArea, type Pixel, placeOnBoard } from '../../surface/view';

/** Shorter rings are drawn as they are. */
const longRing = 400;

interface Drawn {
  board: Board;
  tolerancePx: number;
  path: string;
}

/** A feature is looked at many times while its board stays: each keeps its last path. */
const drawn = new WeakMap<FeatureGeometry, Drawn>();

/** SVG path of a feature's outlines on a board; long ones lose what is smaller than the tolerance. */
export function buildFeaturePath(geometry: FeatureGeometry, board: Board, tolerancePx = 0.5): string {
  const known = drawn.get(geometry);
  if (known?.board === board && known.tolerancePx === tolerancePx) return known.path;
  const path = listOuterRings(geometry)
    .map((ring) => buildRingPath(ring, board, tolerancePx))
    .join('');
  drawn.set(geometry, { board, tolerancePx, path });
  return path;
}

export function buildRingPath(
  ring: readonly (readonly [lon: number, lat: number])[],
  board: Board,
  tolerancePx = 0.5,
): string {
  const places = ring.map(([lon, lat]) => placeOnBoard(board, { lat, lon }));
  const kept = places.length > longRing ? simplify(places, tolerancePx, true) : places;
  // All run the same way round: outlines that overlap in one shape would cancel each other's fill.
  return `${buildLinePath(signedRingArea(kept) < 0 ? kept.reverse() : kept)}Z`;
}

export function buildLinePath(places: readonly Pixel[]): string {
  let path = '';
  for (const { x, y } of places) {
    path += `${path ? 'L' : 'M'}${writeTenths(Math.round(x * 10))} ${writeTenths(Math.round(y * 10))}`;
  }
  return path;
}

/** From whole numbers: writing fractions took most of the time that thousands of parcels need. */
function writeTenths(tenths: number): string {
  const rest = Math.abs(tenths % 10);
  const whole = Math.trunc(tenths / 10);
  if (rest === 0) return `${whole}`;
  return `${whole === 0 && tenths < 0 ? '-0' : whole}.${rest}`;
}

export function boxOnBoard(geometry: FeatureGeometry, board: Board): BoardArea {
  const [west, south, east, north] = featureBox(geometry);
  const topLeft = placeOnBoard(board, { lat: north, lon: west });
  const bottomRight = placeOnBoard(board, { lat: south, lon: east });
  return { left: topLeft.x, top: topLeft.y, right: bottomRight.x, bottom: bottomRight.y };
}

/** The features that can be seen before the stage changes. */
export function listShown(
  features: readonly PublicFeature[],
  board: Board,
  area: BoardArea,
): PublicFeature[] {
  return features.filter(({ geometry }) => {
    const { left, top, right, bottom } = boxOnBoard(geometry, board);
    return left < area.right && right > area.left && top < area.bottom && bottom > area.top;
  });
}

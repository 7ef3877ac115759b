import simplify from 'simplify-js';
import { featureBox, listOuterRings } from '../../core/earth/featureGeometry';
import type { FeatureGeometry, PublicFeature } from '../../core/earth/publicFeature';
import { signedRingArea } from '../../core/geometry/ring';
import { type Board, type BoardArea, boxOnBoard, overlaps, placeOnBoard } from '../../surface/board';
import { pathThrough } from '../../surface/svgPath';
import type { Pixel } from '../../surface/view';

/** A ring with more positions than this is simplified. */
const longRing = 400;

/** Nobody sees smaller details. */
const finestDetailPx = 0.5;

interface DrawnPath {
  board: Board;
  tolerancePx: number;
  path: string;
}

/** The last path of each geometry, since it is asked for many times on the same board. */
const drawnPaths = new WeakMap<FeatureGeometry, DrawnPath>();

/** The SVG path of a feature's outlines on a board; long ones lose details that are smaller than the tolerance. */
export function buildFeaturePath(
  geometry: FeatureGeometry,
  board: Board,
  tolerancePx = finestDetailPx,
): string {
  const known = drawnPaths.get(geometry);
  if (known?.board === board && known.tolerancePx === tolerancePx) return known.path;
  const path = listOuterRings(geometry)
    .map((ring) => buildRingPath(ring, board, tolerancePx))
    .join('');
  drawnPaths.set(geometry, { board, tolerancePx, path });
  return path;
}

/** The path of a polygon with holes, its outer ring first. */
export function buildPolygonPath(polygon: readonly LonLatLine[], board: Board): string {
  return polygon
    .map((ring, index) => writeRing(placeRing(ring, board), index === 0 ? 'outline' : 'hole'))
    .join('');
}

export function buildRingPath(ring: LonLatLine, board: Board, tolerancePx?: number): string {
  return writeRing(placeRing(ring, board, tolerancePx), 'outline');
}

type LonLatLine = readonly (readonly [lon: number, lat: number])[];

function placeRing(ring: LonLatLine, board: Board, tolerancePx = finestDetailPx): Pixel[] {
  const places = ring.map(([lon, lat]) => placeOnBoard(board, { lat, lon }));
  return places.length > longRing ? simplify(places, tolerancePx, true) : places;
}

/**
 * All outlines of a path run the same way round, since a fill leaves out what lies in two that run against each other:
 * so a hole runs the other way.
 */
function writeRing(places: readonly Pixel[], part: 'outline' | 'hole'): string {
  const isOutline = signedRingArea(places) >= 0;
  return pathThrough(isOutline === (part === 'outline') ? places : places.toReversed(), true);
}

/** The features of which a part lies in the area. */
export function listShown(
  features: readonly PublicFeature[],
  board: Board,
  area: BoardArea,
): PublicFeature[] {
  return features.filter(({ geometry }) => overlaps(area, boxOnBoard(board, featureBox(geometry))));
}

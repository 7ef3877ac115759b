import { boxOfRings } from '../core/earth/lonLatBox';
import type { LonLat, LonLatBox } from '../core/records';

/** The extent of any GeoJSON geometry's coordinates; turned inside out (infinite) without a finite position. */
export function boxOfCoordinates(coordinates: unknown): LonLatBox {
  return boxOfRings([listPositions(coordinates)]);
}

function listPositions(part: unknown): LonLat[] {
  if (!Array.isArray(part)) return [];
  const [lon, lat] = part;
  if (typeof lon !== 'number' || typeof lat !== 'number')
    return part.flatMap((inner) => listPositions(inner));
  return Number.isFinite(lon) && Number.isFinite(lat) ? [[lon, lat]] : [];
}

/** Boxes that only touch do not overlap. */
export function bboxesOverlapStrict(a: LonLatBox, b: LonLatBox): boolean {
  return a[0] < b[2] && a[2] > b[0] && a[1] < b[3] && a[3] > b[1];
}

export function containsBox(outer: LonLatBox, inner: LonLatBox): boolean {
  return outer[0] <= inner[0] && outer[1] <= inner[1] && outer[2] >= inner[2] && outer[3] >= inner[3];
}

/** Whether the boxes hold every place of another one together. */
export function coversBox(boxes: readonly LonLatBox[], box: LonLatBox): boolean {
  const [first, ...others] = boxes.filter((one) => bboxesOverlapStrict(one, box));
  return first !== undefined && listRest(box, first).every((rest) => coversBox(others, rest));
}

/** What is left of a box without another one: strips beside it, and those above and below. */
function listRest(box: LonLatBox, without: LonLatBox): LonLatBox[] {
  const [west, south, east, north] = commonBox(box, without);
  const strips: LonLatBox[] = [
    [box[0], box[1], west, box[3]],
    [east, box[1], box[2], box[3]],
    [west, box[1], east, south],
    [west, north, east, box[3]],
  ];
  return strips.filter((strip) => strip[0] < strip[2] && strip[1] < strip[3]);
}

/** What two overlapping boxes have in common. */
export function commonBox(a: LonLatBox, b: LonLatBox): LonLatBox {
  return [Math.max(a[0], b[0]), Math.max(a[1], b[1]), Math.min(a[2], b[2]), Math.min(a[3], b[3])];
}

/** Places spread evenly over the box, so many in each row and column: shares of areas that are only compared. */
export function spreadPlaces([west, south, east, north]: LonLatBox, steps: number): LonLat[] {
  const middles = Array.from({ length: steps }, (_, step) => (step + 0.5) / steps);
  return middles.flatMap((across) =>
    middles.map((up): LonLat => [west + (east - west) * across, south + (north - south) * up]),
  );
}

/** The box with a margin on each side, as a share of its width and height. */
export function withMargin([west, south, east, north]: LonLatBox, share: number): LonLatBox {
  const [marginX, marginY] = [(east - west) * share, (north - south) * share];
  return [west - marginX, south - marginY, east + marginX, north + marginY];
}

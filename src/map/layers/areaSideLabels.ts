import { formatDistance } from '../../core/format';
import { formatDmsCompact } from '../../core/formatAngle';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { measureTextSlantDeg } from '../../core/geometry/segment';
import { computeSideAzimuth, computeSideDistance, type PlaneVertex } from '../../core/ringGeometry';
import { type BoardArea, containsPixel } from '../../surface/board';
import type { Pixel } from '../../surface/view';
import { middleOf, type Obstacles, type PlacedSide, placeSideLabels } from './placeSideLabels';

/** What is written along a side, and where its middle stands. */
export interface SideLabel extends Pixel {
  index: number;
  /** The direction of the text, which is never upside down. */
  angleDeg: number;
  length: string;
  azimuth: string;
}

interface LabelledRing {
  /** On the screen. */
  corners: readonly Pixel[];
  /** The same corners in metres, as a memorial measures them. */
  positions: readonly PlaneVertex[];
}

/** The labels of the sides whose middle is in view, as far as there is room for them. */
export function listSideLabels(
  { corners, positions }: LabelledRing,
  seen: BoardArea,
  obstacles: Obstacles,
): SideLabel[] {
  const sides = listDrawnSides(corners).filter((side) => containsPixel(seen, middleOf(side)));
  const places = placeSideLabels(sides, obstacles);
  return sides.flatMap((side) => {
    const { index } = side;
    const place = places.get(index);
    if (!place) return [];
    const [from, to] = [valueAround(positions, index), valueAround(positions, index + 1)];
    return {
      ...place,
      index,
      angleDeg: measureTextSlantDeg(side.from, side.to),
      length: formatDistance(computeSideDistance(from, to)),
      azimuth: formatEdgeAzimuth(computeSideAzimuth(from, to)),
    };
  });
}

/** 045°30'00", always as long. */
const formatEdgeAzimuth = (azimuthDeg: number) =>
  formatDmsCompact(azimuthDeg).padStart(`000°00'00"`.length, '0');

/** The side back to the first corner is drawn from three corners on. */
function listDrawnSides(corners: readonly Pixel[]): PlacedSide[] {
  const sides = sidesOf(corners).map(([from, to], index) => ({ index, from, to }));
  return corners.length >= 3 ? sides : sides.slice(0, -1);
}

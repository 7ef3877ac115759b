import { formatDecimal } from '../../../core/format/format';
import { sidesOf } from '../../../core/geometry/ring';
import { computeSideDistance } from '../../../core/geometry/ringGeometry';
import { distanceBetween, measureTextSlantDeg } from '../../../core/geometry/segment';
import type { PlaneVertex } from '../../../core/records';
import { measureText } from '../../../print/measureText';
import { renderOutlinedText } from '../../../print/sheetText';
import { computeSlantedTextBoxes, type LabelBox, overlapsAnyBox } from '../../labels/labelBoxes';
import { planSheetPalette as palette } from '../planColors';
import { isPointInsidePolygon, type PagePoint } from '../planGeometry';
import { renderCircle } from '../sheetShapes';
import type { DrawnLot } from './lotLabels';

interface LotSide {
  lengthM: number;
  start: PagePoint;
  end: PagePoint;
  /** Of the lots beside it. */
  rings: (readonly PagePoint[])[];
}

interface LotCorner {
  /** The same for all lots that meet there. */
  id: number;
  ground: PlaneVertex;
  place: PagePoint;
}

/** Corners and lengths of the lots' sides, each length along its side in a lot that has room for it. */
export function renderLotMeasures(lots: readonly DrawnLot[], obstacles: readonly LabelBox[]): string {
  const corners = listLotCorners(lots);
  const taken = [...obstacles];
  const lengths: string[] = [];
  for (const side of listLotSides(corners)) {
    const length = placeLength(side, taken);
    if (!length) continue;
    lengths.push(renderLength(length));
    taken.push(...length.boxes);
  }
  const places = new Map(corners.flat().map(({ id, place }) => [id, place]));
  const marks = [...places.values()].map(({ x, y }) =>
    renderCircle(x, y, 1.3, { fill: palette.white, stroke: palette.ink, strokeWidth: 0.5 }),
  );
  return [...marks, ...lengths].join('');
}

/** Corners nearer to each other than this, along both axes, are one. */
const sameCornerM = 0.05;

/** The corners of each lot. */
function listLotCorners(lots: readonly DrawnLot[]): LotCorner[][] {
  const known: PlaneVertex[] = [];
  const identify = ({ e, n }: PlaneVertex) => {
    const id = known.findIndex(
      (corner) => Math.abs(corner.e - e) < sameCornerM && Math.abs(corner.n - n) < sameCornerM,
    );
    return id >= 0 ? id : known.push({ e, n }) - 1;
  };
  return lots.map(({ lot, ring }) =>
    lot.ringUtm.map((ground, i) => ({ id: identify(ground), ground, place: ring[i]! })),
  );
}

/** The sides of all lots; one that two lots share from corner to corner comes once. */
function listLotSides(lots: readonly LotCorner[][]): LotSide[] {
  const sides = new Map<string, LotSide>();
  for (const corners of lots) {
    const ring = corners.map(({ place }) => place);
    for (const [from, to] of sidesOf(corners)) {
      const key = [from.id, to.id].sort().join(' ');
      const known = sides.get(key);
      if (known) known.rings.push(ring);
      else {
        const lengthM = computeSideDistance(from.ground, to.ground);
        sides.set(key, { lengthM, start: from.place, end: to.place, rings: [ring] });
      }
    }
  }
  return [...sides.values()];
}

interface PlacedLength {
  text: string;
  size: number;
  place: PagePoint;
  rotationDeg: number;
  boxes: LabelBox[];
}

const fontSizes = [7.5, 6.5, 5.5, 4.5];
/** Beside its side, in a lot that has room for it, in the largest letters that fit along the side. */
function placeLength(
  { lengthM, start, end, rings }: LotSide,
  taken: readonly LabelBox[],
): PlacedLength | undefined {
  const text = formatDecimal(lengthM, 2);
  const length = distanceBetween(start, end);
  const measureRoom = (size: number) => length - measureText(text, { size }) - 6;
  const size = fontSizes.find((candidate) => measureRoom(candidate) >= 0);
  if (!size) return undefined;
  const gap = size * 0.5 + 2.5;
  const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
  const along = { x: (end.x - start.x) / length, y: (end.y - start.y) / length };
  // Beside the middle the name of a narrow lot is in the way.
  const shift = Math.min(length / 4, measureRoom(size) / 2);
  // Seen from the upper end all upright lengths read in one direction, whichever way their lots run.
  const [upper, lower] = start.y < end.y ? [start, end] : [end, start];
  const rotationDeg = measureTextSlantDeg(upper, lower);
  const places = [0, -shift, shift].flatMap((forward) =>
    [gap, -gap].map((aside) => ({
      x: middle.x + forward * along.x + aside * along.y,
      y: middle.y + forward * along.y - aside * along.x,
    })),
  );
  return rings
    .flatMap((ring) => places.filter(({ x, y }) => isPointInsidePolygon(x, y, ring)))
    .map((place) => {
      const boxes = computeSlantedTextBoxes(place, text, size, rotationDeg);
      return { text, size, place, rotationDeg, boxes };
    })
    .find(({ boxes }) => !boxes.some((box) => overlapsAnyBox(box, taken)));
}

function renderLength({ text, size, place, rotationDeg }: PlacedLength): string {
  const style = { size, rotate: rotationDeg, anchor: 'middle', central: true, fill: palette.ink } as const;
  return renderOutlinedText(place.x, place.y, text, style, { color: palette.white, width: 1.2 });
}

/*
 * Turns lot rings into one string of corner circles and side lengths. Ground coordinates give the
 * metres and decide which corners are the same; sheet coordinates give position, angle and room.
 * Each side is placed in turn and its boxes join a list the later sides must avoid, so the order
 * of the lots decides who gets contested room.
 */
import { formatDecimal } from '../core/format';
import { sidesOf } from '../core/geometry/ring';
import { computeSideDistance, type PlaneVertex } from '../core/ringGeometry';
import { measureText } from '../print/measureText';
import { renderOutlinedText } from '../print/sheetText';
import { computeSlantedTextBoxes, type LabelBox, overlapsAnyBox } from './labelBoxes';
import { planSheetPalette as palette } from './planColors';
import { isPointInsidePolygon, type PagePoint } from './planGeometry';
import { renderCircle } from './sheetShapes';

interface MeasuredLot {
  ringUtm: readonly PlaneVertex[];
  /** The same corners on the sheet. */
  ring: readonly PagePoint[];
}

interface LotSide {
  lengthM: number;
  start: PagePoint;
  end: PagePoint;
  ring: readonly PagePoint[];
}

/** Corners nearer to each other than this many metres are one. */
const cornerTolerance = 0.05;
/**
 * Rounds to a grid of 0.05 m: eastings 9.98 and 10.02 both give 200, so two lots' slightly
 * different readings share a key.
 */
const cornerKey = ({ e, n }: PlaneVertex) =>
  `${Math.round(e / cornerTolerance)},${Math.round(n / cornerTolerance)}`;

/**
 * Pairs by index, so both rings need the same corners in the same order.
 */
const listCorners = ({ ringUtm, ring }: MeasuredLot) =>
  ringUtm.map((ground, i) => ({ ground, key: cornerKey(ground), place: ring[i]! }));

/** The sides of all lots; one that two lots share from corner to corner comes once. */
function listSides(lots: readonly MeasuredLot[]): LotSide[] {
  const sides = new Map<string, LotSide>();
  for (const lot of lots) {
    for (const [from, to] of sidesOf(listCorners(lot))) {
      // Sorted, because neighbouring lots may run along a shared side in opposite directions.
      const key = [from.key, to.key].sort().join(' ');
      const lengthM = computeSideDistance(from.ground, to.ground);
      // The first lot keeps a shared side, and the length is later tried only inside that lot's
      // ring.
      if (!sides.has(key)) sides.set(key, { lengthM, start: from.place, end: to.place, ring: lot.ring });
    }
  }
  return [...sides.values()];
}

const fontSizes = [7.5, 6.5, 5.5, 4.5];

/** Corners and lengths of the lots' sides, each length along its side in the lot, where it has room. */
export function renderLotMeasures(lots: readonly MeasuredLot[], obstacles: readonly LabelBox[]): string {
  const taken = [...obstacles];
  const texts = listSides(lots).map(({ lengthM, start, end, ring }) => {
    const text = formatDecimal(lengthM, 2);
    const length = Math.hypot(end.x - start.x, end.y - start.y);
    // The largest size that leaves 6 units spare. A side of zero length fits none, which also
    // keeps the divisions by `length` below from dividing by zero.
    const size = fontSizes.find((candidate) => measureText(text, { size: candidate }) + 6 <= length);
    if (!size) return '';
    const angle = (Math.atan2(end.y - start.y, end.x - start.x) * 180) / Math.PI;
    // Keeps text from standing upside down: 135 becomes -45, and -90 becomes 90.
    const rotate = angle > 90 ? angle - 180 : angle <= -90 ? angle + 180 : angle;
    const gap = size * 0.5 + 2.5;
    const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
    const across = { x: (gap * (end.y - start.y)) / length, y: (-gap * (end.x - start.x)) / length };
    // Either side of the line may be the inner one, depending on the ring's direction, so both are
    // tested.
    for (const sign of [1, -1]) {
      const place = { x: middle.x + sign * across.x, y: middle.y + sign * across.y };
      const boxes = computeSlantedTextBoxes(place, text, size, rotate);
      if (!isPointInsidePolygon(place.x, place.y, ring) || boxes.some((box) => overlapsAnyBox(box, taken))) {
        continue;
      }
      taken.push(...boxes);
      return renderOutlinedText(
        place.x,
        place.y,
        text,
        { size, rotate, anchor: 'middle', central: true, fill: palette.ink },
        { color: palette.white, width: 1.2 },
      );
    }
    return '';
  });
  const corners = new Map(lots.flatMap(listCorners).map(({ key, place }) => [key, place]));
  const marks = [...corners.values()].map(({ x, y }) =>
    renderCircle(x, y, 1.3, { fill: palette.white, stroke: palette.ink, strokeWidth: 0.5 }),
  );
  // Circles come first, so the lengths are painted over them.
  return [...marks, ...texts].join('');
}

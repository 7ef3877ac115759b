import type { PagePoint } from '../planGeometry';
import {
  boxOfLine,
  growBox,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  overlapsAnyBox,
  type PageLine,
  squaredDistanceToLine,
} from './labelBoxes';
import type { PageSide } from './pageSides';
import { computeSlantedTextBoxes } from './textBoxes';

/** What the texts of sides keep off. */
export interface SideTextGround {
  outline: readonly PageLine[];
  /** The lines to the vertices' names. */
  leaders: readonly PageLine[];
  taken: readonly LabelBox[];
  /** Left edge of the side panel. */
  sideX: number;
}

/** Outward or inward from a side. */
export type Hand = 1 | -1;

interface TextRequest {
  text: string;
  fontSize: number;
  /** Distances from the side that are tried, in this order. */
  gaps: readonly number[];
  hands: readonly Hand[];
}

/** A text that has a place along its side. */
export interface SideText {
  side: PageSide;
  place: PagePoint;
  hand: Hand;
  fontSize: number;
  boxes: LabelBox[];
}

/** Places beside a side, as shares of its length from its middle. */
const sideShifts = [0, -0.1, 0.1, -0.2, 0.2, -0.3, 0.3, -0.4, 0.4];
/** Between the middle of a text and the side panel. */
const panelGap = 14;

/** As near to the line as there is room, anywhere along it, before it moves away. */
export function findSideText(
  side: PageSide,
  { text, fontSize, gaps, hands }: TextRequest,
  ground: SideTextGround,
): SideText | undefined {
  const { line, length, middle, along, outward, rotationDeg } = side;
  const area = growBox(boxOfLine(line), 2 * Math.max(...gaps) + text.length * fontSize);
  const outline = ground.outline.filter((other) => isLineNear(other, area));
  const lines = [...outline, ...ground.leaders.filter((leader) => isLineNear(leader, area))];
  const taken = ground.taken.filter((box) => overlapsAnyBox(box, [area]));
  for (const gap of gaps) {
    for (const hand of hands) {
      for (const shift of sideShifts) {
        const place = {
          x: middle.x + outward.x * gap * hand + along.x * shift * length,
          y: middle.y + outward.y * gap * hand + along.y * shift * length,
        };
        if (place.x > ground.sideX - panelGap || !isNearestLine(line, place, outline)) continue;
        const boxes = computeSlantedTextBoxes(place, text, fontSize, rotationDeg);
        if (boxes.some((box) => overlapsAnyBox(box, taken) || isCrossedByAny(box, lines))) continue;
        return { side, place, hand, fontSize, boxes };
      }
    }
  }
  return undefined;
}

/** Whether a reader would take a text at this place for this line's and no other's. */
function isNearestLine(line: PageLine, place: PagePoint, others: readonly PageLine[]): boolean {
  const own = squaredDistanceToLine(place, line);
  return others.every((other) => squaredDistanceToLine(place, other) >= own - 1e-6);
}

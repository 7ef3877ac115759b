import type { PagePoint } from '../planGeometry';
import {
  boxAround,
  boxOfLine,
  crossesBox,
  crossesLine,
  growBox,
  type LabelBox,
  type PageLine,
} from './labelBoxes';

/** A name on the plan with the lines that lead there from its vertices. */
export interface NamedPlace {
  box: LabelBox;
  leaders: readonly PageLine[];
}

/** Vertices closer together than this have marks that touch. */
const touchingMarks = 10;

/** A leader that runs into another name or vertex, or under a name, would name the wrong vertex. */
export function isUnmistakable(
  { box, leaders }: NamedPlace,
  others: readonly NamedPlace[],
  vertices: readonly PagePoint[],
  markHalfSize = 5,
): boolean {
  const isClear = (leader: PageLine) => {
    const reach = growBox(boxOfLine(leader), markHalfSize);
    const isPassed = ({ x, y }: PagePoint) =>
      x > reach.x0 &&
      x < reach.x1 &&
      y > reach.y0 &&
      y < reach.y1 &&
      // No leader could avoid a mark that touches its own vertex's.
      Math.hypot(x - leader.x1, y - leader.y1) >= touchingMarks &&
      crossesBox(leader, boxAround({ x, y }, markHalfSize, markHalfSize));
    return (
      !vertices.some(isPassed) &&
      others.every(
        (other) =>
          !crossesBox(leader, other.box) &&
          !other.leaders.some((otherLeader) => crossesLine(leader, otherLeader)),
      )
    );
  };
  return (
    leaders.every(isClear) && !others.some((other) => other.leaders.some((leader) => crossesBox(leader, box)))
  );
}

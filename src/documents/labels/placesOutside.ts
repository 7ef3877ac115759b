import type { PagePoint } from '../planGeometry';
import { boxAround, type LabelBox, type PageLine } from './labelBoxes';

/** Where a text may stand outside a side of an outline. */
interface OutsidePlace {
  side: PageLine;
  middle: PagePoint;
  box: LabelBox;
}

/** A direction from a side: from a share of its length, straight outwards or turned from that. */
interface Spot {
  share: number;
  turnedDeg: number;
}

const spotsBySearch = {
  /** Along the side. */
  beside: [0.5, 0.4, 0.6, 0.3, 0.7, 0.2, 0.8, 0.1, 0.9].map((share): Spot => ({ share, turnedDeg: 0 })),
  /** Around its middle. */
  away: [0, 25, -25, 50, -50].map((turnedDeg): Spot => ({ share: 0.5, turnedDeg })),
};

/** The further ones of a shore are short: trying them all would only take time. */
const mostSides = 6;

interface OutsideSearch {
  /** The longest first. */
  sides: readonly PageLine[];
  /** 1 where the outline runs clockwise on the sheet, -1 where it runs the other way. */
  turn: 1 | -1;
  /** Half the width and half the height of the text. */
  halves: PagePoint;
  /** Between the side and the text, in the order in which they are tried. */
  gaps: readonly number[];
  spots: keyof typeof spotsBySearch;
}

/** The places around the longest sides, the nearest first. */
export function* listPlacesOutside(search: OutsideSearch): Generator<OutsidePlace> {
  const { halves } = search;
  for (const gap of search.gaps) {
    for (const side of search.sides.slice(0, mostSides)) {
      for (const spot of spotsBySearch[search.spots]) {
        const middle = placeOutside(side, spot, gap, search);
        yield { side, middle, box: boxAround(middle, halves.x, halves.y) };
      }
    }
  }
}

function placeOutside(
  { x1, y1, x2, y2 }: PageLine,
  { share, turnedDeg }: Spot,
  gap: number,
  { turn, halves }: OutsideSearch,
): PagePoint {
  const outwards = Math.atan2(-turn * (x2 - x1), turn * (y2 - y1));
  const angle = outwards + (turnedDeg * Math.PI) / 180;
  const [outX, outY] = [Math.cos(angle), Math.sin(angle)];
  const distance = gap + Math.abs(outX) * halves.x + Math.abs(outY) * halves.y;
  return { x: x1 + (x2 - x1) * share + outX * distance, y: y1 + (y2 - y1) * share + outY * distance };
}

import { fitText } from '../print/measureText';
import {
  mmToPoints,
  type PaperItem,
  type PaperText,
  paperColors,
  paperWidth,
  pointsToMm,
} from '../print/paper';

/** The texts of the simple photo report, in millimetres from the top left corner of an upright A4 page. */

const { blue } = paperColors;
const [left, right] = [18, 192];
export const photoPageFrame = { left, right, middle: paperWidth / 2, width: right - left } as const;

interface Placement extends Omit<PaperText, 'kind' | 'text'> {
  /** What the text may take of the page; a longer one gets smaller and wraps once. */
  width: number;
}

export function placeText(text: string, { y, width, ...style }: Placement): PaperItem[] {
  const { lines, size: fittedSize } = fitText(text, mmToPoints(width), style, 2);
  const size = lines.length > 1 ? Math.min(fittedSize, style.size * 0.85) : fittedSize;
  const lineHeight = pointsToMm(size * 1.1);
  return lines.map((line, i) => ({
    ...style,
    kind: 'text',
    text: line,
    y: y + (i - (lines.length - 1) / 2) * lineHeight,
    size,
  }));
}

/** A title over a rule across the page. */
export function placeHeading(text: string, y: number, color: string = blue): PaperItem[] {
  return [
    ...placeText(text, { x: left, y, size: 9, bold: true, color, width: photoPageFrame.width }),
    { kind: 'line', x1: left, x2: right, y: y + 5, color: blue },
  ];
}

import type { PagePoint } from '../planGeometry';
import { boxAround, growBox, type LabelBox } from './labelBoxes';

/** The room that the texts and markers of a landscape plan take, reckoned from their number of letters. */

export const minLabelWidth = 22;
export const vertexLabelHeight = 13;
export const minHalfWidth = minLabelWidth / 2;
export const labelMargin = 2;
const markerHalfSize = 7;
/** Of a letter and of a line, as shares of the font size. */
const letterWidth = 0.55;
const lineHeight = 1.15;

export function computeLabelBox(
  x: number,
  y: number,
  halfWidth = minHalfWidth,
  margin = labelMargin,
  height = vertexLabelHeight,
): LabelBox {
  return growBox(boxAround({ x, y }, halfWidth, height / 2), margin);
}

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Around a text turned about its middle. */
export function computeRotatedTextBox(
  x: number,
  y: number,
  text: string,
  fontSize: number,
  angleDeg: number,
  margin = 1.5,
): LabelBox {
  const halfLength = (text.length * fontSize * letterWidth) / 2;
  const halfHeight = (fontSize * lineHeight) / 2;
  const cos = Math.abs(Math.cos(toRadians(angleDeg)));
  const sin = Math.abs(Math.sin(toRadians(angleDeg)));
  const halfX = halfLength * cos + halfHeight * sin + margin;
  const halfY = halfLength * sin + halfHeight * cos + margin;
  return { x0: x - halfX, y0: y - halfY, x1: x + halfX, y1: y + halfY };
}

/** A slanted text as a row of small boxes: one box around it would claim the empty corners too. */
export function computeSlantedTextBoxes(
  { x, y }: PagePoint,
  text: string,
  fontSize: number,
  angleDeg: number,
): LabelBox[] {
  const whole = computeRotatedTextBox(x, y, text, fontSize, angleDeg);
  const slant = Math.abs(Math.sin(toRadians(2 * angleDeg)));
  const pieces = slant < 0.1 ? 1 : Math.ceil(text.length / 2);
  if (pieces === 1) return [whole];
  const radians = toRadians(angleDeg);
  const step = (text.length * fontSize * letterWidth) / pieces;
  const part = text.slice(0, Math.ceil(text.length / pieces));
  return Array.from({ length: pieces }, (_, index) => {
    const along = (index - (pieces - 1) / 2) * step;
    return computeRotatedTextBox(
      x + along * Math.cos(radians),
      y + along * Math.sin(radians),
      part,
      fontSize,
      angleDeg,
    );
  });
}

export function computeVertexObstacle(x: number, y: number): LabelBox {
  return boxAround({ x, y }, markerHalfSize, markerHalfSize);
}

/** What marks a property on a picture of the ground. */

interface PolygonStyle {
  fill: string;
  /** Of the light line under the dark one. */
  outerWidth: number;
  innerWidth: number;
  vertexRadius: number;
}

export type Point = readonly [x: number, y: number];

/** Two lines, a light one under a dark one, stay visible on any ground. */
export function drawPolygon(
  context: CanvasRenderingContext2D,
  corners: readonly Point[],
  { fill, outerWidth, innerWidth, vertexRadius }: PolygonStyle,
): void {
  context.beginPath();
  for (const [x, y] of corners) context.lineTo(x, y);
  context.closePath();
  context.fillStyle = fill;
  context.fill();
  context.lineJoin = 'round';
  context.lineWidth = outerWidth;
  context.strokeStyle = '#ffe08a';
  context.stroke();
  context.lineWidth = innerWidth;
  context.strokeStyle = '#0e7490';
  context.stroke();
  for (const corner of corners) {
    drawDisc(context, corner, { radius: vertexRadius, fill: '#f59e0b', whiteOutline: 1 });
  }
}

interface DiscStyle {
  radius: number;
  fill?: string;
  /** Its width. */
  whiteOutline?: number;
}

export function drawDisc(
  context: CanvasRenderingContext2D,
  [x, y]: Point,
  { radius, fill, whiteOutline }: DiscStyle,
): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  if (fill) {
    context.fillStyle = fill;
    context.fill();
  }
  if (whiteOutline) {
    context.lineWidth = whiteOutline;
    context.strokeStyle = '#ffffff';
    context.stroke();
  }
}

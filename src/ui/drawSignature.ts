/** In display pixels from the top left corner of the drawing area. */
export interface StrokePoint {
  x: number;
  y: number;
}

export interface Stroke {
  points: readonly StrokePoint[];
  /** How wide the drawing area was: once the phone is turned back there may be less room. */
  areaWidth: number;
}

const strokeWidth = 2.4;
const dotRadius = 1.3;
const inkColor = '#18305a';

/** Draws the strokes as sharply as the screen can show them. */
export function drawSignature(canvas: HTMLCanvasElement, strokes: readonly Stroke[]): void {
  const ratio = window.devicePixelRatio || 1;
  const { clientWidth, clientHeight } = canvas;
  // Setting the size also empties the canvas.
  canvas.width = Math.round(clientWidth * ratio);
  canvas.height = Math.round(clientHeight * ratio);
  const context = canvas.getContext('2d');
  if (!context) return;
  context.lineWidth = strokeWidth;
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.strokeStyle = inkColor;
  context.fillStyle = inkColor;
  for (const { points, areaWidth } of strokes) {
    const scale = ratio * Math.min(1, clientWidth / areaWidth);
    context.setTransform(scale, 0, 0, scale, 0, 0);
    drawStroke(context, points);
  }
}

function drawStroke(context: CanvasRenderingContext2D, points: readonly StrokePoint[]) {
  const first = points[0]!;
  const last = points.at(-1)!;
  context.beginPath();
  // A line without length would leave no ink.
  if (points.every(({ x, y }) => x === first.x && y === first.y)) {
    context.arc(first.x, first.y, dotRadius, 0, 2 * Math.PI);
    context.fill();
    return;
  }
  context.moveTo(first.x, first.y);
  for (let index = 1; index < points.length - 1; index += 1) {
    const point = points[index]!;
    const next = points[index + 1]!;
    context.quadraticCurveTo(point.x, point.y, (point.x + next.x) / 2, (point.y + next.y) / 2);
  }
  context.lineTo(last.x, last.y);
  context.stroke();
}

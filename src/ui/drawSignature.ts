/** In display pixels from the top left corner of the drawing area. */
export interface StrokePoint {
  x: number;
  y: number;
}

export type Stroke = readonly StrokePoint[];

const strokeWidth = 2.4;
const dotRadius = 1.3;
const inkColor = '#18305a';

/** Draws the strokes as sharply as the screen can show them. */
export function drawSignature(canvas: HTMLCanvasElement, strokes: readonly Stroke[]): void {
  const ratio = window.devicePixelRatio || 1;
  // Setting the size also empties the canvas.
  canvas.width = Math.round(canvas.clientWidth * ratio);
  canvas.height = Math.round(canvas.clientHeight * ratio);
  const context = canvas.getContext('2d');
  if (!context) return;
  context.scale(ratio, ratio);
  context.lineWidth = strokeWidth;
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.strokeStyle = inkColor;
  context.fillStyle = inkColor;
  for (const stroke of strokes) drawStroke(context, stroke);
}

function drawStroke(context: CanvasRenderingContext2D, stroke: Stroke) {
  const first = stroke[0]!;
  const last = stroke.at(-1)!;
  context.beginPath();
  if (stroke.length === 1) {
    context.arc(first.x, first.y, dotRadius, 0, 2 * Math.PI);
    context.fill();
    return;
  }
  context.moveTo(first.x, first.y);
  for (let index = 1; index < stroke.length - 1; index += 1) {
    const point = stroke[index]!;
    const next = stroke[index + 1]!;
    context.quadraticCurveTo(point.x, point.y, (point.x + next.x) / 2, (point.y + next.y) / 2);
  }
  context.lineTo(last.x, last.y);
  context.stroke();
}

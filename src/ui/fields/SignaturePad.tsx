import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { Button } from '../Button';
import { Dialog } from '../Dialog';
import { useLatestState } from '../hooks/useLatestState';
import styles from './SignaturePad.module.css';

/** Where a drawn signature is kept: in the open project only, or in the technician's profile too. */
type SignatureTarget = 'document' | 'profile';

interface SignaturePadProps {
  open: boolean;
  signerName?: string;
  onCancel: () => void;
  /** Receives a PNG data URL with a transparent ground. */
  onSave: (dataUrl: string, target: SignatureTarget) => void;
}

/** Takes a signature drawn with finger, mouse or pen. Its strokes stay while it is closed. */
export function SignaturePad({ open, signerName, onCancel, onSave }: SignaturePadProps) {
  const [strokes, setStrokes] = useState<readonly Stroke[]>([]);
  const canvas = useRef<HTMLCanvasElement>(null);
  if (!open) return null;

  const isEmpty = strokes.length === 0;
  const save = (target: SignatureTarget) => {
    const image = canvas.current?.toDataURL('image/png');
    if (image?.startsWith('data:image/png')) onSave(image, target);
  };
  return (
    <Dialog title="Assinatura do responsável técnico" place="sheet" isWide onClose={onCancel}>
      <p className={styles.text}>
        Assine abaixo com o dedo, mouse ou caneta.{signerName && ` Assinante: ${signerName}.`}
      </p>
      <div className={styles.pad}>
        <DrawingArea
          canvas={canvas}
          strokes={strokes}
          onDrawn={(stroke) => setStrokes((drawn) => [...drawn, stroke])}
        />
        <div className={styles.buttons}>
          <Button disabled={isEmpty} onClick={() => setStrokes(strokes.slice(0, -1))}>
            Desfazer
          </Button>
          <Button disabled={isEmpty} onClick={() => setStrokes([])}>
            Limpar
          </Button>
          <Button variant="primary" disabled={isEmpty} onClick={() => save('document')}>
            Salvar neste documento
          </Button>
          <Button disabled={isEmpty} onClick={() => save('profile')}>
            Salvar no perfil
          </Button>
          <Button variant="quiet" onClick={onCancel}>
            Cancelar
          </Button>
        </div>
      </div>
      <p className={styles.note}>
        A assinatura desenhada vira uma imagem no PDF (assinatura visual). Ela não equivale automaticamente a
        uma assinatura eletrônica gov.br ou ICP-Brasil.
      </p>
    </Dialog>
  );
}

interface DrawingAreaProps {
  canvas: RefObject<HTMLCanvasElement | null>;
  strokes: readonly Stroke[];
  /** The finger has lifted. */
  onDrawn: (stroke: Stroke) => void;
}

/** The stroke that is being drawn. A second finger or the heel of the hand must not join it. */
interface RunningStroke extends Stroke {
  pointerId: number;
}

function DrawingArea({ canvas, strokes, onDrawn }: DrawingAreaProps) {
  const { value: running, latest, update } = useLatestState<RunningStroke | undefined>(() => undefined);
  /** Changes when the phone is turned. */
  const [width, setWidth] = useState(0);
  useEffect(() => {
    const area = canvas.current!;
    const observer = new ResizeObserver(() => setWidth(area.clientWidth));
    observer.observe(area);
    return () => observer.disconnect();
  }, [canvas]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another width needs another buffer
  useEffect(
    () => drawSignature(canvas.current!, running ? [...strokes, running] : strokes),
    [canvas, strokes, running, width],
  );

  const end = ({ pointerId }: PointerEvent) => {
    const stroke = latest();
    if (stroke?.pointerId !== pointerId) return;
    update(() => undefined);
    onDrawn(stroke);
  };
  return (
    <canvas
      ref={canvas}
      className={styles.area}
      onPointerDown={(event) => {
        if (latest()) return;
        const { pointerId, currentTarget } = event;
        currentTarget.setPointerCapture(pointerId);
        const points = [pointInArea(event)];
        update(() => ({ pointerId, points, areaWidth: currentTarget.clientWidth }));
      }}
      onPointerMove={(event) => {
        const stroke = latest();
        if (stroke?.pointerId !== event.pointerId) return;
        const points = [...stroke.points, pointInArea(event)];
        update(() => ({ ...stroke, points }));
      }}
      onPointerUp={end}
      onPointerCancel={end}
      onPointerLeave={end}
    />
  );
}

function pointInArea(event: PointerEvent): StrokePoint {
  const { left, top } = event.currentTarget.getBoundingClientRect();
  return { x: event.clientX - left, y: event.clientY - top };
}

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

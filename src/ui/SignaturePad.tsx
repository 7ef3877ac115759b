/*
 * Collects pointer strokes on a canvas and hands them over as a PNG. `SignaturePad` owns the
 * finished strokes and `DrawingArea` the one under way, which goes up through `onDrawn` when it
 * ends. A change to either draws the canvas again from the strokes, so undoing and clearing only
 * alter the list. Both components share the canvas ref: one draws into it, the other reads the
 * picture from it.
 */
import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { Button } from './Button';
import { Dialog } from './Dialog';
import { drawSignature, type Stroke, type StrokePoint } from './drawSignature';
import { useLatestState } from './hooks/useLatestState';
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
  // Must stand in this component, above the early return: the dialog and its canvas go when `open`
  // turns false, and the next canvas is drawn from this list.
  const [strokes, setStrokes] = useState<readonly Stroke[]>([]);
  const canvas = useRef<HTMLCanvasElement>(null);
  if (!open) return null;

  const isEmpty = strokes.length === 0;
  const save = (target: SignatureTarget) => {
    const image = canvas.current?.toDataURL('image/png');
    // A canvas without width or height gives `data:,` instead of a PNG, and then nothing is saved.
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

/**
 * A press starts a stroke, moves add points, and a lift, cancel or leave ends it. The handlers
 * read and change it through `latest` and `update`; `running` is the value of this render and
 * feeds the drawing.
 */
function DrawingArea({ canvas, strokes, onDrawn }: DrawingAreaProps) {
  const { value: running, latest, update } = useLatestState<RunningStroke | undefined>(() => undefined);
  /** Changes when the phone is turned. */
  const [width, setWidth] = useState(0);
  // The observer also reports once when it starts, which sets the first width.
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

  // One lift can bring both an up and a leave event. The first clears the stroke before handing it
  // on, so the next finds none and the stroke is added once.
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
        // While one pointer draws, the press of another is ignored.
        if (latest()) return;
        // React resets `currentTarget` after the handler, so it is taken out before the update
        // function uses it.
        const { pointerId, currentTarget } = event;
        // With the pointer captured, its moves keep coming when it slides off the canvas, and the
        // stroke isn't ended by leaving it.
        currentTarget.setPointerCapture(pointerId);
        const points = [pointInArea(event)];
        // The points are pixels in an area of this width. It is kept with them because the area
        // may have another width later.
        update(() => ({ pointerId, points, areaWidth: currentTarget.clientWidth }));
      }}
      onPointerMove={(event) => {
        const stroke = latest();
        if (stroke?.pointerId !== event.pointerId) return;
        // A new array, so that the stroke already in state stays unchanged.
        const points = [...stroke.points, pointInArea(event)];
        update(() => ({ ...stroke, points }));
      }}
      onPointerUp={end}
      onPointerCancel={end}
      onPointerLeave={end}
    />
  );
}

/**
 * Client coordinates less the canvas's corner: with the corner at (16, 300), a touch at (50, 340)
 * becomes (34, 40). It must be called within the handler, while `currentTarget` is the canvas.
 */
function pointInArea(event: PointerEvent): StrokePoint {
  const { left, top } = event.currentTarget.getBoundingClientRect();
  return { x: event.clientX - left, y: event.clientY - top };
}

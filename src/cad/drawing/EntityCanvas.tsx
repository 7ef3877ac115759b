import { useLayoutEffect, useRef, useState } from 'react';
import type { CadEntity } from '../../core/drawing/drawing';
import type { BoardArea } from '../../surface/board';
import { MovedGroup } from '../../surface/MovedGroup';
import type { Stage, Surface } from '../../surface/surface';
import { useStage } from '../../surface/useSurfaceView';
import { type EntityLook, paintEntities } from './paintEntities';

interface Picture {
  canvas: HTMLCanvasElement;
  stage: Stage;
}

interface EntityCanvasProps {
  surface: Surface;
  entities: readonly CadEntity[];
  /** The same object until something in it changes, or all is painted again. */
  look: EntityLook;
}

/** A drawing that takes longer is painted in slices, so that no frame is late. */
const firstSliceMs = 12;
const sliceMs = 6;
/** Phones hold no larger picture for long. */
const mostPixels = 6_000_000;

/** Entities as a picture that moves with the ground. The former one stays until the next is finished. */
export function EntityCanvas({ surface, entities, look }: EntityCanvasProps) {
  const stage = useStage(surface);
  const [picture, setPicture] = useState<Picture>();
  const spare = useRef<HTMLCanvasElement>(undefined);

  useLayoutEffect(() => {
    if (entities.length === 0) {
      setPicture(undefined);
      return;
    }
    const canvas = spare.current ?? document.createElement('canvas');
    spare.current = undefined;
    const work = paintEntities(sizeCanvas(canvas, stage.area), entities, stage, look);
    let isFinished = false;
    const finish = () => {
      isFinished = true;
      setPicture((former) => {
        if (former?.canvas !== canvas) spare.current = former?.canvas;
        return { canvas, stage };
      });
    };
    const stop = workInSlices(work, finish);
    return () => {
      stop();
      if (!isFinished) spare.current = canvas;
    };
  }, [entities, look, stage]);

  if (!picture) return null;
  return (
    <MovedGroup surface={surface} board={picture.stage.board}>
      <PictureHolder picture={picture} />
    </MovedGroup>
  );
}

/** Finishes the work at once if it is little, else a slice a frame until the answered function is called. */
function workInSlices(work: Generator<void, void, void>, onDone: () => void): () => void {
  let frame = 0;
  const goOn = (ms: number) => {
    if (workFor(work, ms)) onDone();
    else frame = requestAnimationFrame(() => goOn(sliceMs));
  };
  goOn(firstSliceMs);
  return () => cancelAnimationFrame(frame);
}

/** Works for so many milliseconds, and tells whether it is done. */
function workFor(work: Generator<void, void, void>, ms: number): boolean {
  const end = performance.now() + ms;
  while (performance.now() < end) if (work.next().done) return true;
  return false;
}

function sizeCanvas(
  canvas: HTMLCanvasElement,
  { left, top, right, bottom }: BoardArea,
): CanvasRenderingContext2D {
  const [width, height] = [right - left, bottom - top];
  const density = Math.min(devicePixelRatio, Math.sqrt(mostPixels / (width * height)));
  canvas.width = Math.round(width * density); // also clears it
  canvas.height = Math.round(height * density);
  canvas.style.width = `${width}px`;
  canvas.style.height = `${height}px`;
  const context = canvas.getContext('2d')!;
  context.scale(density, density);
  return context;
}

function PictureHolder({ picture: { canvas, stage } }: { picture: Picture }) {
  const holder = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => holder.current!.replaceChildren(canvas), [canvas]);
  const { left, top } = stage.area;
  return <div ref={holder} style={{ position: 'absolute', left, top }} />;
}

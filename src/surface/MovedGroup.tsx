import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { type Board, boardInView } from './board';
import type { Surface } from './surface';
import styles from './surface.module.css';

interface MovedGroupProps {
  surface: Surface;
  /** The board that the children are placed on, from `useStage`. */
  board: Board;
  /** It stays as it is while a pinch shows the pictures larger or smaller, and is faint until they fit again. */
  isOutsidePinch?: boolean;
  children?: ReactNode;
}

const largestScale = 8;

/**
 * Whatever lies on the ground: pictures, an `svg` of drawings, markers. The children stand at `placeOnBoard`
 * pixels; while the map moves this one element is moved and none of them is touched.
 */
export function MovedGroup({ surface, board, isOutsidePinch, children }: MovedGroupProps) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const place = () => {
      if (!ref.current) return;
      const { x, y, scale } = boardInView(board, surface.latest());
      const resize = scale === 1 ? '' : ` scale(${scale})`;
      ref.current.style.transform = `translate(${wholePixel(x)}px, ${wholePixel(y)}px)${resize}`;
      // After a jump by many levels a mark of former drawings would cover the earth, which takes seconds to paint.
      ref.current.style.display = scale > largestScale ? 'none' : '';
      ref.current.style.opacity = isOutsidePinch && surface.pinch() ? '0.4' : '';
    };
    place();
    return surface.onFrame(place);
  }, [surface, board, isOutsidePinch]);
  return (
    <div ref={ref} className={styles.moved}>
      {children}
    </div>
  );
}

/** Pictures side by side show no seam, and stay sharp, on the device's own pixels. */
function wholePixel(value: number): number {
  return Math.round(value * devicePixelRatio) / devicePixelRatio;
}

/** The pictures of the ground, which a pinch shows larger or smaller until the fingers lift. */
export function PinchedStack({ surface, children }: { surface: Surface; children?: ReactNode }) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(
    () =>
      surface.onFrame(() => {
        if (!ref.current) return;
        const pinch = surface.pinch();
        ref.current.style.transformOrigin = pinch ? `${pinch.x}px ${pinch.y}px` : '';
        ref.current.style.transform = pinch ? `scale(${pinch.scale})` : '';
      }),
    [surface],
  );
  return (
    <div ref={ref} className={styles.stack}>
      {children}
    </div>
  );
}

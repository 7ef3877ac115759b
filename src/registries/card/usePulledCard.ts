import { type PointerEvent, useRef, useState } from 'react';

/** A card that its head pulls up, down and away. `head` belongs on the head, `downPx` is how far it follows the finger. */
export function usePulledCard(onClose: () => void) {
  const [size, setSize] = useState<CardSize>('half');
  const [downPx, setDownPx] = useState(0);
  const startY = useRef<number>(undefined);
  const hasMoved = useRef(false);
  const end = (isDropped: boolean) => {
    if (startY.current === undefined) return;
    startY.current = undefined;
    setDownPx(0);
    const next = isDropped ? settlePull(size, downPx) : size;
    if (next === 'closed') onClose();
    else setSize(next);
  };
  return {
    size,
    downPx,
    /** For a press of the grip, which a pull ends with as well. */
    toggle() {
      if (!hasMoved.current) setSize(size === 'half' ? 'whole' : 'half');
      hasMoved.current = false;
    },
    head: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        hasMoved.current = false;
        if (event.button === 0 && event.isPrimary) startY.current = event.clientY;
      },
      onPointerMove(event: PointerEvent<HTMLElement>) {
        if (startY.current === undefined) return;
        const way = event.clientY - startY.current;
        if (!hasMoved.current && Math.abs(way) < leastMovePx) return;
        // From here on the finger belongs to the card, wherever it goes.
        if (!hasMoved.current) event.currentTarget.setPointerCapture(event.pointerId);
        hasMoved.current = true;
        setDownPx(way);
      },
      onPointerUp: () => end(true),
      onPointerCancel: () => end(false),
    },
  };
}

/** Half a card leaves the ground that it tells of in sight. */
type CardSize = 'half' | 'whole';

/** A finger that rests trembles by less. */
const leastMovePx = 6;
/** Shorter ways are a tap, or a finger that changed its mind. */
const leastPullPx = 28;
/** An open card that was pulled this far down goes at once. */
const farPullPx = 260;

/** What a finger that pulled the card's head so far down (up: below zero) leaves behind. */
export function settlePull(size: CardSize, downPx: number): CardSize | 'closed' {
  if (downPx <= -leastPullPx) return 'whole';
  if (downPx < leastPullPx) return size;
  return size === 'half' || downPx >= farPullPx ? 'closed' : 'half';
}
